#pragma once
#include "game/minigames/tug/TugNTugBall.h"
#include "game/minigames/tug/TugNTugReflect.h"
#include "TugOut.h"

// Has the colours of the two players who touched it last. Before the first touch it has no team, and flies in a high arc over all targets.
class TugOutBall : public TugNTugBall {
public:
    EPlayerTeam LastTeam() const { return m_LastTeam; }

    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;
    void OnFrame() override;
    void OnDestroy() override;

protected:
    // React only to this ball's own power-up
    void TugOutBallPowerUpOn(const TugNTugBallPowerUpOn& event) override;
    void TugOutBallPowerUpOff(const TugnTugBallPowerUpOff& event) override;

private:
    void Land();
    void SetColor(EPlayerTeam team);

    Ref<Transform> m_Body;                  // visible part
    std::vector<Ref<SceneObject>> m_Halves; // each in the colour of one player of the team
    Ref<SceneObject> m_PowerUpCollider;     // active during the power-up: hits targets beside its path too
    ParticleList::ParticleSystems m_ExplodeParticle = ParticleList::ParticleSystems::PRT_BALL_EXPLODE;

    EPlayerTeam m_LastTeam = EPlayerTeam::None;
    float m_ServedFrom = 0, m_Arc = 1; // metres along z: where it was served, and the length of its arc

    CLASS(TugOutBall, TugNTugBall, m_Body, m_Halves, m_PowerUpCollider, m_ExplodeParticle)
};

// Gives a side a ball when it has been without one for a while.
class TugOutBallCheck : public InLevel<BRGameObject, ITugOutSceneContextInjector> {
public:
    void OnCreate() override;
    void OnFrame() override;

private:
    void OnStart(const TugNTugBallCheckStart&);
    bool HasBall() const;
    void SpawnBall();

    EPlayerTeam m_Team = EPlayerTeam::One;
    Bounds m_Box; // in world space

    double m_LastFilled = 0; // game time
    bool m_Active = false;
    int m_BallsSpawned = 0;

    CLASS(TugOutBallCheck, BRGameObject, m_Team, m_Box)
};

// A shield with its own value for how long it is strong, instead of the rules'.
class TugOutReflect : public TugNTugReflect {
protected:
    float DisputeDelay() const override { return m_DisputeDelay; }

private:
    float m_DisputeDelay = .5f; // seconds for which it is strong after both players tap

    CLASS(TugOutReflect, TugNTugReflect, m_DisputeDelay)
};

// Trigger behind a shield: a ball that got past the shield is served again from there.
class TugOutBallRespawner : public TugNTugBallRespawner {
protected:
    void Caught(TugNTugBall& ball, const std::string& spawner) override;

private:
    Routine RespawnCR(Ref<SceneObject> ball, std::string spawner);

    CLASS(TugOutBallRespawner, TugNTugBallRespawner)
};
