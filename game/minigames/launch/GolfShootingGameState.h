#pragma once
#include "game/framework/level/GameStateBase.h"
#include "GolfShootingPlayer.h"

// When the time is up nobody is shot any more, but whoever still flies may finish.
class GolfShootingGameState : public GameStateBase {
protected:
    void OnGameTimerFinished() override;
    bool CanFinishTheGame() override { return !m_PlayerManager.As<GolfShootingPlayerManager>()->IsSomePlayerInAir(); }

    CLASS(GolfShootingGameState, GameStateBase)
};
