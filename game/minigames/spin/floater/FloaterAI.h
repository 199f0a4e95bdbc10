#pragma once
#include "Floater.h"
#include "game/minigames/spin/RotateMoveAI.h"

// AI player that steals ducks as people do: the greedier it is, the later it stops for the guard, and it reacts with a delay.
class FloaterAI : public InLevel<RotateMoveAI, IFloaterSceneContextInjector> {
protected:
    void InitializeAI() override;
    bool ExtraWaitCondition() override;
    bool MustLetGo() override;
    Routine ProcessHoldNoInterest() override;

private:
    bool FearsGuard(float margin) const;

    // 0: stops about a second before the guard's light can catch players; 1: stops only when the light comes near
    RandomSpan m_GreedSpan{.3f, .8f};
    RandomSpan m_ReactionSpan{.25f, .4f};     // seconds
    float m_Lapses = .15f;                    // probability that it does not pay attention
    RandomSpan m_LapseSpan{.1f, .35f};        // additional seconds until it reacts if it does not pay attention
    RandomSpan m_MisjudgementSpan{-.5f, .5f}; // error in its guess when the guard will look, in seconds
    RandomSpan m_ForesightSpan{.6f, .9f};     // it stops this many seconds before the light reaches it; the greedier, the later

    float m_Greed = 0, m_Misjudgement = 0, m_Reaction = 0;
    std::optional<double> m_FearsSince; // game time

    CLASS(FloaterAI, RotateMoveAI, m_GreedSpan, m_ReactionSpan, m_Lapses, m_LapseSpan, m_MisjudgementSpan, m_ForesightSpan)
};
