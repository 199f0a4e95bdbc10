#include "TutRunNJump.h"
#include "game/camera/CameraControllers.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(TutRunNJumpRules)
REGISTER(TutRunNJumpServerSceneContext)
REGISTER(TutRunNJumpGameState)
REGISTER(FirstStarCondition)

Routine TutRunNJumpGameState::OnEnterIntroToRoundCR(FSMState* fromState)
{
    m_PlayerManager->ChangeAllPlayerState(HoldJumpPlayer::IDLE);
    co_await Seconds(2);
    co_await TutorialGameStateBase::OnEnterIntroToRoundCR(fromState);
}

void FirstStarCondition::SetConditionFulfilled(bool remainFulfilled, Ref<SceneObject> triggeringObject, bool forcedFulfill)
{
    const Ref<ServerPlayer> player = triggeringObject ? triggeringObject->InParents<ServerPlayer>() : nullptr;
    if (player && Find<TutorialGameStateBase>()->StarsGained(*player) == 0)
        PlayerColliderCondition::SetConditionFulfilled(remainFulfilled, triggeringObject, forcedFulfill);
}
