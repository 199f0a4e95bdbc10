#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// Something that a level waits for: a player on a plate, a lead of three points, the end of a time span. A condition is fulfilled as long
// as at least one object fulfils it. Actions are notified immediately, inside the call that changed the condition.
class BaseCondition : public BRGameObject {
public:
    // With the object that caused the change, or null if none did.
    Delegate<BaseCondition&, Ref<SceneObject>> HandleConditionFulfilled, HandleConditionUnfulfilled;
    // From the object that fulfilled the condition to the one that does now. The condition stayed fulfilled in between.
    Delegate<Ref<SceneObject>, Ref<SceneObject>> HandleHandover;
    int TriggeredCount = 0;

    bool Fulfilled() const { return m_ForcedFulfilled || !m_fulfilledList.empty(); }

    // The condition stays fulfilled if `remainFulfilled` is true, otherwise only while it notifies its actions. With `forcedFulfill` it
    // stays fulfilled, whatever objects do, until `SetConditionUnfulfilled` is called with `forcedFulfill` too.
    virtual void SetConditionFulfilled(bool remainFulfilled, Ref<SceneObject> triggeringObject, bool forcedFulfill = false);
    virtual void SetConditionUnfulfilled(Ref<SceneObject> triggeringObject, bool forcedFulfill = false);
    virtual void ResetCondition() {}
    void ForceFulfil(bool remainFulfilled) { SetConditionFulfilled(remainFulfilled, object); }
    void ForceUnfulfil() { SetConditionUnfulfilled(object); }

protected:
    std::vector<Ref<SceneObject>> m_fulfilledList; // objects that fulfil the condition, each listed once
    bool m_ForcedFulfilled = false;

    CLASS(BaseCondition, BRGameObject)
};
