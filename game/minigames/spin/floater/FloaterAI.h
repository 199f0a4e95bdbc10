#pragma once
#include "Floater.h"
#include "game/minigames/spin/RotateMoveAI.h"

// Steals ducks as people do: how greedy it is decides when it fears the guard, and its thumb is late.
class FloaterAI : public InLevel<RotateMoveAI, IFloaterSceneContextInjector> {
protected:
    void InitializeAI() override;
    bool ExtraWaitCondition() override;
    bool MustLetGo() override;
    Routine ProcessHoldNoInterest() override;

private:
    bool FearsGuard(float margin) const;

    RandomSpan m_GreedSpan{.3f, .8f};         // 0: it stops when his belly rumbles; 1: when his light is there
    RandomSpan m_ReactionSpan{.25f, .4f};     // seconds
    float m_Lapses = .15f;                    // how often it does not pay attention …
    RandomSpan m_LapseSpan{.1f, .35f};        // … and is later by so many seconds
    RandomSpan m_MisjudgementSpan{-.5f, .5f}; // seconds by which it is wrong about when he will look
    RandomSpan m_ForesightSpan{.6f, .9f};     // seconds before his light is there, of the most and the least greedy

    float m_Greed = 0, m_Misjudgement = 0, m_Reaction = 0;
    std::optional<double> m_FearsSince; // game time

    CLASS(FloaterAI, RotateMoveAI, m_GreedSpan, m_ReactionSpan, m_Lapses, m_LapseSpan, m_MisjudgementSpan, m_ForesightSpan)
};
