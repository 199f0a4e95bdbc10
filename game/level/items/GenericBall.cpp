#include "GenericBall.h"
#include "engine/physics/Physics.h"
#include "game/audio/AudioHelper.h"
#include "game/fx/ParticleHelper.h"

REGISTER(GenericBall, OnSpawn, OnDespawn)

void GenericBall::Play(Sounds sound, Particles effect, Vector3 at, Vector3 towards)
{
    if (sound != Sounds::NONE)
        AudioHelper::PlayAudio(sound);
    if (effect != Particles::NONE)
        ParticleHelper::PlayParticleSystem(effect, at, towards);
}

void GenericBall::OnSpawn()
{
    constexpr float near = 3, wait = .45f; // near: metres from the ball towards the camera; wait: seconds
    const Vector3 place = transform().Position(), towards = ParticleHelper::ToCamera(place);
    Play(Sounds::NONE, m_OnSpawnVfx, place + towards * near, towards);
    object->SetActive(false);
    m_IsComing = true;
    CallLater(wait, {this, &GenericBall::ShowUp});
}

void GenericBall::ShowUp()
{
    if (!std::exchange(m_IsComing, false))
        return;
    Play(m_OnSpawnSFX, Particles::NONE, {}, {});
    object->SetActive(true);
}

void GenericBall::OnDespawn()
{
    m_IsComing = false;
    Play(m_OnDespawnSFX, m_OnDespawnVfx, transform().Position(), ParticleHelper::ToCamera(transform().Position()));
}

void GenericBall::OnAfterFrame()
{
    if (!m_Picture)
        return;
    constexpr float nearer = 3.6f; // metres
    const Vector3 place = transform().Position();
    // A ball that sinks is drawn at its real position, so that whirlpools visibly swallow it.
    const float floats = Clamp01(place.y / object->Get<SphereCollider>()->radius);
    m_Picture->propertyBlock.Set("_DrawOffset", Vector4(ParticleHelper::ToCamera(place) * (nearer * floats), 0));
}

void GenericBall::OnContactStart(const Contact& contact)
{
    Play(m_OnCollisionSFX, m_OnCollisionVfx, contact.points[0].position, contact.points[0].normal);
}
