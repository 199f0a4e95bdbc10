#include "Conditions.h"
#include "game/foundation/RandomSpan.h"

REGISTER(CounterCondition, IncreaseCount, DecreaseCount)
REGISTER(ActionCounterCondition)
REGISTER(ConditionCounterCondition)
REGISTER(RandomTimeCondition)
REGISTER(ToggleCondition, Toggle)
REGISTER(ToggleAction)
REGISTER(TriggerEventCondition)
REGISTER(TriggerEventAction)
REGISTER(ManualTriggerCondition, TriggerManual)
REGISTER(EnabledCondition)
REGISTER(DestroyCondition)

// Counts

void CounterCondition::OnCreate()
{
    BaseCondition::OnCreate();
    m_Count = m_InitialCount;
}

void CounterCondition::Count(int change)
{
    m_Count += change;
    const bool holds = m_Comparison == ComparisonMethod::LESS_THAN ? m_Count < m_TargetCount
                       : m_Comparison == ComparisonMethod::EQUAL   ? m_Count == m_TargetCount
                                                                   : m_Count > m_TargetCount;
    if (holds && !Fulfilled())
        SetConditionFulfilled(true, nullptr);
    else if (!holds && Fulfilled())
        SetConditionUnfulfilled(nullptr);
}

void CounterCondition::Follow(int count)
{
    if (count != m_Count)
        Count(count > m_Count ? 1 : -1);
}

void ActionCounterCondition::OnFrame()
{
    if (m_Action)
        Follow(m_Action->TriggeredCount);
}

void ConditionCounterCondition::OnFrame()
{
    if (m_Condition)
        Follow(m_Condition->TriggeredCount);
}

// Time

void RandomTimeCondition::OnCreate()
{
    BaseCondition::OnCreate();
    m_NextTriggerTime = RandomValue(m_RandomTimeSpan);
}

void RandomTimeCondition::OnFrame()
{
    m_TimePassed += Time::delta;
    if (m_NextTriggerTime >= m_TimePassed)
        return;
    SetConditionFulfilled(true, object);
    m_NextTriggerTime = m_TimePassed + RandomValue(m_RandomTimeSpan);
}

// Switches

void ToggleCondition::OnFirstFrame()
{
    if (m_Toggled)
        SetConditionFulfilled(true, object);
}

void ToggleCondition::Toggle()
{
    m_Toggled = !m_Toggled;
    m_Toggled ? SetConditionFulfilled(true, object) : SetConditionUnfulfilled(object);
}

void ToggleAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    Toggle();
}

void ToggleAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    Toggle();
}

void ToggleAction::Toggle()
{
    if (m_ToggleCondition)
        m_ToggleCondition->Toggle();
}

// Events and manual triggers

void TriggerEventCondition::OnCreate()
{
    BaseCondition::OnCreate();
    BREvents::AddListener(this, &TriggerEventCondition::OnTriggerSystemEvent);
}

void TriggerEventCondition::OnTriggerSystemEvent(const TriggerSystemEvent& event)
{
    if (event.ID == m_EventId)
        SetConditionFulfilled(true, object);
}

void TriggerEventAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    BREvents::Raise(TriggerSystemEvent{.ID = m_EventId});
}

void ManualTriggerCondition::TriggerManual(const std::string& text)
{
    if (text == triggerString)
        TriggerManual();
}

void ManualTriggerCondition::TriggerManual(int number)
{
    if (number == triggerInt)
        TriggerManual();
}
