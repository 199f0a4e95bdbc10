#pragma once
#include "game/framework/level/Minigame.h"
#include "game/framework/level/School.h"
#include "game/framework/level/TutorialGameState.h"
#include "game/minigames/jump/WobbleJumpPlayer.h"
#include "game/minigames/jump/WobbleJumpRules.h"

class MinigameCameraBase;
class TutWobbleGameState;
class UIServerGameSpecific;

// Where people meet the swayers' button: leap off the island, and stomp through the boards into the bananas. In the end all of it breaks.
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

// Stands still while nobody plays it.
class TutWobblePlayer : public Pupil<WobbleJumpPlayer> {
protected:
    bool CanBeLeft() const override { return !IsInState(EPlayerState::IN_AIR); }
    void OnAITutorialEnter(FSMState* from) override;
    void OnDisconnectedInTutorialEnter(FSMState* from) override;

    CLASS(TutWobblePlayer, WobbleJumpPlayer)
};
