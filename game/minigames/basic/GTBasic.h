#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/computer/BaseAI.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/ui/host/UIServerGeneric.h"

class GTBasicCameraController;
class GTBasicGameState;
class GTBasicPlayerManager;
class GTBasicServerUI;

// The minigame's tuning values. They are loaded from `content/settings/Rules/`, from the file named after the level.
class GTBasicRules : public GameRules {
public:
    static constexpr const char* LevelName = "GTBasic";
    static Ref<GTBasicRules> Instance() { return RulesOfLevel<GTBasicRules>(); }

    CLASS(GTBasicRules, GameRules)
};

// Component of the scene's root object. Gives access to the minigame's parts by their specific classes.
class GTBasicServerSceneContext
    : public MinigameSceneContext<GTBasicRules, GTBasicGameState, GTBasicPlayerManager, GTBasicServerUI, GTBasicCameraController> {
public:
    Ref<::GTBasicRules> GTBasicRules() { return SpecificRules(); }

    CLASS(GTBasicServerSceneContext, SceneContext)
};
struct IGTBasicSceneContextInjector {
    Ref<GTBasicServerSceneContext> gtBasicSceneContext;
};

// Controls the course of the game. The base class handles introduction, rounds and results.
class GTBasicGameState : public InLevel<GameStateBase, IGTBasicSceneContextInjector> {
public:
    enum class EGTBasicGameState : uint8_t { CUSTOM = static_cast<int>(HIGHEST) + 1 };

    void OnCreate() override;

private:
    Routine CustomOnEnter(FSMState* from);

    CLASS(GTBasicGameState, GameStateBase)
};

// A player's ape. Defines what the only button on the player's phone does.
class GTBasicPlayer : public InLevel<ServerPlayer, IGTBasicSceneContextInjector> {
public:
    enum class EPlayerState { IDLE = static_cast<int>(EState::HIGHEST) + 1, ACTION };

    void OnPlayerButtonDownEvent(uint8_t buttonId) override;
    void OnPlayerButtonUpEvent(float duration, uint8_t buttonId) override;

    void OnCreate() override;

protected:
    Routine IdleOnEnter(FSMState* from);
    void IdleOnUpdate() {}
    Routine ActionOnEnter(FSMState* from);
    void ActionOnUpdate() {}
    void ActionOnExit() { ShowActionButton(false); } // to be called by the code that ends the action

    CLASS(GTBasicPlayer, ServerPlayer)
};

class GTBasicPlayerManager : public InLevel<ServerPlayerManager, IGTBasicSceneContextInjector> {
    CLASS(GTBasicPlayerManager, ServerPlayerManager)
};

// The minigame's own part of the television's UI.
class GTBasicServerUI : public InLevel<UIServerGameSpecific, IGTBasicSceneContextInjector> {
public:
    enum class EServerUIState { CUSTOM = static_cast<int>(UIServerGeneric::EServerUIState::HIGHEST) + 1 };

    void OnCreate() override;

private:
    void OnEnterCustomToGame(FSMState*) {}

    CLASS(GTBasicServerUI, UIServerGameSpecific)
};

class GTBasicCameraController : public InLevel<MinigameCameraBase, IGTBasicSceneContextInjector> {
    CLASS(GTBasicCameraController, MinigameCameraBase)
};

// Plays for missing players. It sees what a phone would show, and presses the same button.
class GTBasicAI : public InLevel<BaseAI, IGTBasicSceneContextInjector> {
    CLASS(GTBasicAI, BaseAI)
};
