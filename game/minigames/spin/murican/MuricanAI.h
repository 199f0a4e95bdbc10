#pragma once
#include "game/minigames/spin/RotateMoveAI.h"
#include "Murican.h"

// Runs for the ball and with it to the other goal. Sometimes it waits before its own while a friend is nearer to the ball, and never does
// it push the ball towards that one.
class MuricanAI : public InLevel<RotateMoveAI, IMuricanSceneContextInjector> {
protected:
    Ref<Transform> FindPointOfInterest() override;
    bool ExtraInterestCondition(const Collider& thing) const override;

private:
    Ref<Transform> FindCarrier() const;
    Ref<Transform> FindLookout() const;
    bool PushesAtOwnGoal(const Transform& ball) const;
    bool MayStayBack(const Transform& ball) const;

    float m_Laziness = .7f;  // how often it stays back where it may
    float m_GoalIsWide = 25; // degrees to either side of its own, into which it does not push the ball

    CLASS(MuricanAI, RotateMoveAI, m_Laziness, m_GoalIsWide)
};
