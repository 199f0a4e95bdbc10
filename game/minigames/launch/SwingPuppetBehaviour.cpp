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
    for (const Group trunk : {Group::Hips, Group::Spine})
        for (const Ref<RigidBody>& body : GetMuscleBodies(trunk))
            body->constraints = staysInPlane; // faces look at the camera
    m_Face = Root()->object->Get<FaceShower>();
    m_Chest = GetBoneTransform(Bone::SPINE01)->transform();
}

// Whoever is whirled round is on its head half of the time, and a face upside down is none: its neck helps. All else is seen as it lies,
// or it would hit balls that it seems to miss.
void SwingPuppetBehaviour::OnAfterFrame()
{
    constexpr float most = 60, quick = 300; // degrees; degrees a second
    BasePuppetBehaviour::OnAfterFrame();
    if (!m_Face)
        return;
    const bool isThrown = Rig()->Mode() == RagdollRigMode::Active; // else its bodies would follow its head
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
