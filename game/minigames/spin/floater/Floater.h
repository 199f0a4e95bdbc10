#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/spin/RotateMoveRules.h"
#include "game/ui/host/UIServerGeneric.h"

class FloaterCameraController;
class FloaterGameState;
class FloaterGorilla;
class FloaterPlayerManager;

// Apes in rubber rings steal ducks under the eyes of a guard who would rather sleep.
class FloaterRules : public RotateMoveRules {
public:
    static constexpr const char* LevelName = "Floater";
    static Ref<FloaterRules> Instance() { return RulesOfLevel<FloaterRules>(); }

    // The guard. Times are in seconds
    RandomSpan SleepingTimeRange{2, 5};
    float DetectingDuration = 2.5f; // how long he looks if he catches nobody
    float PointingDuration = 3;     // how long he points at the last player he caught
    bool StartInDetect = false;     // the game begins with the guard awake and looking
    bool AsleepAfterDetect = true;  // false: he goes on looking for ever

    int32_t SmallDuckScore = 1, BonusDuckScore = 5;
    int32_t BustedScoreDecrase = 3; // taken from players who are caught, or hit by a coconut

    float SwitchToDetectCameraDuration = 1, BackToGameplayCameraDuration = 1; // seconds

    CLASS(FloaterRules, RotateMoveRules, SleepingTimeRange, DetectingDuration, PointingDuration, StartInDetect, AsleepAfterDetect,
          SmallDuckScore, BonusDuckScore, BustedScoreDecrase, SwitchToDetectCameraDuration, BackToGameplayCameraDuration)
};

class FloaterServerSceneContext
    : public MinigameSceneContext<FloaterRules, FloaterGameState, FloaterPlayerManager, UIServerGameSpecific, FloaterCameraController> {
public:
    Ref<::FloaterRules> FloaterRules() { return SpecificRules(); }
    Ref<FloaterGorilla> Gorilla() { return Cached(m_Gorilla); }

private:
    Ref<FloaterGorilla> m_Gorilla;

    CLASS(FloaterServerSceneContext, SceneContext)
};
struct IFloaterSceneContextInjector {
    Ref<FloaterServerSceneContext> floaterSceneContext;
};

class FloaterPlayerManager : public ServerPlayerManager {
public:
    std::vector<Ref<ServerPlayer>> GetPlayersPressingTheButton() const;

protected:
    Vector3 DisplacementPositionForPlayer(int playerIndex) const override { return Forward * playerIndex; }

    CLASS(FloaterPlayerManager, ServerPlayerManager)
};

// Looks down at the bay while the guard sleeps, and shows all of him when he gets up.
class FloaterCameraController : public MinigameCameraBase {
public:
    void SwitchToGameplayCamera(float interpolationDuration) { LoadModule(m_GameplayCamera, interpolationDuration); }
    void SwitchToDetectCamera(float interpolationDuration) { LoadModule(m_DetectCamera, interpolationDuration); }

private:
    Ref<BaseCameraModule> m_GameplayCamera, m_DetectCamera;

    CLASS(FloaterCameraController, MinigameCameraBase, m_GameplayCamera, m_DetectCamera)
};

// Starts the guard when play begins, and disables him when the time is up.
class FloaterGameState : public InLevel<GameStateBase, IFloaterSceneContextInjector> {
public:
    void OnCreate() override;

protected:
    Routine OnEnterGameplayStateCR(FSMState* fromState) override;
    void OnGameTimerFinished() override;

private:
    void FloaterRulesChanged();

    CLASS(FloaterGameState, GameStateBase)
};
