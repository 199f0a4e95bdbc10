#include "Movers.h"
#include "engine/animation/TweenPath.h"
#include "engine/physics/Physics.h"

REGISTER(GenericMover)
REGISTER(GenericSplineFollower)

void GenericMover::OnTriggerEnter(Collider& other)
{
    const Ref<RigidBody> body = other.Body();
    if (body && !other.trigger && LayerFilter.Has(other.object->layer))
        m_Inside.Add(other, body->object);
}

void GenericMover::OnPhysicsStep()
{
    m_Inside.RemoveMissing();
    const Vector3 way = InLocalSpace ? transform().ToWorldVector(frameDisplacement) : frameDisplacement;
    for (const Ref<SceneObject>& moved : m_Inside.Owners())
        if (const Ref<RigidBody> body = moved->Get<RigidBody>()) {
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
