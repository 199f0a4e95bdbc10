#include "BaseAction.h"

REGISTER(BaseAction, ForcePerformAction, ResetAction, ResetCounter)

void BaseAction::PerformAction(Ref<SceneObject>)
{
    m_Toggle = true;
    ++TriggeredCount;
}

void BaseAction::Revert(Ref<SceneObject>) { m_Toggle = false; }

void BaseAction::OnCreate()
{
    BRGameObject::OnCreate();
    if (m_UseAllConditions)
        m_Conditions = object->GetAll<BaseCondition>();
    std::erase(m_Conditions, nullptr);
    if (!m_CoroutineExecutor)
        m_CoroutineExecutor = object->InParents<CoroutineExecutor>();
    if (!m_CoroutineExecutor)
        m_CoroutineExecutor = object->Add<CoroutineExecutor>();
    BREvents::AddListener(this, &BaseAction::OnGameWillUnload); // unloading the level must not trigger actions
}

void BaseAction::OnEnable()
{
    for (const Ref<BaseCondition>& condition : m_Conditions)
        if (condition) {
            condition->HandleConditionFulfilled.Add(this, &BaseAction::OnConditionFulfilled);
            condition->HandleConditionUnfulfilled.Add(this, &BaseAction::OnConditionUnfulfilled);
            condition->HandleHandover.Add(this, &BaseAction::OnHandover);
        }
    if (!m_CheckConditionsOnEnable || !CanTrigger())
        return;
    TriggerIfConditionsAreFulfilled(object);
    m_ContinousTriggerObjects.clear();
}

void BaseAction::OnDisable()
{
    if (object->IsDestroyed()) // its conditions are destroyed later and may still trigger it
        return;
    for (const Ref<BaseCondition>& condition : m_Conditions)
        if (condition) {
            condition->HandleConditionFulfilled.Remove(this, &BaseAction::OnConditionFulfilled);
            condition->HandleConditionUnfulfilled.Remove(this, &BaseAction::OnConditionUnfulfilled);
            condition->HandleHandover.Remove(this, &BaseAction::OnHandover);
        }
}

void BaseAction::OnFirstFrame()
{
    if (!m_Conditions.empty())
        return;
    DoTrigger(object);
    m_ContinousTriggerObjects = {object};
}

bool BaseAction::CheckConditions() const
{
    const auto holds = [](const Ref<BaseCondition>& condition) { return condition && condition->Fulfilled(); };
    return m_Conditions.empty() || (m_ConditionCombination == ConditionCombination::AND ? std::ranges::all_of(m_Conditions, holds)
                                                                                        : std::ranges::any_of(m_Conditions, holds));
}

void BaseAction::OnConditionFulfilled(BaseCondition&, Ref<SceneObject> triggeringObject)
{
    if (!CanTrigger())
        return;
    TriggerIfConditionsAreFulfilled(triggeringObject);
    if (!Contains(m_ContinousTriggerObjects, triggeringObject))
        m_ContinousTriggerObjects.push_back(triggeringObject);
}

void BaseAction::OnConditionUnfulfilled(BaseCondition&, Ref<SceneObject> triggeringObject)
{
    if (m_RevertOnUnfulfilled && !CheckConditions())
        Revert(triggeringObject);
    std::erase(m_ContinousTriggerObjects, triggeringObject);
}

void BaseAction::OnHandover(Ref<SceneObject> from, Ref<SceneObject> to)
{
    if (std::erase(m_ContinousTriggerObjects, from) > 0 && !Contains(m_ContinousTriggerObjects, to))
        m_ContinousTriggerObjects.push_back(to);
}

void BaseAction::TriggerIfConditionsAreFulfilled(Ref<SceneObject> triggeringObject)
{
    if (!CheckConditions())
        return;
    m_HasBeenTriggered = true;
    m_RecoveredAt = Time::game + m_ReactivateTime;
    DoTrigger(triggeringObject);
}

void BaseAction::DoTrigger(Ref<SceneObject> triggeringObject)
{
    if (m_Delay == 0 && !m_RerformLast) {
        PerformAction(triggeringObject);
        return;
    }
    m_PerformActionDelayedCoro.Stop(); // a later trigger replaces the pending one
    m_PerformActionDelayedCoro = m_CoroutineExecutor->StartRoutine(PerformActionDelayed(triggeringObject));
}

Routine BaseAction::PerformActionDelayed(Ref<SceneObject> triggeringObject)
{
    m_HasBeenTriggered = true;
    if (m_Delay > 0)
        co_await Seconds(m_Delay);
    if (m_RerformLast)
        co_await EndOfFrame();
    PerformAction(triggeringObject);
}

void BaseAction::OnFrame()
{
    if (m_TriggerContinously)
        PerformContinuously();
}

void BaseAction::OnPhysicsStep()
{
    if (m_TriggerContinouslyWithPhysics)
        PerformContinuously();
}

void BaseAction::PerformContinuously()
{
    if (!CanTrigger() || !CheckConditions())
        return;
    std::erase_if(m_ContinousTriggerObjects, [](const Ref<SceneObject>& one) { return one.Id() != 0 && !one; }); // destroyed since
    for (const Ref<SceneObject>& triggeringObject : std::vector(m_ContinousTriggerObjects))
        PerformAction(triggeringObject);
}

void BaseAction::ForcePerformAction()
{
    StopRoutines();
    PerformAction(object);
}

void BaseAction::ResetAction()
{
    StopRoutines();
    m_RecoveredAt = 0;
}
