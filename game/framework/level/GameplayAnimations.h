#pragma once
#include "engine/animation/StateBehaviour.h"
#include "GameplayEvents.h"

// For animated props that wait for the players: triggers their animation at the start of each round.
class GenericAnimationWaitForGameStart : public BRMonoBehaviour {
public:
    void OnCreate() override;

private:
    void OnRoundBegins(const GameplayEndIntroToRoundEvent&) { m_Animator->SetTrigger(m_TriggerName); }

    std::string m_TriggerName = "StartIntro";

    Ref<Animator> m_Animator;

    CLASS(GenericAnimationWaitForGameStart, BRMonoBehaviour, m_TriggerName)
};

// Attached to an animator state: keeps a parameter true while that state is active, so that other code can check it.
class IdleStateMachineBehaviourTrigger : public StateBehaviour {
public:
    void OnStateEnter(Animator& animator, const StateInfo&, int) override { animator.SetBool(BoolParameterName, true); }
    void OnStateExit(Animator& animator, const StateInfo&, int) override { animator.SetBool(BoolParameterName, false); }

private:
    std::string BoolParameterName = "Idling";

    CLASS(IdleStateMachineBehaviourTrigger, StateBehaviour, BoolParameterName)
};
