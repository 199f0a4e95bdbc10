#pragma once
#include "Floater.h"
#include "game/minigames/spin/RotateMoveAI.h"

// Steals ducks as people do: it sees the guard a little late, and how greedy it is decides when it lets go.
class FloaterAI : public InLevel<RotateMoveAI, IFloaterSceneContextInjector> {
protected:
    void InitializeAI() override;
    bool ExtraWaitCondition() override { return FearsGuard(m_StartsMargin); }
    bool MustLetGo() override { return FearsGuard(0); }

private:
    bool FearsGuard(float margin);
    void Notice();

    RandomSpan m_GreedSpan{.3f, .8f};     // 0: it stops when his belly rumbles; 1: when his light is there
    RandomSpan m_ReactionSpan{.25f, .4f}; // seconds
    float m_StartsMargin = 8;             // degrees: it sets off only this far beside his light

    float m_Greed = 0;
    float m_Reaction = 0, m_Misjudges = 0; // seconds, drawn anew for each look
    bool m_SawHimAwake = false;

    CLASS(FloaterAI, RotateMoveAI, m_GreedSpan, m_ReactionSpan, m_StartsMargin)
};
