#pragma once
#include "engine/physics/Joints.h"
#include "engine/physics/Physics.h"

using namespace engine;

// What belongs to an ape's body, and its sizes.
class PuppetSetup : public Component {
public:
    Ref<Collider> PlayerTriggerCollider;
    Vector3 HangAnchor;           // where what it hangs on is held, in the arm's frame
    float GroundCheckRaySize = 1; // metres; rays look for the ground so far
    LayerMask GroundLayerMask = LayerMask::Of({"Default", "GameplayGround", "Wall"});
    Ref<RigidBody> PlayerCapsule;      // stands for the ape while it is on its feet
    float GroundLandingDistance = .5f; // who was thrown lands so near above the ground
    Ref<::HingeJoint> HingeJoint;      // holds those who wobble to the ground
    Ref<Transform> GroundCheckTransformLegs, GroundCheckTransformHead;
    float GroundCheckRaySizeAnimOffset = 0; // by this much earlier a landing is seen

    CLASS(PuppetSetup, Component, PlayerTriggerCollider, HangAnchor, GroundCheckRaySize, GroundLayerMask, PlayerCapsule,
          GroundLandingDistance, HingeJoint, GroundCheckTransformLegs, GroundCheckTransformHead, GroundCheckRaySizeAnimOffset)
};
