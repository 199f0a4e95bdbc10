#include "Movers.h"
#include "engine/animation/TweenPath.h"
#include "engine/physics/Physics.h"

REGISTER(GenericMover)
REGISTER(GenericSplineFollower)

void GenericMover::OnTriggerStay(Collider& other)
{
    if (const Ref<RigidBody> body = other.Body(); body && !other.trigger && LayerFilter.Has(other.object->layer))
        m_Inside.insert(body);
}

void GenericMover::OnPhysicsStep()
{
    const Vector3 way = InLocalSpace ? transform().ToWorldVector(frameDisplacement) : frameDisplacement;
    for (const Ref<RigidBody>& body : std::exchange(m_Inside, {}))
        if (body) {
            const Vector3 place = body->Position() + way;
            usePhysics ? body->transform().SetPosition(place) : body->SetPosition(place);
        }
}

void GenericSplineFollower::ProcessCollision(Collider& other)
{
    const Ref<TweenPath> path = object->Get<TweenPath>();
    if (path && LayerFilter.Has(other.object->layer))
        FollowPath(other.transform(), *path);
}
