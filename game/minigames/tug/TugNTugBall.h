#pragma once
#include "game/framework/contacts/ContactForces.h"
#include "game/fx/ParticleHelper.h"
#include "TugNTug.h"

// The sender is the ball's object.
struct TugNTugBallPowerUpOn : BRBaseEvent {};
struct TugnTugBallPowerUpOff : BRBaseEvent {};

// Powers up its ball for `PowerUpTime`. Activating it again meanwhile adds the same time.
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

// The ball of a tug game: faster and on fire while it is powered up. This base class reacts to the power-up of any ball, not only its own.
class TugNTugBall : public BRGameObject {
public:
    Delegate<TugNTugBall&> BallDestroyedEvent; // the ball is out of play, and will soon be destroyed
    bool Destroyed() const { return m_Destroyed; }
    void SetDestroyed(bool destroyed);
    bool IsPoweredUp() const { return m_PowerUpOn; }
    void ShowAsLast() const; // as the last ball, which decides the game

    void OnCreate() override;
    void OnDestroy() override;

protected:
    virtual void TugOutBallPowerUpOn(const TugNTugBallPowerUpOn& event);
    virtual void TugOutBallPowerUpOff(const TugnTugBallPowerUpOff& event);

private:
    Ref<RididiParticleSystem> Play(ParticleList::ParticleSystems effect, float duration) const;

    ParticleList::ParticleSystems m_PowerUpParticle = ParticleList::ParticleSystems::NONE;      // when the power-up starts
    ParticleList::ParticleSystems m_PowerUpParticleTrail = ParticleList::ParticleSystems::NONE; // while the power-up lasts
    // Metres by which the particles are moved towards the camera, so that the ball does not hide them
    float m_TowardsCameraOffset = 0;
    float m_PowerUpMaxSpeed = 0; // metres per second

    Ref<SceneObject> m_LastGlow; // shown on the last ball; null: it looks like all others

    float m_DefaultMaxVelocity = 0;
    bool m_PowerUpOn = false, m_Destroyed = false;
    Ref<RididiParticleSystem> m_PowerUpTrailSpawnedParticle;

    CLASS(TugNTugBall, BRGameObject, m_PowerUpParticle, m_PowerUpParticleTrail, m_TowardsCameraOffset, m_PowerUpMaxSpeed, m_LastGlow)
};
