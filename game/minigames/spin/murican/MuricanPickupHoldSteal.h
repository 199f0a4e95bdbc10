#pragma once
#include "game/minigames/spin/PickupWithArms.h"

// Carries the ball above the ape's head, between both hands.
class MuricanPickupHoldSteal : public PickupWithArms {
public:
    void OnAfterFrame() override;

protected:
    Ref<Transform> GetObjectParent() const override { return BoneTransform(m_BoneForBall); }
    Vector3 GetObjectPos() const override { return GetObjectParent()->ToWorldPoint(m_BallPosOffset); }
    Quaternion GetObjectRot() const override { return GetObjectParent()->Rotation() * Euler(m_TargetRotationEuler); }

private:
    Bone m_BoneForBall = Bone::ROOT;
    Vector3 m_BallPosOffset{0}, m_TargetRotationEuler{0}; // in the bone's space; rotation in degrees

    CLASS(MuricanPickupHoldSteal, PickupWithArms, m_BoneForBall, m_BallPosOffset, m_TargetRotationEuler)
};
