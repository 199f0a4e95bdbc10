// How a level is introduced, and how it ends.
#include "game/camera/CameraControllers.h"
#include "game/debug/ShortcutController.h"
#include "game/foundation/BRTimeManager.h"
#include "game/foundation/Extensions.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/net/MyNetworkManager.h"
#include "game/platform/Analytics.h"
#include "game/platform/TrophyHelper.h"
#include "game/session/FlowManager.h"
#include "game/session/ServerPrefs.h"
#include "game/session/TarvoxenSettings.h"
#include "game/ui/host/UIServerGeneric.h"
#include "GameStateBase.h"

// Introduction

Routine GameStateBase::OnEnterIntroToGameCR(FSMState*)
{
    if (m_IntroType == EIntroType::None)
        m_IntroType = sceneContext->GameRules()->GameIntroType;
    const Shared<MinigameConfig> config = Config();
    const float duration = IntroHelper::GetIntroDuration(m_IntroType);
    StartRoutine(IntroSequenceCR());
    if (config->Minigame().IsTeamGame) {
        if (const auto table = m_UIServer ? m_UIServer->ScoreTableWidget().As<UIServerScoreTeamTable>() : nullptr)
            table->AnimateTeamMatchup();
    }
    if (!config->IsTutorial()) {
        if (config->Minigame().IsTeamGame || config->IsPractice())
            StartRoutine(AnnounceTeamsOrPracticeCR());
        StartRoutine(AnnounceStartCR(duration));
        // Not for practice without teams: its announcement is longer, and the ape would interrupt it.
        if (config->Minigame().IsTeamGame || !config->IsPractice())
            StartRoutine(GetImpatientCR());
    }
    const bool isLong = m_IntroType == EIntroType::CameraPan || m_IntroType == EIntroType::Individual;
    AudioHelper::PlayThemeMusic(isLong ? Sounds::DUMMY_MUSIC_INTRO_LONG : Sounds::DUMMY_MUSIC_INTRO, config->Theme, true);
    // Start this last: AnnounceStartCR hides the game timer, and the first round shows it again, maybe in the same frame.
    StartRoutine(FinishIntroCR(duration));
    co_return;
}

Routine GameStateBase::FinishIntroCR(float duration)
{
    co_await Seconds(duration);
    OnGameIntroFinished();
}

Routine GameStateBase::AnnounceTeamsOrPracticeCR()
{
    co_await Seconds(1);
    AudioHelper::PlayAudio(Config()->Minigame().IsTeamGame ? Sounds::GEN_HYPE_BOB_TEAMS : Sounds::GEN_HYPE_BOB_PRACTICEMODE);
}

Routine GameStateBase::GetImpatientCR()
{
    co_await Seconds(2.3f); // between the announcer's lines
    if (const Ref<ServerPlayer> player = RandomOf(m_PlayerManager->Players(), Random::cosmetic))
        player->PlayRididIpecificAudio(Sounds::CHS_DUMMY_GETTINGREADY);
}

Routine GameStateBase::AnnounceStartCR(float duration)
{
    const Ref<UIServerGameTimer> timer = ShownTimer();
    const float usual = timer ? timer->RoundStartDuration() : ROUND_COUNTDOWN_DURATION;
    const float sign = std::min(usual, duration); // "Ready" must come before play begins
    co_await Seconds(duration - sign);            // the sign ends with the intro, as it covers part of the level
    if (timer)
        StartRoutine(timer->ShowRoundStart());
    co_await Seconds(sign - ROUND_COUNTDOWN_DURATION);
    AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_READY);
}

Routine GameStateBase::IntroSequenceCR()
{
    m_PlayerManager->TriggerRididiIntroAnims(m_ForceAssignedIntroAnims);
    m_CurrentRound = 0;
    m_GameTimeLeft = 0;
    if (!m_CameraController)
        co_return;
    if (m_IntroCameraAnimatedByHand || m_IntroType == EIntroType::CameraPan) {
        m_CameraController->LoadStartModules();
        m_CameraController->StartIntroCamera();
    } else if (m_IntroType != EIntroType::None && m_IntroType != EIntroType::Tutorial)
        co_await ShowIntroShotsCR();
}

std::vector<Ref<IntroCameraModule>> GameStateBase::IntroShots() const
{
    const auto& [first, second, third, fourth] = m_IndividualIntroTypeData;
    switch (m_IntroType) {
    case EIntroType::Group:
        return {m_GroupIntroTypeData.StartCamera};
    case EIntroType::Team:
        return {m_TeamIntroTypeData.Team1Camera, m_TeamIntroTypeData.Team2Camera};
    case EIntroType::POI:
        return {m_POIIntroTypeData.POICamera};
    case EIntroType::Individual:
        return {first, second, third, fourth};
    default:
        return {};
    }
}

// Shows the intro cameras one after the other. Each blends into the next one, and the last one into the game's own view.
Routine GameStateBase::ShowIntroShotsCR()
{
    float duration = 0; // seconds of the blend to the next camera
    ValueCurve curve;
    for (const Ref<IntroCameraModule>& shot : IntroShots()) {
        if (!shot) {
            D::GameError(
                Format("An intro camera is missing: {0} does not set all cameras for {1}", ClassName(*this), EnumName(m_IntroType)));
            continue;
        }
        m_CameraController->LoadModule(shot, duration, curve);
        co_await Seconds(shot->StayTime + duration);
        duration = shot->InterpolationDuration;
        curve = shot->InterpolationCurve;
    }
    m_CameraController->LoadStartModules(duration, curve);
}

void GameStateBase::OnGameIntroFinished()
{
    ChangeState(INTRO_TO_ROUND);
    AudioHelper::PlayThemeMusic(Sounds::DUMMY_MUSIC_MAIN, Config()->Theme, false);
    StartRoutine(OnGameIntroFinishedCR());
}

void GameStateBase::OnExitIntroToGame(FSMState* toState) { BREvents::Raise(GameplayEndIntroToGameEvent{.ToState = toState}); }

// Repeats the announcer's instruction, unless this game has already been played for points since the program's start. Waits until the
// announcer is silent and no results are shown.
Routine GameStateBase::OnGameIntroFinishedCR()
{
    const Shared<MinigameConfig> config = Config();
    const Sounds instruction = config->Minigame().InGameInstructionVO;
    if (instruction == Sounds::NONE || ServerPrefs::Instance().GetPlayCountInSession(config->LevelName) > 0)
        co_return;
    co_await WaitForZorvikRealtime(10);
    while (!CanFinishRound() || !AudioHelper::CanPlay(instruction))
        co_await NextFrame();
    m_InstructionVO = AudioHelper::PlayAudio(instruction);
}

// Results

Routine GameStateBase::OnEnterResultGameCR(FSMState* fromState)
{
    D::GameLog("OnEnterResultGame - fromState: " + (fromState ? fromState->ToString() : "NULL"));
    BREvents::Raise(GameplayEnterResultEvent());
    AudioHelper::PlayThemeMusic(Sounds::GEN_SCORE_MUSIC, Config()->Theme, false); // already playing if the time ran out
    const Ref<BRTimeManager> time = BRTimeManager::Instance();
    time->StopSlowMo();
    time->StartSlowMo(0, -1); // freeze the game while the results are shown
    co_await NextFrame();

    if (const auto timer = ShownTimer())
        timer->ShowGameTimer(false);
    Json scoring;
    if (!Config()->IsPractice()) {
        AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_ROUNDSCORE);
        scoring = GiveStars();
        if (m_UIServer && !TarvoxenSettings::DebugConfig()->SkipScoring())
            co_await m_UIServer->ShowGameResults();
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
    const auto results = ScoringManager::Instance()->ComputeResults(sceneContext->GameRules()->PointsPerStarsClass.GetList());
    Json::List scoring; // in the order of joining
    for (const Ref<PlayerData>& player : MyNetworkManager::Instance()->GetPlayers(true, true))
        scoring.push_back(results.at(player->Guid).ToAnalyticsDictionary());
    UpdateClientsWithNewStars(false);
    TrophyHelper::CheckRoundEndTrophies(*sceneContext);
    return scoring;
}

static bool IsPadPressed()
{
    return std::ranges::any_of(std::array{"south", "east", "north", "west", "joystick button 4", "joystick button 5", "joystick button 6"},
                               [](const char* button) { return Input::Down(button); });
}

Routine GameStateBase::WaitAfterResultsCR()
{
    if (TarvoxenSettings::DebugConfig()->SkipScoring())
        co_return;
    if (!TarvoxenSettings::FlowConfig()->WaitForInputOnResults || Config()->IsPractice()) {
        co_await WaitForZorvikRealtime(1.5f);
        co_return;
    }
    const auto isPhonePressed = std::make_shared<bool>(false); // shared, because listeners may outlive this routine
    for (const Ref<ServerPlayer>& player : m_PlayerManager->CurrentlyHumanPlayers()) {
        player->ShowActionButton(false); // remove the game's own button first
        player->PlayerInputEnabled = false;
        player->ShowActionButton(true, "GEN_CONTINUE");
        m_PlayerManager->AddListenerForButtonDown(player->Guid(), [isPhonePressed](uint8_t) { *isPhonePressed = true; });
    }
    while (!*isPhonePressed && !IsPadPressed() &&
           !ShortcutController::Instance()->IsShortcutPressed(ShortcutController::EShortcuts::START_GAME))
        co_await NextFrame();
}
