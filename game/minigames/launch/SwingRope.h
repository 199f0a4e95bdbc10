#pragma once
#include "engine/physics/Joints.h"
#include "game/foundation/Motion.h"
#include "SwingSling.h"

class SwingRules;

// Holds one ape on a sling and whirls it round. A segment hangs beside the part that turns, held by a hinge that drags it along, and holds
// the ape between its shoulders. By its waist it would fold up and show its back; by the arm that one sees it would whirl better one way
// round than the other, and in games for two teams one side would win more often.
class SwingRope : public BRGameObject {
public:
    void AttachPlayer(SwingPlayer& player, bool isFake, SwingSling::ESwingSlingRotation expected); // a fake one is only looked at
    void ReattachPlayer();
    void ReleasePlayer(); // and is gone

    bool IsConnected() const { return m_IsConnected; } // else the arm has just got there
    int place = 0;                                     // on the sling: whoever is not the first there hangs farther away
    void ShowLasso(Vector3 from, Vector3 to);          // from the hand to the sling's rim, while the arm is too short
    float RotationRate() const { return m_HanggingPart->RotationRateDegrees(); } // degrees a second, clockwise

    void OnPhysicsStep() override;

private:
    const SwingSling& Sling() const { return *object->InParents<SwingSling>(); }
    Vector3 Neck() const;
    bool IsDue() const;
    void ReallyAttachPlayer();
    void CalculateRPS();
    void Accelerate();
    void PullIn();

    Ref<RotateLocalAxis> m_HanggingPart; // beside the segment: below it, it would be dragged along twice
    Ref<RigidBody> m_Segment;
    Ref<HingeJoint> m_HangingJoint;  // from the segment to what turns
    Ref<Joint> m_Joint;              // … to the ape
    Ref<SceneObject> m_Loop, m_Line; // a lasso; their up is the way

    Ref<SwingPlayer> m_AttachedPlayer;
    Ref<SwingRules> m_Rules;
    SwingSling::ESwingSlingRotation m_ExpectedRotation = SwingSling::ESwingSlingRotation::Auto;
    bool m_IsFakeRope = false, m_IsConnected = false;
    double m_InitialConnectionTime = 0; // game time
    float m_InitialDistance = 0;        // metres
    float m_Length = 0;                 // metres from the sling to the neck

    CLASS(SwingRope, BRGameObject, m_HanggingPart, m_Segment, m_HangingJoint, m_Joint, m_Loop, m_Line)
};
