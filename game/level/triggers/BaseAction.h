#pragma once
#include "BaseCondition.h"
#include "game/session/SceneLoader.h"

// Something that a level does when conditions are fulfilled: it opens a gate, throws a player, gives points or shakes the camera. Level
// files connect the two: an action listens to the conditions on its own object, or to those that it lists. Subclasses only define what the
// action does and how to revert it.
class BaseAction : public BRGameObject {
public:
    enum class ConditionCombination { AND, OR };

    int TriggeredCount = 0; // how often it was performed; not counted by subclasses that don't call the base class

    // `triggeringObject` is the object that caused the action, or null if none did. Overrides should first call the base class's function.
    virtual void PerformAction(Ref<SceneObject> triggeringObject);
    virtual void Revert(Ref<SceneObject> triggeringObject);

    void ForcePerformAction(); // ignores the conditions
    void ResetAction();        // ends the cooldown
    void ResetCounter() { TriggeredCount = 0; }

    void OnCreate() override;
    void OnEnable() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnPhysicsStep() override;
    void OnDisable() override;

protected:
    bool m_Toggle = false; // performed, and not reverted since
    float m_Delay = 0;     // seconds

private:
    void OnConditionFulfilled(BaseCondition& condition, Ref<SceneObject> triggeringObject);
    void OnConditionUnfulfilled(BaseCondition& condition, Ref<SceneObject> triggeringObject);
    void OnHandover(Ref<SceneObject> from, Ref<SceneObject> to);
    void OnGameWillUnload(const SceneLoader::OnGameWillUnload&) { SetEnabled(false); }
    bool CheckConditions() const;
    bool CanTrigger() const { return !(m_TriggerOnlyOnce && m_HasBeenTriggered) && Time::game >= m_RecoveredAt; }
    void TriggerIfConditionsAreFulfilled(Ref<SceneObject> triggeringObject);
    void DoTrigger(Ref<SceneObject> triggeringObject);
    Routine PerformActionDelayed(Ref<SceneObject> triggeringObject);
    void PerformContinuously();

    bool m_UseAllConditions = true; // use all conditions on its object
    // Used if `m_UseAllConditions` is false. An action without any conditions is performed once, in its first frame.
    std::vector<Ref<BaseCondition>> m_Conditions;
    ConditionCombination m_ConditionCombination = ConditionCombination::AND;
    bool m_CheckConditionsOnEnable = false;
    bool m_TriggerContinously = false;            // perform in every frame while fulfilled, for each object that fulfilled a condition
    bool m_TriggerContinouslyWithPhysics = false; // likewise in every physics step
    bool m_RevertOnUnfulfilled = false;
    bool m_TriggerOnlyOnce = false;
    float m_ReactivateTime = 0;                 // seconds until it can be triggered again
    bool m_RerformLast = false;                 // perform at the end of the frame
    Ref<CoroutineExecutor> m_CoroutineExecutor; // runs the delay; null: the nearest one in its parents, or a new one

    double m_RecoveredAt = 0; // game time
    bool m_HasBeenTriggered = false;
    std::vector<Ref<SceneObject>> m_ContinousTriggerObjects;
    RoutineHandle m_PerformActionDelayedCoro;

    CLASS(BaseAction, BRGameObject, m_Delay, m_UseAllConditions, m_Conditions, m_ConditionCombination, m_CheckConditionsOnEnable,
          m_TriggerContinously, m_TriggerContinouslyWithPhysics, m_RevertOnUnfulfilled, m_TriggerOnlyOnce, m_ReactivateTime, m_RerformLast,
          m_CoroutineExecutor)
};
