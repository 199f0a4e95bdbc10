#include "HoldJumpPuppetBehaviour.h"

REGISTER(HoldJumpPuppetBehaviour)

void HoldJumpPuppetBehaviour::OnCreate()
{
    BasePuppetBehaviour::OnCreate();
    CreateState(EHoldJumpPuppetState::Running);
}

float HoldJumpPuppetBehaviour::GroundDistance() const
{
    const ::PuppetSetup& setup = *PuppetSetup();
    const float raised = setup.GroundCheckRaySize * .2f; // an ape whose feet are at most this far below an edge stands on it
    constexpr float sight = 100;
    RayHit ground;
    const Vector3 from = setup.PlayerCapsule->Position() + Up * raised;
    return Physics::CastRay(from, -Up, ground, sight, setup.GroundLayerMask, Triggers::Ignore) ? ground.distance - raised : Infinity;
}
