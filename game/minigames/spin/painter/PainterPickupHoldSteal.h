#pragma once
#include "game/minigames/spin/PickupWithArms.h"

// Drags the bucket along by its handle. If the ape held it up, it would hide face and crown.
class PainterPickupHoldSteal : public PickupWithArms {
public:
    void OnAfterFrame() override;

protected:
    Ref<Transform> GetObjectParent() const override { return BoneTransform(m_BoneForBucket); }
    Vector3 GetObjectPos() const override { return GetObjectParent()->ToWorldPoint(m_BucketPosOffset); }
    Quaternion GetObjectRot() const override { return GetObjectParent()->Rotation() * Euler(m_BucketLocalEulerAngles); }

private:
    Bone m_BoneForBucket = Bone::ROOT;
    Vector3 m_BucketPosOffset{0}, m_BucketLocalEulerAngles{0}; // in the bone's space; rotation in degrees

    float m_LeftHolds = 0, m_RightHolds = 0; // 0: the arm is as animated … 1: the hand is on the handle

    CLASS(PainterPickupHoldSteal, PickupWithArms, m_BoneForBucket, m_BucketPosOffset, m_BucketLocalEulerAngles)
};
