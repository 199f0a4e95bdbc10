#pragma once
#include "game/foundation/ObjectPool.h"
#include "ParticleHelper.h"

// Reference to an effect that ends by itself but may have to be stopped earlier. By then, the pooled effect may already play for another
// caller; `Kill` leaves it alone in that case.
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
