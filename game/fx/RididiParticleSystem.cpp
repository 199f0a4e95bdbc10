#include "RididiParticleSystem.h"
#include "game/foundation/D.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(RididiParticleSystem, Play, Stop)

Ref<ParticleSystem> RididiParticleSystem::Main() const { return object->InChildren<ParticleSystem>(true); }

void RididiParticleSystem::Play()
{
    if (const auto main = Main())
        main->Play();
}

void RididiParticleSystem::Play(Vector3 position, Vector3 normal, Ref<Transform> followTransform, bool followPositionOnly)
{
    m_FollowTransform = followTransform;
    m_FollowPositionOnly = followPositionOnly;
    m_FollowOffset = followTransform ? position - followTransform->Position() : Vector3(0);
    m_FollowRotation = LookRotation(normal);
    transform().SetPosition(position);
    transform().SetRotation(m_FollowRotation);
    Play();
}

void RididiParticleSystem::OnAfterFrame()
{
    if (!m_FollowTransform)
        return;
    transform().SetPosition(m_FollowTransform->Position() + m_FollowOffset);
    if (!m_FollowPositionOnly)
        transform().SetRotation(m_FollowTransform->Rotation() * m_FollowRotation);
}

void RididiParticleSystem::Stop()
{
    D::CoreWarning(Format("DEBUG : Particle [{0}] stopped.", object->name));
    if (const auto main = Main())
        main->Stop();
}

float RididiParticleSystem::DurationOf(const SceneObject& effect)
{
    float longest = -1;
    for (const Ref<ParticleSystem>& system : effect.AllInChildren<ParticleSystem>(true))
        longest = std::max(longest, system->duration + system->startLifetime + system->startDelay);
    return longest;
}

bool RididiParticleSystem::IsLooping() const
{
    const Ref<ParticleSystem> main = Main();
    return !main || main->loop;
}

// Colours and sizes

void RididiParticleSystem::LookLike(const SceneObject& prefab)
{
    if (!std::exchange(m_HasOwnLook, false))
        return;
    const auto systems = object->AllInChildren<ParticleSystem>(true), models = prefab.AllInChildren<ParticleSystem>(true);
    for (size_t i = 0; i < std::min(systems.size(), models.size()); ++i) {
        systems[i]->startSize = models[i]->startSize;
        systems[i]->endSize = models[i]->endSize;
        systems[i]->startColor = models[i]->startColor;
        systems[i]->colorOverLifetime = models[i]->colorOverLifetime;
    }
    const auto things = object->AllInChildren<MeshRenderer>(true), likes = prefab.AllInChildren<MeshRenderer>(true);
    for (size_t i = 0; i < std::min(things.size(), likes.size()); ++i)
        things[i]->transform().SetLocalScale(likes[i]->transform().LocalScale());
}

void RididiParticleSystem::SetScale(float scale)
{
    m_HasOwnLook = true;
    for (const Ref<ParticleSystem>& system : object->AllInChildren<ParticleSystem>(true)) {
        const Vector2 size = m_DefaultSizes.emplace(system, Vector2(system->startSize, system->endSize)).first->second;
        system->startSize = size.x * scale;
        system->endSize = size.y < 0 ? size.y : size.y * scale;
    }
    for (const Ref<MeshRenderer>& thing : object->AllInChildren<MeshRenderer>(true))
        thing->transform().SetLocalScale(Vector3(scale));
    for (size_t i = 0; i < object->AllInChildren<LineRenderer>(true).size(); ++i)
        D::CoreWarning("Scaling PRT-LineRenderer is not possible!");
}

static Color WithAlphaOf(Color old, Color color) { return {color.r, color.g, color.b, old.a}; } // fading particles continue to fade

static void Recolor(const SceneObject& effect, Color color, bool atStart, bool overLifetime)
{
    for (const Ref<ParticleSystem>& system : effect.AllInChildren<ParticleSystem>(true)) {
        if (!system->takesPlayerColor)
            continue;
        if (atStart)
            system->startColor = color;
        if (overLifetime)
            for (Gradient::Key& key : system->colorOverLifetime.keys)
                key.color = WithAlphaOf(key.color, color);
    }
}

void RididiParticleSystem::SetColorsOf(const SceneObject& effect, Color color) { Recolor(effect, color, true, true); }

void RididiParticleSystem::SetColors(Color color)
{
    m_HasOwnLook = true;
    Recolor(*object, color, m_ColorStartColor, m_ColorColorOverLifeTime);
    for (const Ref<TrailRenderer>& trail : m_PlayerColoredTrailRenderers) {
        if (trail && m_ColorStartColor)
            trail->startColor = color;
        if (trail && m_ColorColorOverLifeTime)
            trail->endColor = WithAlphaOf(trail->endColor, color);
    }
}

void RididiParticleSystem::SetPlayerColor(const ServerPlayer& player) { SetColors(player.avatarInfo->AvatarColor()); }
