#pragma once
#include "engine/physics/Joints.h"
#include "game/foundation/Motion.h"
#include "SwingSling.h"

class SwingRules;

// Holds one ape on a sling and whirls it round. The rotating part drags a segment along by a hinge, and the segment holds the ape between
// its shoulders. Held by its waist, the ape would fold up and show its back. Held by its visible arm, it would whirl better in one
// direction than in the other, and in team games one side would win more often.
class SwingRope : public BRGameObject {
public:
    void AttachPlayer(SwingPlayer& player, bool isFake, SwingSling::ESwingSlingRotation expected); // a fake rope is only visual
    void ReattachPlayer();
    void ReleasePlayer(); // and destroys the rope

    bool IsConnected() const { return m_IsConnected; } // false: the arm has only just got to the sling, and nothing pulls yet
    int slot = 0;                                      // index on the sling; apes after the first hang farther away
    void ShowLasso(Vector3 from, Vector3 to);          // from the hand to the sling's rim, if the arm is too short
    float RotationRate() const { return m_HanggingPart->RotationRateDegrees(); } // degrees per second; positive: clockwise

    void OnPhysicsStep() override;

private:
    const SwingSling& Sling() const { return *object->InParents<SwingSling>(); }
    Vector3 Neck() const;
    bool IsDue() const;
    void ReallyAttachPlayer();
    void CalculateRPS();
    void Accelerate();
    void PullIn();

    Ref<RotateLocalAxis> m_HanggingPart; // the rotating part: a sibling of the segment, or the rotation would apply twice
    Ref<RigidBody> m_Segment;
    Ref<HingeJoint> m_HangingJoint;  // from the segment to the rotating part
    Ref<Joint> m_Joint;              // from the segment to the ape
    Ref<SceneObject> m_Loop, m_Line; // the lasso; their up axis points from the hand to the sling

    Ref<SwingPlayer> m_AttachedPlayer;
    Ref<SwingRules> m_Rules;
    SwingSling::ESwingSlingRotation m_ExpectedRotation = SwingSling::ESwingSlingRotation::Auto;
    bool m_IsFakeRope = false, m_IsConnected = false;
    double m_InitialConnectionTime = 0; // game time
    float m_InitialDistance = 0;        // metres
    float m_Length = 0;                 // metres from the sling to the neck

    CLASS(SwingRope, BRGameObject, m_HanggingPart, m_Segment, m_HangingJoint, m_Joint, m_Loop, m_Line)
};
