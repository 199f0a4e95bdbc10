#include "TutWobble.h"
#include "game/camera/CameraControllers.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(TutWobbleRules)
REGISTER(TutWobbleServerSceneContext)
REGISTER(TutWobbleGameState)
REGISTER(TutWobblePlayer)

void TutWobbleGameState::StartTutorial()
{
    m_PlayerManager->ChangeAllPlayerState(WobbleJumpPlayer::EPlayerState::IN_AIR);
    TutorialGameStateBase::StartTutorial();
    CallLater(.2f, {this, &TutWobbleGameState::StopIntro}); // the players have landed by then
}

void TutWobbleGameState::StopIntro()
{
    m_PlayerManager->ForEach<TutWobblePlayer>([](TutWobblePlayer& player) {
        player.StopIntro();
        player.ShowActionButton(true);
    });
}

void TutWobblePlayer::OnAITutorialEnter(FSMState* from)
{
    WobbleJumpPlayer::OnAITutorialEnter(from);
    Wobbler()->ToggleWobbling(false);
}

void TutWobblePlayer::OnDisconnectedInTutorialEnter(FSMState* from)
{
    WobbleJumpPlayer::OnDisconnectedInTutorialEnter(from);
    Wobbler()->ToggleWobbling(false);
}
