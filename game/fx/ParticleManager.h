#pragma once
#include "game/foundation/ObjectPool.h"
#include "ParticleHelper.h"

// The level's pool of particle effects. When an effect is first played, it creates several instances, which it reuses from then on.
class ParticleManager : public BRPoolManager {
public:
    static Ref<ParticleManager> Instance() { return m_Instance; }

    Ref<RididiParticleSystem> Play(const ParticleHelper::PlayConfig& config);
    void Stop(Ref<RididiParticleSystem> instance, bool instantKill);

    void OnCreate() override;

private:
    Routine SoftStop(Ref<RididiParticleSystem> instance);

    static inline Ref<ParticleManager> m_Instance;

    int m_InitialCountOfEach = 4;

    CLASS(ParticleManager, BRPoolManager, m_InitialCountOfEach)
};
