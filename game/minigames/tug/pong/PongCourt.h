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

// Behind one team: the other one scores here. Its net bulges, and the camera looks at those who cheer.
class PongGoal : public InLevel<BRGameObject, IPongSceneContextInjector> {
public:
    void OnCreate() override;
    void OnTriggerEnter(Collider& other) override;
    void OnFrame() override;

private:
    Routine ShowCR();

    EPlayerTeam m_TeamToScore = EPlayerTeam::None;
    Ref<Transform> m_Net;             // its depth is along z
    Ref<FixedCameraModule> m_CloseUp; // of the other team, as if it stood in the middle of its side

    Vector3 m_FromMiddle{0}; // where the close-up is then
    SpringValue m_Bulge{160, 8};

    CLASS(PongGoal, BRGameObject, m_TeamToScore, m_Net, m_CloseUp)
};

class PongBallRespawner : public InLevel<TugNTugBallRespawner, IPongSceneContextInjector> {
protected:
    void Caught(TugNTugBall& ball, const std::string& spawner) override;

    CLASS(PongBallRespawner, TugNTugBallRespawner)
};
