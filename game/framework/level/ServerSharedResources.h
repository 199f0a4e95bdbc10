#pragma once
#include "engine/render/Texture.h"
#include "game/audio/AudioList.h"
#include "game/foundation/BRMonoBehaviour.h"
#include "game/fx/ParticleList.h"

enum class EDoorColor { Green, Blue, Purple }; // two doors that lead to each other have the same colour

// Resources that all parts of a level share. Each television scene has one, placed before the objects that use it.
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
    const WizardDoorColor* GetWizardDoorColor(EDoorColor color) const; // null: leave the door unchanged

    void OnCreate() override { m_Instance = this; }

private:
    static inline Ref<ServerSharedResources> m_Instance;

    std::vector<WizardDoorColor> m_WizardDoorColors;

    CLASS(ServerSharedResources, BRGameObject, PlayerRespawnVFX, PlayerRespawnSFX, PlayerDespawnVFX, PlayerDespawnSFX, m_WizardDoorColors)
};
