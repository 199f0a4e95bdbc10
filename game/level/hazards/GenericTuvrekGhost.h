#pragma once
#include "engine/animation/Animator.h"
#include "engine/physics/Physics.h"
#include "game/audio/AudioList.h"
#include "game/foundation/BRMonoBehaviour.h"
#include "game/fx/ParticleList.h"

class ServerPlayer;

// A ghost with a random appearance. It throws or blocks players who touch it. After throwing one, it can disappear for a while.
class GenericTuvrekGhost : public BRGameObject {
public:
    enum class GhostMode { None, BouncyTrigger, Physical, BouncySolid /* only blocks players */ };

    float m_ColliderScale = 1;
    void ConfigureGhost(GhostMode mode, LayerMask colliderLayer); // the collider changes its layer only if the mask has exactly one

    void OnCreate() override;
    void OnEnable() override;
    void OnAfterFrame() override;
    void OnTriggerEnter(Collider& other) override;
    void OnContactStart(const Contact& contact) override;

private:
    Vector3 Middle() const;
    static Vector3 DirectionFor(const ServerPlayer& player, Vector3 away);
    void Boo();
    void RestoreHierarchy();
    void SetVisible(bool visible);
    void SetCollidersEnabled(bool enabled);
    Routine HideCR(float duration);

    ParticleList::ParticleSystems m_DestroyPFX = ParticleList::ParticleSystems::PRT_OMNI_SINGLE_DESTROYGENERIC;
    ParticleList::ParticleSystems m_SpawnPFX = ParticleList::ParticleSystems::PRT_OMNI_SINGLE_SPAWNGENERIC;
    AudioList::Sounds m_Laugh = AudioList::Sounds::GEN_GHOST_LAUGH; // NONE for objects that are not ghosts, such as fish
    GhostMode m_Mode = GhostMode::None;
    Ref<Collider> m_BouncyCollider, m_SolidCollider;
    float m_BounceForceFactor = 1;
    std::vector<Ref<SceneObject>> m_PossibleVisuals;
    float m_DisableDurationAfterHit = 0; // seconds; 0: the ghost does not disappear
    LayerMask m_ColliderLayer;
    float m_TeleportRestoreDistance = 10;    // metres; after a longer move in one frame, the parts are put back in place
    float m_TriggerHitCooldownPerPlayer = 1; // seconds

    Ref<SceneObject> m_Visuals; // visible part of the chosen one of m_PossibleVisuals
    Ref<Animator> m_Animator;
    RoutineHandle m_HidingCR;
    bool m_InitializationDone = false;
    Vector3 m_LastPosition;
    std::map<std::string, double> m_LastHitPerPlayer; // game time

    CLASS(GenericTuvrekGhost, BRGameObject, m_ColliderScale, m_DestroyPFX, m_SpawnPFX, m_Laugh, m_Mode, m_BouncyCollider, m_SolidCollider,
          m_BounceForceFactor, m_PossibleVisuals, m_DisableDurationAfterHit, m_ColliderLayer, m_TeleportRestoreDistance,
          m_TriggerHitCooldownPerPlayer)
};
