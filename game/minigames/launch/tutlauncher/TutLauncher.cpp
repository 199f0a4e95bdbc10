#include "TutLauncher.h"
#include "game/camera/CameraControllers.h"

REGISTER(TutLauncherRules)
REGISTER(TutLauncherServerSceneContext)
REGISTER(TutLauncherGameState)
REGISTER(TutLauncherPlayer)

// Players already stand on the ground while the camera shows them.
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

void TutLauncherPlayer::GotoShootingState()
{
    if (playerData->IsDisconnected())
        ChangeToDisconnetedState();
    else
        GolfShootingPlayer::GotoShootingState();
}
