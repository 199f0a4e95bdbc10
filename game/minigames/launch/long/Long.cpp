#include "Long.h"
#include "LongCameraController.h"
#include "LongPlayerManager.h"
#include "LongServerUI.h"

REGISTER(LongRules)
REGISTER(LongServerSceneContext)
REGISTER(LongGameState)
REGISTER(LongAI)

Routine LongGameState::OnEnterIntroToRoundCR(FSMState* from)
{
    if (!from || !(*from == INTRO_TO_GAME))
        longSceneContext->SpecificCameraController()->SwitchToStartCamera();
    co_await GameStateBase::OnEnterIntroToRoundCR(from);
}

Routine LongGameState::OnEnterGameplayStateCR(FSMState* from)
{
    co_await GameStateBase::OnEnterGameplayStateCR(from);
    if (IsLastRound()) // there is no clock, so the music announces the end
        AudioHelper::PlayThemeMusic(AudioList::Sounds::DUMMY_MUSIC_OUTRO, Config()->Theme, false);
    longSceneContext->SpecificPlayerManager()->StartRound();
    longSceneContext->SpecificServerUI()->ShowDistanceBar(true);
    longSceneContext->SpecificServerUI()->ShowFlight(CurrentRound(), m_WinningCondition.RoundCount);
}

void LongGameState::OnUpdateGameplayState()
{
    constexpr float ahead = 5; // metres from the tracked player to the centre of the image
    const Vector3 camera = m_CameraController->Camera()->transform().Position() - Right * ahead;
    longSceneContext->SpecificServerUI()->UpdateDistanceBar(GetDistanceInLevel(camera) / TrackLength());
}

Routine LongGameState::OnEnterResultRoundCR(FSMState* from)
{
    longSceneContext->SpecificServerUI()->ShowDistanceBar(false);
    co_await GameStateBase::OnEnterResultRoundCR(from);
}

void LongGameState::OnRoundReset()
{
    longSceneContext->SpecificServerUI()->RoundReset();
    longSceneContext->SpecificPlayerManager()->RoundReset();
    BREvents::Raise(ResetItemsEvent());
    GameStateBase::OnRoundReset();
}
