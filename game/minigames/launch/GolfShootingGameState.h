#pragma once
#include "game/framework/level/GameStateBase.h"
#include "GolfShootingPlayer.h"

// When the time is up, no ape can be shot any more, but those in the air may finish their flight.
class GolfShootingGameState : public GameStateBase {
protected:
    void OnGameTimerFinished() override;
    bool CanFinishTheGame() override { return !m_PlayerManager.As<GolfShootingPlayerManager>()->IsSomePlayerInAir(); }

    CLASS(GolfShootingGameState, GameStateBase)
};
