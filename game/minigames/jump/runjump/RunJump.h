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

// One coconut, four apes: whoever carries it scores, and whoever runs into the carrier has it.
class RunJumpRules : public HoldJumpRules {
public:
    static constexpr const char* LevelName = "RunJump";
    static Ref<RunJumpRules> Instance() { return RulesOfLevel<RunJumpRules>(); }

    float CoconutTimeForScoring = 1; // seconds for a point
    float CoconutPassCooldown = 0;   // seconds for which nobody can take it away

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

// Sees to it that there is always one coconut.
class RunJumpGameState : public InLevel<GameStateBase, IRunJumpSceneContextInjector> {
public:
    void RespawnCoconut(Vector3 lostAt); // it flies back to where it came from: without it there is no game
    // Where it lies, or so many metres above the feet of whoever carries it; none while it flies back.
    std::optional<Vector3> CoconutPlace(float aboveFeet = 0);

protected:
    void OnGameTimerFinished() override;

private:
    void SpawnCoconut();

    Ref<SceneObject> m_CoconutPrefab, m_FlyingCoconutPrefab;
    Ref<Transform> m_CoconutSpawnPoint;
    float m_spawnDelay = .75f; // seconds

    Ref<SceneObject> m_Lying; // the coconut that nobody has

    CLASS(RunJumpGameState, GameStateBase, m_CoconutPrefab, m_FlyingCoconutPrefab, m_CoconutSpawnPoint, m_spawnDelay)
};

// With a gameplay module it keeps the carrier in the picture; without one it shows the whole room.
class RunJumpCameraController : public InLevel<MinigameCameraBase, IRunJumpSceneContextInjector> {
public:
    void TrackObject(Ref<SceneObject> target, float weight);
    void UpdateTrackObject(Ref<SceneObject> target, float weight);
    void UntrackObject(Ref<SceneObject> target);

    // For levels with such views
    void SwitchToGameplayCamera() { LoadModule(m_GameplayCamera, 1); }
    Routine StartCamera(); // to the view before the game
    bool TransformInSight(Vector3 position) const;
    Vector3 CameraCenter() const { return Camera()->transform().Position(); }

private:
    Ref<BaseTrackingCameraModule> m_GameplayCamera;
    Ref<BaseCameraModule> m_PreShootCamera;

    CLASS(RunJumpCameraController, MinigameCameraBase, m_GameplayCamera, m_PreShootCamera)
};

// Holds up the shelves, and has only eyes for the coconut: who looks where it looks finds it.
class RunJumpButler : public InLevel<BRGameObject, IRunJumpSceneContextInjector> {
public:
    void OnFrame() override;

private:
    Ref<Transform> m_Pupils;
    float m_Reach = .13f; // metres: so far they move
    float m_Face = 4.6f;  // metres above the ground

    CLASS(RunJumpButler, BRGameObject, m_Pupils, m_Reach, m_Face)
};
