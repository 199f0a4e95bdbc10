#include "PhysicsActions.h"

REGISTER(RigidbodyForceAction)
REGISTER(RigidbodyTorqueAction)
REGISTER(RigidbodyKinematicAction)
REGISTER(BreakJointAction)

// Pushes

void RigidbodyForceAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    std::vector<Ref<RigidBody>> bodies;
    if (m_ApplyToCollidingObject && triggeringObject)
        bodies = m_ApplyToParentRigidbodies ? triggeringObject->AllInParents<RigidBody>() : triggeringObject->GetAll<RigidBody>();
    bodies.insert(bodies.end(), m_TargetRigidbodies.begin(), m_TargetRigidbodies.end());
    for (const Ref<RigidBody>& body : bodies)
        if (body)
            ApplyForce(*body);
}

void RigidbodyForceAction::ApplyForce(RigidBody& body) const
{
    if (m_StopBeforeApplying)
        body.SetVelocity({});
    Vector3 force = Direction(body);
    if (m_MinRandomMultipliers != Vector3(0) || m_MaxRandomMultipliers != Vector3(0))
        for (int axis = 0; axis < 3; ++axis)
            force[axis] = m_Force[axis] * Random::game.Range(m_MinRandomMultipliers[axis], m_MaxRandomMultipliers[axis]);
    if (m_NormalizeForceVector)
        force = Normalize(force);
    body.AddForce(force * m_ForceMultiplier, m_ForceMode, m_UseRigidbodyLocalSpace ? Space::Local : Space::World);
}

Vector3 RigidbodyForceAction::Direction(const RigidBody& body) const
{
    switch (m_ForceDirectionType) {
    case eRigidBodyForceActionDirectionType::StaticDirection:
        return m_InLocalCoords ? transform().ToWorldDirection(m_Force) : m_Force;
    case eRigidBodyForceActionDirectionType::OppositeVelocity:
        return -body.Velocity();
    case eRigidBodyForceActionDirectionType::InHitDirection:
        return Normalize(body.transform().Position() - transform().Position());
    case eRigidBodyForceActionDirectionType::InDirectionOfObject:
        return TowardsObject(body);
    case eRigidBodyForceActionDirectionType::InVelocityDirection:
        return body.Velocity();
    }
    return {};
}

Vector3 RigidbodyForceAction::TowardsObject(const RigidBody& body) const
{
    if (!m_DirectionObject)
        return {};
    const Vector3 way = m_DirectionObject->transform().Position() - body.transform().Position();
    if (!m_ProportionalToDistance)
        return Normalize(way);
    const float share = m_MaxProportionalDistance > 0 ? Clamp01(1 - glm::length(way) / m_MaxProportionalDistance) : 0;
    return Normalize(way) * share;
}

void RigidbodyTorqueAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    if (const Ref<RigidBody> body = m_ApplyToCollidingObject && triggeringObject ? triggeringObject->Get<RigidBody>() : nullptr)
        ApplyTorque(*body);
    for (const Ref<RigidBody>& body : m_TargetRigidbodies)
        if (body)
            ApplyTorque(*body);
}

void RigidbodyTorqueAction::ApplyTorque(RigidBody& body) const
{
    if (m_StopBeforeApplying)
        body.SetAngularVelocity({});
    body.AddTorque(m_Forward * Random::game.Range(m_MinTorque, m_MaxTorque), m_ForceMode);
}

// Kinematic bodies and joints

void RigidbodyKinematicAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    SetKinematic(m_SetTrue);
}

void RigidbodyKinematicAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    SetKinematic(!m_SetTrue);
}

void RigidbodyKinematicAction::SetKinematic(bool kinematic) const
{
    for (const Ref<RigidBody>& body : m_Rigidbodies)
        if (body) {
            body->kinematic = kinematic;
            if (!kinematic)
                body->Wake();
        }
}

void BreakJointAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    if (m_Joint)
        Destroy(m_Joint);
}
