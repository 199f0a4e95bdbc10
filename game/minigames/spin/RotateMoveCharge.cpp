// Aiming and charging one long shot, in which the player itself is the ball.
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "RotateMovePlayer.h"
#include "RotateMovePlayerIndicator.h"

REGISTER(ArrowOnFreeGround)
REGISTER(RotateMovePlayerIndicator)

using Sounds = AudioList::Sounds;

void RotateMovePlayer::ChargingOnEnter(FSMState*)
{
    m_StartChargeTime = Time::game;
    m_ZeroAngle = transform().EulerAngles().y;
    m_AimingLoop = AudioHelper::PlayAudio(Sounds::GEN_SHOOT_AIMING);
    SetAnimatorTriggerWithReset("Charging up");
}

// In slow motion, the aim sways at its usual real-time speed. While the game is paused, it stands still.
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
        m_ChargeShootIndicator->ShowStrength(rules.ChargeCurve.Evaluate(seconds / rules.ChargeTime)); // the shot ignores ChargeTime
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

void RotateMovePlayer::OnDestroy()
{
    m_AimingLoop = AudioClipHandle::ReleaseHandle(m_AimingLoop); // the player may be destroyed while it aims
    ServerPlayer::OnDestroy();
}

void RotateMovePlayer::ShootOff()
{
    const float strength = Rules()->ChargeCurve.Evaluate(static_cast<float>(Time::game - m_StartChargeTime));
    const Vector2 range = Rules()->ChargeForceRangeSpan;
    const float force = range.x + (range.y - range.x) * strength; // not clamped: the curve may exceed 1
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

// The arrow

void RotateMovePlayerIndicator::OnCreate()
{
    BRGameObject::OnCreate();
    m_CircleRotation = m_PlayerCircleIndicator->LocalRotation();
}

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

void RotateMovePlayerIndicator::HoldCircle(float yaw) { m_PlayerCircleIndicator->SetRotation(Euler(0, yaw, 0) * m_CircleRotation); }
void RotateMovePlayerIndicator::ResetCircleIndicatorRotation() { m_PlayerCircleIndicator->SetLocalRotation(m_CircleRotation); }

float ArrowOnFreeGround::FreeDistance() const
{
    const Vector3 middle = transform().Parent()->Position(), ahead = transform().Forward();
    const float scale = transform().Parent()->WorldScale().z, ring = m_Span.x * scale, farthest = m_Span.y * scale;
    RayHit wall;
    float way = Physics::CastRay(middle + Up, ahead, wall, farthest, LayerMask::Of({"Wall"})) ? wall.distance : farthest;
    if (sceneContext && sceneContext->PlayerManager())
        for (const Ref<ServerPlayer>& player : sceneContext->PlayerManager()->Players()) {
            const Vector3 there = player->transform().Position() - middle;
            const float along = there.x * ahead.x + there.z * ahead.z, aside = there.x * ahead.z - there.z * ahead.x;
            if (along > ring && std::abs(aside) < ring)
                way = std::min(way, along - std::sqrt(ring * ring - aside * aside));
        }
    return way / scale;
}

void ArrowOnFreeGround::OnFrame()
{
    // The arrow keeps at least this share of its length, so that its direction stays visible. `changes` is a time constant in seconds.
    constexpr float least = .5f, changes = .06f;
    const float length = std::clamp((FreeDistance() - m_Span.x) / (m_Span.y - m_Span.x), least, 1.f);
    m_Length = Lerp(m_Length, length, 1 - std::exp(-Time::delta / changes));
    transform().SetLocalScale(Vector3(m_Length));
    transform().SetLocalPosition({0, 0, m_Span.x * (1 - m_Length)});
}
