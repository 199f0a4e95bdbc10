#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// Something that a level waits for: a player on a plate, a lead of three points, an hour that strikes. It holds as long as any object makes
// it hold. Actions hear of it at once, inside the call that caused it.
class BaseCondition : public BRGameObject {
public:
    using Told = Callback<void(BaseCondition&, Ref<SceneObject>)>; // with who caused it; none: nobody in particular
    Delegate<BaseCondition&, Ref<SceneObject>> HandleConditionFulfilled, HandleConditionUnfulfilled;
    Delegate<Ref<SceneObject>, Ref<SceneObject>> HandleHandover; // from who made it hold to who does now: it went on holding
    int TriggeredCount = 0;

    bool Fulfilled() const { return m_ForcedFulfilled || !m_fulfilledList.empty(); }

    // Holds from now on; or, if it does not remain, only while it is told. Forced: whoever comes and goes, until that is taken back.
    virtual void SetConditionFulfilled(bool remainFulfilled, Ref<SceneObject> triggeringObject, bool forcedFulfill = false);
    virtual void SetConditionUnfulfilled(Ref<SceneObject> triggeringObject, bool forcedFulfill = false);
    virtual void ResetCondition() {}
    void ForceFulfil(bool remainFulfilled) { SetConditionFulfilled(remainFulfilled, object); }
    void ForceUnfulfil() { SetConditionUnfulfilled(object); }

protected:
    std::vector<Ref<SceneObject>> m_fulfilledList; // who makes it hold, each once
    bool m_ForcedFulfilled = false;

    CLASS(BaseCondition, BRGameObject)
};
