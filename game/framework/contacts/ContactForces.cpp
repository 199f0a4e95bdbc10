#include "ContactForces.h"

REGISTER(AddForceOnCollision)
REGISTER(ConstantForceSource)
REGISTER(MaxVelocityLimit)
REGISTER(WaterBuoyancy)
REGISTER(OnCollisionEffect)

// Kicks

void AddForceOnCollision::OnCreate()
{
    BRGameObject::OnCreate();
    const auto sender = object->Get<FilteredCollisionEventSender>();
    sender->CollisionEnterEvent.Add(this, &AddForceOnCollision::OnCollisionEnter);
    sender->TriggerEnterEvent.Add(this, &AddForceOnCollision::OnTriggerEntered);
}

void AddForceOnCollision::OnCollisionEnter(const Contact& contact, Ref<SceneObject>)
{
    if (m_CollisionType != eCollisionType::Trigger)
        Push(*contact.object);
}

void AddForceOnCollision::OnTriggerEntered(Collider& other, Ref<SceneObject>)
{
    if (m_CollisionType != eCollisionType::Collision)
        Push(*other.object);
}

void AddForceOnCollision::Push(const SceneObject& target)
{
    const Ref<RigidBody> body = target.Get<RigidBody>();
    if (Time::game <= m_HandsOffUntil || !body)
        return;
    Vector3 force = m_InLocalSpace ? transform().ToWorldDirection(m_Force) : m_Force;
    if (m_Normalize)
        force = Normalize(force);
    force *= m_Multiplier;
    if (m_ScaleWithVelocityMagnitude && cachedRigidbody())
        force *= glm::length(cachedRigidbody()->Velocity());
    body->AddForce(force, m_ForceMode);
    m_HandsOffUntil = Time::game + m_HandsOffDelay;
}

// Wind

void ConstantForceSource::OnTriggerStay(Collider& other)
{
    const Ref<RigidBody> body = other.Body();
    if (!body || !AffectedLayers.Has(other.object->layer))
        return;
    body->AddForce(transform().ToWorldDirection(ForceToApplyLocal) * ForceToApplyLocalMagnitude);
    body->AddForce(Normalize(other.transform().Position() - transform().Position()) * ForceToApplyRelative);
}

// Speed

void MaxVelocityLimit::OnPhysicsStep()
{
    const Ref<RigidBody> body = cachedRigidbody();
    if (!body || body->kinematic)
        return;
    body->AddForce(m_FakeGravity * body->mass);
    const Vector3 velocity = body->Velocity();
    if (glm::length(velocity) > MaxVelocity)
        body->SetVelocity(Normalize(velocity) * MaxVelocity);
}

// Water

bool BoxColliderOverlapsPoint::OverlapsPoint(const BoxCollider& box, Vector3 point)
{
    const Vector3 from = glm::abs(box.transform().ToLocalPoint(point) - box.center) * 2.f;
    return from.x < box.size.x && from.y < box.size.y && from.z < box.size.z;
}

Ref<SphereCollider> WaterBuoyancy::FilterObject(const SceneObject& other) const
{
    const bool floats = FilterLayers.Has(other.layer) || Contains(filterTags, other.tag);
    return floats ? other.Get<SphereCollider>() : Ref<SphereCollider>();
}

void WaterBuoyancy::OnTriggerEnter(Collider& other)
{
    OnTriggerExit(other); // a collider that was disabled for a moment enters again without an exit
    if (!other.trigger && FilterObject(*other.object))
        m_TriggeringColliders.push_back(other);
}

void WaterBuoyancy::OnTriggerExit(Collider& other) { std::erase(m_TriggeringColliders, Ref<Collider>(other)); }

void WaterBuoyancy::OnPhysicsStep()
{
    // Destroyed and disabled colliders cause no exit event. When they are enabled again, they cause a new enter event.
    std::erase_if(m_TriggeringColliders, [](const Ref<Collider>& one) { return !one || !one->IsActiveAndEnabled(); });
    for (const Ref<Collider>& one : m_TriggeringColliders)
        if (const Ref<SphereCollider> ball = FilterObject(*one->object))
            Lift(*ball);
}

std::optional<Vector3> WaterBuoyancy::FindSurface(Vector3 center, float radius) const
{
    const Vector3 up = transform().Up();
    const LayerMask water{1u << object->layer};
    RayHit hit;
    if (Physics::CastRay(center, -up, hit, radius, water) || Physics::CastRay(center + up * radius, -up, hit, radius, water))
        return hit.point;
    return {};
}

void WaterBuoyancy::Lift(const SphereCollider& ball) const
{
    const Ref<RigidBody> body = ball.object->Get<RigidBody>();
    if (!body)
        return;
    const Vector3 center = ball.transform().ToWorldPoint(ball.center);
    const float radius = ball.radius * ball.transform().LocalScale().x;
    float submerged = 4 / 3.f * Pi * radius * radius * radius; // cubic metres

    if (const auto surface = FindSurface(center, radius)) {
        const Vector3 toSurface = *surface - center;
        const float height = radius - glm::length(toSurface);
        const float cap = height * height * Pi / 3 * (3 * radius - height);
        submerged = glm::dot(toSurface, transform().Up()) > 0 ? submerged - cap : cap;
    } else if (const auto box = object->Get<BoxCollider>(); !box || !BoxColliderOverlapsPoint::OverlapsPoint(*box, center))
        return;
    body->AddForce(-Normalize(Physics::gravity) * (submerged * density) - body->Velocity() * (damper * body->mass));
}

// Effects

void OnCollisionEffect::OnContactStart(const Contact& contact)
{
    if (m_TagName.empty() || contact.own->object->tag == m_TagName)
        for (const ContactPoint& point : contact.points)
            m_CollisionEffect.Spawn(point.position);
}
