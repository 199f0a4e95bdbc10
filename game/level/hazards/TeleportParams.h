#pragma once
#include "engine/physics/RigidBody.h"

using namespace engine;

// How a teleport changes a player's velocity.
struct TeleportParams {
    enum class EVelocityHandling {
        KeepVelocities,
        ResetVelocities,
        PortalBehaviour // map the velocity from the entry portal to the exit portal
    };

    EVelocityHandling VelocityHandling = EVelocityHandling::KeepVelocities;
    Ref<Transform> EnterPortal, ExitPortal;
    Vector3 EnterPortalNormal;         // in the entry's local space; zero: its forward axis
    bool TransformOrientation = false; // also rotate the body
    Vector3 AddedVelocity;             // metres per second, added last

    void TransformVelocity(RigidBody& body) const;          // from the entry portal to the exit portal
    void Apply(RigidBody& body, bool mayTurn = true) const; // applies all settings above
};
