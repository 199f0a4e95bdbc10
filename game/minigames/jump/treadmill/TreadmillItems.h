#pragma once
#include "engine/animation/Animator.h"
#include "game/level/items/PickupObjectBase.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "game/minigames/jump/RunJumpTimedForceApplier.h"
#include "TreadmillPlayer.h"

class SpawnManager;

// A banana on the belt or above it.
class TreadmillCollectibleItem : public PickupObjectBase {
public:
    bool CanPickup(ServerPlayer& player) override { return player.CanScore() && !player.IsInState(TreadmillPlayer::HIT_BY_OBSTACLE); }
    void OnPickup(ServerPlayer& player) override;

    void OnEnable() override;
    void OnDisable() override { ClearListeners(); }

private:
    void OnObjectSpawned(const ObjectSpawnerController::ObjectSpawnedEvent& event);

    TreadmillPlayer::EScoreType m_ScoreType = TreadmillPlayer::EScoreType::BANANA;
    int m_PointsToAdd = 1;

    CLASS(TreadmillCollectibleItem, PickupObjectBase, m_ScoreType, m_PointsToAdd)
};

// Hangs in the air for a while. A player who jumps into it floats above everything.
class TreadmillUmbrella : public BRGameObject {
public:
    void OnEnable() override;
    void OnContactStart(const Contact& contact) override;

private:
    Routine SelfDestructSequence();
    void Animate(const char* trigger) const;

    float m_SelfDestructTimer = 3; // seconds
    Ref<Animator> m_Animator;      // receives the triggers "Appear" and "Hit_Treadmill"
    ParticleList::ParticleSystems m_SpawnPFX = ParticleList::ParticleSystems::NONE;
    AudioList::Sounds m_GrabUmbrella = AudioList::Sounds::GEN_UMBRELLA_GRAB;

    CLASS(TreadmillUmbrella, BRGameObject, m_SelfDestructTimer, m_Animator, m_SpawnPFX, m_GrabUmbrella)
};

// A button on the belt. A player who steps on it triggers an action that affects all players.
class TreadmillButton : public BRGameObject {
public:
    enum class ButtonAction {
        Spawner,   // releases obstacles that wait above the lanes
        Activator, // fires cannons and freeze rays, and moves movable obstacles
        Modifier,  // toggles between other jump heights and the usual ones, for all players
        None
    };
    struct TreadmillObstacle {
        int m_Lane = 1; // counted from 1
        Ref<SceneObject> m_Obstacle;
        bool m_CheckForObstaclesAtSpawn = false;
        float m_CheckRadius = 1; // metres
        RECORD(m_Lane, m_Obstacle, m_CheckForObstaclesAtSpawn, m_CheckRadius)
    };

    void OnEnable() override;
    void OnTriggerEnter(Collider& other) override;
    void OnDisable() override;

private:
    struct Waiting {
        Ref<SceneObject> object;
        bool hadGravity = false;
    };
    void PlaceObstacles();
    static bool IsTaken(const TreadmillObstacle& wanted, Vector3 place);
    void Release(const TreadmillPlayer& sender);
    static void EnableMovement(SceneObject& obstacle, bool enable, bool gravity);
    void JumpToggleChange(HoldJumpPlayer& player) const;

    ButtonAction m_ButtonAction = ButtonAction::Spawner;
    float m_TriggerCooldown = 2; // seconds until the same player can press it again
    std::vector<TreadmillObstacle> m_Spawns;
    float m_ModifiedFirstJumpHeight = 13, m_ModifiedSecondJumpHeight = 10; // metres per second
    float m_ModifiedXAngleFirst = 0, m_ModifiedXAngleSecond = 0;
    Ref<Animator> m_ButtonAnimator; // receives the triggers "Activate" and "Off"
    AudioList::Sounds m_BtnPressAudio = AudioList::Sounds::GEN_BUTTON;

    std::vector<Waiting> m_Waiting;
    std::map<int, double> m_PressedUntil; // by PlayerID, in game time

    CLASS(TreadmillButton, BRGameObject, m_ButtonAction, m_TriggerCooldown, m_Spawns, m_ModifiedFirstJumpHeight, m_ModifiedSecondJumpHeight,
          m_ModifiedXAngleFirst, m_ModifiedXAngleSecond, m_ButtonAnimator, m_BtnPressAudio)
};

// A jump pad. Runners who touch it are thrown up, and fly as after a second jump.
class TreadmillTimedForceApplier : public RunJumpTimedForceApplier {
public:
    void OnTriggerEnter(Collider& other) override { OnTriggerStay(other); }
    void OnTriggerStay(Collider& other) override;

protected:
    void ChangeState(HoldJumpPlayer& player) override;
    void ResetFlag(HoldJumpPlayer& player) override;

    CLASS(TreadmillTimedForceApplier, RunJumpTimedForceApplier)
};
