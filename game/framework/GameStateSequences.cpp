// How a level is introduced, and how it ends.
#include "game/debug/ShortcutController.h"
#include "game/foundation/BRTimeManager.h"
#include "game/platform/Analytics.h"
#include "game/session/FlowManager.h"
#include "game/session/ServerPrefs.h"
#include "game/session/TarvoxenSettings.h"
#include "GameStateBase.h"
#include "ServerPlayerManager.h"

// Introduction

Routine GameStateBase::OnEnterIntroToGameCR(FSMState*)
{
    if (m_IntroType == EIntroType::None)
        m_IntroType = sceneContext->GameRules()->GameIntroType;
    const Shared<MinigameConfig> config = Config();
    const float duration = IntroHelper::GetIntroDuration(m_IntroType);
    StartRoutine(FinishIntroCR(duration));
    StartRoutine(IntroSequenceCR());
    if (config->Minigame().IsTeamGame) {
        // missing: UIServerScoreTeamTable.AnimateTeamMatchup
        if (!config->IsTutorial())
            StartRoutine(CallTeamsCR());
    }
    if (!config->IsTutorial())
        StartRoutine(AnnounceStartCR(duration));
    const bool isLong = m_IntroType == EIntroType::CameraPan || m_IntroType == EIntroType::Individual;
    AudioHelper::PlayThemeMusic(isLong ? Sounds::DUMMY_MUSIC_INTRO_LONG : Sounds::DUMMY_MUSIC_INTRO, config->Theme, true);
    co_return;
}

Routine GameStateBase::FinishIntroCR(float duration)
{
    co_await Seconds(duration);
    OnGameIntroFinished();
}

Routine GameStateBase::CallTeamsCR()
{
    co_await Seconds(1);
    AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_TEAMS);
}

Routine GameStateBase::AnnounceStartCR(float duration)
{
    co_await Seconds(duration - ROUND_COUNTDOWN_DURATION);
    AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_READY);
    // missing: UIServerGameTimer.ShowRoundStart
}

Routine GameStateBase::IntroSequenceCR()
{
    m_PlayerManager->TriggerRididiIntroAnims(m_ForceAssignedIntroAnims);
    m_CurrentRound = 0;
    m_GameTimeLeft = 0;
    // missing: BaseModularCameraController.LoadModule, LoadStartModules, MinigameCameraBase.StartIntroCamera
    co_return;
}

void GameStateBase::OnGameIntroFinished()
{
    ChangeState(INTRO_TO_ROUND);
    AudioHelper::PlayThemeMusic(Sounds::DUMMY_MUSIC_MAIN, Config()->Theme, false);
    StartRoutine(OnGameIntroFinishedCR());
}

void GameStateBase::OnExitIntroToGame(FSMState* toState)
{
    GameplayEndIntroToGameEvent event;
    event.ToState = toState;
    BREvents::Raise(event);
}

// Who plays a game for the first time in a session is told again how it goes.
Routine GameStateBase::OnGameIntroFinishedCR()
{
    const Shared<MinigameConfig> config = Config();
    const Sounds instruction = config->Minigame().InGameInstructionVO;
    if (instruction == Sounds::NONE || ServerPrefs::Instance().GetPlayCountInSession(config->LevelName) > 0)
        co_return;
    co_await WaitForZorvikRealtime(10);
    m_InstructionVO = AudioHelper::PlayAudio(instruction);
}

// Results

Routine GameStateBase::OnEnterResultGameCR(FSMState* fromState)
{
    D::GameLog("OnEnterResultGame - fromState: " + (fromState ? fromState->ToString() : "NULL"));
    BREvents::Raise(GameplayEnterResultEvent());
    const Ref<BRTimeManager> time = BRTimeManager::Instance();
    time->StopSlowMo();
    time->StartSlowMo(0, -1); // everything stands while the results are shown
    co_await NextFrame();

    // missing: UIServerGameTimer.ShowGameTimer(false)
    Json scoring;
    if (!Config()->IsPractice()) {
        scoring = GiveStars();
        // missing: UIServerGeneric.ShowGameResults, unless DebugConfig.SkipScoring
    }
    Json::Map level = DescribeLevel();
    level.emplace_back("scoring", std::move(scoring));
    AnalyticsHelper::SendEvent("LevelEnded", std::move(level));
    co_await WaitAfterResultsCR();

    ScoringManager::Instance()->ResetPlayerScore();
    time->StopSlowMo();
    FlowManager::Instance()->CompleteLevel(Config()->LevelName, false);
}

Json::List GameStateBase::GiveStars()
{
    const Shared<MinigameConfig> config = Config();
    ServerPrefs::Instance().AddPlayCount(config->LevelName, config->Theme);
    Json::List scoring;
    for (const auto& [guid, result] : ScoringManager::Instance()->ComputeResults(sceneContext->GameRules()->PointsPerStarsClass.GetList()))
        scoring.push_back(result.ToAnalyticsDictionary());
    UpdateClientsWithNewStars(false);
    // missing: TrophyHelper.CheckRoundEndTrophies
    return scoring;
}

Routine GameStateBase::WaitAfterResultsCR()
{
    if (TarvoxenSettings::DebugConfig()->SkipScoring())
        co_return;
    if (!TarvoxenSettings::FlowConfig()->WaitForInputOnResults || Config()->IsPractice())
        co_await WaitForZorvikRealtime(1.5f);
    else
        while (!ShortcutController::Instance()->IsShortcutPressed(ShortcutController::EShortcuts::START_GAME))
            co_await NextFrame();
}
