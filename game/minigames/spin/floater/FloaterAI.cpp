#include "FloaterAI.h"
#include "FloaterGorilla.h"

REGISTER(FloaterAI)

void FloaterAI::InitializeAI()
{
    InLevel::InitializeAI();
    m_Greed = m_GreedSpan.RandomValue();
    m_DelayAfterHoldRelease = 1;
}

// Keeps waiting while the guard's light is near.
bool FloaterAI::ExtraWaitCondition()
{
    constexpr float near = 8; // degrees
    m_FearsSince.reset();
    m_Misjudgement = m_MisjudgementSpan.RandomValue();
    return FearsGuard(near);
}

bool FloaterAI::MustLetGo()
{
    if (!FearsGuard(0)) {
        m_FearsSince.reset();
        return false;
    }
    if (!m_FearsSince) {
        m_FearsSince = Time::game;
        m_Reaction = m_ReactionSpan.RandomValue() + (Random::game.Range(0.f, 1.f) < m_Lapses ? m_LapseSpan.RandomValue() : 0);
    }
    return Time::game > *m_FearsSince + m_Reaction;
}

// Swims only a short way, because the next duck may drop anywhere.
Routine FloaterAI::ProcessHoldNoInterest()
{
    const float tap = floaterSceneContext->FloaterRules()->TapTimeWindow;
    const bool holds = Random::game.Range(0.f, 1.f) < Personality.HoldChance;
    const double until = Time::game + (holds ? Personality.HoldLength.RandomValue() / 2 : Random::game.Range(tap / 2, tap));
    while (Time::game < until && !MustLetGo())
        co_await PhysicsStep();
}

bool FloaterAI::FearsGuard(float margin) const
{
    // While the guard gets up, an AI player fears him from this many seconds before his light catches players.
    constexpr float careful = .9f, greedy = -1;
    const FloaterGorilla& guard = *floaterSceneContext->Gorilla();
    if (guard.IsInState(FloaterGorilla::ANTICIPATION))
        return guard.SecondsUntilCone() + m_Misjudgement < Lerp(careful, greedy, m_Greed);
    return guard.IsInState(FloaterGorilla::DETECT) &&
           guard.WillLookAt(Player->transform().Position(), Lerp(m_ForesightSpan.Max, m_ForesightSpan.Min, m_Greed), margin);
}
