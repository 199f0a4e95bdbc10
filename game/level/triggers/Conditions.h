#pragma once
#include "BaseAction.h"

// Conditions that need no contact: counters, time, switches and events. Small actions are declared next to the condition that they act on.

enum class ComparisonMethod { LESS_THAN, EQUAL, GREATER_THAN };

// A count is below, equal to or above a target number.
class CounterCondition : public BaseCondition {
public:
    void IncreaseCount() { Count(1); }
    void DecreaseCount() { Count(-1); }

    void OnCreate() override;

protected:
    void Follow(int count); // called every frame; moves one step at a time, so that no number is skipped

private:
    void Count(int change);

    int m_TargetCount = 0, m_InitialCount = 0;
    ComparisonMethod m_Comparison = ComparisonMethod::LESS_THAN;

    int m_Count = 0;

    CLASS(CounterCondition, BaseCondition, m_TargetCount, m_InitialCount, m_Comparison)
};

// Counts how often an action was performed.
class ActionCounterCondition : public CounterCondition {
public:
    void OnFrame() override;

private:
    Ref<BaseAction> m_Action;
    CLASS(ActionCounterCondition, CounterCondition, m_Action)
};

// Counts how often another condition was fulfilled.
class ConditionCounterCondition : public CounterCondition {
public:
    void OnFrame() override;

private:
    Ref<BaseCondition> m_Condition;
    CLASS(ConditionCounterCondition, CounterCondition, m_Condition)
};

// Notifies its actions at random intervals, and stays fulfilled from the first time on.
class RandomTimeCondition : public BaseCondition {
public:
    void ResetCondition() override { m_NextTriggerTime = m_TimePassed; } // triggers in the next frame

    void OnCreate() override;
    void OnFrame() override;

private:
    Vector2 m_RandomTimeSpan{0}; // seconds

    double m_TimePassed = 0, m_NextTriggerTime = 0;

    CLASS(RandomTimeCondition, BaseCondition, m_RandomTimeSpan)
};

// A switch: each call of `Toggle` turns the condition on or off.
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

// An event with a name, which can be raised from anywhere in the level.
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

// Fulfilled by calls that are set up in level files.
class ManualTriggerCondition : public BaseCondition {
public:
    void TriggerManual() { SetConditionFulfilled(true, object); }
    void TriggerManual(const std::string& text); // only if `text` equals triggerString
    void TriggerManual(int number);              // only if `number` equals triggerInt
    void TriggerManual(Ref<SceneObject> source) { SetConditionFulfilled(true, source); }

private:
    int triggerInt = 0;
    std::string triggerString;
    CLASS(ManualTriggerCondition, BaseCondition, triggerInt, triggerString)
};

// Fulfilled when it is enabled. Actions that follow it on the same object are not listening yet, so they need `m_CheckConditionsOnEnable`.
class EnabledCondition : public BaseCondition {
public:
    void OnEnable() override { SetConditionFulfilled(true, object); }
    CLASS(EnabledCondition, BaseCondition)
};

// Fulfilled when it is disabled or destroyed.
class DestroyCondition : public BaseCondition {
public:
    void OnDisable() override { SetConditionFulfilled(true, object); }
    CLASS(DestroyCondition, BaseCondition)
};
