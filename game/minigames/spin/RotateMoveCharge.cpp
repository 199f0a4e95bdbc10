// Aiming and gathering strength for one long shot, with oneself as the ball.
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"
#include "RotateMovePlayer.h"
#include "RotateMovePlayerIndicator.h"

REGISTER(ArrowWithinWalls)
REGISTER(RotateMovePlayerIndicator)

using Sounds = AudioList::Sounds;

void RotateMovePlayer::ChargingOnEnter(FSMState*)
{
    m_StartChargeTime = Time::game;
    m_ZeroAngle = transform().EulerAngles().y;
    m_AimingLoop = AudioHelper::PlayAudio(Sounds::GEN_SHOOT_AIMING);
    SetAnimatorTriggerWithReset("Charging up");
}

// In slow motion the aim sways as fast as ever, and it keeps its place while the game is paused.
void RotateMovePlayer::ChargingOnUpdate()
{
    const RotateMoveRules& rules = *Rules();
    const float seconds = static_cast<float>(Time::game - m_StartChargeTime);
    const RandomSpan range = rules.WobbleAngleRange;
    const float sweep = Time::scale * (std::abs(range.Min) + std::abs(range.Max)) / rules.WobbleSpeed; // seconds from end to end
    if (sweep > 0) {
        const float place = std::fmod(seconds / sweep + .5f, 2.f);
        const float angle = range.Lerp(place > 1 ? 2 - place : place);
        transform().SetEulerAngles({0, m_ZeroAngle - angle * m_DirectionOfRotation, 0});
    }
    if (m_ChargeShootIndicator) {
        m_ChargeShootIndicator->ShowStrength(rules.ChargeCurve.Evaluate(seconds / rules.ChargeTime));
        m_ChargeShootIndicator->HoldCircle(m_ZeroAngle);
    }
}

void RotateMovePlayer::ChargingOnExit(FSMState*)
{
    m_AimingLoop = AudioClipHandle::ReleaseHandle(m_AimingLoop);
    if (m_ChargeShootIndicator) {
        m_ChargeShootIndicator->ShowStrength(0);
        m_ChargeShootIndicator->ResetCircleIndicatorRotation();
    }
}

void RotateMovePlayer::ShootOff()
{
    const float strength = Rules()->ChargeCurve.Evaluate(static_cast<float>(Time::game - m_StartChargeTime));
    const float force = LerpValue(Rules()->ChargeForceRangeSpan, strength);
    D::CoreLog("charging with force:" + ToText(force));
    cachedRigidbody()->AddForce(transform().Forward() * force, ForceMode::Impulse);
    ChangeState(ERotatePlayerState::FREEMOVE);
}

void RotateMovePlayer::FreemoveOnEnter(FSMState*)
{
    ShowArrowIndicator(true, false);
    SetAnimatorTriggerWithReset("Move");
}

void RotateMovePlayer::FreemoveOnUpdate()
{
    if (glm::length(cachedRigidbody()->Velocity()) < Rules()->SwitchToRotateVelocityTreshold)
        ChangeState(ERotatePlayerState::ROTATE);
}

// Its arrow

void RotateMovePlayerIndicator::OnFirstFrame()
{
    for (const Ref<Renderer>& part : object->AllInChildren<Renderer>(true))
        part->material()->color.a = m_Transparency;
}

void RotateMovePlayerIndicator::ShowStrength(float strength)
{
    constexpr float noticed = .01f;
    const float length = LerpValue(m_ArrowRectSizeDeltaSpan, Clamp01(strength));
    m_PlayerArrowIndicator->SetLocalScale({1, 1, length});
    for (const auto& head : {m_ArrowFoldedImage, m_ArrowUnfoldedImage}) {
        const Vector3 at = m_PlayerArrowIndicator->LocalPosition();
        head->transform().SetLocalPosition({at.x, at.y, at.z + length});
        head->SetActive((strength > noticed) == (head == m_ArrowUnfoldedImage));
    }
}

void RotateMovePlayerIndicator::HoldCircle(float yaw) { m_PlayerCircleIndicator->SetEulerAngles({0, yaw, 0}); }
void RotateMovePlayerIndicator::ResetCircleIndicatorRotation() { m_PlayerCircleIndicator->SetLocalEulerAngles({}); }

void ArrowWithinWalls::OnFrame()
{
    constexpr float least = .35f; // of its length: one still sees where it points
    const Vector3 middle = transform().Parent()->Position();
    const float scale = transform().Parent()->WorldScale().z;
    RayHit wall;
    const bool isNear = Physics::CastRay(middle + Up, transform().Forward(), wall, m_Span.y * scale, LayerMask::Of({"Wall"}));
    const float length = isNear ? std::clamp((wall.distance / scale - m_Span.x) / (m_Span.y - m_Span.x), least, 1.f) : 1;
    transform().SetLocalScale(Vector3(length));
    transform().SetLocalPosition({0, 0, m_Span.x * (1 - length)});
}
