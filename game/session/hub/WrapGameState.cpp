#include "WrapGameState.h"
#include "game/characters/AvatarItemAttacher.h"
#include "game/debug/ShortcutController.h"
#include "game/foundation/RididiEnvironment.h"
#include "game/net/MyNetworkManager.h"
#include "game/platform/TrophyHelper.h"
#include "game/session/GamesGenerator.h"
#include "game/session/ServerPrefs.h"
#include "game/session/TarvoxenSettings.h"
#include "game/ui/host/menus/DialogManager.h"
#include "game/ui/host/MinigameLoadingScreen.h"
#include "game/ui/shared/ServerControlUI.h"
#include "WrapFigures.h"
#include "WrapPlayer.h"
#include "WrapPlayerManager.h"
#include "WrapServerUI.h"

REGISTER(WrapGameState, StartAutoplay, StartQuickplayMode)

void WrapGameState::OnCreate()
{
    InLevel::OnCreate();
    CreateCoroutineState(EWrapGameState::WAITING_FOR_PLAYERS, {}, {this, &WrapGameState::OnEnterWaitingForPlayer},
                         {this, &WrapGameState::OnExitWaitingForPlayer});
    CreateCoroutineState(EWrapGameState::LOADING_SESSION, {}, {this, &WrapGameState::OnEnterLoading});
    CreateCoroutineState(EWrapGameState::CELEBRATION, {}, {this, &WrapGameState::OnCelebrationEnter});

    BREvents::AddListener(this, &WrapGameState::OnGameSelected);
    BREvents::AddListener(this, &WrapGameState::OnPackSelected);
    BREvents::AddListener(this, &WrapGameState::OnBlitzSelected);
    BREvents::AddListener(this, &WrapGameState::OnBoardGame);
    BREvents::AddListener(this, &WrapGameState::OnSurvival);
    BREvents::AddListener(this, &WrapGameState::OnCustomGames);
    BREvents::AddListener(this, &WrapGameState::OnCelebrationContinue);
    BREvents::AddListener(this, &WrapGameState::OnAfterSessionSlideContinue);
    BREvents::AddListener(this, &WrapGameState::OnPhoto);
    BREvents::AddListener(this, &WrapGameState::OnClearQueue);
    BREvents::AddListener(this, &WrapGameState::OnSessionRestarts);
    MyNetworkManager::Instance()->OnPlayerDisconnected.Add({this, &WrapGameState::OnPhoneLost});
    wrapSceneContext->SpecificPlayerManager()->OnWrapPlayerRemoved.Add({this, &WrapGameState::OnSomebodyLeft});
    if (m_Orangutan)
        m_Orangutan->object->SetActive(false);
}

void WrapGameState::OnDestroy()
{
    if (const auto manager = MyNetworkManager::Instance())
        manager->OnPlayerDisconnected.Remove({this, &WrapGameState::OnPhoneLost});
    GameStateBase::OnDestroy();
    if (!Frame::IsClosing())
        WindowFocusManager::Instance().RemoveFromFocusables(this);
}

void WrapGameState::OnStartLevel()
{
    const Ref<FlowManager> flow = FlowManager::Instance();
    const bool isCelebration = flow->AwaitingCelebration.SessionFinished;
    ChangeState(isCelebration ? EWrapGameState::CELEBRATION : EWrapGameState::WAITING_FOR_PLAYERS);
    if (std::exchange(flow->LaunchDone, true))
        return;
    if (!isCelebration) // players were already greeted before the session
        AudioHelper::PlayOneOf({Sounds::GEN_HYPE_BOB_INTRO_GREET_A, Sounds::GEN_HYPE_BOB_INTRO_GREET_B});
    if (RididiEnvironment::TrophiesEnabled())
        TrophyHelper::ListenToEvents();
}

// Requests from players

static void OpenPanel(const char* panel) { ServerControlUI::Instance()->SetVisible(true, panel); }
static bool IsOnPanel(const char* panel) { return ServerControlUI::Instance()->CurrentPanelName() == panel; }

static size_t ConnectedHumans() { return MyNetworkManager::Instance()->GetPlayers(false, false).size(); }

// Phones may send any numbers, so accept only games from the catalogue.
void WrapGameState::OnGameSelected(const GubboGameSelectedEvent& event)
{
    const MiniGame game = EnabledGames::Instance()->GetMinigame(event.Message->LevelId);
    const auto theme = static_cast<ETheme>(event.Message->ThemeId);
    if (!game.IsOffered(theme) || event.Message->Mode > static_cast<uint8_t>(EGameMode::HARD))
        return D::GameWarningFormat("Ignored a request for a game that does not exist: level {0}, theme {1}, mode {2}",
                                    event.Message->LevelId, event.Message->ThemeId, event.Message->Mode);

    const auto level = Shared<MinigameConfig>::Make(game.levelName, theme);
    level->Mode = static_cast<EGameMode>(event.Message->Mode);
    if (game.gameRules && !game.gameRules->WinningConditions.empty())
        level->GameDuration = game.gameRules->WinningConditions.front().TimeLimitForGame;
    const auto pack = New<GamePack>();
    pack->AddMiniGame(level);
    Begin({.Mode = EPlayMode::SINGLE_GAME, .Pack = pack});
}

void WrapGameState::OnPackSelected(const GubboGamePackSelectedEvent& event)
{
    Begin({.Mode = EPlayMode::GAMEPACK, .Pack = event.Message->GamePack});
}

void WrapGameState::StartGamePack(Ref<GamePack> pack)
{
    if (!pack)
        return;
    GubboGamePackSelectedEvent event;
    event.Message = Shared<GamePackMessage>::Make();
    event.Message->GamePack = pack;
    BREvents::Raise(event);
}

void WrapGameState::OnBoardGame(const StartBoardGameEvent& event)
{
    if (!event.QuickMode && ConnectedHumans() < 2)
        return OpenPanel("BoardgameModeErrorPanel");
    Begin({.Mode = EPlayMode::BOARD_GAME, .QuickMode = event.QuickMode});
}

void WrapGameState::OnSurvival(const StartSurvivalModeEvent& event)
{
    if (ConnectedHumans() >= 2)
        return OpenPanel("SurvivalModeErrorPanel");
    Begin({.Mode = EPlayMode::SURVIVAL, .Difficulty = event.Difficulty, .QuickMode = event.QuickMode});
}

void WrapGameState::OnCustomGames(const StartCustomGameModeEvent& event)
{
    std::string keys;
    for (const std::string& key : event.GamesArray)
        keys += (keys.empty() ? "" : " ; ") + key;
    D::GameWarning("DEBUG : Custom mode start. Games Selected = [" + (keys.empty() ? "None" : keys) + "]");
    if (event.GamesArray.empty())
        return D::GameWarning("DEBUG : No games selected for Custom mode. Skipping game start.");
    const Ref<GamePack> pack = TarvoxenSettings::GamesGenerator()->GenerateGamepackFromClientData(event.GamesArray);
    D::GameWarning("DEBUG : Custom mode start. Games in pack = [" + std::to_string(pack->GetMiniGames().size()) + "]");
    Begin({.Mode = EPlayMode::GAMEPACK, .Pack = pack});
}

// Starting

Routine WrapGameState::StartMode(FlowManager::PlayModeSetup setup)
{
    if (IsInState(EWrapGameState::LOADING_SESSION)) // another session is already loading, and two would overwrite each other
        co_return;
    if (!wrapSceneContext->SpecificPlayerManager()->AreAllPlayerDone()) {
        OpenPanel("PlayersNotReadyPanel");
        if (!m_QueuedMode)
            m_QueuedMode = setup;
        co_return;
    }
    m_QueuedMode.reset();
    m_QuickMode = setup.QuickMode;
    m_ShouldHideAddedPlayers = setup.Mode == EPlayMode::SURVIVAL;
    const Ref<MyNetworkManager> manager = MyNetworkManager::Instance();
    manager->SetSignInPlayersEnabled(false);
    if (setup.Mode != EPlayMode::SURVIVAL) // survival is for a single player
        manager->KeepPlacesOfLostPhones();
    manager->RemainingPlayerCountToPause = setup.Mode == EPlayMode::BOARD_GAME ? 1 : 0;
    ChangeState(EWrapGameState::LOADING_SESSION);
    while (!m_IsOutroFinished)
        co_await NextFrame();
    FlowManager::Instance()->StartMode(setup);
}

void WrapGameState::BeginQueuedGame()
{
    if (m_QueuedMode && wrapSceneContext->SpecificPlayerManager()->AreAllPlayerDone())
        Begin(*m_QueuedMode);
}

void WrapGameState::OnPhoto(const WrapPlayerDataPhotoUpdate&)
{
    const bool areAllDone = wrapSceneContext->SpecificPlayerManager()->AreAllPlayerDone();
    D::CoreLogFormat("DEBUG : Should start mode = [{0}]. All players done = [{1}] ",
                     m_QueuedMode ? EnumValue(m_QueuedMode->Mode).Name() : "null", areAllDone);
    if (m_QueuedMode)
        BeginQueuedGame();
    else if (IsOnPanel("BoardgameModeErrorPanel") && ConnectedHumans() > 1)
        OpenPanel("JourneyModePanel");
}

void WrapGameState::OnSomebodyLeft()
{
    if (!m_QueuedMode)
        return;
    if (m_QueuedMode->Mode == EPlayMode::BOARD_GAME && ConnectedHumans() < 2) {
        OpenPanel("BoardgameModeErrorPanel");
        return ClearQueuedGame();
    }
    const Ref<WrapPlayerManager> players = wrapSceneContext->SpecificPlayerManager();
    const std::vector<Ref<ServerPlayer>> humans = players->CurrentlyHumanPlayers();
    if (std::none_of(humans.begin(), humans.end(), [](const Ref<ServerPlayer>& player) { return player->playerData->HasAllData; }))
        ClearQueuedGame();
    else
        CallLater(0, {this, &WrapGameState::BeginQueuedGame}); // the player who leaves is still being removed
}

void WrapGameState::OnPhoneLost(const std::string&)
{
    if (IsOnPanel("SurvivalModeErrorPanel") && ConnectedHumans() == 1)
        OpenPanel("SurvivalModeDifficultyPanel");
    CallLater(0, {this, &WrapGameState::EndCelebrationWithoutPhones}); // the player who leaves is still being removed
}

// Ends the celebration if all phones have left: new players can only join after it, so nobody else could end it.
void WrapGameState::EndCelebrationWithoutPhones()
{
    const Ref<ServerControlUI> menu = ServerControlUI::Instance();
    if (!IsInState(EWrapGameState::CELEBRATION) || !menu->IsVisible() || ConnectedHumans() > 0)
        return;
    menu->SetVisible(false);
    if (IsOnPanel("ContinueOnSessionSlide"))
        OnAfterSessionSlideContinue({});
    else
        EndCelebration();
}

// Keys

bool WrapGameState::CanStartGame() const
{
    return wrapSceneContext->SpecificPlayerManager()->PlayerCount() >= TarvoxenSettings::FlowConfig()->PlayersNeededToStart;
}

bool WrapGameState::ListenToKeysUpdate()
{
    if (ShortcutController::IsKeyPressedWithoutModifiers(QZ5ControllerMap::BUTTON_NORTH))
        DialogManager::Instance()->ShowHelpIntro(false);
    if (IsInState(EWrapGameState::WAITING_FOR_PLAYERS))
        ListenToShortcuts();
    return false;
}

void WrapGameState::ListenToShortcuts()
{
    using enum ShortcutController::EShortcuts;
    const auto isPressed = [](ShortcutController::EShortcuts shortcut) {
        return ShortcutController::Instance()->IsShortcutPressed(shortcut);
    };
    const std::vector<Ref<GamePack>>& packs = TarvoxenSettings::FlowConfig()->IncludedGamePacks;
    if (isPressed(START_GAME) && CanStartGame())
        return StartGamePack(packs.empty() ? nullptr : packs.front());
    if (!RididiEnvironment::IsDevelopment())
        return;
    if (isPressed(START_AI_AUTOPLAY))
        StartAutoplay();
    if (isPressed(ADD_AI))
        MyNetworkManager::Instance()->AddAIPlayer();
    if (isPressed(REMOVE_AI))
        MyNetworkManager::Instance()->RemoveAIPlayer();
    if (isPressed(START_QUICKPLAY) || TarvoxenSettings::DebugConfig()->AutoStartQuickMode)
        StartQuickplayMode();
    if (isPressed(START_BOARDGAME)) {
        StartBoardGameEvent event;
        event.QuickMode = true;
        OnBoardGame(event);
    }
    if (isPressed(START_SURVIVAL)) {
        StartSurvivalModeEvent event;
        event.QuickMode = true;
        OnSurvival(event);
    }
}

void WrapGameState::StartAutoplay()
{
    GamesGenerator::GamePackGeneratorSetup all{.Duration = 60, .GameCount = -1, .ExcludeTeamGamesContidion = false};
    Begin({.Mode = EPlayMode::GAMEPACK, .Pack = TarvoxenSettings::GamesGenerator()->GenerateGamePack(all)});
}

void WrapGameState::StartQuickplayMode()
{
    const Ref<GamePack> pack = TarvoxenSettings::DebugConfig()->DebugGamePack;
    if (pack)
        Begin({.Mode = pack->GetMiniGames().size() > 1 ? EPlayMode::GAMEPACK : EPlayMode::SINGLE_GAME, .Pack = pack, .QuickMode = true});
}

// Waiting for players

static void LogFocus(const char* after)
{
    const Ref<Component> window = WindowFocusManager::Instance().CurrentWindowRoot().As<Component>();
    D::GameLog(std::string("DEBUG : OnEnterWaitingForPlayer Focused element after ") + after + (window ? window->object->name : "null"));
}

Routine WrapGameState::OnEnterWaitingForPlayer(FSMState*)
{
    AudioHelper::ChangeAmbient(Sounds::MENU_AMBIENT);
    wrapSceneContext->SpecificServerUI()->SetHotspotCanBeVisible(true);
    ScoringManager::Instance()->ResetPlayerData();
    FlowManager::Instance()->AwaitingCelebration.Reset();
    TrophyHelper::ForgetCustomGames();

    const Ref<MyNetworkManager> manager = MyNetworkManager::Instance();
    manager->SetSignInPlayersEnabled(true);
    manager->RemainingPlayerCountToPause = -1; // don't pause for missing players
    manager->RemoveDisconnectedAndAIPlayers();
    const Ref<WrapPlayerManager> players = wrapSceneContext->SpecificPlayerManager();
    players->SetCanAddAI(true);
    players->UpdateJoinMessages();
    players->ForEach([](ServerPlayer& player) {
        player.playerData->PositionInLastSession = 4;
        if (player.playerData->PhotoData().empty()) { // the phone was lost before it took a photo, and the others started without it
            player.playerData->HasAllData = false;
            player.playerData->SetAvatarPhoto(nullptr);
            player.ClientState->UIState = GubboClientState::EClientUIState::TAKE_PHOTO;
        }
    });
    wrapSceneContext->ServerUI()->ShowScoreTable(false);

    std::vector<Ref<ISelectableNavigation>> above = DialogManager::NavigationWindows();
    if (const Ref<ServerControlUI> menu = ServerControlUI::Instance(); menu && menu->IsVisible())
        above.push_back(menu);
    WindowFocusManager::Instance().PushFocusBelow(this, above);
    LogFocus("PushFocusBelow is : ");
    wrapSceneContext->SpecificServerUI()->UpdateTitleUI(true);
    LogFocus("UpdateTitleUI is :");
    StartRoutine(ShowMenuWithoutCoverCR());

    if (!ServerPrefs::Instance().IntroSlidesShown) {
        co_await Seconds(1.5f);
        BREvents::AddListener(this, &WrapGameState::OnIntroFinished);
        DialogManager::Instance()->ShowHelpIntro(true);
    } else
        AudioHelper::ChangeMusic(Sounds::LOBBY_MUSIC, false);
    if (m_Orangutan)
        m_Orangutan->object->SetActive(true);
}

void WrapGameState::OnIntroFinished(const UIHelpIntroduction::FinishedHelpAndIntroEvent&)
{
    ServerPrefs::Instance().IntroSlidesShown = true;
    ServerPrefs::Instance().Save();
    BREvents::RemoveListener(this, &WrapGameState::OnIntroFinished);
    AudioHelper::ChangeMusic(Sounds::LOBBY_MUSIC, true);
}

Routine WrapGameState::ShowMenuWithoutCoverCR()
{
    while (MinigameLoadingScreen::Instance() && MinigameLoadingScreen::Instance()->IsVisible())
        co_await NextFrame();
    if (IsInState(EWrapGameState::WAITING_FOR_PLAYERS))
        wrapSceneContext->SpecificPlayerManager()->ShowControlUIIfNotEmpty();
}

void WrapGameState::OnExitWaitingForPlayer(FSMState*)
{
    wrapSceneContext->SpecificServerUI()->UpdateTitleUI(false);
    WindowFocusManager::Instance().PopFocus(this);
}
