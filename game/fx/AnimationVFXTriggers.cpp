#include "AnimationVFXTriggers.h"
#include "game/foundation/D.h"

REGISTER(AnimationVFXTriggers, PlayVFX)

void AnimationVFXTriggers::PlayVFX(std::string systemName)
{
    const auto found =
        std::find_if(m_Systems.begin(), m_Systems.end(), [&](const ParticlesDesc& system) { return system.TriggerName == systemName; });
    if (found == m_Systems.end())
        return D::CoreErrorFormat("Particle trigger with name {0} not found", systemName);
    if (found->System == ParticleList::ParticleSystems::NONE)
        return D::CoreErrorFormat("Particle trigger with name {0} has NONE system selected!", systemName);
    const Transform& place = found->SpawnObject ? *found->SpawnObject : transform();
    const Ref<RididiParticleSystem> effect =
        ParticleHelper::PlayParticleSystem(found->System, place.Position(), place.Forward(), found->Duration > 0 ? found->Duration : -1);
    if (effect && m_StopLoopingSystemsOnDisable && effect->IsLooping())
        m_LoopingSystems.push_back(effect);
}

void AnimationVFXTriggers::OnDisable()
{
    for (HeldEffect& effect : std::exchange(m_LoopingSystems, {}))
        effect.Kill();
}
