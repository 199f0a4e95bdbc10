#pragma once
#include "BaseCondition.h"
#include "game/session/SceneLoader.h"

// Something that a level does when its conditions hold: opens a gate, throws, scores, shakes. Levels wire both in their files: an action
// listens to the conditions on its own object, or to those that it names. Each kind only says what it does, and how it takes that back.
class BaseAction : public BRGameObject {
public:
    enum class ConditionCombination { AND, OR };

    int TriggeredCount = 0; // how often it was done. Some kinds do not count: they do not call the base

    // With who caused it; none: nobody. Overriding ones call these first.
    virtual void PerformAction(Ref<SceneObject> triggeringObject);
    virtual void Revert(Ref<SceneObject> triggeringObject);

    void ForcePerformAction(); // whatever its conditions say
    void ResetAction();        // it need not recover any longer
    void ResetCounter() { TriggeredCount = 0; }

    void OnCreate() override;
    void OnEnable() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnPhysicsStep() override;
    void OnDisable() override;

protected:
    bool m_Toggle = false; // done, and not taken back since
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

    bool m_UseAllConditions = true;               // those on its object
    std::vector<Ref<BaseCondition>> m_Conditions; // else these. None: it does it once, at the start
    ConditionCombination m_ConditionCombination = ConditionCombination::AND;
    bool m_CheckConditionsOnEnable = false;
    bool m_TriggerContinously = false;            // in each frame while they hold, for all who made them hold
    bool m_TriggerContinouslyWithPhysics = false; // … in each step
    bool m_RevertOnUnfulfilled = false;
    bool m_TriggerOnlyOnce = false;
    float m_ReactivateTime = 0;                 // seconds until it can be triggered again
    bool m_RerformLast = false;                 // at the frame's end
    Ref<CoroutineExecutor> m_CoroutineExecutor; // on whom it waits; none: the nearest above, or one of its own

    double m_RecoveredAt = 0; // game time
    bool m_HasBeenTriggered = false;
    std::vector<Ref<SceneObject>> m_ContinousTriggerObjects;
    RoutineHandle m_PerformActionDelayedCoro;

    CLASS(BaseAction, BRGameObject, m_Delay, m_UseAllConditions, m_Conditions, m_ConditionCombination, m_CheckConditionsOnEnable,
          m_TriggerContinously, m_TriggerContinouslyWithPhysics, m_RevertOnUnfulfilled, m_TriggerOnlyOnce, m_ReactivateTime, m_RerformLast,
          m_CoroutineExecutor)
};
