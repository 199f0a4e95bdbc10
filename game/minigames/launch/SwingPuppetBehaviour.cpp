#include "SwingPuppetBehaviour.h"

REGISTER(SwingPuppetBehaviour)

void SwingPuppetBehaviour::OnCreate()
{
    BasePuppetBehaviour::OnCreate();
    GroundRayMode = EGroundRayMode::WorldDown;
    LandsWhenNearGround = false; // the ground throws apes up, or ends the flight
    using P = SwingPuppetBehaviour;
    CreateCoroutineState(ESwingPuppetState::HangingNoStop, {}, {this, &P::HangingNoStopOnEnter}, {this, &P::HangingOnExit},
                         {this, &P::HangingFixedUpdate}, {this, &P::AlignPlayerCapsuleWithRagdoll});
    for (const Group trunk : {Group::Hips, Group::Spine})
        for (const Ref<RigidBody>& body : GetMuscleBodies(trunk))
            body->constraints = staysInPlane; // keeps faces towards the camera
    m_Face = Root()->object->Get<HeadLookAt>();
    m_Chest = GetBoneTransform(Bone::SPINE01)->transform();
}

// A whirling ape is upside down half of the time, when its face is hard to read, so its neck tilts the head. The rest of the ape is drawn
// where its bodies are, or it would hit balls that it seems to miss.
void SwingPuppetBehaviour::OnAfterFrame()
{
    constexpr float most = 60, quick = 300; // degrees; degrees per second
    BasePuppetBehaviour::OnAfterFrame();
    if (!m_Face)
        return;
    const bool isThrown = Rig()->Mode() == RagdollRigMode::Active; // in other modes, the bodies would follow the tilted head
    m_Face->neck = isThrown ? m_Chest : nullptr;
    m_Face->tilt = isThrown ? MoveTowards(m_Face->tilt, most, quick * Time::delta) : 0;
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

// The ape hangs in the air until it plays. With its capsule, it would fall.
Routine SwingPuppetBehaviour::RespawnOnEnterCR(FSMState* from)
{
    SetRagdollRigMode(RagdollRigMode::Kinematic);
    Rig()->pinWeight = 1;
    SetAllMuscleWeights(1, 1);
    EnablePlayerCapsule(false);
    co_await BasePuppetBehaviour::RespawnOnEnterCR(from);
    ChangeState(EBasePuppetState::Animated);
}
