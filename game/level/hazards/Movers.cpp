#include "Movers.h"
#include "engine/animation/TweenPath.h"
#include "engine/physics/Physics.h"

REGISTER(GenericMover)
REGISTER(GenericSplineFollower)

void GenericMover::OnTriggerEnter(Collider& other)
{
    if (!other.trigger && LayerFilter.Has(other.object->layer))
        m_Inside.insert(other);
}

void GenericMover::OnPhysicsStep()
{
    std::erase_if(m_Inside, [](const Ref<Collider>& collider) { return !collider || !collider->IsActiveAndEnabled(); }); // they never leave
    std::set<Ref<RigidBody>> bodies;
    for (const Ref<Collider>& collider : m_Inside)
        if (const Ref<RigidBody> body = collider->Body())
            bodies.insert(body);
    const Vector3 way = InLocalSpace ? transform().ToWorldVector(frameDisplacement) : frameDisplacement;
    for (const Ref<RigidBody>& body : bodies)
        body->SetPosition(body->Position() + way);
}

void GenericSplineFollower::ProcessCollision(Collider& other)
{
    const Ref<TweenPath> path = object->Get<TweenPath>();
    if (path && LayerFilter.Has(other.object->layer))
        FollowPath(other.transform(), *path);
}
