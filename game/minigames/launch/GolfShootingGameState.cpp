#include "GolfShootingGameState.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(GolfShootingGameState)

void GolfShootingGameState::OnGameTimerFinished()
{
    m_PlayerManager->ForEach([](ServerPlayer& player) {
        player.PlayerInputEnabled = false;
        if (player.IsInState(GolfShootingPlayer::SHOOTING_POWER)) // letting go of the button has no effect any more
            player.ChangeState(GolfShootingPlayer::SHOOTING_DIRECTION);
    });
    m_PlayerManager->UpdateAllClientStatesUI(UIClientStates::LOOK_AT_TV);
    if (m_UIServer)
        m_UIServer->HideAllAimArrow();
    GameStateBase::OnGameTimerFinished();
}
