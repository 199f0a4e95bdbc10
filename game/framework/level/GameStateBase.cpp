#include "GameStateBase.h"
#include "engine/animation/Tween.h"
#include "engine/render/Surroundings.h"
#include "game/audio/VorkaleeAudio.h"
#include "game/camera/CameraControllers.h"
#include "game/debug/ShortcutController.h"
#include "game/foundation/BRTimeManager.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/fx/ParticleHelper.h"
#include "game/net/MyNetworkManager.h"
#include "game/platform/Analytics.h"
#include "game/platform/TrophyHelper.h"
#include "game/session/FlowManager.h"
#include "game/session/TarvoxenSettings.h"
#include "game/ui/host/MinigameLoadingScreen.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(GameStateBase)

// The first condition decides whether the game has a clock, whatever mode is played. A mode without a time limit of its own gets the first
// condition's: with 0 seconds the game would end immediately, and without a clock it would never end.
static GameRules::WinningCondition WinningConditionOf(const GameRules& rules, EGameMode mode)
{
    GameRules::WinningCondition condition = rules.GetWinningCondition(mode);
    if (!condition.IsTimeLimitGame() && !rules.WinningConditions.empty())
        condition.TimeLimitForGame = rules.WinningConditions.front().TimeLimitForGame;
    return condition;
}

void GameStateBase::OnCreate()
{
    Inject(sceneContext, *object);
    if (m_ServerUISettings) { // before adding listeners here, so that the interface gets the start event first
        if (!UIServerFactory::Instance())
            throw Error("there is no UIServerFactory before it to create the interface: begin the scene with levels/Common");
        UIServerFactory::Instance()->InstantiateServerUI(&transform())->Init(m_ServerUISettings);
        m_UIServer = sceneContext->ServerUI();
    }
    m_CameraController = sceneContext->CameraController();
    m_PlayerManager = sceneContext->PlayerManager();
    const Ref<GameRules> rules = sceneContext->GameRules();
    if (!rules)
        throw Error("this level has no rules: create settings/Rules/" + sceneContext->LevelName());
    m_WinningCondition = WinningConditionOf(*rules, Config()->Mode);
    if (Config()->Minigame().IsAnActualMinigame())
        WarnAboutMissingParts();

    CreateCoroutineState(INTRO_TO_GAME, {}, {this, &GameStateBase::OnEnterIntroToGameCR}, {this, &GameStateBase::OnExitIntroToGame});
    CreateCoroutineState(INTRO_TO_ROUND, {}, {this, &GameStateBase::OnEnterIntroToRoundCR}, {this, &GameStateBase::OnExitIntroToRound});
    CreateCoroutineState(GAME_RESULT, {}, {this, &GameStateBase::OnEnterResultGameCR});
    CreateCoroutineState(ROUND_RESULT, {}, {this, &GameStateBase::OnEnterResultRoundCR});
    CreateCoroutineState(GAMEPLAY, {this, &GameStateBase::OnUpdateGameplayState}, {this, &GameStateBase::OnEnterGameplayStateCR});

    BREvents::AddListener(this, &GameStateBase::OnStartGame);
    BREvents::AddListener(this, &GameStateBase::OnSpeechStarted);
    SetAmbientMusicEnabled(true);
    m_PrevShadowDistance = Surroundings::shadowDistance;
    if (m_ShadowDistance != -1)
        Surroundings::shadowDistance = m_ShadowDistance;
}

void GameStateBase::OnEnable()
{
    if (m_GameStarted)
        SetAmbientMusicEnabled(true);
}

void GameStateBase::OnDisable()
{
    SetAmbientMusicEnabled(false);
    m_DrumrollSound = AudioClipHandle::ReleaseHandle(m_DrumrollSound);
    m_InstructionVO = AudioClipHandle::ReleaseHandle(m_InstructionVO);
    ParticleHelper::StopAllParticleSystems();
    if (m_ShadowDistance != -1)
        Surroundings::shadowDistance = m_PrevShadowDistance;
}

// Stops the spoken instruction when the announcer starts to speak, because both have the same voice.
void GameStateBase::OnSpeechStarted(const OnSubtitledAudioStarted&) { m_InstructionVO = AudioClipHandle::ReleaseHandle(m_InstructionVO); }

void GameStateBase::SetAmbientMusicEnabled(bool enabled)
{
    const Shared<MinigameConfig> config = enabled ? Config() : nullptr;
    if (config && (EThemeExtensions::IsGameTheme(config->Theme) || config->IsTutorial()))
        AudioHelper::PlayThemeAmbience(Sounds::DUMMY_AMBIENT, config->Theme);
    else
        AudioHelper::StopAmbience();
}

// The level's start

void GameStateBase::OnStartGame(const SceneLoader::StartGameEvent& event)
{
    if (event.LevelId == sceneContext->LevelId())
        StartGame();
}

void GameStateBase::StartGame()
{
    if (const auto cover = MinigameLoadingScreen::Instance())
        cover->HideImmediately();

    AnalyticsHelper::CreateNewLevelID();
    Json::List humans, computers;
    for (const Ref<PlayerData>& player : MyNetworkManager::Instance()->GetPlayers(false, true))
        humans.push_back(player->Guid);
    for (const Ref<PlayerData>& player : MyNetworkManager::Instance()->GetPlayers(true, false))
        if (player->IsControlledByAI())
            computers.push_back(player->Guid);
    Json::Map level = DescribeLevel();
    level.emplace_back("games_played", FlowManager::Instance()->GamesPlayedInSession());
    level.emplace_back("client_user_ids", std::move(humans));
    level.emplace_back("ai_user_ids", std::move(computers));
    AnalyticsHelper::SendEvent("LevelStarted", std::move(level));

    m_GameStarted = true;
    OnStartLevel();
    BREvents::Raise(GameStartedEvent{.LevelId = sceneContext->LevelId()});
}

Json::Map GameStateBase::DescribeLevel() const
{
    const Shared<MinigameConfig> config = Config();
    return {{"level_name", config->LevelName},
            {"theme", std::string(EnumValue(config->Theme).Name())},
            {"game_id", FlowManager::Instance()->GameId},
            {"is_tutorial", config->IsTutorial()},
            {"is_practice", config->IsPractice()}};
}

// Rounds

Routine GameStateBase::OnEnterIntroToRoundCR(FSMState*)
{
    ++m_CurrentRound;
    const bool isSkipped =
        TarvoxenSettings::DebugConfig()->SkipIntro() || (m_CurrentRound == 1 && m_WinningCondition.SkipIntroInFirstRound);
    if (m_UIServer && !isSkipped)
        m_UIServer->ChangeState(UIServerGeneric::EServerUIState::ROUND_INTRO);
    OnRoundIntroFinished();
    TrophyHelper::SaveRoundStartPlayers(m_PlayerManager->Players());
    co_return;
}

void GameStateBase::OnRoundIntroFinished()
{
    if (UsingGameTime() && !m_WinningCondition.StartGameTimerManually)
        m_TimerPaused = false;
    ChangeState(GAMEPLAY);
}

void GameStateBase::OnExitIntroToRound(FSMState* toState) { BREvents::Raise(GameplayEndIntroToRoundEvent{.ToState = toState}); }

Routine GameStateBase::OnEnterGameplayStateCR(FSMState*)
{
    m_PlayerManager->ForEach([](ServerPlayer& player) {
        player.ShowActionButton(true);
        player.ChangeToDefaultState();
    });
    const std::vector<GameRules::WinningCondition>& conditions = sceneContext->GameRules()->WinningConditions;
    if (!conditions.empty() && conditions.front().IsTimeLimitGame()) // the first condition decides, whatever mode is played
        StartGameTimer(true);
    if (const auto config = Config(); config->Minigame().IsAnActualMinigame() && !config->IsTutorial())
        AudioHelper::PlayAudio(Sounds::GEN_MATCH_START_WHISTLE);
    ScoringManager::Instance()->CanScore = true;
    Time::scale = sceneContext->GameRules()->GameTimeScale;
    BREvents::Raise(GameplayEnterEvent());
    co_return;
}

bool GameStateBase::CanFinishRound() const { return !IsInState(ROUND_RESULT) && !IsInState(GAME_RESULT); }

void GameStateBase::FinishCurrentRound()
{
    Log::Write(LogKind::Log, "FinishCurrentRound - time: " + ToText(Time::game));
    if (!CanFinishRound())
        return Log::Write(LogKind::Warning, "Can't finish current round. Round is already finished!");
    ScoringManager::Instance()->CanScore = false;
    m_TimerPaused = true;
    BREvents::Raise(UIServerMessageWidget::HideHintEvent());
    BREvents::Raise(RoundResultEnter());
    ChangeState(ROUND_RESULT);
}

bool GameStateBase::IsLastRound() const
{
    constexpr int tooShortForAnother = 4; // seconds
    return sceneContext->GameRules()->IsLastRound(Config()->Mode, m_CurrentRound, m_GameTimeLeft) ||
           (m_WinningCondition.IsTimeLimitGame() && m_GameTimerStarted && GameTimeLeft() <= tooShortForAnother);
}

Routine GameStateBase::OnEnterResultRoundCR(FSMState*)
{
    BREvents::Raise(OnRoundResultsStartedEvent());
    m_PlayerManager->ChangeAllPlayerState(ServerPlayer::EState::RESULT);
    if (m_WinningCondition.IsTimeLimitGame())
        m_DrumrollSound = AudioClipHandle::ReleaseHandle(m_DrumrollSound);
    if (IsLastRound())
        EndGame();
    else
        OnRoundReset();
    co_return;
}

void GameStateBase::EndGame() // the last round is over
{
    if (m_WinningCondition.IsTimeLimitGame()) {
        if (const auto effects = sceneContext->CameraEffectsController())
            effects->SetBlurEnabled(true);
        if (const auto timer = ShownTimer())
            timer->ShowGameTimer(false);
    }
    ChangeState(GAME_RESULT);
}

void GameStateBase::OnRoundReset()
{
    BREvents::Raise(GameplayRoundResetEvent());
    ChangeState(INTRO_TO_ROUND);
}

void GameStateBase::ShowCountdown()
{
    if (const auto countdown = m_UIServer ? m_UIServer->GetCountdown() : nullptr)
        countdown->ShowCountdownWithSeconds(ROUND_COUNTDOWN_DURATION, CountdownUI::CountdownStyle::READY_GO);
}

Routine GameStateBase::CountdownBetweenRoundsCR()
{
    ShowCountdown();
    co_await Seconds(ROUND_COUNTDOWN_DURATION);
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.ShowActionButton(true); });
}

Routine GameStateBase::CountdownBetweenRoundsWithCallBackCR(Callback<void()> callback)
{
    ShowCountdown();
    co_await Seconds(ROUND_COUNTDOWN_DURATION);
    callback();
}

// The clock

Ref<UIServerGameTimer> GameStateBase::ShownTimer() const { return m_UIServer ? m_UIServer->GameTimer() : nullptr; }

bool GameStateBase::UsingGameTime() const
{
    return (m_WinningCondition.IsTimeLimitGame() && m_CurrentRound >= m_WinningCondition.RoundCount) ||
           m_WinningCondition.IsTimeLimitRounds();
}

void GameStateBase::StartGameTimer(bool unpaused)
{
    if (std::exchange(m_GameTimerStarted, true))
        return;
    const float wanted = Config()->GameDuration;
    m_GameTimeLeft = wanted > 0 ? wanted : m_WinningCondition.TimeLimitForGame;
    if (const auto timer = ShownTimer())
        timer->ShowGameTimer(true);
    m_TimerPaused = !unpaused;
}

// Seconds played in this frame: real time, even in slow motion, but 0 during a pause.
static float PlayedTime()
{
    constexpr float standsStill = .01f;
    return Time::scale < standsStill ? Time::delta : Time::realDelta;
}

void GameStateBase::OnFrame()
{
    BRFiniteStateMachine::OnFrame();
    CountDown();
    if (TarvoxenSettings::DebugConfig()->ShortcutsEnabled() &&
        ShortcutController::Instance()->IsShortcutPressed(ShortcutController::EShortcuts::END_ROUND))
        EndRoundByShortcut();
}

void GameStateBase::CountDown()
{
    if (!m_GameTimerStarted || m_TimerPaused)
        return;
    m_GameTimeLeft -= PlayedTime();
    if (m_GameTimeLeft > 0)
        return;
    m_TimerPaused = true;
    OnGameTimerFinished();
}

void GameStateBase::EndRoundByShortcut()
{
    if (!CanFinishRound()) // results would be counted twice
        return;
    m_GameTimeLeft = 0;
    m_TimerPaused = true;
    m_CurrentRound = m_WinningCondition.RoundCount;
    StopRoutines();
    ChangeState(ROUND_RESULT);
}

void GameStateBase::OnGameTimerFinished()
{
    if (!m_WinningCondition.PostTimerEnabled)
        return FinishGameTimer();
    if (const auto timer = ShownTimer()) {
        // isOver: overtime ends immediately, so don't announce a last flight or barrel.
        const bool isTeamGame = Config()->Minigame().IsTeamGame, isOver = !isTeamGame && CanFinishTheGame();
        const std::string& own = m_WinningCondition.CustomPostTimeText;
        timer->ShowLastBall(true, !own.empty() && !isOver ? own : isTeamGame ? "GEN_LAST_BALL" : "GEN_TIMESUP");
    }
    StartRoutine(OvertimeCR());
}

Routine GameStateBase::OvertimeCR()
{
    AudioHelper::PlayThemeMusic(Sounds::DUMMY_MUSIC_OUTRO, Config()->Theme, false);
    if (m_WinningCondition.IsLastBall()) {
        m_DrumrollSound = AudioHelper::PlayAudio(Sounds::GEN_OVERTIMEDRUMROLL);
        const bool isAboutBananas = Config()->Minigame().coreMechanic == ECoreMechanic::RunNJump;
        AudioHelper::PlayAudio(isAboutBananas ? Sounds::GEN_HYPE_BOB_BANANABUNCH : Sounds::GEN_HYPE_BOB_LASTBALL);
    }
    const bool isSlow = m_WinningCondition.PostTimerTimeScale != 1;
    if (isSlow)
        BRTimeManager::Instance()->StartSlowMo(m_WinningCondition.PostTimerTimeScale, 999); // until the results are shown
    constexpr float longestLastBall = 15; // seconds of game time; a lost ball must not delay the end
    float left = m_WinningCondition.PostTimerMaxDuration == -1 ? longestLastBall / m_WinningCondition.PostTimerTimeScale
                                                               : m_WinningCondition.PostTimerMaxDuration;
    if (isSlow && left > 0 && !CanFinishTheGame())
        AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_SLOWMO);
    while (left > 0 && !CanFinishTheGame()) {
        left -= PlayedTime();
        co_await NextFrame();
    }

    m_DrumrollSound = AudioClipHandle::ReleaseHandle(m_DrumrollSound);
    m_PlayerManager->ChangeAllPlayerState(ServerPlayer::EState::RESULT);
    co_await Seconds(.5f);
    FinishGameTimer();
}

void GameStateBase::FinishGameTimer()
{
    m_IsTimeUp = true;
    if (const auto timer = ShownTimer())
        timer->HideAllParts();
    if (m_UIServer)
        m_UIServer->ShowTimesUp();
    constexpr float fanfare = .35f; // seconds until the announcer can be understood, also in slow motion
    AudioHelper::PlayAudio(Sounds::GEN_TIMER_TIME_UP);
    AudioHelper::PlayAudio({.sound = Sounds::GEN_HYPE_BOB_TIMESUP, .delay = fanfare * Time::scale});
    m_PlayerManager->UpdateAllClientStatesUI(UIClientStates::LOOK_AT_TV);
    m_PlayerManager->ToggleClientBongoTimeAll(false);
    m_PlayerManager->ToggleClientCoconutOwnershipAll(false);
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.SetCanScore(false); });
    AudioHelper::PlayThemeMusic(Sounds::GEN_SCORE_MUSIC, Config()->Theme, false);
    Sequence(this).Wait(1.5f).Call({this, &GameStateBase::FinishCurrentRound});
}

// Winners

void GameStateBase::ProcessTeamWinner() { BREvents::Raise(OnTeamWonEvent{.Winner = ScoringManager::Instance()->GetWinningTeam()}); }

void GameStateBase::UpdateClientsWithNewStars(bool deltaWithLastLevel)
{
    m_PlayerManager->ForEach([&](ServerPlayer& player) {
        const PlayerData& data = *player.playerData;
        const int stars = deltaWithLastLevel ? data.StarsCount() - data.StarsInLastLevel() : data.StarsInLastLevel();
        if (stars > 0)
            GubboNetworking::Instance()->SendStarsGained(data.Guid, stars);
    });
}
