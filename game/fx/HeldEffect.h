#pragma once
#include "game/foundation/ObjectPool.h"
#include "ParticleHelper.h"

// An effect that ends by itself, kept by whoever may want to end it sooner: by then it may play for somebody else.
class HeldEffect {
public:
    HeldEffect(Ref<RididiParticleSystem> effect = {}) : m_Effect(effect), m_Rental(effect ? Rental() : 0) {}

    void Kill()
    {
        if (m_Effect && Rental() == m_Rental && m_Effect->object->IsActive())
            ParticleHelper::StopParticleSystem(m_Effect, true);
        m_Effect = nullptr;
    }

private:
    int Rental() const { return m_Effect->object->Get<BRPoolObject>()->TimesRented; }

    Ref<RididiParticleSystem> m_Effect;
    int m_Rental;
};
