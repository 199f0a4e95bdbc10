#pragma once
#include "game/framework/level/Minigame.h"
#include "game/framework/level/TutorialGameState.h"
#include "game/framework/level/TutorialParts.h"
#include "game/minigames/jump/WobbleJumpPlayer.h"
#include "game/minigames/jump/WobbleJumpRules.h"

class MinigameCameraBase;
class TutWobbleGameState;
class UIServerGameSpecific;

// Tutorial in which players learn the button in games with swayers: leap off the island, then stomp through the boards into the bananas. At
// the end everything breaks.
class TutWobbleRules : public WobbleJumpRules {
public:
    static constexpr const char* LevelName = "TutWobble";
    static Ref<TutWobbleRules> Instance() { return RulesOfLevel<TutWobbleRules>(); }

    CLASS(TutWobbleRules, WobbleJumpRules)
};

class TutWobbleServerSceneContext
    : public MinigameSceneContext<TutWobbleRules, TutWobbleGameState, ServerPlayerManager, UIServerGameSpecific, MinigameCameraBase> {
public:
    Ref<::TutWobbleRules> TutWobbleRules() { return SpecificRules(); }

    CLASS(TutWobbleServerSceneContext, SceneContext)
};

class TutWobbleGameState : public TutorialGameStateBase {
protected:
    void StartTutorial() override;

private:
    void StopIntro();

    CLASS(TutWobbleGameState, TutorialGameStateBase)
};

// An ape that stands still while no person controls it.
class TutWobblePlayer : public TutorialPlayer<WobbleJumpPlayer> {
protected:
    bool CanStartIdling() const override { return !IsInState(EPlayerState::IN_AIR); }
    void OnAITutorialEnter(FSMState* from) override;
    void OnDisconnectedInTutorialEnter(FSMState* from) override;

    CLASS(TutWobblePlayer, WobbleJumpPlayer)
};
