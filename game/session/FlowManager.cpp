#include "FlowManager.h"
#include "game/board/BoardGameManager.h"
#include "game/foundation/BRTimeManager.h"
#include "game/foundation/D.h"
#include "game/loc/BriLoc.h"
#include "game/net/MyNetworkManager.h"
#include "game/platform/Analytics.h"
#include "game/ui/host/MinigameLoadingScreen.h"
#include "GamesGenerator.h"
#include "ServerPrefs.h"
#include "TarvoxenSettings.h"

REGISTER(FlowManager, RestartGame, CelebrationTest)

void FlowManager::OnCreate()
{
    BRGameObject::OnCreate();
    m_Instance = this;
    GameId = Random::NewGuid();
    CleanGames();
}

void FlowManager::OnFirstFrame()
{
    BREvents::AddListener(this, &FlowManager::OnBackground);
    AppRunningInBackground::Instance(); // create it now, so that it reports from the start
}

// Repeated reports pause the game only once, so that a single return resumes it.
void FlowManager::OnBackground(const AppRunningInBackgroundChanged& event)
{
    if (std::exchange(m_IsInBackground, event.AppRunningInBackground) != event.AppRunningInBackground)
        BRTimeManager::Instance()->SetPaused(m_IsInBackground, true);
}

// Starting

void FlowManager::StartMode(PlayModeSetup setup)
{
    m_GamesPlayedInThisSession = 0;
    m_LastPlayModeSetup = std::move(setup);
    m_GamesToPlay.clear();
    m_GamesCompletedInThisSession.clear();
    const EPlayMode mode = m_LastPlayModeSetup.Mode;
    if (mode == EPlayMode::SINGLE_GAME || mode == EPlayMode::GAMEPACK)
        QueuePack(*m_LastPlayModeSetup.Pack);
    else if (mode == EPlayMode::BLITZ)
        QueueBlitz();

    D::GameLog("Starting game mode: " + std::string(EnumValue(mode).Name()));
    ReportStart();
    m_GamesTotalInThisSession = std::count_if(m_GamesToPlay.begin(), m_GamesToPlay.end(), [](const Shared<MinigameConfig>& level) {
        // Levels that start with a practice round count too, because they are played again afterwards.
        return level->Minigame().IsAnActualMinigame() && !level->IsTutorial();
    });
    if (mode == EPlayMode::BOARD_GAME || mode == EPlayMode::SURVIVAL)
        StartBoard();
    else
        LoadNextLevel();
}

void FlowManager::StartBoard()
{
    const Ref<BoardGameManager> board = BoardGameManager::Instance();
    if (!IsInSurvivalMode())
        return board->StartBoardGame(ServerPrefs::Instance().BoardGamePlayed ? m_BoardGameConfig : m_FirstPlayBoardGameConfig, false);
    auto chosen = std::find_if(m_SurvivalBoardConfig.begin(), m_SurvivalBoardConfig.end(), [this](const SurvivalDifficultyConfig& config) {
        return config.Difficulty == m_LastPlayModeSetup.Difficulty;
    });
    if (chosen == m_SurvivalBoardConfig.end())
        chosen = m_SurvivalBoardConfig.begin();
    board->StartBoardGame(chosen->BoardConfig, true);
}

void FlowManager::QueuePack(const GamePack& pack)
{
    for (const Shared<MinigameConfig>& level : pack.GetMiniGames()) {
        const MiniGame game = level->Minigame();
        const bool hasTheme =
            level->Theme == ETheme::UNIVERSAL || std::any_of(game.availableThemes.begin(), game.availableThemes.end(),
                                                             [&](const ThemeSettings& theme) { return theme.Theme == level->Theme; });
        if (game.disabled)
            continue;
        if (hasTheme)
            m_GamesToPlay.push_back(Shared<MinigameConfig>::Make(*level)); // a copy, because packs can be played again
        else
            D::CoreError("Minigame " + game.displayName + " does not contain theme " + std::string(EnumValue(level->Theme).Name()) +
                         " so this game will not be added to played games.");
    }
}

void FlowManager::QueueBlitz()
{
    constexpr int count = 10;
    const Ref<GamePack> pack = m_LastPlayModeSetup.Pack = New<GamePack>();
    for (const Shared<MinigameConfig>& level : TarvoxenSettings::GamesGenerator()->GenerateBlitzGames(count)) {
        level->UseTransition = false;
        pack->AddMiniGame(level);
        m_GamesToPlay.push_back(level);
    }
}

void FlowManager::ReportStart() const
{
    Json::List humans, computers;
    for (const Ref<PlayerData>& player : MyNetworkManager::Instance()->GetPlayers(true, true))
        if (!player->IsAI)
            humans.push_back(player->Guid);
        else if (!player->IsDisconnected())
            computers.push_back(player->Guid);
    AnalyticsHelper::SendEvent("GameStart", {{"mode", std::string(EnumValue(m_LastPlayModeSetup.Mode).Name())},
                                             {"client_user_ids", std::move(humans)},
                                             {"ai_user_ids", std::move(computers)},
                                             {"game_id", GameId},
                                             {"wifi_direct", MyNetworkManager::Instance()->IsQZ5HotspotRunning()}});
    D::GameLog("Will play:");
    for (const Shared<MinigameConfig>& level : m_GamesToPlay)
        D::GameLog(level->LevelName + " - " + std::string(EnumValue(level->Theme).Name()));
}

// Levels

void FlowManager::LoadInitialLevel() { LoadLevel(Shared<MinigameConfig>::Make(std::string(EssentialSceneNames::Wrap))); }

void FlowManager::LoadLevel(Shared<MinigameConfig> config)
{
    StopTimeBeforeLoad();
    m_Configs[config->LevelName] = config;
    m_ActiveGame = config->LevelName;
    StartRoutine(SceneLoader::Instance()->LoadGame(config));
}

void FlowManager::StopTimeBeforeLoad()
{
    Time::scale = 0;
    D::CoreLog("Setting time to 0 because of loading!");
}

void FlowManager::LoadNextLevel()
{
    if (const Shared<MinigameConfig> next = GetNextLevel())
        LoadLevel(next);
    else
        RestartGame(true);
}

void FlowManager::CompleteLevel(const std::string& levelName, bool restartGame)
{
    D::CoreLog("Completed minigame " + levelName);
    if (m_RestartInProgress)
        return D::CoreError("Trying to complete the game while restarting the game, ignoring!");
    const auto found = m_Configs.find(levelName);
    if (found == m_Configs.end())
        return D::CoreError("Cannot complete the level " + levelName + ": it is not loaded, or already completed");

    const Shared<MinigameConfig> level = found->second;
    if (level->IsPractice())
        level->Mode = EGameMode::NONE; // the level is played again: as practice if the players choose so, otherwise for points
    else {
        m_GamesPlayedInThisSession += !level->IsTutorial();
        m_Configs.erase(found);
        if (!m_GamesToPlay.empty() && m_GamesToPlay.front()->LevelName == levelName) {
            m_GamesCompletedInThisSession.push_back(m_GamesToPlay.front());
            m_GamesToPlay.erase(m_GamesToPlay.begin());
        }
    }
    m_ActiveGame.clear();
    if (restartGame)
        RestartGame(false);
    else
        LoadNextLevel();
}

Shared<MinigameConfig> FlowManager::GetConfigForLoadedLevel(const std::string& levelName) const
{
    if (const auto found = m_Configs.find(levelName); found != m_Configs.end())
        return found->second;
    D::CoreError(levelName + " does not exist in the configs dictionary. Returning default.");
    return Shared<MinigameConfig>::Make();
}

MiniGame FlowManager::GetActiveGame() const { return EnabledGames::Instance()->GetGameByLevelName(m_ActiveGame); }

bool FlowManager::IsInLobby() const
{
    return m_ActiveGame == EssentialSceneNames::Wrap && MyNetworkManager::Instance()->SignInPlayersEnabled();
}

bool FlowManager::LoadedGameRequiresReady() const
{
    const auto skip = [](const char* why) {
        D::CoreLog(std::string("Skipping ready because ") + why);
        return false;
    };
    if (TarvoxenSettings::DebugConfig()->SkipLoadingReady())
        return skip("of debug setting");
    const std::vector<Ref<PlayerData>> players = MyNetworkManager::Instance()->GetIngamePlayers();
    if (std::all_of(players.begin(), players.end(), [](const Ref<PlayerData>& player) { return player->IsControlledByAI(); }))
        return skip("no human players are present");
    if (m_LastPlayModeSetup.Mode == EPlayMode::NONE || IsInBlitzGameMode())
        return skip("of play mode");
    if (IsInQuickMode())
        return skip("of quick mode");
    const Shared<MinigameConfig> config = GetConfigForLoadedLevel(SceneLoader::Instance()->CurrentGame()->Name);
    const Ref<MinigameLoadingScreen> cover = MinigameLoadingScreen::Instance();
    if (config->InstructionWithoutReady || !cover || !cover->ShowsReadyButtons()) // players could not answer
        return skip("of minigame config");
    return true;
}

std::optional<std::string> FlowManager::GamesPlayedInSessionString() const
{
    if (m_LastPlayModeSetup.Mode != EPlayMode::GAMEPACK && !IsInBlitzGameMode())
        return {};
    return BriLocalized("GEN_PROGRESSION_COUNTER", GamesPlayedInSession(), m_GamesTotalInThisSession);
}

// The queue

void FlowManager::CleanGames()
{
    m_GamesToPlay.clear();
    LaunchDone = false;
}

Shared<MinigameConfig> FlowManager::GetNextLevel()
{
    if (!m_GamesToPlay.empty() && !ShouldPlayTutorial())
        SkipTutorialLevels();
    return m_GamesToPlay.empty() ? nullptr : m_GamesToPlay.front();
}

bool FlowManager::ShouldPlayTutorial() const
{
    const ETutorialMode mode = ServerPrefs::Instance().TutorialMode;
    if (mode == ETutorialMode::Off)
        return false;
    if (m_GamesToPlay.empty() || !m_GamesToPlay.front()->IsTutorial())
        return true;
    const ECoreMechanic mechanic = m_GamesToPlay.front()->Minigame().coreMechanic;
    if (mode == ETutorialMode::Once)
        return !ServerPrefs::Instance().WasTutorialPlayedInRuntimeInstance(mechanic);
    return std::none_of(
        m_GamesCompletedInThisSession.begin(), m_GamesCompletedInThisSession.end(),
        [&](const Shared<MinigameConfig>& level) { return level->IsTutorial() && level->Minigame().coreMechanic == mechanic; });
}

static void DropWhile(std::vector<Shared<MinigameConfig>>& levels, bool (*isUnwanted)(const MinigameConfig&))
{
    levels.erase(levels.begin(),
                 std::find_if_not(levels.begin(), levels.end(), [&](const Shared<MinigameConfig>& level) { return isUnwanted(*level); }));
}

void FlowManager::SkipTutorialLevels()
{
    DropWhile(m_GamesToPlay, [](const MinigameConfig& level) { return level.IsTutorial(); });
}

void FlowManager::SkipLevelsUntilMinigame()
{
    DropWhile(m_GamesToPlay, [](const MinigameConfig& level) { return level.LevelName == EssentialSceneNames::Wrap; });
}
