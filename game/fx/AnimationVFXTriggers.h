#pragma once
#include "HeldEffect.h"

// Component of an animated model: lets its clips start effects by name, as in `.4: PlayVFX Splash`.
class AnimationVFXTriggers : public BRGameObject {
public:
    void PlayVFX(std::string systemName);

    void OnDisable() override;

private:
    struct ParticlesDesc {
        std::string TriggerName;
        ParticleList::ParticleSystems System = ParticleList::ParticleSystems::NONE;
        float Duration = -1;        // seconds; −1: the effect's own
        Ref<Transform> SpawnObject; // position of the effect, which sprays along its forward axis; null: this object
        RECORD(TriggerName, System, Duration, SpawnObject)
    };

    std::vector<ParticlesDesc> m_Systems;
    bool m_StopLoopingSystemsOnDisable = true;

    std::vector<HeldEffect> m_LoopingSystems;

    CLASS(AnimationVFXTriggers, BRGameObject, m_Systems, m_StopLoopingSystemsOnDisable)
};
