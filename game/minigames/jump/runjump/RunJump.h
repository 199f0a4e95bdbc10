#pragma once
#include "game/camera/CameraControllers.h"
#include "game/camera/TrackingModules.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/jump/HoldJumpRules.h"
#include "game/ui/host/UIServerGeneric.h"

class RunJumpCameraController;
class RunJumpGameState;

// Four apes fight for one coconut. Its carrier scores, and a runner who hits the carrier takes it.
class RunJumpRules : public HoldJumpRules {
public:
    static constexpr const char* LevelName = "RunJump";
    static Ref<RunJumpRules> Instance() { return RulesOfLevel<RunJumpRules>(); }

    float CoconutTimeForScoring = 1; // seconds of carrying the coconut that earn a point
    float CoconutPassCooldown = 0;   // seconds before others can take the coconut from a new carrier

    CLASS(RunJumpRules, HoldJumpRules, CoconutTimeForScoring, CoconutPassCooldown)
};

class RunJumpServerSceneContext
    : public MinigameSceneContext<RunJumpRules, RunJumpGameState, ServerPlayerManager, UIServerGameSpecific, RunJumpCameraController> {
public:
    Ref<::RunJumpRules> RunJumpRules() { return SpecificRules(); }

    CLASS(RunJumpServerSceneContext, SceneContext)
};
struct IRunJumpSceneContextInjector {
    Ref<RunJumpServerSceneContext> runJumpSceneContext;
};

// Respawns the coconut, so that there is always one.
class RunJumpGameState : public InLevel<GameStateBase, IRunJumpSceneContextInjector> {
public:
    void RespawnCoconut(Vector3 lostAt); // the coconut flies back to its spawn point, so that the game can go on
    // Position of the coconut, or `aboveFeet` metres above the feet of the player who carries it. Empty while the coconut flies back.
    std::optional<Vector3> CoconutPlace(float aboveFeet = 0);

protected:
    void OnGameTimerFinished() override;

private:
    void SpawnCoconut();

    Ref<SceneObject> m_CoconutPrefab, m_FlyingCoconutPrefab;
    Ref<Transform> m_CoconutSpawnPoint;
    float m_spawnDelay = .75f; // seconds

    Ref<SceneObject> m_LooseCoconut; // the coconut while nobody carries it

    CLASS(RunJumpGameState, GameStateBase, m_CoconutPrefab, m_FlyingCoconutPrefab, m_CoconutSpawnPoint, m_spawnDelay)
};

// With a gameplay camera module, keeps the carrier in view. Without one, shows the whole room.
class RunJumpCameraController : public InLevel<MinigameCameraBase, IRunJumpSceneContextInjector> {
public:
    void TrackObject(Ref<SceneObject> target, float weight);
    void UpdateTrackObject(Ref<SceneObject> target, float weight);
    void UntrackObject(Ref<SceneObject> target);

    // Only for levels that set m_GameplayCamera and m_PreShootCamera
    void SwitchToGameplayCamera() { LoadModule(m_GameplayCamera, 1); }
    Routine StartCamera(); // switches to the view before the game

    bool TransformInSight(Vector3 position) const;
    Vector3 CameraCenter() const { return Camera()->transform().Position(); }

private:
    Ref<BaseTrackingCameraModule> m_GameplayCamera;
    Ref<BaseCameraModule> m_PreShootCamera;

    CLASS(RunJumpCameraController, MinigameCameraBase, m_GameplayCamera, m_PreShootCamera)
};

// A figure that holds up the shelves and always looks at the coconut, which helps players to find it.
class RunJumpButler : public InLevel<BRGameObject, IRunJumpSceneContextInjector> {
public:
    void OnFrame() override;

private:
    Ref<Transform> m_Pupils;
    float m_Reach = .13f; // metres by which the pupils can move
    float m_Face = 4.6f;  // metres above the ground

    CLASS(RunJumpButler, BRGameObject, m_Pupils, m_Reach, m_Face)
};
