#include "GameplayAnimations.h"

REGISTER(GenericAnimationWaitForGameStart)
REGISTER(IdleStateMachineBehaviourTrigger)

void GenericAnimationWaitForGameStart::OnCreate()
{
    m_Animator = object->Get<Animator>();
    BREvents::AddListener(this, &GenericAnimationWaitForGameStart::OnRoundBegins);
}
