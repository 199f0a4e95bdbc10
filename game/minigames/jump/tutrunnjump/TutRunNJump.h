#pragma once
#include "game/framework/level/Minigame.h"
#include "game/framework/level/TutorialGameState.h"
#include "game/level/triggers/PlayerConditions.h"
#include "game/minigames/jump/HoldJumpPlayer.h"

class MinigameCameraBase;
class TutRunNJumpGameState;
class UIServerGameSpecific;

// Tutorial in which players learn the button in games with runners. The bananas hang too high for a single jump, and come down to players
// who do not reach them.
class TutRunNJumpRules : public HoldJumpRules {
public:
    static constexpr const char* LevelName = "TutRunNJump";
    static Ref<TutRunNJumpRules> Instance() { return RulesOfLevel<TutRunNJumpRules>(); }

    CLASS(TutRunNJumpRules, HoldJumpRules)
};

class TutRunNJumpServerSceneContext
    : public MinigameSceneContext<TutRunNJumpRules, TutRunNJumpGameState, ServerPlayerManager, UIServerGameSpecific, MinigameCameraBase> {
public:
    Ref<::TutRunNJumpRules> TutRunNJumpRules() { return SpecificRules(); }

    CLASS(TutRunNJumpServerSceneContext, SceneContext)
};

class TutRunNJumpGameState : public TutorialGameStateBase {
protected:
    Routine OnEnterIntroToRoundCR(FSMState* fromState) override;

    CLASS(TutRunNJumpGameState, TutorialGameStateBase)
};

// Fulfilled when a player who has no star from this tutorial yet touches it. So there is a star for every player, including those who wait
// for the instructions.
class FirstStarCondition : public PlayerColliderCondition {
public:
    void SetConditionFulfilled(bool remainFulfilled, Ref<SceneObject> triggeringObject, bool forcedFulfill) override;

    CLASS(FirstStarCondition, PlayerColliderCondition)
};
