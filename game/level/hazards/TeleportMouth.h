#pragma once
#include "game/fx/ParticleList.h"
#include "Teleports.h"

// The looks of a teleport that gulps what goes in. The other one spits it out, small at first.
class TeleportMouth : public BRGameObject {
public:
    void OnCreate() override;

private:
    void OnTeleported(Ref<SceneObject> passenger);
    void Gulp() const;
    void SpitOut(const SceneObject& passenger) const;
    void Squash(float amount) const;

    Ref<Transform> m_Mouth;
    ParticleList::ParticleSystems m_Trail = ParticleList::ParticleSystems::NONE; // behind players that it has spat out, in their colour

    CLASS(TeleportMouth, BRGameObject, m_Mouth, m_Trail)
};
