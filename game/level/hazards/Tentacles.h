#pragma once
#include "engine/animation/Animator.h"
#include "engine/physics/Physics.h"
#include "game/framework/level/SceneContext.h"
#include "game/fx/ParticleHelper.h"

class GenericTentacleMonster;

// A tentacle that comes out of the ground after a warning effect, keeps facing one player, and withdraws when anything touches it.
class GenericTentacles : public BRGameObject, public ISceneContextInjector {
public:
    Ref<GenericTentacleMonster> Monster;

    bool CanShow() const;
    void Show();
    void StopTelegraphParticle();

    void OnCreate() override;
    void OnPhysicsStep() override;
    void OnContactStart(const Contact& contact) override;
    void OnDisable() override; // hides the tentacle if its object was deactivated or destroyed

private:
    enum class State { Hidden, Announced, Shown };
    Routine ChoosePlayerCR();
    Routine ShowCR();
    void Hide();
    Vector3 Ground() const; // where it comes out

    Ref<Animator> m_Animator; // null: the first one in its children
    bool m_CanLookAtPlayer = true;
    ParticleList::ParticleSystems m_TelegraphParticleSystem = ParticleList::ParticleSystems::NONE;
    float telegraphDelay = 2; // seconds from the warning effect to the tentacle

    State m_CurrentState = State::Hidden;
    double m_TimeStartHide = -Infinity; // game time
    Ref<RididiParticleSystem> m_TelegraphParticle;
    Ref<Transform> m_PlayerCreeping; // the player it faces

    CLASS(GenericTentacles, BRGameObject, m_Animator, m_CanLookAtPlayer, m_TelegraphParticleSystem, telegraphDelay)
};

// A monster below the level, with one tentacle at each spawn point.
class GenericTentacleMonster : public BRGameObject {
public:
    int CurrentActiveTentacles = 0;

    void OnCreate() override;
    void OnFrame() override;

private:
    std::vector<Ref<Transform>> m_SpawnPoints;
    Ref<SceneObject> m_TentaclePrefab;
    Vector2 m_TimeBeteweenTentacles{1, 2}; // seconds
    int m_MaxTentacles = 3;                // visible at the same time

    std::vector<Ref<GenericTentacles>> m_Tentacles;
    double m_NextShowTime = 0; // game time

    CLASS(GenericTentacleMonster, BRGameObject, m_SpawnPoints, m_TentaclePrefab, m_TimeBeteweenTentacles, m_MaxTentacles)
};
