#pragma once
#include "game/audio/AudioList.h"
#include "game/foundation/BRMonoBehaviour.h"
#include "game/fx/ParticleList.h"

// What all of a level's parts share. One in each television scene, before whatever asks for it.
class ServerSharedResources : public BRGameObject {
public:
    static Ref<ServerSharedResources> Instance() { return m_Instance; }

    ParticleList::ParticleSystems PlayerRespawnVFX = ParticleList::ParticleSystems::PRT_OMNI_SINGLE_RIDIDIPAWN;
    AudioList::Sounds PlayerRespawnSFX = AudioList::Sounds::GEN_CH_SPAWN;
    ParticleList::ParticleSystems PlayerDespawnVFX = ParticleList::ParticleSystems::PRT_OMNI_SINGLE_RIDIDIPAWN;
    AudioList::Sounds PlayerDespawnSFX = AudioList::Sounds::GEN_CH_SPAWN;
    // missing: TeleportDoorSetup: GetWizardDoorColor

    void OnCreate() override { m_Instance = this; }

private:
    static inline Ref<ServerSharedResources> m_Instance;

    CLASS(ServerSharedResources, BRGameObject, PlayerRespawnVFX, PlayerRespawnSFX, PlayerDespawnVFX, PlayerDespawnSFX)
};
