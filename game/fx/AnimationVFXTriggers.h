#pragma once
#include "HeldEffect.h"

// On an animated model: its clips start effects by name, `.4: PlayVFX Splash`.
class AnimationVFXTriggers : public BRGameObject {
public:
    void PlayVFX(std::string systemName);

    void OnDisable() override;

private:
    struct ParticlesDesc {
        std::string TriggerName;
        ParticleList::ParticleSystems System = ParticleList::ParticleSystems::NONE;
        float Duration = -1;        // seconds
        Ref<Transform> SpawnObject; // where, and its front is where it sprays to; none: the own object
        RECORD(TriggerName, System, Duration, SpawnObject)
    };

    std::vector<ParticlesDesc> m_Systems;
    bool m_StopLoopingSystemsOnDisable = true;

    std::vector<HeldEffect> m_LoopingSystems;

    CLASS(AnimationVFXTriggers, BRGameObject, m_Systems, m_StopLoopingSystemsOnDisable)
};
