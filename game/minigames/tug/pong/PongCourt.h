#pragma once
#include "game/minigames/tug/TugNTugBallForce.h"
#include "game/minigames/tug/TugNTugReflect.h"
#include "Pong.h"

// Launches its ball towards the goal that is farthest from the ball.
class PongBallForce : public InLevel<TugNTugBallForce, IPongSceneContextInjector> {
protected:
    Vector3 LaunchDirection() const override;

    CLASS(PongBallForce, TugNTugBallForce)
};

// The goal behind one team, in which the other team scores. Its net bulges when a ball hits it.
class PongGoal : public InLevel<BRGameObject, IPongSceneContextInjector> {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnFrame() override;

private:
    bool IsBallPastShield() const;
    void FrightenDefenders() const;

    EPlayerTeam m_TeamToScore = EPlayerTeam::None;
    Ref<Transform> m_Net; // its depth is along z

    SpringValue m_Bulge{160, 8};
    bool m_IsBallComing = false;

    CLASS(PongGoal, BRGameObject, m_TeamToScore, m_Net)
};

class PongBallRespawner : public InLevel<TugNTugBallRespawner, IPongSceneContextInjector> {
protected:
    void Caught(TugNTugBall& ball, const std::string& spawner) override;

    CLASS(PongBallRespawner, TugNTugBallRespawner)
};
