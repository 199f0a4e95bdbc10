#pragma once
#include "game/minigames/tug/TugNTugBallForce.h"
#include "game/minigames/tug/TugNTugReflect.h"
#include "Pong.h"

// Flies to the goal that is farthest from where it is served.
class PongBallForce : public InLevel<TugNTugBallForce, IPongSceneContextInjector> {
protected:
    Vector3 LaunchDirection() const override;

    CLASS(PongBallForce, TugNTugBallForce)
};

// Behind one team: the other one scores here. Its net bulges.
class PongGoal : public InLevel<BRGameObject, IPongSceneContextInjector> {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnFrame() override;

private:
    bool IsBallPastShield() const;
    void ShowWhatComes() const;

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
