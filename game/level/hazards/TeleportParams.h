#pragma once
#include "engine/physics/RigidBody.h"

using namespace engine;

// How a player goes through a teleport: what becomes of its speed.
struct TeleportParams {
    enum class EVelocityHandling {
        KeepVelocities,
        ResetVelocities,
        PortalBehaviour // leaves one portal as it came into the other
    };

    EVelocityHandling VelocityHandling = EVelocityHandling::KeepVelocities;
    Ref<Transform> EnterPortal, ExitPortal;
    Vector3 EnterPortalNormal;         // in the entry's own axes; zero: its forward
    bool TransformOrientation = false; // turns the body as well
    Vector3 AddedVelocity;             // metres a second, afterwards

    void TransformVelocity(RigidBody& body) const;          // from the one portal to the other
    void Apply(RigidBody& body, bool mayTurn = true) const; // all of the above
};
