#pragma once
#include "engine/render/Renderer.h"
#include "game/audio/AudioList.h"
#include "game/foundation/BRMonoBehaviour.h"
#include "game/fx/ParticleList.h"

// Effects and sounds of a ball when it appears, bounces and disappears. A minigame's ball code calls `OnSpawn` and `OnDespawn`.
class GenericBall : public BRGameObject {
public:
    virtual void OnSpawn(); // the ball appears a moment after its effect
    virtual void OnDespawn();

    void OnAfterFrame() override;
    void OnContactStart(const Contact& contact) override;

protected:
    using Sounds = AudioList::Sounds;
    using Particles = ParticleList::ParticleSystems;

    Sounds m_OnCollisionSFX = Sounds::GEN_BALL_WALL;
    Particles m_OnCollisionVfx = Particles::NONE;
    Sounds m_OnSpawnSFX = Sounds::GEN_BALL_SPAWN;
    Particles m_OnSpawnVfx = Particles::PRT_OMNI_SINGLE_SPAWNGENERIC;
    Sounds m_OnDespawnSFX = Sounds::GEN_BALL_POP;
    Particles m_OnDespawnVfx = Particles::PRT_BALL_EXPLODETUG;
    // Drawn closer to the camera than the ball is, so that no ape hides it. Null: the ball is drawn at its real position.
    Ref<MeshRenderer> m_Picture;

private:
    void ShowUp();
    static void Play(Sounds sound, Particles effect, Vector3 at, Vector3 towards);

    bool m_IsComing = false;

    CLASS(GenericBall, BRGameObject, m_OnCollisionSFX, m_OnCollisionVfx, m_OnSpawnSFX, m_OnSpawnVfx, m_OnDespawnSFX, m_OnDespawnVfx,
          m_Picture)
};
