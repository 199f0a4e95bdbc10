#include "BaseCondition.h"

REGISTER(BaseCondition, ForceFulfil, ForceUnfulfil, ResetCondition)

void BaseCondition::SetConditionFulfilled(bool remainFulfilled, Ref<SceneObject> triggeringObject, bool forcedFulfill)
{
    m_ForcedFulfilled |= forcedFulfill;
    if (!Contains(m_fulfilledList, triggeringObject))
        m_fulfilledList.push_back(triggeringObject);
    HandleConditionFulfilled(*this, triggeringObject);
    if (!remainFulfilled)
        std::erase(m_fulfilledList, triggeringObject);
    ++TriggeredCount;
}

void BaseCondition::SetConditionUnfulfilled(Ref<SceneObject> triggeringObject, bool forcedFulfill)
{
    m_ForcedFulfilled &= !forcedFulfill;
    std::erase(m_fulfilledList, triggeringObject);
    HandleConditionUnfulfilled(*this, triggeringObject);
}
