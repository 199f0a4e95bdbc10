#pragma once
#include "engine/animation/Animator.h"
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"
#include "game/characters/AvatarItemAttacher.h"
#include "game/session/PlayerData.h"
#include "ParticleList.h"

class ServerPlayer;

// Effects for objects in a level: they appear in turn, flash, break, burst, or react to the match.

// Shows objects one after the other, each with a show and a hide animation.
class ObjectActivationLoop : public BRGameObject {
public:
    void OnFirstFrame() override;

private:
    struct ObjectSetup {
        Ref<SceneObject> ObjectToControll;
        float VisibleDuration = 0; // seconds, including the show animation
        std::string ShowAnimationTrigger;
        float ShowAnimationDuration = 0; // seconds until the object is activated
        std::string HideAnimationTrigger;
        float HideAnimationDuration = 0;
        RECORD(ObjectToControll, VisibleDuration, ShowAnimationTrigger, ShowAnimationDuration, HideAnimationTrigger, HideAnimationDuration)
    };
    Routine LoopCR();
    Routine ShowCR(size_t index);
    static void Animate(const ObjectSetup& setup, const std::string& trigger);

    std::vector<ObjectSetup> m_ObjectsLoop;

    CLASS(ObjectActivationLoop, BRGameObject, m_ObjectsLoop)
};

// Makes an object flash: all its renderers repeatedly switch to another material and back.
class BlinkEffect : public BRGameObject {
public:
    Ref<engine::Material> Material; // of the flash

    void StartBlinking(float frequency, float duration); // changes per second; seconds
    void StopBlinking();

private:
    Routine BlinkCR(float frequency, float duration);
    void Show(bool flash);

    std::map<Ref<MeshRenderer>, std::vector<Ref<engine::Material>>> m_OwnMaterials;
    RoutineHandle m_Blinking;

    CLASS(BlinkEffect, BRGameObject, Material)
};

// Breaks step by step: each hit shows the next object of `m_Phases`. One more hit hides it and disables its colliders.
class DestructibleEnvironmentObject : public BRGameObject {
public:
    void OnCreate() override;
    void OnTriggerEnter(Collider& other) override;

private:
    void ShowPhase(size_t phase); // hides all phases if `phase` is out of range

    std::vector<Ref<SceneObject>> m_Phases;
    ParticleList::ParticleSystems m_EffectOnChange = ParticleList::ParticleSystems::NONE;
    std::string m_DestroyTrigger;
    LayerMask m_LayerFilter;
    std::string m_TagFilter;  // empty: all
    float m_HitBlockTime = 0; // seconds

    size_t m_CurrentPhase = 0;
    double m_lastHitBlockTime = -Infinity; // game time

    CLASS(DestructibleEnvironmentObject, BRGameObject, m_Phases, m_EffectOnChange, m_DestroyTrigger, m_LayerFilter, m_TagFilter,
          m_HitBlockTime)
};

// Spawns physics objects that fly apart like an explosion and stay in the level.
class ExplosionObjectSpawner : public BRGameObject {
public:
    void Play();

    void OnEnable() override;

private:
    Ref<RigidBody> SpawnOne() const;

    std::vector<Ref<SceneObject>> m_ObjectPrefabs;
    int m_NumObjectsToSpawn = 5;
    float m_ObjectSpawnRadius = 1; // metres
    float m_ExplosionStrength = 5, m_RandomTorqueStrength = 3, m_UpwardsModifier = 0;
    ForceMode m_ForceMode = ForceMode::VelocityChange;
    bool b_PlayOnEnable = false;

    CLASS(ExplosionObjectSpawner, BRGameObject, m_ObjectPrefabs, m_NumObjectsToSpawn, m_ObjectSpawnRadius, m_ExplosionStrength,
          m_RandomTorqueStrength, m_UpwardsModifier, m_ForceMode, b_PlayOnEnable)
};

// Deactivates an object in some matches, at random.
class ChanceToDisableObject : public BRGameObject {
public:
    void OnFirstFrame() override;

private:
    Ref<SceneObject> m_ObjectToDisable;
    float m_DisableChance = 0; // 0 … 1

    CLASS(ChanceToDisableObject, BRGameObject, m_ObjectToDisable, m_DisableChance)
};

struct OnBonusModeChanged;

// The orangutan who hosts the show dances while a player's bonus time lasts.
class OranController : public BRGameObject {
public:
    void OnCreate() override;

private:
    void OnBonusMode(const OnBonusModeChanged& event);

    std::vector<Ref<AvatarItemAttacher>> m_ItemsToAttach;

    Ref<Animator> m_Animator;
    std::string m_LastPlayerStartedBonus;

    CLASS(OranController, BRGameObject, m_ItemsToAttach)
};

struct DistributedTeamEvent;

// Shows the colours of a team's players in the second and third of its three materials.
class TeamBanner : public BRGameObject {
public:
    void OnCreate() override;

private:
    void OnDistributedTeam(const DistributedTeamEvent& event);

    EPlayerTeam m_Team = EPlayerTeam::One;

    std::vector<Ref<Material>> m_TeamMaterials;

    CLASS(TeamBanner, BRGameObject, m_Team)
};

// Gives each object the colour of one of the team's players, in turn.
void SetTeamColors(const std::vector<Ref<SceneObject>>& things, const std::vector<Ref<ServerPlayer>>& players, EPlayerTeam team);
