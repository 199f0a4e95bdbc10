#pragma once
#include "engine/animation/StateBehaviour.h"
#include "game/foundation/BRMonoBehaviour.h"

// What moves differently each time: templates and controllers draw here.

std::vector<std::string> TriggersOf(const Animator& animator); // all that it knows

// Fires one of an animator's triggers.
class RandomAnimationParamTrigger : public BRGameObject {
public:
    virtual void TriggerRandomAnim();
    virtual void RevertTrigger() {}

    void OnCreate() override;

protected:
    bool m_FetchAllTriggers = false; // that the animator knows
    std::vector<std::string> m_AnimationTriggers;
    Ref<Animator> m_Animator; // none: the one on its object

    CLASS(RandomAnimationParamTrigger, BRGameObject, m_FetchAllTriggers, m_AnimationTriggers, m_Animator)
};

// … which another trigger undoes.
class RandomAnimationReversibleParamTrigger : public RandomAnimationParamTrigger {
public:
    void TriggerRandomAnim() override;
    void RevertTrigger() override;

private:
    std::string m_RevertTrigger;
    CLASS(RandomAnimationReversibleParamTrigger, RandomAnimationParamTrigger, m_RevertTrigger)
};

// One of several such.
class RandomAnimParamTriggerGroup : public BRGameObject {
public:
    void TriggerRandomAnim();

    void OnCreate() override;

private:
    bool m_CollectChildrenTriggers = false; // all below it
    std::vector<Ref<RandomAnimationParamTrigger>> m_Triggers;

    CLASS(RandomAnimParamTriggerGroup, BRGameObject, m_CollectChildrenTriggers, m_Triggers)
};

// In controllers, for states with several clips. They write numbers that the controller asks.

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
    bool isStateMachine = false; // draws only when its whole layer starts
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
