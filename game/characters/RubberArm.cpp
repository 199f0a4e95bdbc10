#include "RubberArm.h"

RubberArm::RubberArm(const BasePuppetBehaviour& puppet, bool isLeft)
{
    using enum AvatarSkeletonInfo::SkeletonBones;
    const auto bone = [&](AvatarSkeletonInfo::SkeletonBones left, AvatarSkeletonInfo::SkeletonBones right) -> Ref<Transform> {
        const Ref<SceneObject> joint = puppet.GetBoneTransform(isLeft ? left : right);
        for (const Muscle& muscle : puppet.Rig()->muscles)
            if (muscle.joint == joint)
                return Ref<Transform>(&muscle.target->transform());
        throw Error("The ragdoll has no muscle for the arm bone " + joint->name);
    };
    m_Upper = bone(ARM_UPPER_L, ARM_UPPER_R);
    m_Lower = bone(ARM_LOWER_L, ARM_LOWER_R);
    m_Hand = bone(HAND_TOP_L, HAND_TOP_R)->Parent(); // the bones found are those of the fingers
}

void RubberArm::Relax()
{
    m_Upper->SetLocalScale(Vector3(m_Scale));
    m_Hand->SetLocalScale(Vector3(m_HandScale));
}

void RubberArm::Reach(Vector3 place, float part, Vector3 bendsTo)
{
    Relax();
    const Vector3 shoulder = Shoulder(), elbow = m_Lower->Position();
    const Vector3 grip = Lerp(Hand(), place, part), way = grip - shoulder;
    const float half = glm::length(way) / 2, bone = glm::distance(shoulder, elbow);
    const Vector3 bend = Lerp(elbow, shoulder + way * .5f + bendsTo * std::sqrt(std::max(0.f, bone * bone - half * half)), part);
    m_Upper->SetRotation(FromToRotation(elbow - shoulder, bend - shoulder) * m_Upper->Rotation());
    m_Lower->SetPosition(bend);
    m_Lower->SetRotation(FromToRotation(Hand() - bend, grip - bend) * m_Lower->Rotation());
    if (half > bone) { // stretch the whole arm evenly and keep it plump; the hand keeps its size
        const float longer = half / bone, thicker = std::pow(longer, .2f);
        const Vector3 stretch(thicker, longer, thicker);
        m_Upper->SetLocalScale(stretch * m_Scale);
        m_Hand->SetLocalScale(m_HandScale / stretch);
        m_Lower->SetPosition(bend);
    }
    m_Hand->SetPosition(grip);
}

void RubberArm::Grip(Vector3 place, Vector3 along)
{
    const Vector3 middle(0, -.05f, 0); // middle of the fist, relative to the wrist
    Reach(place);
    const Vector3 hole = m_Hand->Forward(); // direction through the bent fingers
    const Quaternion turn = FromToRotation(hole, glm::dot(hole, along) < 0 ? -along : along) * m_Hand->Rotation();
    m_Hand->SetRotation(turn);
    Reach(place - (m_Hand->ToWorldPoint(middle) - Hand()));
    m_Hand->SetRotation(turn);
}
