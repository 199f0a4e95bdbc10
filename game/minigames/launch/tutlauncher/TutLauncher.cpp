#include "TutLauncher.h"
#include "game/camera/CameraControllers.h"

REGISTER(TutLauncherRules)
REGISTER(TutLauncherServerSceneContext)
REGISTER(TutLauncherGameState)
REGISTER(TutLauncherPlayer)

// They stand on the ground already while the camera shows them.
Routine TutLauncherGameState::OnEnterIntroToGameCR(FSMState* from)
{
    BREvents::Raise(GameplayEndIntroToRoundEvent{.ToState = CurrentState()});
    co_await TutorialGameStateBase::OnEnterIntroToGameCR(from);
}

void TutLauncherGameState::StartTutorial()
{
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.ChangeToDefaultState(); });
    TutorialGameStateBase::StartTutorial();
}

void TutLauncherPlayer::ChangeToDefaultState()
{
    if (IsInTutorial() && playerData->IsAI)
        ChangeState(EState::AI_TUTORIAL);
    else if (playerData->IsDisconnected())
        ChangeToDisconnetedState();
    else
        GolfShootingPlayer::ChangeToDefaultState();
}

void TutLauncherPlayer::OnPlayerAIToggled(const PlayerAIToggledEvent& event)
{
    if (event.Guid != Guid() || !IsInTutorial())
        return;
    const bool isAiming = IsInState(SHOOTING_DIRECTION) || IsInState(SHOOTING_POWER);
    if (event.Toggled && isAiming)
        ChangeToDisconnetedState();
    else if (!event.Toggled && !IsInState(EState::DESPAWN))
        ChangeToDefaultState();
}

void TutLauncherPlayer::GotoShootingState()
{
    if (playerData->IsDisconnected())
        ChangeToDisconnetedState();
    else
        GolfShootingPlayer::GotoShootingState();
}
