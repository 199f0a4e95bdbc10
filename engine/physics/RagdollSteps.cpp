#include "AngularSpring.h"
#include "RigState.h"
#include <btBulletDynamicsCommon.h>

namespace engine {
static constexpr float muscleFrequency = 120; // radians per second at full weight
static constexpr float jointFriction = 5;     // per second: damping of the rotation between two limbs; brings limp apes to rest
static constexpr float placement = 1;         // metres; a root that moves further in one step was teleported

void RigState::BeforeForces()
{
    FindBodies();
    World& world = World::Get();
    const BodyPose root = RootPose();
    const BodyPose moved = root * m_LastRoot.Inverse();
    const bool isPlaced = glm::distance(root.position, m_LastRoot.position) > placement;
    m_RootVelocity = m_RootSpin = Vector3(0);
    if (!m_Root && !isPlaced)
        m_RootVelocity = (root.position - m_LastRoot.position) / Time::step;
    m_RootOnBody = m_Root ? m_Root->now.Inverse() * root : BodyPose();

    for (Limb& limb : m_Limbs) {
        BodyState& body = *limb.body;
        limb.pin = Clamp01(rig.pinWeight * limb.muscle->pinWeight);
        limb.strength = Clamp01(rig.muscleWeight * limb.muscle->muscleWeight);
        const BodyPose goal = root * limb.target;
        if (!IsActive()) {
            body.now = goal;
            world.UpdatePose(body);
            continue;
        }
        if (root == m_LastRoot || limb.pin == 0 || !body.isDynamic)
            continue;
        // Something other than the simulation moved the root. Pinned limbs move with it, unless they have been moved already.
        BodyPose along = moved * body.now;
        const auto error = [&](const BodyPose& pose) {
            return glm::distance(pose.position, goal.position) + 1 - std::abs(glm::dot(pose.rotation, goal.rotation));
        };
        if (error(along) >= error(body.now))
            continue;
        const float share = isPlaced ? 1 : limb.pin * limb.pin;
        along = {Lerp(body.now.position, along.position, share), Slerp(body.now.rotation, glm::normalize(along.rotation), share)};
        const BodyPose shift = along * body.now.Inverse();
        body.before = shift * body.before;
        body.now = along;
        world.UpdatePose(body);
    }
}

void RigState::AfterForces()
{
    if (!IsActive())
        return;
    constexpr float step = Time::step;
    const BodyPose root = RootPose();
    Vector3 center = root.position;
    if (m_Root) {
        const btRigidBody& object = *m_Root->object;
        center = m_Root->now * m_Root->massPose.position;
        m_RootVelocity = m_Root->Velocity() + FromBullet(object.getTotalForce()) * (object.getInvMass() * step);
        m_RootSpin = m_Root->Spin();
    }
    const Quaternion turn = FromRotationVector(m_RootSpin * step);
    m_PredictedRoot = {center + m_RootVelocity * step + turn * (root.position - center), glm::normalize(turn * root.rotation)};

    for (Limb& limb : m_Limbs) {
        BodyState& body = *limb.body;
        btRigidBody& object = *body.object;
        limb.correction = limb.spinCorrection = Vector3(0);
        if (limb.pin > 0 && body.isDynamic) {
            // The share of the velocity and pose errors that each step corrects.
            const float share = limb.pin * limb.pin, turnShare = share * limb.strength * limb.strength;
            const BodyPose goal = m_PredictedRoot * limb.target;
            const Vector3 at = body.now * body.massPose.position, goalAt = goal * body.massPose.position;
            const Vector3 wanted = m_RootVelocity + glm::cross(m_RootSpin, goalAt - center) + root.rotation * limb.targetVelocity;
            Vector3 velocity = body.Velocity(), spin = body.Spin();
            velocity += (wanted - velocity) * share;
            spin += (m_RootSpin + root.rotation * limb.targetSpin - spin) * turnShare;
            limb.correction = (goalAt - at - velocity * step) * (share / step);
            const Quaternion turned = FromRotationVector(spin * step) * body.now.rotation;
            limb.spinCorrection = RotationVector(goal.rotation * glm::conjugate(turned)) * (turnShare / step);
            body.Wake();
            body.SetVelocity(velocity + limb.correction);
            body.SetSpin(spin + limb.spinCorrection);
            const btVector3 forces = object.getTotalForce() * (1 - limb.pin);
            object.clearForces();
            object.applyCentralForce(forces);
        }
        limb.aimedVelocity = body.Velocity();
        limb.aimedSpin = body.Spin();
        if (limb.parent < 0)
            continue;

        // Between two fully pinned limbs, a joint would only fight the pose.
        const Limb& parent = m_Limbs[limb.parent];
        const bool isFree = limb.pin < 1 || parent.pin < 1;
        if (limb.joint) {
            JointState& joint = World::StateOf(*limb.joint);
            joint.isLoose = !isFree;
            joint.isUnlimited = limb.pin > 0 || parent.pin > 0;
        }
        if (!isFree) {
            RemoveSpring(limb);
            continue;
        }
        if (!limb.spring) {
            limb.spring = MakeAngularSpring(*parent.body, body);
            World::Get().Bullet().addConstraint(limb.spring.get());
        }
        const Quaternion goal = parent.body->now.rotation * glm::conjugate(parent.target.rotation) * limb.target.rotation;
        SetMuscleSpring(*limb.spring, RotationVector(goal * glm::conjugate(body.now.rotation)), muscleFrequency * limb.strength,
                        jointFriction * std::max(0.f, limb.muscle->damper));
    }
}

// Removes the part of the velocity that only corrected a pose error, except for what a collision has already stopped.
static Vector3 Without(Vector3 velocity, Vector3 aimed, Vector3 correction)
{
    const float length = glm::length(correction);
    if (length < 1e-6f)
        return velocity;
    const Vector3 way = correction / length;
    const float lost = std::clamp(-glm::dot(velocity - aimed, way), 0.f, length);
    return velocity - way * (length - lost);
}

void RigState::AfterStep()
{
    World& world = World::Get();
    const BodyPose root = m_Root ? m_Root->now * m_RootOnBody : RootPose();
    const BodyPose moved = root * m_PredictedRoot.Inverse();
    for (Limb& limb : m_Limbs) {
        BodyState& body = *limb.body;
        if (!IsActive()) {
            body.before = body.now;
            body.now = root * limb.target;
            world.UpdatePose(body);
        } else if (limb.pin > 0 && body.isDynamic) {
            body.SetVelocity(Without(body.Velocity(), limb.aimedVelocity, limb.correction));
            body.SetSpin(Without(body.Spin(), limb.aimedSpin, limb.spinCorrection));
            const float share = limb.pin * limb.pin;
            const BodyPose along = moved * body.now;
            body.now = {Lerp(body.now.position, along.position, share), Slerp(body.now.rotation, glm::normalize(along.rotation), share)};
            world.UpdatePose(body);
        }
    }
    m_LastRoot = root;
}
}
