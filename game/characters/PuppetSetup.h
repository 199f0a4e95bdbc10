#pragma once
#include "engine/physics/Joints.h"
#include "engine/physics/Physics.h"

using namespace engine;

// The parts and dimensions of an ape's body.
class PuppetSetup : public Component {
public:
    Ref<Collider> PlayerTriggerCollider;
    Vector3 HangAnchor;           // where it holds the object from which it hangs, in the arm's local space
    float GroundCheckRaySize = 1; // metres: length of the rays that search for the ground
    LayerMask GroundLayerMask = LayerMask::Of({"Default", "GameplayGround", "Wall"});
    Ref<RigidBody> PlayerCapsule;      // represents the ape while it is on its feet
    float GroundLandingDistance = .5f; // metres above the ground at which a thrown ape starts to land
    Ref<::HingeJoint> HingeJoint;      // holds a wobbling ape to the ground
    Ref<Transform> GroundCheckTransformLegs, GroundCheckTransformHead;
    float GroundCheckRaySizeAnimOffset = 0; // metres by which the animation detects a landing earlier

    CLASS(PuppetSetup, Component, PlayerTriggerCollider, HangAnchor, GroundCheckRaySize, GroundLayerMask, PlayerCapsule,
          GroundLandingDistance, HingeJoint, GroundCheckTransformLegs, GroundCheckTransformHead, GroundCheckRaySizeAnimOffset)
};
