#include "FloaterAI.h"
#include "FloaterGorilla.h"

REGISTER(FloaterAI)

void FloaterAI::InitializeAI()
{
    InLevel::InitializeAI();
    m_Greed = m_GreedSpan.RandomValue();
}

// Now and then it does not pay attention.
void FloaterAI::Notice()
{
    constexpr float lapses = .15f;                           // of all looks
    const RandomSpan later{.1f, .35f}, misjudges{-.5f, .5f}; // seconds
    m_Reaction = m_ReactionSpan.RandomValue() + (Random::game.Range(0.f, 1.f) < lapses ? later.RandomValue() : 0);
    m_Misjudges = misjudges.RandomValue();
}

bool FloaterAI::FearsGuard(float margin)
{
    constexpr float careful = .9f, greedy = -1; // seconds before his light at which it stops
    const FloaterGorilla& guard = *floaterSceneContext->Gorilla();
    const float left = guard.SecondsUntilCone();
    const bool isAwake = left < Infinity;
    if (isAwake && !std::exchange(m_SawHimAwake, isAwake))
        Notice();
    m_SawHimAwake = isAwake;
    if (!isAwake)
        return false;
    if (guard.IsInState(FloaterGorilla::EState::ANTICIPATION))
        return left + m_Misjudges < Lerp(careful, greedy, m_Greed);

    const float foresight = Lerp(.5f, .1f, m_Greed); // seconds
    const bool hasSeenLight = guard.stateTime() > m_Reaction;
    return hasSeenLight && guard.WillLookAt(Player->transform().Position(), foresight, margin);
}
