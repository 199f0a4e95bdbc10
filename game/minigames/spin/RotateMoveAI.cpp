#include "RotateMoveAI.h"
#include "engine/physics/Physics.h"
#include "game/session/TarvoxenSettings.h"

REGISTER(RotateMoveAI)

void RotateMoveAI::InitializeAI()
{
    InterestAI::InitializeAI();
    m_RandomPreference = 0; // each interest has a boost of its own
    m_ComparesAllInterests = true;
    Player->PlayerTeleportedEvent.Add(this, &RotateMoveAI::OnTeleported);
}

// Forgets the last target, because the ball has moved since then.
void RotateMoveAI::OnEnterActionButtonState(FSMState* from)
{
    ForgetInterest();
    InterestAI::OnEnterActionButtonState(from);
}

// Aiming

bool RotateMoveAI::ShouldWait(float waited)
{
    if (waited == 0) {
        m_ThumbError = Random::game.Range(-Personality.MarginError, Personality.MarginError);
        m_LastAngle = 0;
        m_PressArrivesAt = 0;
    }
    if (m_PressArrivesAt == 0 && Interest() && (ExtraWaitCondition() || !PassesTarget()))
        return true;
    if (m_PressArrivesAt == 0)
        m_PressArrivesAt = Time::game + TarvoxenSettings::MechanicsTweakables()->PlayerInputDelay;
    return Time::game < m_PressArrivesAt;
}

float RotateMoveAI::AngleTo(Vector3 target) const { return SignedAngle(Player->transform().Forward(), CheckObstacle(target), Up); }

// True in the step in which the ape's aim sweeps across the target. If it pressed as soon as the angle is within a margin, it would always
// miss on the same side.
bool RotateMoveAI::PassesTarget()
{
    constexpr float leap = 30; // degrees: after a larger change, the target is behind the ape, or is a new one
    const float angle = AngleTo(Interest()->Position()) + m_ThumbError, last = std::exchange(m_LastAngle, angle);
    return angle * last < 0 && std::abs(angle - last) < leap;
}

Vector3 RotateMoveAI::CheckObstacle(Vector3 target) const
{
    // Radius in metres. `bend`: in front of an obstacle, the direction turns towards its surface normal by this share of the angle.
    constexpr float bodyRadius = 1, bend = 10 / 180.f;
    const Vector3 way = target - Eyes();
    Vector3 direction = Normalize(Vector3(way.x, 0, way.z));
    using enum AIInterest::InterestsMode;
    for (const AIInterest& avoided : Personality.Avoids) {
        if (avoided.InterestMode == PLAYER)
            continue;
        const LayerMask layers = avoided.InterestMode == TAG ? LayerMask(AllLayers) : avoided.InterestsLayer;
        RayHit hit;
        if (!Physics::CastSphere(Eyes(), bodyRadius, Normalize(way), hit, std::min(glm::length(way), avoided.InterestRange), layers) ||
            hit.collider->object->InParents<ServerPlayer>() == Player ||
            (avoided.InterestMode == TAG && hit.collider->object->tag != avoided.InterestsTag))
            continue;
        direction = Euler({0, SignedAngle(direction, hit.normal, Up) * bend, 0}) * direction;
    }
    return direction;
}

// Running

Routine RotateMoveAI::HoldButton()
{
    if (!Interest())
        co_return co_await ProcessHoldNoInterest();
    const double longest = Time::game + Personality.PursueMemoryTime.RandomValue();
    Vector3 target = Interest()->Position();
    co_await NextFrame(); // by then, the player has been rotated back by the input delay
    while (Time::game < longest && !MustLetGo() && std::abs(AngleTo(target)) < Personality.PersueMarginError) {
        co_await PhysicsStep();
        if (Interest())
            target = Interest()->Position();
    }
}

// Without a target, it runs until something is in its way, or only taps.
Routine RotateMoveAI::ProcessHoldNoInterest()
{
    constexpr float lookAhead = 2.5f; // metres
    const float tap = Rules()->TapTimeWindow;
    if (Random::game.Range(0.f, 1.f) >= Personality.HoldChance) {
        co_await Seconds(Random::game.Range(tap / 2, tap));
        co_return;
    }
    const float begins = tap + .5f, charged = Rules()->ChargeTime;
    co_await Seconds(Random::game.Range(std::min(begins, charged), std::max(begins, charged)));
    const double longest = Time::game + Personality.HoldLength.RandomValue();
    while (Time::game < longest && !MustLetGo() && std::abs(AngleTo(Eyes() + Aim() * lookAhead)) <= Personality.MarginError)
        co_await PhysicsStep();
}
