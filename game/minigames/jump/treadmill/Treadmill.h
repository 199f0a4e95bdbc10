#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/jump/HoldJumpRules.h"
#include "game/ui/host/UIServerGeneric.h"

class TreadmillGameState;
class TreadmillTrackDirector;

// Four lanes of a belt that brings logs to jump over and bananas to run into. Nobody gets anywhere.
class TreadmillRules : public HoldJumpRules {
public:
    static constexpr const char* LevelName = "Treadmill";
    static Ref<TreadmillRules> Instance() { return RulesOfLevel<TreadmillRules>(); }

    float UmbrellaReleaseCooldown = .5f; // seconds that one hangs below an umbrella at least
    float DestroyOnRespawnRadius = 2;    // metres around somebody who comes back: there is nothing to run into
    Effect ObstacleDestroyParticles = Effect::NONE;

    CLASS(TreadmillRules, HoldJumpRules, UmbrellaReleaseCooldown, DestroyOnRespawnRadius, ObstacleDestroyParticles)
};

class TreadmillServerSceneContext
    : public MinigameSceneContext<TreadmillRules, TreadmillGameState, ServerPlayerManager, UIServerGameSpecific, MinigameCameraBase> {
public:
    Ref<::TreadmillRules> TreadmillRules() { return SpecificRules(); }

    CLASS(TreadmillServerSceneContext, SceneContext)
};
struct ITreadmillSceneContextInjector {
    Ref<TreadmillServerSceneContext> TreadmillSceneContext;
};

class TreadmillGameState : public GameStateBase {
public:
    Ref<TreadmillTrackDirector> TrackDirector;

protected:
    void OnExitIntroToRound(FSMState* toState) override;

    CLASS(TreadmillGameState, GameStateBase, TrackDirector)
};

// What somebody has run into, or what has passed, goes back to its pool. `part` may be any part of it.
void TakeOffTrack(SceneObject& part);
