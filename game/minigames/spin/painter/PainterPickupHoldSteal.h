#pragma once
#include "game/framework/players/PickupHoldCollide.h"

// Carries the bucket behind the head: above it, it would hide face and crown.
class PainterPickupHoldSteal : public PickupHoldCollide {
protected:
    Ref<Transform> GetObjectParent() const override { return &transform(); }
    Vector3 GetObjectPos() const override { return transform().ToWorldPoint(m_BucketPosOffset); }
    Quaternion GetObjectRot() const override { return transform().Rotation() * Euler(m_BucketLocalEulerAngles); }

private:
    Vector3 m_BucketPosOffset{0}, m_BucketLocalEulerAngles{0}; // in the player's own space; degrees

    CLASS(PainterPickupHoldSteal, PickupHoldCollide, m_BucketPosOffset, m_BucketLocalEulerAngles)
};
