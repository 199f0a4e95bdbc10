#pragma once
#include "engine/animation/StateBehaviour.h"
#include "game/foundation/BRMonoBehaviour.h"

// Random choice of animations, for templates and animator controllers.

std::vector<std::string> TriggersOf(const Animator& animator); // names of all its triggers

// Fires a random one of an animator's triggers.
class RandomAnimationParamTrigger : public BRGameObject {
public:
    virtual void TriggerRandomAnim();
    virtual void RevertTrigger() {}

    void OnCreate() override;

protected:
    bool m_FetchAllTriggers = false; // uses all triggers of the animator
    std::vector<std::string> m_AnimationTriggers;
    Ref<Animator> m_Animator; // null: the one on its own object

    CLASS(RandomAnimationParamTrigger, BRGameObject, m_FetchAllTriggers, m_AnimationTriggers, m_Animator)
};

// Like `RandomAnimationParamTrigger`, but another trigger can undo the animation.
class RandomAnimationReversibleParamTrigger : public RandomAnimationParamTrigger {
public:
    void TriggerRandomAnim() override;
    void RevertTrigger() override;

private:
    std::string m_RevertTrigger;
    CLASS(RandomAnimationReversibleParamTrigger, RandomAnimationParamTrigger, m_RevertTrigger)
};

// Calls a random one of several RandomAnimationParamTriggers.
class RandomAnimParamTriggerGroup : public BRGameObject {
public:
    void TriggerRandomAnim();

    void OnCreate() override;

private:
    bool m_CollectChildrenTriggers = false; // uses all those in its children
    std::vector<Ref<RandomAnimationParamTrigger>> m_Triggers;

    CLASS(RandomAnimParamTriggerGroup, BRGameObject, m_CollectChildrenTriggers, m_Triggers)
};

// Used in animator controllers, for states with several clips. They write random numbers into parameters, which the controller reads.

class RandomAnimation : public StateBehaviour {
public:
    void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override;

private:
    int AnimationCount = 1;
    CLASS(RandomAnimation, StateBehaviour, AnimationCount)
};

class RandomOffset : public StateBehaviour {
public:
    void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override;

private:
    std::string OffsetParameterName = "RandomOffset";
    CLASS(RandomOffset, StateBehaviour, OffsetParameterName)
};

class RandomTransition : public StateBehaviour {
public:
    void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override;
    void OnMachineEnter(Animator& animator) override;

private:
    int transitionCount = 1;
    bool isStateMachine = false; // chooses only when its whole layer starts
    std::string RandomParameterName = "RandomIdx";
    CLASS(RandomTransition, StateBehaviour, transitionCount, isStateMachine, RandomParameterName)
};

class ParameterRandomizer : public StateBehaviour {
public:
    void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override;

private:
    std::vector<std::string> ParameterNames;
    CLASS(ParameterRandomizer, StateBehaviour, ParameterNames)
};
