#pragma once
#include "game/framework/level/Minigame.h"
#include "game/framework/level/TutorialGameState.h"
#include "game/framework/level/TutorialParts.h"
#include "game/minigames/launch/GolfShootingPlayer.h"
#include "game/ui/host/UIServerGeneric.h"

class MinigameCameraBase;

// Tutorial for aiming and flying: from the steps into the paddling pool.
class TutLauncherRules : public GolfShootingRules {
public:
    static constexpr const char* LevelName = "TutLauncher";
    static Ref<TutLauncherRules> Instance() { return RulesOfLevel<TutLauncherRules>(); }

    CLASS(TutLauncherRules, GolfShootingRules)
};

class TutLauncherGameState;

class TutLauncherServerSceneContext : public MinigameSceneContext<TutLauncherRules, TutLauncherGameState, GolfShootingPlayerManager,
                                                                  UIServerGameSpecific, MinigameCameraBase> {
    CLASS(TutLauncherServerSceneContext, SceneContext)
};

class TutLauncherGameState : public TutorialGameStateBase {
protected:
    Routine OnEnterIntroToGameCR(FSMState* from) override;
    void StartTutorial() override;

    CLASS(TutLauncherGameState, TutorialGameStateBase)
};

class TutLauncherPlayer : public TutorialPlayer<GolfShootingPlayer> {
protected:
    bool CanStartIdling() const override { return IsInState(SHOOTING_DIRECTION) || IsInState(SHOOTING_POWER); }
    void GotoShootingState() override;

    CLASS(TutLauncherPlayer, GolfShootingPlayer)
};
