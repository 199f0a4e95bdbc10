#include "GenericPhysicsController.h"
#include "engine/data/Resources.h"
#include "engine/platform/Input.h"

REGISTER(GenericPhysicsController, callJump, callDash)

Ref<SceneObject> MomentaryEffect::Spawn(Vector3 at) const
{
    if (!effect)
        return {};
    const Ref<SceneObject> made = Instantiate(effect, at + offset, Quaternion(1, 0, 0, 0));
    Destroy(made, time);
    return made;
}

void GenericPhysicsController::OnCreate()
{
    BRMonoBehaviour::OnCreate();
    if (!PhysicsRigidbody)
        PhysicsRigidbody = object->Get<RigidBody>();
    if (!PhysicsCollider)
        PhysicsCollider = object->Get<Collider>();
    using C = GenericPhysicsController;
    BREvents::AddListener(this, &C::OnCallJump);
    BREvents::AddListener(this, &C::OnCallThrow);
    BREvents::AddListener(this, &C::OnDashForward);
    BREvents::AddListener(this, &C::OnInterruptJump);
}

void GenericPhysicsController::callJump() { BREvents::Raise(JumpEvents::CallJump(PlayerID)); }
void GenericPhysicsController::callDash() { BREvents::Raise(JumpEvents::DashForward(PlayerID)); }

void GenericPhysicsController::OnFrame()
{
    if (Input::Down(Key::Space))
        callJump();
    if (Input::Down(Key::LeftControl))
        callDash();
}

void GenericPhysicsController::OnPhysicsStep()
{
    if (JumpCooldownActive) {
        m_JumpCooldownTimer += Time::step;
        JumpCooldownActive = m_JumpCooldownTimer < JumpCooldownTime;
    }
    if (DashCooldownActive) { // the time of a dash only advances during the cooldown
        m_DashCooldownTimer += Time::step;
        m_DashDurationTimer += Time::step;
        DashCooldownActive = m_DashCooldownTimer < m_DashCooldownTime;
    }
    if (m_DashDurationTimer >= DashDurationTime)
        DashBreak();
}

void GenericPhysicsController::OnCallJump(const JumpEvents::CallJump& event)
{
    if (event.m_PlayerID != PlayerID || !CanJump || (InAir && (OnlyJumpIfGrounded || JumpCooldownActive)))
        return;
    BREvents::Raise(JumpEvents::JumpStart(PlayerID));
    constexpr float fromGround = 1.15f;
    PhysicsRigidbody->AddForce(Up * JumpForce * (InAir ? 1 : fromGround), ForceMode::VelocityChange);
    m_JumpStartEffect.Spawn(transform().Position());
    InAir = true;
    if (++m_JumpsCount >= JumpsBeforeCooldown) {
        JumpCooldownActive = true;
        m_JumpCooldownTimer = 0;
        m_JumpsCount = 0;
    }
}

void GenericPhysicsController::OnDashForward(const JumpEvents::DashForward& event)
{
    if (event.m_PlayerID != PlayerID || !m_CanDashForward || DashCooldownActive)
        return;
    PhysicsRigidbody->AddForce(transform().Forward() * m_DashForceF, ForceMode::VelocityChange);
    BREvents::Raise(JumpEvents::DashForwardStart(PlayerID));
    m_DashStartEffect.Spawn(transform().Position());
    m_DashCooldownTimer = m_DashDurationTimer = 0;
    DashCooldownActive = DashDurationActive = true;
}

void GenericPhysicsController::DashBreak()
{
    if (!DashDurationActive || !m_DashDuration)
        return;
    PhysicsRigidbody->AddForce(PhysicsRigidbody->Velocity() * -m_DashBreakPower, ForceMode::VelocityChange);
    DashDurationActive = false;
    BREvents::Raise(JumpEvents::DashForwardEnd(PlayerID));
}

void GenericPhysicsController::OnCallThrow(const JumpEvents::CallThrow& event)
{
    if (event.objectToThrow != object || !m_CanBeThrown)
        return;
    BREvents::Raise(JumpEvents::ThrowStart{.objectToThrow = object});
    PhysicsRigidbody->AddForce(event.direction * event.magnitude, event.forceMode);
    m_ThrowStartEffect.Spawn(transform().Position());
    InAir = true;
}

void GenericPhysicsController::OnInterruptJump(const JumpEvents::InterruptJump& event)
{
    if (event.m_PlayerID != PlayerID)
        return;
    InAir = false;
    BREvents::Raise(JumpEvents::JumpEnd(PlayerID));
}

void GenericPhysicsController::ZeroAllVelocity() { PhysicsRigidbody->Stop(); }
