#include "TugNTugBall.h"
#include "engine/render/Camera.h"

REGISTER(TugNTugBallPowerUp)
REGISTER(TugNTugBall)

void TugNTugBallPowerUp::ActivatePowerUp()
{
    const float length = tugNTugSceneContext->TugNTugRules()->PowerUpTime;
    if (m_IsActive) {
        m_Until += length;
        return;
    }
    m_IsActive = true;
    m_Until = Time::game + length;
    BREvents::Raise(TugNTugBallPowerUpOn{{.sender = object}});
}

void TugNTugBallPowerUp::DeactivatePowerUp()
{
    m_IsActive = false;
    BREvents::Raise(TugnTugBallPowerUpOff{{.sender = object}});
}

void TugNTugBallPowerUp::OnFrame()
{
    if (m_IsActive && Time::game >= m_Until)
        DeactivatePowerUp();
}

void TugNTugBall::OnCreate()
{
    m_DefaultMaxVelocity = object->Get<MaxVelocityLimit>()->MaxVelocity;
    BREvents::AddListener(this, &TugNTugBall::TugOutBallPowerUpOn);
    BREvents::AddListener(this, &TugNTugBall::TugOutBallPowerUpOff);
}

void TugNTugBall::OnDestroy()
{
    if (m_PowerUpTrailSpawnedParticle)
        ParticleHelper::StopParticleSystem(m_PowerUpTrailSpawnedParticle, false);
    BRGameObject::OnDestroy();
}

void TugNTugBall::SetDestroyed(bool destroyed)
{
    if (!m_Destroyed)
        BallDestroyedEvent(*this);
    m_Destroyed = destroyed;
}

void TugNTugBall::ShowAsLast() const
{
    if (m_LastGlow)
        m_LastGlow->SetActive(true);
}

void TugNTugBall::TugOutBallPowerUpOn(const TugNTugBallPowerUpOn&)
{
    if (std::exchange(m_PowerUpOn, true))
        return;
    constexpr float burst = 2; // seconds
    object->Get<MaxVelocityLimit>()->MaxVelocity = m_PowerUpMaxSpeed;
    Play(m_PowerUpParticle, burst);
    m_PowerUpTrailSpawnedParticle = Play(m_PowerUpParticleTrail, -1);
}

void TugNTugBall::TugOutBallPowerUpOff(const TugnTugBallPowerUpOff&)
{
    object->Get<MaxVelocityLimit>()->MaxVelocity = m_DefaultMaxVelocity;
    if (m_PowerUpTrailSpawnedParticle)
        ParticleHelper::StopParticleSystem(std::exchange(m_PowerUpTrailSpawnedParticle, nullptr), false);
    m_PowerUpOn = false;
}

// With a negative duration, the effect plays until it is stopped.
Ref<RididiParticleSystem> TugNTugBall::Play(ParticleList::ParticleSystems effect, float duration) const
{
    const Ref<Camera> camera = Camera::Main();
    if (effect == ParticleList::ParticleSystems::NONE || !camera)
        return {};
    const Vector3 place = transform().Position(), toCamera = Normalize(camera->transform().Position() - place);
    return ParticleHelper::PlayParticleSystem(effect, place + toCamera * m_TowardsCameraOffset, transform().Forward(), duration,
                                              duration < 0, transform(), true);
}
