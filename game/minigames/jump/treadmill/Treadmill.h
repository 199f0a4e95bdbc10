#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/jump/HoldJumpRules.h"
#include "game/ui/host/UIServerGeneric.h"

class TreadmillGameState;
class TreadmillTrackDirector;

// Four apes run on the spot, each in its own lane of a conveyor belt. The belt brings logs to jump over and bananas to run into.
class TreadmillRules : public HoldJumpRules {
public:
    static constexpr const char* LevelName = "Treadmill";
    static Ref<TreadmillRules> Instance() { return RulesOfLevel<TreadmillRules>(); }

    float UmbrellaReleaseCooldown = .5f; // minimum seconds for which a player hangs below an umbrella
    float DestroyOnRespawnRadius = 2;    // metres around a returning player in which obstacles are removed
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

// Removes an object that a player has hit or that has passed. Returns it to its pool, or destroys `part` if it has none. For pooled
// objects, `part` may be any part.
void RemoveFromTrack(SceneObject& part);
