#include "ColliderConditions.h"

REGISTER(FilteredCondition)
REGISTER(ColliderCondition)
REGISTER(VorkaleeColliderCondition)
REGISTER(ColliderContactCondition)

// Which colliders count

bool FilteredCondition::Accepts(const Collider& other, const SceneObject& whose) const
{
    switch (m_ColliderFilter) {
    case ColliderFilter::SPECIFIC:
        return m_ColliderSpecific == &other;
    case ColliderFilter::LAYER:
        return m_ColliderLayer.Has(whose.layer);
    case ColliderFilter::TAG:
        if (m_ColliderTag.empty())
            Log::Write(LogKind::Error, "Collider Tag is null or empty", this);
        return !m_ColliderTag.empty() && whose.tag == m_ColliderTag;
    }
    return false;
}

// In a zone

void ColliderCondition::OnCreate()
{
    BaseCondition::OnCreate();
    if (m_ConditionType == ConditionType::OUTSIDE)
        SetConditionFulfilled(true, object);
}

bool ColliderCondition::HasRightSpeed(const Collider& other) const
{
    const Ref<RigidBody> body = other.Body();
    if (!m_CheckSpeed || !body)
        return true;
    const float speed = glm::length(body->Velocity());
    return m_ShouldBeAboveThreshold ? speed >= m_SpeedThreshold : speed <= m_SpeedThreshold;
}

void ColliderCondition::Enter(Collider& other)
{
    const bool counts = m_ConditionType == ConditionType::EXIT || HasRightSpeed(other); // EXIT ignores the speed on entry
    if (counts && Accepts(other, *other.object) && m_Inside.Add(other, other.object, Zone()))
        HandleCorrectEnterCollision(other.object);
}

void ColliderCondition::HandleCorrectEnterCollision(Ref<SceneObject> who)
{
    const bool isFirstCollider = m_Inside.CountOf(who) == 1, isFirst = isFirstCollider && m_Inside.Owners().size() == 1;
    if (m_ConditionType == ConditionType::ENTER && (!m_CompoundCollider || isFirstCollider))
        SetConditionFulfilled(false, who);
    else if (m_ConditionType == ConditionType::INSIDE && isFirst)
        SetConditionFulfilled(true, who);
    else if (m_ConditionType == ConditionType::OUTSIDE && isFirst)
        Withdraw(who);
}

void ColliderCondition::Leave(Collider& other)
{
    if (m_Inside.Remove(other))
        HandleCorrectExitCollision(other.object);
}

void ColliderCondition::HandleCorrectExitCollision(Ref<SceneObject> who)
{
    if (m_ConditionType == ConditionType::EXIT && !(m_CompoundCollider && m_Inside.CountOf(who) > 0))
        SetConditionFulfilled(false, who);
    else if (m_ConditionType == ConditionType::INSIDE)
        HandOver(who);
    else if (m_ConditionType == ConditionType::OUTSIDE && m_Inside.IsEmpty())
        SetConditionFulfilled(true, who);
}

// The object that fulfilled the condition has left. Another object inside takes its place, if there is one.
void ColliderCondition::HandOver(Ref<SceneObject> from)
{
    if (!Fulfilled())
        return;
    if (m_Inside.IsEmpty()) {
        Withdraw(from);
        return;
    }
    if (m_Inside.CountOf(from) > 0 || std::erase(m_fulfilledList, from) == 0)
        return;
    m_fulfilledList.push_back(m_Inside.Owners().front());
    HandleHandover(from, m_fulfilledList.back());
}

void ColliderCondition::Withdraw(Ref<SceneObject> because)
{
    m_fulfilledList.clear();
    SetConditionUnfulfilled(because);
}

void ColliderCondition::ForgetMissing()
{
    const std::vector<Ref<SceneObject>> gone = m_Inside.RemoveMissing();
    for (const Ref<SceneObject>& who : gone)
        if (m_ConditionType == ConditionType::INSIDE)
            HandOver(who);
    if (!gone.empty() && m_Inside.IsEmpty() && m_ConditionType == ConditionType::OUTSIDE)
        SetConditionFulfilled(true, object);
}

std::vector<Ref<Collider>> VorkaleeColliderCondition::Zone() const
{
    std::vector<Ref<Collider>> zone = ColliderCondition::Zone();
    if (TriggerSender)
        std::ranges::copy(ZoneOf(*TriggerSender->object), std::back_inserter(zone));
    return zone;
}

void VorkaleeColliderCondition::OnCreate()
{
    ColliderCondition::OnCreate();
    if (!TriggerSender)
        return;
    TriggerSender->TriggerEnterEvent.Add(this, &VorkaleeColliderCondition::OnSensorTriggerEnter);
    TriggerSender->TriggerExitEvent.Add(this, &VorkaleeColliderCondition::OnSensorTriggerExit);
    TriggerSender->CollisionEnterEvent.Add(this, &VorkaleeColliderCondition::OnSensorCollisionEnter);
    TriggerSender->CollisionExitEvent.Add(this, &VorkaleeColliderCondition::OnSensorCollisionExit);
}

// Touched

void ColliderContactCondition::OnContactStart(const Contact& contact)
{
    if (!Accepts(*contact.collider, *contact.object))
        return;
    if (!m_SendAllContacts) {
        SendPoint(contact.points[0]);
        return;
    }
    for (const ContactPoint& point : contact.points)
        SendPoint(point);
}

void ColliderContactCondition::SendPoint(const ContactPoint& point)
{
    if (m_Used == m_ContactGos.size())
        m_ContactGos.push_back(New<SceneObject>("ContactGo" + std::to_string(m_Used), transform()));
    const Ref<SceneObject> place = m_ContactGos[m_Used++];
    place->transform().SetPosition(point.position);
    SetConditionFulfilled(false, place);
}
