#include "GTBasic.h"

REGISTER(GTBasicRules)
REGISTER(GTBasicServerSceneContext)
REGISTER(GTBasicGameState)
REGISTER(GTBasicPlayer)
REGISTER(GTBasicPlayerManager)
REGISTER(GTBasicServerUI)
REGISTER(GTBasicCameraController)
REGISTER(GTBasicAI)

void GTBasicGameState::OnCreate()
{
    InLevel::OnCreate();
    CreateCoroutineState(EGTBasicGameState::CUSTOM, {}, {this, &GTBasicGameState::CustomOnEnter});
}

Routine GTBasicGameState::CustomOnEnter(FSMState*)
{
    throw Error("Implement CustomOnEnter: what the minigame's own state does");
    co_return;
}

// Players

void GTBasicPlayer::OnCreate()
{
    InLevel::OnCreate();
    CreateCoroutineState(EPlayerState::IDLE, {this, &GTBasicPlayer::IdleOnUpdate}, {this, &GTBasicPlayer::IdleOnEnter});
    CreateCoroutineState(EPlayerState::ACTION, {this, &GTBasicPlayer::ActionOnUpdate}, {this, &GTBasicPlayer::ActionOnEnter});
}

Routine GTBasicPlayer::IdleOnEnter(FSMState*) { co_await NextFrame(); }

Routine GTBasicPlayer::ActionOnEnter(FSMState*)
{
    ShowActionButton(true);
    co_await NextFrame();
}

void GTBasicPlayer::OnPlayerButtonDownEvent(uint8_t) { throw Error("Implement OnPlayerButtonDownEvent: what a press does"); }
void GTBasicPlayer::OnPlayerButtonUpEvent(float, uint8_t) { throw Error("Implement OnPlayerButtonUpEvent: what a release does"); }

// The television

void GTBasicServerUI::OnCreate()
{
    InLevel::OnCreate();
    CreateState(EServerUIState::CUSTOM, {}, {this, &GTBasicServerUI::OnEnterCustomToGame});
}
