#include "BallManager.h"
#include "engine/data/Resources.h"
#include "engine/physics/RigidBody.h"
#include "game/audio/AudioHelper.h"
#include "game/fx/ParticleHelper.h"
#include "GenericBall.h"

REGISTER(BallManager)
REGISTER(RestlessBall)

Ref<SceneObject> BallManager::CreateRandomBall()
{
    const Ref<Transform> free = m_SpawnManager->GetNextSpawnPoint();
    m_BallSpawnPoint = (free ? *free : m_SpawnManager->transform()).Position();
    const Ref<SceneObject>& kind = m_Balls.at(Random::game.Range(0, static_cast<int>(m_Balls.size())));
    return Instantiate(kind, m_BallSpawnPoint, Quaternion(1, 0, 0, 0), transform());
}

Ref<SceneObject> BallManager::CreateOrResetBall()
{
    const bool isReplaced = m_CurrentBall != nullptr;
    DestroyBall();
    m_CurrentBall = CreateRandomBall();
    if (const auto look = m_CurrentBall->Get<GenericBall>(); look && !isReplaced)
        look->OnSpawn();
    return m_CurrentBall;
}

void BallManager::ResetBall()
{
    DestroyBall();
    m_CurrentBall = CreateRandomBall();
}

void BallManager::DestroyBall()
{
    m_MorphCounter = 0;
    m_MorphIndex = -1;
    if (!m_CurrentBall)
        return;
    if (const auto look = m_CurrentBall->Get<GenericBall>())
        look->OnDespawn();
    Destroy(m_CurrentBall);
}

// Morphing into other balls

void BallManager::CheckForMorphing()
{
    if (!m_MorphBallsEnabled || m_MorphBalls.empty() || !m_CurrentBall)
        return;
    if (m_MorphInterval == -1)
        m_MorphInterval = Random::game.Range(m_MorphIntervalMinMax.x, m_MorphIntervalMinMax.y);
    if ((m_MorphCounter += Time::delta) <= m_MorphInterval)
        return;
    m_MorphCounter = 0;
    m_MorphInterval = -1;
    if (m_CurrentBall->IsActive())
        Morph();
}

int BallManager::NextMorphIndex() const
{
    const int count = static_cast<int>(m_MorphBalls.size());
    if (!m_RandomizeMorphs || count == 1)
        return (m_MorphIndex + 1) % count;
    if (m_MorphIndex < 0)
        return Random::game.Range(0, count);
    return (m_MorphIndex + Random::game.Range(1, count)) % count;
}

void BallManager::Morph()
{
    const Ref<SceneObject> old = m_CurrentBall;
    const Vector3 place = old->transform().Position();
    const RigidBody& flying = *old->Get<RigidBody>();

    m_MorphIndex = NextMorphIndex();
    m_CurrentBall = Instantiate(m_MorphBalls[m_MorphIndex], place, old->transform().Rotation(), transform());
    m_CurrentBall->Get<RigidBody>()->SetVelocity(flying.Velocity());
    m_CurrentBall->Get<RigidBody>()->SetAngularVelocity(flying.AngularVelocity());
    old->SetActive(false); // otherwise both balls would collide until the end of the frame
    Destroy(old);

    BREvents::Raise(VolleyBallMorphedCompleted{.NewBall = m_CurrentBall});
    ParticleHelper::PlayParticleSystem(m_MorphParticles, place, Up);
    AudioHelper::PlayAudio(HelperPlayConfig{.sound = m_MorphSfx});
    AudioHelper::PlayOneOf({AudioList::Sounds::GEN_HYPE_BOB_MAGIC, AudioList::Sounds::GEN_HYPE_BOB_MAGICAL});
}

void RestlessBall::OnPhysicsStep()
{
    RigidBody& body = *object->Get<RigidBody>();
    constexpr float still = .4f; // metres per second
    m_RestedFor = glm::length(body.Velocity()) < still ? m_RestedFor + Time::step : 0;
    if (m_RestedFor < m_Patience)
        return;
    m_RestedFor = 0;
    body.SetVelocity({Random::game.Value() < .5f ? -m_Hop.x : m_Hop.x, m_Hop.y, 0});
}
