#pragma once
#include "engine/animation/StateBehaviour.h"
#include "GameplayEvents.h"

// On animated props that wait for the players: sets off their animation at the beginning of each round.
class GenericAnimationWaitForGameStart : public BRMonoBehaviour {
public:
    void OnCreate() override;

private:
    void OnRoundBegins(const GameplayEndIntroToRoundEvent&) { m_Animator->SetTrigger(m_TriggerName); }

    std::string m_TriggerName = "StartIntro";

    Ref<Animator> m_Animator;

    CLASS(GenericAnimationWaitForGameStart, BRMonoBehaviour, m_TriggerName)
};

// Beside a state of an animator: keeps a parameter true while it lasts, so that others can tell.
class IdleStateMachineBehaviourTrigger : public StateBehaviour {
public:
    void OnStateEnter(Animator& animator, const StateInfo&, int) override { animator.SetBool(BoolParameterName, true); }
    void OnStateExit(Animator& animator, const StateInfo&, int) override { animator.SetBool(BoolParameterName, false); }

private:
    std::string BoolParameterName = "Idling";

    CLASS(IdleStateMachineBehaviourTrigger, StateBehaviour, BoolParameterName)
};
