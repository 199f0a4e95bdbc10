#include "SceneLoader.h"
#include "engine/platform/Program.h"
#include "FlowManager.h"
#include "game/audio/GlobalAudioManager.h"
#include "game/debug/SimpleProfile.h"
#include "game/foundation/D.h"
#include "game/framework/level/GameStateBase.h"
#include "game/net/MyNetworkManager.h"
#include "game/net/NetworkTypeHandler.h"
#include "game/ui/host/MinigameLoadingScreen.h"
#include "PersistantLoadUI.h"
#include "TarvoxenSettings.h"

REGISTER(SceneLoader)

OnPlayersInLevelReadyEvent::OnPlayersInLevelReadyEvent(std::vector<Ref<PlayerData>> players) : Players(std::move(players))
{
    for (size_t i = 0; i < Players.size(); ++i)
        PlayerIndices.push_back(static_cast<int32_t>(i));
}

MiniGame SceneLoader::GameFromName(std::string_view sceneName)
{
    return EnabledGames::Instance()->GetMinigame(EssentialSceneNames::GetSceneNameWithoutSuffix(sceneName));
}

bool SceneLoader::GetSceneHasRanAtLeastOnce(const std::string& levelName) const
{
    const auto found = m_HasRanAtLeastOnce.find(levelName);
    return found != m_HasRanAtLeastOnce.end() && found->second;
}

Routine SceneLoader::LoadGame(Shared<MinigameConfig> config)
{
    if (IsLoading() && m_CurrentLevel->Name == config->LevelName) {
        D::CoreWarning("Level already loading " + config->LevelName);
        co_return;
    }
    m_CurrentLoadID = Random::NewGuid();
    if (m_LoadCouroutine.IsActive() || m_SceneLoadOperation) {
        D::CoreWarning("Loading is currently in progress - we need to revert");
        m_LoadCouroutine.Stop();
        m_SceneLoadName.clear();
        m_SceneLoadOperation = nullptr; // safe to drop: a scene has no effects before it is entered
    }
    m_LoadCouroutine = StartRoutine(LoadSceneCR(config, m_CurrentLoadID));
    co_await m_LoadCouroutine;
}

ELoadingScreenType SceneLoader::TakeCoverType(const MinigameConfig& config)
{
    switch (std::exchange(NeedsBoardGameIntroType, 0)) {
    case 0:
        return config.UseTransition ? ELoadingScreenType::Minigame : ELoadingScreenType::Empty;
    case 2:
        return ELoadingScreenType::SurvivalIntro;
    default:
        return ELoadingScreenType::BoardGameIntro;
    }
}

void SceneLoader::PreloadAudio(const std::string& prefix)
{
    const std::string action = "Preloading audio " + prefix;
    SimpleProfile::MarkAction(action);
    if (const auto audio = GlobalAudioManager::Instance()) {
        audio->PreloadAudioSync(prefix);
        m_PreloadedAudio.push_back(prefix);
    }
    SimpleProfile::FinishAction(action);
}

// The name is taken from the catalogue only: phones can choose levels, but never files.
static std::string SceneNameOf(const MiniGame& game, ETheme theme)
{
    return NetworkTypeHandler::IsServer() ? EssentialSceneNames::GetServerSceneName(game.levelName + EThemeExtensions::GetSuffix(theme))
                                          : EssentialSceneNames::GetClientSceneName(game.levelName);
}

Routine SceneLoader::LoadSceneCR(Shared<MinigameConfig> config, std::string loadID)
{
    m_StartCouroutine.Stop();
    const std::string levelName = config->LevelName;
    const MiniGame game = GameFromName(levelName);
    const ELoadingScreenType coverType = TakeCoverType(*config);
    const std::string themePrefix = EThemeExtensions::GetAudioPrefix(config->Theme);
    if (const auto audio = GlobalAudioManager::Instance()) {
        for (const std::string& prefix : std::exchange(m_PreloadedAudio, {}))
            audio->UnloadAudio(prefix);
        for (const std::string& prefix : {levelName, themePrefix}) // decode these sounds while the cover appears
            audio->StartRoutine(audio->DecodeAhead(prefix));
    }
    if (const auto cover = MinigameLoadingScreen::Instance())
        co_await cover->ShowCover(game, config->Theme, coverType);

    SimpleProfile::MarkAction("Unloading scenes");
    co_await UnloadCR();
    SimpleProfile::FinishAction("Unloading scenes");
    SimpleProfile::PrintMemoryUsage();
    Time::scale = 1;

    PreloadAudio(levelName);
    PreloadAudio(themePrefix);
    SimpleProfile::PrintMemoryUsage();

    const std::string action = "Loading scene " + levelName;
    SimpleProfile::MarkAction(action);
    const auto level = m_CurrentLevel = Shared<GameScene>::Make(levelName, true);
    BREvents::Raise(OnGameStartedLoading(level, loadID));
    if (!IsLatest(loadID)) // a listener has requested another level
        co_return;
    m_SceneLoadName = game.IsValid() ? SceneNameOf(game, config->Theme) : "";
    m_SceneLoadOperation = PreparedScene::Read(m_SceneLoadName);
    if (!m_SceneLoadOperation)
        co_return SceneIsMissing(levelName);
    while (!m_SceneLoadOperation->IsReady())
        co_await NextFrame();
    if (NetworkTypeHandler::IsClient()) { // phones enter their scene without waiting
        std::exchange(m_SceneLoadOperation, nullptr)->Enter();
        co_await NextFrame();
    }
    SimpleProfile::FinishAction(action);
    D::CoreLogFormat("Scene {0} is ready", levelName);

    const Ref<PersistantLoadUI> overlay = PersistantLoadUI::Instance();
    const bool isFirst = overlay && overlay->object->IsActive();
    if (isFirst)
        co_await overlay->WaitUntilAllPresented();
    level->IsLoading = false;
    BREvents::Raise(OnGamePreLoaded(level, loadID));
    if (isFirst) {
        if (!TarvoxenSettings::DebugConfig()->SkipInitialization)
            co_await RealSeconds(1);
        overlay->FadeOut();
    }
    SimpleProfile::PrintMemoryUsage();
}

// Unloads all other scenes before the next one needs their memory.
Routine SceneLoader::UnloadCR()
{
    if (NetworkTypeHandler::IsClient())
        co_return;
    BREvents::Raise(OnGameWillUnload{.Name = m_CurrentLevel ? m_CurrentLevel->Name : ""});
    PreparedScene::Read(EssentialSceneNames::GetServerSceneName(EssentialSceneNames::Empty))->Enter();
    co_await NextFrame();
}

void SceneLoader::SceneIsMissing(const std::string& levelName)
{
    m_LoadCouroutine = {};
    m_CurrentLevel->IsLoading = false;
    const std::string reason = "There is no scene for the level " + levelName;
    if (levelName == EssentialSceneNames::Wrap || !FlowManager::Instance())
        return Program::Fail(reason); // no menu is left to return to
    D::CoreError(reason);
    FlowManager::Instance()->RestartGame(false);
}

void SceneLoader::StartGame(const std::string& name, const std::string& loadID)
{
    if (!loadID.empty() && !IsLatest(loadID))
        return D::CoreWarning("Game cannot be started (some other game is now loading!): " + name);
    if (m_CurrentLevel && m_CurrentLevel->Name == name && m_CurrentLevel->Started)
        return D::CoreWarning("Game already started: " + name);
    if (!m_SceneLoadOperation || !IsReady())
        return D::CoreWarning("Cannot start " + name + ": no loaded level is waiting for its start");
    m_StartCouroutine.Stop();
    m_StartCouroutine = StartRoutine(StartGameCR(name));
}

Routine SceneLoader::StartGameCR(std::string name)
{
    const std::string action = "Starting scene " + name;
    SimpleProfile::MarkAction(action);
    m_SceneLoadOperation->Enter();
    co_await NextFrame(); // the scene is created, and all its first-frame hooks run before this continues
    if (!Find<GameStateBase>())
        D::CoreWarning("The scene " + m_SceneLoadName + " has no game state, so its level never starts. Add a GameStateBase component");
    m_SceneLoadOperation = nullptr;
    m_SceneLoadName.clear();
    m_CurrentLevel->Started = true;
    BREvents::Raise(OnPlayersInLevelReadyEvent(MyNetworkManager::Instance()->GetIngamePlayers()));
    D::NetLog("Starting game " + name);
    SetSceneHasRanAtLeastOnce(name, true);
    BREvents::Raise(StartGameEvent{.LevelId = EnabledGames::Instance()->GetMinigameIndex(name)});
    SimpleProfile::FinishAction(action);
    SimpleProfile::PrintMemoryUsage();
}
