#pragma once
#include "engine/animation/Animator.h"
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"
#include "game/characters/AvatarItemAttacher.h"
#include "game/session/PlayerData.h"
#include "ParticleList.h"

class ServerPlayer;

// Small scenes that levels play around a match.

// Shows things one after the other, each with its animation.
class ObjectActivationLoop : public BRGameObject {
public:
    void OnFirstFrame() override;

private:
    struct ObjectSetup {
        Ref<SceneObject> ObjectToControll;
        float VisibleDuration = 0; // seconds, with the way in
        std::string ShowAnimationTrigger;
        float ShowAnimationDuration = 0; // seconds until it is there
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

// Flashes: everything on it takes another material, again and again.
class BlinkEffect : public BRGameObject {
public:
    Ref<engine::Material> Material; // of the flash

    void StartBlinking(float frequency, float duration); // changes and lasts: a second, and seconds
    void StopBlinking();

private:
    Routine BlinkCR(float frequency, float duration);
    void Show(bool flash);

    std::map<Ref<MeshRenderer>, std::vector<Ref<engine::Material>>> m_Own;
    RoutineHandle m_Blinking;

    CLASS(BlinkEffect, BRGameObject, Material)
};

// Breaks bit by bit: each hit shows the next of its states, and after the last one it is gone.
class DestructibleEnvironmentObject : public BRGameObject {
public:
    void OnCreate() override;
    void OnTriggerEnter(Collider& other) override;

private:
    void ShowPhase(size_t phase); // none when there is no such one

    std::vector<Ref<SceneObject>> m_Phases;
    ParticleList::ParticleSystems m_EffectOnChange = ParticleList::ParticleSystems::NONE;
    std::string m_DestroyTrigger;
    LayerMask m_LayerFilter;
    std::string m_TagFilter;  // none: all
    float m_HitBlockTime = 0; // seconds

    size_t m_CurrentPhase = 0;
    double m_lastHitBlockTime = -Infinity; // game time

    CLASS(DestructibleEnvironmentObject, BRGameObject, m_Phases, m_EffectOnChange, m_DestroyTrigger, m_LayerFilter, m_TagFilter,
          m_HitBlockTime)
};

// Bursts into bodies that fly apart and stay.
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

// Not in every match is it there.
class ChanceToDisableObject : public BRGameObject {
public:
    void OnFirstFrame() override;

private:
    Ref<SceneObject> m_ObjectToDisable;
    float m_DisableChance = 0; // 0 … 1

    CLASS(ChanceToDisableObject, BRGameObject, m_ObjectToDisable, m_DisableChance)
};

struct OnBonusModeChanged;

// The host dances while somebody's bonus time lasts.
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

// Flies the colours of a team's players: two of its three materials.
class TeamBanner : public BRGameObject {
public:
    void OnCreate() override;

private:
    void OnDistributedTeam(const DistributedTeamEvent& event);

    EPlayerTeam m_Team = EPlayerTeam::One;

    std::vector<Ref<Material>> m_TeamMaterials;

    CLASS(TeamBanner, BRGameObject, m_Team)
};

// Each of the things in the colour of one of the team's players.
void PaintForTeam(const std::vector<Ref<SceneObject>>& things, const std::vector<Ref<ServerPlayer>>& players, EPlayerTeam team);
