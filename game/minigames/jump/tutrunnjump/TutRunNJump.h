#pragma once
#include "game/framework/level/Minigame.h"
#include "game/framework/level/TutorialGameState.h"
#include "game/level/triggers/PlayerConditions.h"
#include "game/minigames/jump/HoldJumpPlayer.h"

class MinigameCameraBase;
class TutRunNJumpGameState;
class UIServerGameSpecific;

// Where people meet the runners' button: bananas hang too high for one jump, and come down to whoever does not get there.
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

// Somebody touches it who has no star from here yet: there is one for everybody, also for those who wait to be told how.
class FirstStarCondition : public PlayerColliderCondition {
public:
    void SetConditionFulfilled(bool remainFulfilled, Ref<SceneObject> triggeringObject, bool forcedFulfill) override;

    CLASS(FirstStarCondition, PlayerColliderCondition)
};
