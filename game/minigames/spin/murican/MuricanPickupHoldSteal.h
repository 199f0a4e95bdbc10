#pragma once
#include "game/characters/RubberArm.h"
#include "game/framework/players/PickupHoldCollide.h"

class ServerPlayer;

// Carries the ball about, above its head and between both hands.
class MuricanPickupHoldSteal : public PickupHoldCollide {
public:
    static constexpr int order = 200; // the ragdoll has shown the ape by then

    void OnFirstFrame() override;
    void OnAfterFrame() override;

protected:
    Ref<Transform> GetObjectParent() const override { return PlaceOf(m_BoneForBall); }
    Vector3 GetObjectPos() const override { return GetObjectParent()->ToWorldPoint(m_BallPosOffset); }
    Quaternion GetObjectRot() const override { return GetObjectParent()->Rotation() * Euler(m_TargetRotationEuler); }

private:
    Bone m_BoneForBall = Bone::ROOT;
    Vector3 m_BallPosOffset{0}, m_TargetRotationEuler{0}; // in its space; degrees

    Ref<ServerPlayer> m_Player;
    RubberArm m_Left, m_Right;

    CLASS(MuricanPickupHoldSteal, PickupHoldCollide, m_BoneForBall, m_BallPosOffset, m_TargetRotationEuler)
};
