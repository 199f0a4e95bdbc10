#pragma once
#include "game/fx/ParticleList.h"
#include "Teleports.h"

// Animates a teleport like a mouth that swallows what enters. The exit spits it out, small at first.
class TeleportMouth : public BRGameObject {
public:
    void OnCreate() override;

private:
    void OnTeleported(Ref<SceneObject> passenger);
    void Gulp() const;
    void SpitOut(const SceneObject& passenger) const;
    void Squash(float amount) const;

    Ref<Transform> m_Mouth;
    ParticleList::ParticleSystems m_Trail = ParticleList::ParticleSystems::NONE; // behind players who come out, in their colour

    CLASS(TeleportMouth, BRGameObject, m_Mouth, m_Trail)
};
