#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/computer/BaseAI.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/ui/host/UIServerGeneric.h"

class GTBasicCameraController;
class GTBasicGameState;
class GTBasicPlayerManager;
class GTBasicServerUI;

// The values that somebody might tune: `content/settings/Rules/GTBasic.yaml`.
class GTBasicRules : public GameRules {
public:
    static constexpr const char* LevelName = "GTBasic";
    static Ref<GTBasicRules> Instance() { return RulesOfLevel<GTBasicRules>(); }

    CLASS(GTBasicRules, GameRules)
};

// On the root of the scene: hands out the game's parts by their own classes.
class GTBasicServerSceneContext : public SceneContext {
public:
    std::string LevelName() const override { return GTBasicRules::LevelName; }
    Ref<::GTBasicRules> GTBasicRules() { return GameRules().As<::GTBasicRules>(); }
    Ref<GTBasicGameState> SpecificGameState();
    Ref<GTBasicPlayerManager> SpecificPlayerManager();
    Ref<GTBasicServerUI> SpecificServerUI();
    Ref<GTBasicCameraController> SpecificCameraController();

private:
    Ref<GTBasicServerUI> m_SpecificServerUI;

    CLASS(GTBasicServerSceneContext, SceneContext)
};

struct IGTBasicSceneContextInjector {
    Ref<GTBasicServerSceneContext> gtBasicSceneContext;
};

// Leads the game: its base does the introduction, the rounds and the results.
class GTBasicGameState : public GameStateBase, public IGTBasicSceneContextInjector {
public:
    enum class EGTBasicGameState : uint8_t { CUSTOM = static_cast<int>(HIGHEST) + 1 };

    void OnCreate() override;

private:
    Routine CustomOnEnter(FSMState* from);

    CLASS(GTBasicGameState, GameStateBase)
};

// A player's ape: what its phone's one button does.
class GTBasicPlayer : public ServerPlayer, public IGTBasicSceneContextInjector {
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
    void ActionOnExit() { ShowActionButton(false); } // for whatever ends the action

    CLASS(GTBasicPlayer, ServerPlayer)
};

class GTBasicPlayerManager : public ServerPlayerManager, public IGTBasicSceneContextInjector {
public:
    void OnCreate() override;

    CLASS(GTBasicPlayerManager, ServerPlayerManager)
};

// The game's own part of the television's interface.
class GTBasicServerUI : public UIServerGameSpecific, public IGTBasicSceneContextInjector {
public:
    enum class EServerUIState { CUSTOM = static_cast<int>(UIServerGeneric::EServerUIState::HIGHEST) + 1 };

    void OnCreate() override;
    void OnFirstFrame() override;

private:
    void OnEnterCustomToGame(FSMState*) {}

    CLASS(GTBasicServerUI, UIServerGameSpecific)
};

class GTBasicCameraController : public MinigameCameraBase, public IGTBasicSceneContextInjector {
public:
    void OnCreate() override;

    CLASS(GTBasicCameraController, MinigameCameraBase)
};

// Plays for those who are missing: sees what a phone would show, and presses the same button.
class GTBasicAI : public BaseAI, public IGTBasicSceneContextInjector {
public:
    void OnCreate() override;

    CLASS(GTBasicAI, BaseAI)
};
