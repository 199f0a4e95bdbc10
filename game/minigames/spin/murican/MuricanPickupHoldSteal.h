#pragma once
#include "game/framework/players/PickupHoldCollide.h"

// Carries the ball about.
class MuricanPickupHoldSteal : public PickupHoldCollide {
protected:
    Ref<Transform> GetObjectParent() const override { return PlaceOf(m_BoneForBall); }
    Vector3 GetObjectPos() const override { return GetObjectParent()->ToWorldPoint(m_BallPosOffset); }
    Quaternion GetObjectRot() const override { return GetObjectParent()->Rotation() * Euler(m_TargetRotationEuler); }

private:
    Bone m_BoneForBall = Bone::ROOT;
    Vector3 m_BallPosOffset{0}, m_TargetRotationEuler{0}; // in its space; degrees

    CLASS(MuricanPickupHoldSteal, PickupHoldCollide, m_BoneForBall, m_BallPosOffset, m_TargetRotationEuler)
};
