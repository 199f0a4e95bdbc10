#include "WobblyBehaviour.h"
#include "engine/platform/Input.h"
#include "engine/render/Graphics.h"
#include "game/framework/players/ServerPlayer.h"

static constexpr int leavingFrames = 4; // frames after a jump in which the ground is still near

// A body on a hinge

bool HingedBody::FindsGround(Vector3 place, float above, float way, LayerMask layers, RayHit& ground) const
{
    const Vector3 from = place + Up * (way * above);
    Graphics::DebugLine(from, from - Up * way);
    return Physics::CastRay(from, -Up, ground, way, layers, Triggers::Ignore);
}

void HingedBody::Land()
{
    m_Hinge->transform().SetPosition(m_Body->Position());
    m_Hinge->object->SetActive(true);
    const float angle = Angle(m_Body->Rotation(), Euler(0, 1, 0));
    Log::Write(LogKind::Log, "landing angle: " + ToText(angle));
    const bool leansLeft = glm::dot(m_Body->Rotation() * Up, -Right) > 0;
    const float upright = leansLeft ? angle : -angle; // the hinge measures angles from the current pose
    m_Hinge->spring.targetAngle = upright;
    m_Hinge->limits = {m_Limits.min + upright, m_Limits.max + upright};
}

void HingedBody::Leap(float force)
{
    m_Hinge->object->SetActive(false);
    const Vector3 impulse = m_Body->Rotation() * Up * force;
    m_Body->AddForce(impulse, ForceMode::Impulse);
    Graphics::DebugLine(m_Body->Position(), m_Body->Position() + impulse, {1, 0, 0}, 2);
}

static Routine MoveHingeJointToPos(Ref<Transform> hinge, Vector3 to, float duration)
{
    co_await EndOfFrame();
    for (float progress = 0; progress < 1;) {
        progress += Time::delta / duration;
        hinge->SetPosition(Lerp(hinge->Position(), to, Clamp01(progress)));
        co_await NextFrame();
    }
}

void HingedBody::GlideToHeight(float y, Component& on) const
{
    constexpr float duration = .2f; // seconds
    const Vector3 at = m_Hinge->transform().Position();
    on.StartRoutine(MoveHingeJointToPos(&m_Hinge->transform(), {at.x, y, at.z}, duration));
}

// A simple body

REGISTER(WobbleSimple)

void WobbleSimple::OnFrame()
{
    RayHit ground;
    if (m_Hinged.FindsGround(transform().Position(), .8f, groundCheckRaySize, AllLayers, ground) && !m_OnGround) {
        m_Hinged.Land();
        m_OnGround = true;
    }
    if (m_OnGround && Input::Down(Key::Space)) {
        m_Hinged.Leap(jumpForce);
        m_OnGround = false;
    }
}

// An ape

REGISTER(WobblyBehaviour, ShootPlayer)

void WobblyBehaviour::OnCreate()
{
    BRFiniteStateMachine::OnCreate();
    CreateCoroutineState(EWobblyState::OnTheGround, {}, {this, &WobblyBehaviour::WaitCR});
    CreateCoroutineState(EWobblyState::InTheAir, {this, &WobblyBehaviour::LookForGround}, {this, &WobblyBehaviour::WaitCR});
    m_Hinged = {m_HingeJoint, m_WobblyRigidBody};
    m_Bodies = m_Puppet->object->AllInChildren<RigidBody>(true);
    if (const auto player = object->InParents<ServerPlayer>(true))
        for (const Ref<RigidBody>& body : m_Bodies)
            body->object->tag = player->object->tag;
    m_Puppet->SetMode(RagdollRigMode::Active);
    TargetAnimator()->SetBool("LookAround", true);
    SetPlayersCollision(true);
}

void WobblyBehaviour::SetPlayersCollision(bool on)
{
    for (const Ref<RigidBody>& body : m_Bodies)
        body->object->layer = Layer(on ? "GamePlayer" : "NoPlayerCollision");
}

void WobblyBehaviour::SetOnlyHandsRagdoll(float stiffness)
{
    using enum RagdollMuscleGroup;
    for (const RagdollMuscleGroup firm : {Spine, Head, Leg})
        m_Puppet->SetGroupWeights(firm, 1, 1);
    for (const RagdollMuscleGroup limp : {Arm, Hand})
        m_Puppet->SetGroupWeights(limp, stiffness, stiffness);
}

void WobblyBehaviour::ShootPlayer()
{
    m_Hinged.Leap(m_JumpForce);
    m_Hinged.DelayLanding(leavingFrames);
    ChangeState(EWobblyState::InTheAir);
}

void WobblyBehaviour::LookForGround()
{
    RayHit ground;
    if (!m_Hinged.FindsGround(m_GroundCheckTransform->Position(), .2f, groundCheckRaySize, m_GroundLayer, ground) || !m_Hinged.CanLand())
        return;
    m_Hinged.Land();
    m_Hinged.GlideToHeight(ground.point.y, *this);
    ChangeState(EWobblyState::OnTheGround);
}

// Manual test

REGISTER(WobblyJumpTest)

void WobblyJumpTest::OnFirstFrame()
{
    const auto puppet = object->Get<WobblyBehaviour>();
    puppet->SetPlayersCollision(true);
    puppet->SetOnlyHandsRagdoll(.15f);
}

void WobblyJumpTest::OnFrame()
{
    RayHit ground;
    const bool isNear = m_Hinged.FindsGround(groundCheckTransform->Position(), .2f, groundCheckRaySize, groundLayer, ground);
    if (isNear && !m_OnGround && m_Hinged.CanLand()) {
        m_Hinged.Land();
        m_Hinged.GlideToHeight(0, *this);
        m_OnGround = true;
    }
    if (Input::Down(Key::Space)) {
        m_Hinged.Leap(m_JumpForce);
        m_Hinged.DelayLanding(leavingFrames);
        m_OnGround = false;
    }
}
