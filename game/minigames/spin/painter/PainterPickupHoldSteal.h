#pragma once
#include "game/framework/players/PickupHoldCollide.h"

// Drags the bucket along: held up, it would hide face and crown.
class PainterPickupHoldSteal : public PickupHoldCollide {
protected:
    Ref<Transform> GetObjectParent() const override { return PlaceOf(m_BoneForBucket); }
    Vector3 GetObjectPos() const override { return GetObjectParent()->ToWorldPoint(m_BucketPosOffset); }
    Quaternion GetObjectRot() const override { return GetObjectParent()->Rotation() * Euler(m_BucketLocalEulerAngles); }

private:
    Bone m_BoneForBucket = Bone::ROOT;
    Vector3 m_BucketPosOffset{0}, m_BucketLocalEulerAngles{0}; // in its space; degrees

    CLASS(PainterPickupHoldSteal, PickupHoldCollide, m_BoneForBucket, m_BucketPosOffset, m_BucketLocalEulerAngles)
};
