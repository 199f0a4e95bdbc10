#pragma once
#include "game/audio/AudioList.h"
#include "game/foundation/SpringValue.h"
#include "TugNTugFlying.h"

// Launches its ball from the nearest shared object towards the farthest one, or from the middle in a random direction.
class TugNTugBallForce : public TugNTugFlying {
public:
    void OnEnable() override;

protected:
    virtual Vector3 LaunchDirection() const;

private:
    Routine LaunchCR();

    CLASS(TugNTugBallForce, TugNTugFlying)
};

// Animates a flying ball: it rolls, is squashed on impact and stretched by speed, and its flame grows while it is powered up.
class TugNTugBallLooks : public BRGameObject {
public:
    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;
    void OnFrame() override;

private:
    void Burn();

    Ref<Transform> m_Body;                                          // squashed and stretched along its z
    Ref<Transform> m_Rolling;                                       // child of m_Body that rolls
    Ref<Transform> m_Flame;                                         // behind the ball while it is powered up; may be null
    float m_Radius = .42f;                                          // metres
    AudioList::Sounds m_HitSound = AudioList::Sounds::GEN_BALL_HIT; // for hits on rigid bodies; walls have their own sound

    SpringValue m_Stretch{500, 16};
    Vector3 m_WholeFlame{1}; // scale of the full flame
    float m_FlameLength = 0; // 0 … 1 of the full length
    float m_Turned = 0;      // degrees

    CLASS(TugNTugBallLooks, BRGameObject, m_Body, m_Rolling, m_Flame, m_Radius, m_HitSound)
};
