#include "GolfShootingAI.h"
#include "GolfShootingPlayer.h"

REGISTER(GolfShootingAI)

void GolfShootingAI::InitializeAI()
{
    InterestAI::InitializeAI();
    m_GolfPlayer = Player.As<GolfShootingPlayer>();
    m_GolfShootingRules = m_GolfPlayer->Rules();
    for (const Muscle& muscle : Player->Puppet->Rig()->muscles)
        m_PlayerMass += muscle.body->mass;
}

Vector3 GolfShootingAI::Aim() const { return m_GolfPlayer->DirectionTrail()->Up(); }

float GolfShootingAI::LongestWait() const { return 1.9f * m_GolfShootingRules->MaxPowerPressDuration; }

// Impulse with which a shot along the arrow would hit the target, in newton seconds. No value if the arrow points away from the target,
// infinite if the target is above the arrow's line.
std::optional<float> GolfShootingAI::IdealPower() const
{
    const Vector3 way = Interest()->Position() - Eyes(), aim = Aim();
    const float across = std::abs(way.x), forwards = aim.x * (way.x < 0 ? -1.f : 1.f);
    if (forwards <= 0)
        return {};
    const float slope = aim.y / forwards, below = across * slope - way.y; // metres from the arrow's line down to the target
    if (below <= 0)
        return Infinity;
    const float speed = across / forwards * std::sqrt(glm::length(Physics::gravity) / 2 / below);
    return speed * m_PlayerMass;
}

bool GolfShootingAI::CanReachIt() const
{
    const std::optional<float> power = IdealPower();
    if (!power || *power - Personality.MarginError >= m_GolfShootingRules->ShootingForce.Max)
        return false;
    const float upwards = std::max(Aim().y, 0.f) * *power / m_PlayerMass;
    return Eyes().y + upwards * upwards / 2 / glm::length(Physics::gravity) <= m_Highest;
}

bool GolfShootingAI::ShouldWait(float waited)
{
    if (waited == 0) {
        m_GoodMoment.reset();
        m_Patience = Interest() ? Random::game.Range(0.f, .3f) : Random::game.Range(.3f, .7f);
    }
    if (ExtraWaitCondition())
        return true;
    if (!Interest())
        return waited < m_Patience;
    const bool canReachIt = CanReachIt();
    if (canReachIt && !m_GoodMoment)
        m_GoodMoment = waited;
    return waited <= LongestWait() && (!canReachIt || waited < *m_GoodMoment + m_Patience);
}

void GolfShootingAI::LogIfEnabled(const std::string& line) const
{
    if (m_ShowLog)
        Log::Write(LogKind::Log, line);
}

Routine GolfShootingAI::HoldButton()
{
    if (!m_GolfPlayer->IsInState(GolfShootingPlayer::SHOOTING_POWER))
        co_return co_await InterestAI::HoldButton();
    LogIfEnabled(Interest() ? "Has interest" : "No interest");
    if (!Interest()) {
        co_await Seconds(Random::game.Value() < Personality.HoldChance ? Personality.HoldLength.RandomValue()
                                                                       : Random::game.Range(.3f, .5f));
        co_return;
    }
    constexpr float weak = .26f, strong = .85f; // shares of a full shot
    const float full = m_GolfShootingRules->ShootingForce.Max;
    float power = IdealPower().value_or(0);
    if (power < weak * full)
        power = strong * full;
    power += Random::game.Range(-Personality.MarginError, Personality.MarginError); // nobody lets go at exactly the right moment
    power = std::min(power, full);                                                  // no shot is stronger than a full one
    for (const double until = Time::game + LongestWait(); m_GolfPlayer->ShootingForce() < power && Time::game < until;)
        co_await PhysicsStep();
    LogIfEnabled(Format("DONE ShootingForce : {0:F1} Power: {1:F1} MaxForce {2:F1}", m_GolfPlayer->ShootingForce(), power, full));
}
