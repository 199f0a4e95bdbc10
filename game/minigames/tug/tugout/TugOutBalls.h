#pragma once
#include "game/minigames/tug/TugNTugBall.h"
#include "game/minigames/tug/TugNTugReflect.h"
#include "TugOut.h"

// Wears the colours of the two who have touched it last. Before that it is nobody's, and flies in a high arc over all targets.
class TugOutBall : public TugNTugBall {
public:
    EPlayerTeam LastTeam() const { return m_LastTeam; }

    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;
    void OnFrame() override;
    void OnDestroy() override;

protected:
    void TugOutBallPowerUpOn(const TugNTugBallPowerUpOn& event) override; // only of its own
    void TugOutBallPowerUpOff(const TugnTugBallPowerUpOff& event) override;

private:
    void Land();
    void SetColor(EPlayerTeam team);

    Ref<Transform> m_Body;                  // what one sees of it
    std::vector<Ref<SceneObject>> m_Halves; // one for each player of a team
    Ref<SceneObject> m_PowerUpCollider;     // with which it hits more than is in its way
    ParticleList::ParticleSystems m_ExplodeParticle = ParticleList::ParticleSystems::PRT_BALL_EXPLODE;

    EPlayerTeam m_LastTeam = EPlayerTeam::None;
    float m_ServedFrom = 0, m_Arc = 1; // along z; metres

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
    Bounds m_Box; // in the world

    double m_LastFilled = 0; // game time
    bool m_Active = false;
    int m_BallsSpawned = 0;

    CLASS(TugOutBallCheck, BRGameObject, m_Team, m_Box)
};

// A shield that says itself how long it is strong.
class TugOutReflect : public TugNTugReflect {
protected:
    float DisputeDelay() const override { return m_DisputeDelay; }

private:
    float m_DisputeDelay = .5f; // seconds after both have tapped

    CLASS(TugOutReflect, TugNTugReflect, m_DisputeDelay)
};

// Behind a shield: what has got past it comes again from there.
class TugOutBallRespawner : public TugNTugBallRespawner {
protected:
    void Caught(TugNTugBall& ball, const std::string& spawner) override;

private:
    Routine RespawnCR(Ref<SceneObject> ball, std::string spawner);

    CLASS(TugOutBallRespawner, TugNTugBallRespawner)
};
