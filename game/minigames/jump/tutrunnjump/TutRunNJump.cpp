#include "TutRunNJump.h"
#include "game/camera/CameraControllers.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(TutRunNJumpRules)
REGISTER(TutRunNJumpServerSceneContext)
REGISTER(TutRunNJumpGameState)

// The explanation comes while the apes still stand: then there is time to read it.
Routine TutRunNJumpGameState::OnEnterIntroToRoundCR(FSMState* fromState)
{
    m_PlayerManager->ChangeAllPlayerState(HoldJumpPlayer::IDLE);
    StartTutorial();
    co_await Seconds(2);
    co_await TutorialGameStateBase::OnEnterIntroToRoundCR(fromState);
}
