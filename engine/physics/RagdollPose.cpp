#include "RigState.h"

namespace engine {
static constexpr float fastestPose = 12;  // metres per second, relative to the root
static constexpr float farthestBlend = 3; // metres; over a longer distance, the shown pose jumps

void RigState::ReadTargets()
{
    const BodyPose back = RootPose().Inverse();
    for (Limb& limb : m_Limbs) {
        const Transform& bone = limb.muscle->target->transform();
        const BodyPose target = back * BodyPose{bone.Position(), bone.Rotation()};
        if (Time::delta > 0) {
            limb.targetVelocity = (target.position - limb.target.position) / Time::delta;
            limb.targetSpin = RotationVector(target.rotation * glm::conjugate(limb.target.rotation)) / Time::delta;
            // A jump to a new pose is not a movement. With its velocity, limbs would whip if the ape went limp at that moment.
            if (std::exchange(limb.isNew, false) || glm::length(limb.targetVelocity) > fastestPose)
                limb.targetVelocity = limb.targetSpin = Vector3(0);
        }
        limb.target = {target.position, glm::normalize(target.rotation)};
    }
}

void RigState::RestoreAnimatedPose()
{
    if (!std::exchange(m_IsMapped, false))
        return;
    FindBodies();
    for (Limb& limb : m_Limbs)
        if (limb.muscle->target) {
            Transform& bone = limb.muscle->target->transform();
            bone.SetLocalRotation(limb.animatedRotation);
            if (&limb == &m_Limbs[0])
                bone.SetLocalPosition(limb.animatedPosition);
        }
}

void RigState::ShowPose()
{
    World& world = World::Get();
    world.Sync();
    FindBodies();
    if (m_Limbs.empty())
        return;
    ReadTargets();
    m_IsMapped = true;

    // When the rig leaves the simulation, blend from the last shown pose to the animated one, relative to the root. Entering the simulation
    // needs no blend, because the bodies start in the shown pose.
    const BodyPose root = RootPose();
    if (std::exchange(m_IsBlendDue, false) && m_ShownPelvis) {
        const BodyPose lay = root.Inverse() * *m_ShownPelvis;
        m_BlendLeft = glm::length(lay.position) < farthestBlend ? rig.blendTime : 0;
        for (Limb& limb : m_Limbs)
            limb.left = limb.shown;
        m_LeftPelvis = lay;
    }
    const float left = rig.blendTime > 0 ? Clamp01(m_BlendLeft / rig.blendTime) : 0, part = left * left * (3 - 2 * left);
    m_BlendLeft = std::max(0.f, m_BlendLeft - Time::delta);

    for (Limb& limb : m_Limbs) {
        const bool isPelvis = &limb == &m_Limbs[0];
        Transform& bone = limb.muscle->target->transform();
        limb.animatedRotation = bone.LocalRotation();
        limb.animatedPosition = bone.LocalPosition();
        const float mapping = IsActive() ? Clamp01(limb.muscle->mappingWeight) : 0;
        const BodyPose body = world.InterpolatedPose(*limb.body);
        const Quaternion turn = rig.shownTilt * rig.shownRotation * body.rotation;
        if (isPelvis && rig.shownTilt != Quaternion(1, 0, 0, 0))
            bone.SetRotation(rig.shownTilt * bone.Rotation());
        if (mapping > 0) {
            if (isPelvis)
                bone.SetPosition(Lerp(bone.Position(), body.position, mapping));
            bone.SetRotation(Slerp(bone.Rotation(), turn, mapping));
        }
        if (part > 0 && isPelvis) {
            const BodyPose lay = root * m_LeftPelvis;
            bone.SetPosition(Lerp(bone.Position(), lay.position, part));
            bone.SetRotation(Slerp(bone.Rotation(), lay.rotation, part));
        } else if (part > 0)
            bone.SetLocalRotation(Slerp(bone.LocalRotation(), limb.left, part));
        limb.shown = bone.LocalRotation();
        if (isPelvis)
            m_ShownPelvis = BodyPose{bone.Position(), bone.Rotation()};
    }
    MoveJointsToBones();
}

void RigState::MoveJointsToBones()
{
    for (size_t i = 0; i < rig.m_Joints.size() && i < rig.m_Bones.size(); ++i)
        if (Transform* joint = rig.m_Joints[i].Get(), *bone = rig.m_Bones[i].Get(); joint && bone) {
            joint->SetPosition(bone->Position());
            joint->SetRotation(bone->Rotation());
        }
    for (Limb& limb : m_Limbs)
        World::Get().RememberTransform(*limb.body);
}
}
