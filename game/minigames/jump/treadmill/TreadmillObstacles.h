#pragma once
#include "engine/animation/Animator.h"
#include "engine/render/ParticleSystem.h"
#include "game/level/hazards/FreezeRay.h"
#include "game/level/hazards/GenericTuvrekGhost.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "TreadmillPlayer.h"

// Raised when a player steps on a button with ButtonAction::Activator. All obstacles receive it.
struct TreadmillButtonSender : BRBaseEvent {};

// An obstacle that acts by itself, or when a player steps on a button.
class TreadmillObstacleSettings : public InLevel<BRGameObject, ITreadmillSceneContextInjector> {
public:
    enum class Type { None, Cannon, Movable, MovableCannon, FreezeRay };
    enum class MoveBehaviour {
        BackAndForth, // between its start position and a cell of the lane grid
        UpByOne,      // one step higher each time
        LeftRight     // from lane to lane and back
    };
    enum class DestroyTags { Nothing, Obstacles, Collectibles, Modifiers };

    void OnCreate() override;
    void OnEnable() override;
    void OnPhysicsStep() override;
    void OnDisable() override;

private:
    bool IsCannon() const { return m_Type == Type::Cannon || m_Type == Type::MovableCannon; }
    bool Moves() const { return m_Type == Type::Movable || m_Type == Type::MovableCannon; }
    void ActivateObject(const TreadmillButtonSender& event);
    void OnObjectSpawned(const ObjectSpawnerController::ObjectSpawnedEvent& event);

    Routine CannonAnticipation();
    void OnCannonActivate();
    Routine DisableProjectile();
    void SwitchFreezeRay(bool on);
    Routine FireFreezeRay();

    void ChooseTarget();
    void StepTowardsTarget();
    Vector3 Cell(int lane, int floor) const;
    void Animate(const char* trigger);

    Type m_Type = Type::None;
    DestroyTags m_DestroyTags = DestroyTags::Nothing;
    ParticleList::ParticleSystems m_ObstacleSpawnParticles = ParticleList::ParticleSystems::PRT_DIRTIMPACT;

    Ref<SceneObject> m_Projectile; // template of its shots, a child of the cannon at the muzzle
    float m_cycleDuration = 2;     // seconds between two shots of a cannon that moves
    float m_ShotDuration = 2;      // seconds of a freeze ray

    MoveBehaviour m_Movement = MoveBehaviour::BackAndForth;
    Ref<ObjectSpawnerController> m_SpawnerController; // its spawners are the grid: four floors of the first lane, then of the next
    int m_Lane = 0, m_Floor = 0;                      // the cell for BackAndForth, counted from 1; 0: it stays where it is
    int m_CannonFloor = 1;                            // the floor on which LeftRight moves, counted from 1
    float m_Speed = 5;                                // metres per second
    float m_MoveDistance = 1.75f;                     // metres, height of a step of UpByOne
    bool m_StartingLeft = true;

    Ref<Animator> m_Animator;
    Ref<SceneObject> m_FiredProjectile; // reused for each shot
    RoutineHandle m_Flight;
    float m_ShootsIn = 0; // seconds of play
    std::optional<Vector3> m_Target;
    Vector3 m_Origin{0};
    int m_Presses = 0; // since it appeared

    CLASS(TreadmillObstacleSettings, BRGameObject, m_Type, m_DestroyTags, m_ObstacleSpawnParticles, m_Projectile, m_cycleDuration,
          m_ShotDuration, m_Movement, m_SpawnerController, m_Lane, m_Floor, m_CannonFloor, m_Speed, m_MoveDistance, m_StartingLeft)
};

// Knocks over each player that it flies through, once.
class TreadmillGhost : public BRGameObject {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    void OnDisable() override { m_Players.clear(); } // a pooled object receives no exit events

protected:
    virtual void ChangeState(TreadmillPlayer& player);

private:
    std::set<Ref<TreadmillPlayer>> m_Players; // players that it is still touching

    CLASS(TreadmillGhost, BRGameObject)
};

// Creates the visible model of a TreadmillGhost.
class TreadmillTuvrekGhostInstantiator : public BRGameObject {
public:
    void OnCreate() override;

private:
    Ref<SceneObject> m_GhostPrefab;
    Ref<Transform> m_GhostRoot;

    CLASS(TreadmillTuvrekGhostInstantiator, BRGameObject, m_GhostPrefab, m_GhostRoot)
};
