#pragma once
#include "game/framework/players/PickupHoldCollide.h"

// Carries the ball about.
class MuricanPickupHoldSteal : public PickupHoldCollide {
protected:
    Ref<Transform> GetObjectParent() const override { return &transform(); }
    Vector3 GetObjectPos() const override { return transform().ToWorldPoint(m_BallPosOffset); }
    Quaternion GetObjectRot() const override { return transform().Rotation() * Euler(m_TargetRotationEuler); }

private:
    Vector3 m_BallPosOffset{0}, m_TargetRotationEuler{0}; // in the player's own space; degrees

    CLASS(MuricanPickupHoldSteal, PickupHoldCollide, m_BallPosOffset, m_TargetRotationEuler)
};
