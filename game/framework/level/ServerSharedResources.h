#pragma once
#include "engine/render/Texture.h"
#include "game/audio/AudioList.h"
#include "game/foundation/BRMonoBehaviour.h"
#include "game/fx/ParticleList.h"

enum class EDoorColor { Green, Blue, Purple }; // of two doors that lead to each other

// What all of a level's parts share. One in each television scene, before whatever asks for it.
class ServerSharedResources : public BRGameObject {
public:
    static Ref<ServerSharedResources> Instance() { return m_Instance; }

    ParticleList::ParticleSystems PlayerRespawnVFX = ParticleList::ParticleSystems::PRT_OMNI_SINGLE_RIDIDIPAWN;
    AudioList::Sounds PlayerRespawnSFX = AudioList::Sounds::GEN_CH_SPAWN;
    ParticleList::ParticleSystems PlayerDespawnVFX = ParticleList::ParticleSystems::PRT_OMNI_SINGLE_RIDIDIPAWN;
    AudioList::Sounds PlayerDespawnSFX = AudioList::Sounds::GEN_CH_SPAWN;

    struct WizardDoorColor {
        EDoorColor Color = EDoorColor::Green;
        Ref<Texture> DoorTexture;
        engine::Color PortalColor;
        RECORD(Color, DoorTexture, PortalColor)
    };
    const WizardDoorColor* GetWizardDoorColor(EDoorColor color) const; // none: the door stays as it is

    void OnCreate() override { m_Instance = this; }

private:
    static inline Ref<ServerSharedResources> m_Instance;

    std::vector<WizardDoorColor> m_WizardDoorColors;

    CLASS(ServerSharedResources, BRGameObject, PlayerRespawnVFX, PlayerRespawnSFX, PlayerDespawnVFX, PlayerDespawnSFX, m_WizardDoorColors)
};
