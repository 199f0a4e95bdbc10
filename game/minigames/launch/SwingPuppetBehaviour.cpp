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

void SwingPuppetBehaviour::OnAfterFrame()
{
    constexpr float quick = 5; // share in a second
    BasePuppetBehaviour::OnAfterFrame();
    m_Shows = MoveTowards(m_Shows, Rig()->Mode() == RagdollRigMode::Active ? 1.f : 0.f, quick * Time::delta);
    Rig()->turned = Upright();
}

// Whoever is whirled round is on its head half of the time, and a face upside down is none: it hurries through there. Its bodies know
// nothing of it.
Quaternion SwingPuppetBehaviour::Upright() const
{
    constexpr float leans = .2f; // times as far as its body, when that is nearly upright
    const Vector3 head = Pelvis()->Rotation() * Up;
    const float half = std::atan2(head.x, head.y) / 2;
    const float seen = std::atan2(leans * std::sin(half), std::cos(half));
    return AngleAxis(glm::degrees(2 * (half - seen)) * m_Shows, Forward);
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
