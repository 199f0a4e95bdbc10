#include "GTBasic.h"

REGISTER(GTBasicRules)
REGISTER(GTBasicServerSceneContext)
REGISTER(GTBasicGameState)
REGISTER(GTBasicPlayer)
REGISTER(GTBasicPlayerManager)
REGISTER(GTBasicServerUI)
REGISTER(GTBasicCameraController)
REGISTER(GTBasicAI)

Ref<GTBasicGameState> GTBasicServerSceneContext::SpecificGameState() { return GameState().As<GTBasicGameState>(); }
Ref<GTBasicPlayerManager> GTBasicServerSceneContext::SpecificPlayerManager() { return PlayerManager().As<GTBasicPlayerManager>(); }
Ref<GTBasicServerUI> GTBasicServerSceneContext::SpecificServerUI() { return Cached(m_SpecificServerUI); }
Ref<GTBasicCameraController> GTBasicServerSceneContext::SpecificCameraController()
{
    return CameraController().As<GTBasicCameraController>();
}

void GTBasicGameState::OnCreate()
{
    GameStateBase::OnCreate();
    Inject(gtBasicSceneContext, *object);
    CreateCoroutineState(EGTBasicGameState::CUSTOM, {}, {this, &GTBasicGameState::CustomOnEnter});
}

Routine GTBasicGameState::CustomOnEnter(FSMState*)
{
    throw Error("a new minigame says here what its own state does");
    co_return;
}

// Players

void GTBasicPlayer::OnCreate()
{
    ServerPlayer::OnCreate();
    Inject(gtBasicSceneContext, *object);
    CreateCoroutineState(EPlayerState::IDLE, {this, &GTBasicPlayer::IdleOnUpdate}, {this, &GTBasicPlayer::IdleOnEnter});
    CreateCoroutineState(EPlayerState::ACTION, {this, &GTBasicPlayer::ActionOnUpdate}, {this, &GTBasicPlayer::ActionOnEnter});
}

Routine GTBasicPlayer::IdleOnEnter(FSMState*) { co_await NextFrame(); }

Routine GTBasicPlayer::ActionOnEnter(FSMState*)
{
    ShowActionButton(true);
    co_await NextFrame();
}

void GTBasicPlayer::OnPlayerButtonDownEvent(uint8_t) { throw Error("a new minigame says here what a press does"); }
void GTBasicPlayer::OnPlayerButtonUpEvent(float, uint8_t) { throw Error("a new minigame says here what letting go does"); }

// The rest of the scene

void GTBasicPlayerManager::OnCreate()
{
    ServerPlayerManager::OnCreate();
    Inject(gtBasicSceneContext, *object);
}

void GTBasicServerUI::OnCreate() { CreateState(EServerUIState::CUSTOM, {}, {this, &GTBasicServerUI::OnEnterCustomToGame}); }
void GTBasicServerUI::OnFirstFrame() { Inject(gtBasicSceneContext, *object); }

void GTBasicCameraController::OnCreate()
{
    MinigameCameraBase::OnCreate();
    Inject(gtBasicSceneContext, *object);
}

void GTBasicAI::OnCreate()
{
    BaseAI::OnCreate();
    Inject(gtBasicSceneContext, *object);
}
