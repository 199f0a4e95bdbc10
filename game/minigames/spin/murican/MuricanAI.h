#pragma once
#include "game/minigames/spin/RotateMoveAI.h"
#include "Murican.h"

// AI player that runs to the ball, and takes it to the opponents' goal. It never pushes the ball towards its own goal, and sometimes waits
// in front of it while a teammate is closer to the ball.
class MuricanAI : public InLevel<RotateMoveAI, IMuricanSceneContextInjector> {
protected:
    Ref<Transform> FindPointOfInterest() override;
    bool ExtraInterestCondition(const Collider& thing) const override;

private:
    Ref<Transform> FindCarrier() const;
    Ref<Transform> FindLookout() const;
    bool PushesAtOwnGoal(const Transform& ball) const;
    bool MayStayBack(const Transform& ball) const;

    float m_Laziness = .7f;    // probability that it waits while a teammate is closer to the ball
    float m_OwnGoalAngle = 25; // degrees to either side of its own goal in which it does not push the ball

    CLASS(MuricanAI, RotateMoveAI, m_Laziness, m_OwnGoalAngle)
};
