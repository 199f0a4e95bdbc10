#include "SwingPuppetBehaviour.h"

REGISTER(SwingPuppetBehaviour)

void SwingPuppetBehaviour::OnCreate()
{
    BasePuppetBehaviour::OnCreate();
    GroundRayMode = EGroundRayMode::WorldDown;
    LandsWhenNearGround = false; // what is down there throws it up, or ends the flight
    using P = SwingPuppetBehaviour;
    CreateCoroutineState(ESwingPuppetState::HangingNoStop, {}, {this, &P::HangingNoStopOnEnter}, {this, &P::HangingOnExit},
                         {this, &P::HangingFixedUpdate}, {this, &P::AlignPlayerCapsuleWithRagdoll});

    constexpr int staysInPlane = 8 | 16 | 32; // no depth, and turning only about it: faces look at the camera
    for (const Group trunk : {Group::Hips, Group::Spine})
        for (const Ref<RigidBody>& body : GetMuscleBodies(trunk))
            body->constraints = staysInPlane;
}

Routine SwingPuppetBehaviour::HangingNoStopOnEnter(FSMState*)
{
    HangLimply();
    co_await NextFrame();
}

void SwingPuppetBehaviour::HangingOnExit(FSMState*)
{
    Rig()->pinWeight = 1;
    SetAnimationParameter("LeftHandClosed", false);
}

// It hangs in the air until it plays: a capsule would fall.
Routine SwingPuppetBehaviour::RespawnOnEnterCR(FSMState* from)
{
    SetRagdollRigMode(RagdollRigMode::Kinematic);
    Rig()->pinWeight = 1;
    SetAllMuscleWeights(1, 1);
    EnablePlayerCapsule(false);
    co_await BasePuppetBehaviour::RespawnOnEnterCR(from);
    ChangeState(EBasePuppetState::Animated);
}
