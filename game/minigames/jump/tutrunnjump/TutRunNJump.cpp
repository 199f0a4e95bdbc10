#include "TutRunNJump.h"
#include "game/camera/CameraControllers.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(TutRunNJumpRules)
REGISTER(TutRunNJumpServerSceneContext)
REGISTER(TutRunNJumpGameState)

Routine TutRunNJumpGameState::OnEnterIntroToRoundCR(FSMState* fromState)
{
    m_PlayerManager->ChangeAllPlayerState(HoldJumpPlayer::IDLE);
    co_await Seconds(2);
    co_await TutorialGameStateBase::OnEnterIntroToRoundCR(fromState);
}
