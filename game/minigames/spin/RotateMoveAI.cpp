#include "RotateMoveAI.h"
#include "engine/physics/Physics.h"
#include "game/session/TarvoxenSettings.h"

REGISTER(RotateMoveAI)

void RotateMoveAI::InitializeAI()
{
    InterestAI::InitializeAI();
    m_Whim = 0; // its interests say how much it is drawn to them
    m_ComparesAllInterests = true;
    Player->PlayerTeleportedEvent.Add(this, &RotateMoveAI::OnTeleported);
}

// The ball is elsewhere now.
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

// Looking at it is a moment, not a margin: who presses at a margin's edge always misses on the same side.
bool RotateMoveAI::PassesTarget()
{
    constexpr float leap = 30; // degrees: it lies behind its back, or is another target
    const float angle = AngleTo(Interest()->Position()) + m_ThumbError, last = std::exchange(m_LastAngle, angle);
    return angle * last < 0 && std::abs(angle - last) < leap;
}

Vector3 RotateMoveAI::CheckObstacle(Vector3 target) const
{
    constexpr float bodyRadius = 1, bend = 10 / 180.f; // metres; of the angle at which it would hit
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
    co_await NextFrame(); // now the player has turned back to where it aimed
    while (Time::game < longest && !MustLetGo() && std::abs(AngleTo(target)) < Personality.PersueMarginError) {
        co_await PhysicsStep();
        if (Interest())
            target = Interest()->Position();
    }
}

// Runs on until something is in its way, or only taps.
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
