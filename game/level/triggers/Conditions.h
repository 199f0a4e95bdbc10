#pragma once
#include "BaseAction.h"

// What needs no touch: counts, time, switches and calls. Small actions stand beside the conditions that they work on.

enum class ComparisonMethod { LESS_THAN, EQUAL, GREATER_THAN };

// A count is below, at or above a number.
class CounterCondition : public BaseCondition {
public:
    void IncreaseCount() { Count(1); }
    void DecreaseCount() { Count(-1); }

    void OnCreate() override;

protected:
    void Follow(int count); // one step a frame, so that no number is passed over

private:
    void Count(int change);

    int m_TargetCount = 0, m_InitialCount = 0;
    ComparisonMethod m_Comparison = ComparisonMethod::LESS_THAN;

    int m_Count = 0;

    CLASS(CounterCondition, BaseCondition, m_TargetCount, m_InitialCount, m_Comparison)
};

// How often an action was done.
class ActionCounterCondition : public CounterCondition {
public:
    void OnFrame() override;

private:
    Ref<BaseAction> m_Action;
    CLASS(ActionCounterCondition, CounterCondition, m_Action)
};

// How often another condition held.
class ConditionCounterCondition : public CounterCondition {
public:
    void OnFrame() override;

private:
    Ref<BaseCondition> m_Condition;
    CLASS(ConditionCounterCondition, CounterCondition, m_Condition)
};

// Now and then. Holds from the first time on, and tells of each.
class RandomTimeCondition : public BaseCondition {
public:
    void ResetCondition() override { m_NextTriggerTime = m_TimePassed; } // in the next frame

    void OnCreate() override;
    void OnFrame() override;

private:
    Vector2 m_RandomTimeSpan{0}; // seconds

    double m_TimePassed = 0, m_NextTriggerTime = 0;

    CLASS(RandomTimeCondition, BaseCondition, m_RandomTimeSpan)
};

// A switch.
class ToggleCondition : public BaseCondition {
public:
    void Toggle();

    void OnFirstFrame() override;

private:
    bool m_Toggled = false;
    CLASS(ToggleCondition, BaseCondition, m_Toggled)
};
class ToggleAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    void Toggle();

    Ref<ToggleCondition> m_ToggleCondition;
    CLASS(ToggleAction, BaseAction, m_ToggleCondition)
};

// A call by name, from anywhere in the level.
struct TriggerSystemEvent : BRBaseEvent {
    std::string ID;
};
class TriggerEventCondition : public BaseCondition {
public:
    void OnCreate() override;

private:
    void OnTriggerSystemEvent(const TriggerSystemEvent& event);

    std::string m_EventId;
    CLASS(TriggerEventCondition, BaseCondition, m_EventId)
};
class TriggerEventAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;

private:
    std::string m_EventId;
    CLASS(TriggerEventAction, BaseAction, m_EventId)
};

// For calls that stand in files.
class ManualTriggerCondition : public BaseCondition {
public:
    void TriggerManual() { SetConditionFulfilled(true, object); }
    void TriggerManual(const std::string& text); // only its own
    void TriggerManual(int number);              // only its own
    void TriggerManual(Ref<SceneObject> source) { SetConditionFulfilled(true, source); }

private:
    int triggerInt = 0;
    std::string triggerString;
    CLASS(ManualTriggerCondition, BaseCondition, triggerInt, triggerString)
};

// It was switched on. Actions after it on its object are not there yet: they see it by `m_CheckConditionsOnEnable`.
class EnabledCondition : public BaseCondition {
public:
    void OnEnable() override { SetConditionFulfilled(true, object); }
    CLASS(EnabledCondition, BaseCondition)
};

// It was switched off, or is gone.
class DestroyCondition : public BaseCondition {
public:
    void OnDisable() override { SetConditionFulfilled(true, object); }
    CLASS(DestroyCondition, BaseCondition)
};
