#pragma once
#include "game/framework/contacts/ContactForces.h"
#include "game/fx/ParticleHelper.h"
#include "TugNTug.h"

// The sender is the ball's object.
struct TugNTugBallPowerUpOn : BRBaseEvent {};
struct TugnTugBallPowerUpOff : BRBaseEvent {};

// Makes its ball strong for a while; each further time for so much longer.
class TugNTugBallPowerUp : public BRGameObject, public ITugNTugSceneContextInjector {
public:
    void ActivatePowerUp();
    void DeactivatePowerUp();

    void OnCreate() override { Inject(tugNTugSceneContext, *object); }
    void OnFrame() override;

private:
    bool m_IsActive = false;
    double m_Until = 0; // game time

    CLASS(TugNTugBallPowerUp, BRGameObject)
};

// The ball of a tug game: faster and on fire while it is strong. This one burns whenever any ball does.
class TugNTugBall : public BRGameObject {
public:
    Delegate<TugNTugBall&> BallDestroyedEvent; // it is out of the game, and will be gone soon
    bool Destroyed() const { return m_Destroyed; }
    void SetDestroyed(bool destroyed);
    bool IsPoweredUp() const { return m_PowerUpOn; }
    void ShowAsLast() const; // it decides the game

    void OnCreate() override;
    void OnDestroy() override;

protected:
    virtual void TugOutBallPowerUpOn(const TugNTugBallPowerUpOn& event);
    virtual void TugOutBallPowerUpOff(const TugnTugBallPowerUpOff& event);

private:
    Ref<RididiParticleSystem> Play(ParticleList::ParticleSystems effect, float duration) const;

    ParticleList::ParticleSystems m_PowerUpParticle = ParticleList::ParticleSystems::NONE;      // at its start
    ParticleList::ParticleSystems m_PowerUpParticleTrail = ParticleList::ParticleSystems::NONE; // as long as it lasts
    float m_TowardsCameraOffset = 0;                                                            // metres: or the ball would hide them
    float m_PowerUpMaxSpeed = 0;                                                                // metres a second

    Ref<SceneObject> m_LastGlow; // on the last ball; none: it looks like all others

    float m_DefaultMaxVelocity = 0;
    bool m_PowerUpOn = false, m_Destroyed = false;
    Ref<RididiParticleSystem> m_PowerUpTrailSpawnedParticle;

    CLASS(TugNTugBall, BRGameObject, m_PowerUpParticle, m_PowerUpParticleTrail, m_TowardsCameraOffset, m_PowerUpMaxSpeed, m_LastGlow)
};
