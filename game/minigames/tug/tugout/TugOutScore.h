#pragma once
#include "game/foundation/SpringValue.h"
#include "game/fx/ParticleList.h"
#include "game/minigames/tug/TugNTugBall.h"
#include "TugOut.h"

// What balls are bounced into: counts for the team that has touched the ball last. Burning balls fly right through it.
class TugOutScore : public InLevel<BRGameObject, ITugOutSceneContextInjector> {
public:
    enum class ScoringMode { TeamBased, BallBased };

    int32_t Points() const { return m_Points; }
    ParticleList::ParticleSystems Particle() const { return m_Particle; }
    void LetThrough(const SceneObject& ball, bool through) const;

    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;
    void OnTriggerEnter(Collider& other) override { Hit(other); }

private:
    void Hit(const Collider& by);
    void OnPowerUp(const TugNTugBallPowerUpOn& event) { LetThrough(*event.sender, true); }
    void OnPowerUpEnd(const TugnTugBallPowerUpOff& event) { LetThrough(*event.sender, false); }

    ScoringMode m_Mode = ScoringMode::BallBased;
    EPlayerTeam m_TeamToScore = EPlayerTeam::None; // whoever hits it; and of what is no ball
    int32_t m_Points = 1;
    ParticleList::ParticleSystems m_Particle = ParticleList::ParticleSystems::NONE;

    CLASS(TugOutScore, BRGameObject, m_Mode, m_TeamToScore, m_Points, m_Particle)
};

// A vase that breaks when it is hit. After a while there is another. It looks at us.
class TugOutVase : public BRGameObject {
public:
    void Break();

    void OnFrame() override;

private:
    Routine BreakCR();
    bool IsBallWithin(float distance) const;

    Ref<Transform> m_Looks;
    ParticleList::ParticleSystems m_Pieces = ParticleList::ParticleSystems::PRT_OMNI_SINGLE_VASEBREAK;
    AudioList::Sounds m_Sound = AudioList::Sounds::GEN_VASE_BREAK;
    RandomSpan m_Away{2, 3}; // seconds

    SpringValue m_Size{150, 9, 1};
    SpringValue m_Height{170, 8, 1}; // it cowers when a ball comes
    bool m_IsBroken = false;

    CLASS(TugOutVase, BRGameObject, m_Looks, m_Pieces, m_Sound, m_Away)
};
