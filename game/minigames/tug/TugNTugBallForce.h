#pragma once
#include "game/audio/AudioList.h"
#include "game/foundation/SpringValue.h"
#include "TugNTugFlying.h"

// Launches its ball from the shared object that is nearest to the one that is farthest.
class TugNTugBallForce : public TugNTugFlying {
public:
    void OnEnable() override;

protected:
    virtual Vector3 LaunchDirection() const;

private:
    Routine LaunchCR();

    CLASS(TugNTugBallForce, TugNTugFlying)
};

// How a ball looks as it flies: it rolls, is squashed where it strikes, stretches with speed, and its flame grows out of it.
class TugNTugBallLooks : public BRGameObject {
public:
    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;
    void OnFrame() override;

private:
    void Burn();

    Ref<Transform> m_Body;                                          // is squashed along its z
    Ref<Transform> m_Rolling;                                       // below it
    Ref<Transform> m_Flame;                                         // behind it while it is strong
    float m_Radius = .42f;                                          // metres
    AudioList::Sounds m_HitSound = AudioList::Sounds::GEN_BALL_HIT; // off what is no wall

    SpringValue m_Stretch{500, 16};
    Vector3 m_WholeFlame{1}; // its scale
    float m_FlameLength = 0; // of the whole
    float m_Turned = 0;      // degrees

    CLASS(TugNTugBallLooks, BRGameObject, m_Body, m_Rolling, m_Flame, m_Radius, m_HitSound)
};
