#include "TransitionBasicAnimation.h"

REGISTER(TransitionBasicAnimation)

void TransitionBasicAnimation::OnCreate()
{
    BRGameObject::OnCreate();
    Reset();
    m_CoverStateHash = Animator::Hash("Base Layer." + m_CoverStateName);
    m_IdleStateHash = Animator::Hash("Base Layer." + m_EndStateName);
}

void TransitionBasicAnimation::Reset()
{
    m_TransitionCamera->SetEnabled(false);
    m_TransitionObject->SetActive(false);
}

Routine TransitionBasicAnimation::StartTransition()
{
    Reset();
    object->SetActive(true);
    m_TransitionCamera->SetEnabled(true);
    m_TransitionObject->SetActive(true);
    m_TransitionAnimator->SetTrigger("Transition");
    while (m_TransitionAnimator->Current().hash != m_CoverStateHash)
        co_await NextFrame();
    co_await NextFrame();
}

Routine TransitionBasicAnimation::EndTransition()
{
    m_TransitionObject->SetActive(true);
    m_TransitionAnimator->SetTrigger("EndTransition");
    while (m_TransitionAnimator->IsEnabled() && m_TransitionAnimator->Current().hash != m_IdleStateHash)
        co_await NextFrame();
    Reset();
    co_await NextFrame();
}
