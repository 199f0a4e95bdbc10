#pragma once
#include "game/characters/RubberArm.h"
#include "game/framework/players/PickupHoldCollide.h"

class PainterPlayer;

// Drags the bucket along by its handle: held up, it would hide face and crown.
class PainterPickupHoldSteal : public PickupHoldCollide {
public:
    static constexpr int order = 200; // the ragdoll has shown the ape by then

    void OnFirstFrame() override;
    void OnAfterFrame() override;

protected:
    Ref<Transform> GetObjectParent() const override { return PlaceOf(m_BoneForBucket); }
    Vector3 GetObjectPos() const override { return GetObjectParent()->ToWorldPoint(m_BucketPosOffset); }
    Quaternion GetObjectRot() const override { return GetObjectParent()->Rotation() * Euler(m_BucketLocalEulerAngles); }

private:
    Bone m_BoneForBucket = Bone::ROOT;
    Vector3 m_BucketPosOffset{0}, m_BucketLocalEulerAngles{0}; // in its space; degrees

    Ref<PainterPlayer> m_Player;
    RubberArm m_Left, m_Right;
    float m_LeftHolds = 0, m_RightHolds = 0; // 0: as the ape is posed … 1: the hand is on the handle

    CLASS(PainterPickupHoldSteal, PickupHoldCollide, m_BoneForBucket, m_BucketPosOffset, m_BucketLocalEulerAngles)
};
