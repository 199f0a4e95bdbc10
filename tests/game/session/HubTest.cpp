#include "game/characters/PlayerAvatarView.h"
#include "game/net/ServersideClientStateManager.h"
#include "game/platform/TrophyManager.h"
#include "game/session/hub/WrapGameState.h"
#include "game/session/hub/WrapPlayer.h"
#include "game/session/hub/WrapPlayerManager.h"
#include "game/session/hub/WrapServerUI.h"
#include "game/ui/shared/ServerControlUI.h"
#include "SessionTest.h"

namespace {
using enum WrapGameState::EWrapGameState;

// The real living room with its menu.
struct HubTest : SessionTest {
    Ref<WrapGameState> game;
    Ref<WrapPlayerManager> players;
    Ref<ServerControlUI> menu;

    HubTest()
    {
        std::filesystem::remove(folder + "/scenes/Wrap_server.yaml");
        ServerPrefs::Instance().TutorialMode = ETutorialMode::Off;
        for (const char* lasting : {"persistent/Apes", "persistent/Menu", "persistent/Dialogs"})
            Instantiate(Resources::Load<SceneObject>(lasting))->SurviveScenes();
        menu = ServerControlUI::Instance();
        manager->CancelCalls(); // the living room would load by itself, but later
        flow->LoadInitialLevel();
        Settle();
        Enter();
    }
    void Enter()
    {
        EXPECT_TRUE(Starts("Wrap")) << testing::PrintToString(errors);
        game = Find<WrapGameState>();
        players = Find<WrapPlayerManager>();
    }
    Ref<PlayerData> Join(const std::string& guid, bool withPhoto = true)
    {
        const Ref<PlayerData> player = manager->GetPlayerData(guid, true);
        player->SetAvatarId(static_cast<int>(manager->GetPlayers(true, true).size()) - 1);
        networking->ClientStatesManager()->AddState(guid, Shared<GubboClientState>::Make());
        manager->OnPlayerAdded(guid);
        if (withPhoto)
            TakePhoto(guid);
        return player;
    }
    void TakePhoto(const std::string& guid)
    {
        PhotoTakenEvent event;
        event.PlayerGuid = guid;
        event.Message = Shared<PhotoTakenMessage>::Make();
        event.Message->PhotoData = Bitmap(8, 8).ToJpeg();
        BREvents::Raise(event);
    }
    void Leave(const std::string& guid)
    {
        manager->GetPlayerData(guid)->SetIsDisconnected(true);
        manager->OnPlayerDisconnected(guid);
    }
    void Choose(const char* game = "JUNGLE_Pong", size_t times = 1)
    {
        StartCustomGameModeEvent event;
        event.GamesArray.assign(times, game);
        BREvents::Raise(event);
    }
    void Celebrate()
    {
        menu->SetVisible(false);
        manager->SetSignInPlayersEnabled(false);
        flow->StartMode({FlowManager::EPlayMode::GAMEPACK, EDifficultyMode::NONE, Pack({Level("Pong")}), true});
        ASSERT_TRUE(Starts("Pong"));
        flow->CompleteLevel("Pong", false);
        Until([&] { return !loader->CurrentGameIsRunning(); });
        Enter();
        ASSERT_TRUE(game->IsInState(CELEBRATION));
    }
    std::string Panel() const { return menu->IsVisible() ? menu->CurrentPanelName() : ""; }
};
}

TEST_F(HubTest, TelevisionShowsInvitationUntilPlayerJoins)
{
    const Ref<WrapServerUI> television = Find<WrapServerUI>();
    EXPECT_TRUE(manager->SignInPlayersEnabled());
    EXPECT_TRUE(television->IsInState(WrapServerUI::EServerUIState::SHOW_CONNECT));
    EXPECT_EQ(Panel(), "");
    Join("a", false);
    EXPECT_TRUE(television->IsInState(WrapServerUI::EServerUIState::SHOW_MENU));
    EXPECT_EQ(Panel(), "") << "the menu must wait for the player's photo";
    TakePhoto("a");
    EXPECT_EQ(Panel(), "LobbyPanel");
    Leave("a");
    EXPECT_TRUE(television->IsInState(WrapServerUI::EServerUIState::SHOW_CONNECT));
    EXPECT_EQ(Panel(), "");
}

TEST_F(HubTest, ChosenGameStartsAfterLastPhoto)
{
    Join("a");
    Join("b", false);
    Choose();
    EXPECT_EQ(Panel(), "PlayersNotReadyPanel");
    Choose("PIRATE_Skeet");
    EXPECT_TRUE(game->IsInState(WAITING_FOR_PLAYERS));
    TakePhoto("b");
    EXPECT_TRUE(game->IsInState(LOADING_SESSION));
    EXPECT_FALSE(manager->SignInPlayersEnabled());
    RunSeconds(1);
    EXPECT_EQ(players->PlayerCount(), 4) << "AI players must take the free places";
    RunSeconds(4);
    EXPECT_EQ(flow->GetActiveGame().levelName, "Pong") << "the first choice must win";
}

TEST_F(HubTest, SimultaneousChoicesStartOnlyFirstGame)
{
    Join("a"), Join("b");
    Choose();
    Choose("PIRATE_Skeet");
    RunSeconds(.5);
    BREvents::Raise(StartBoardGameEvent());
    ASSERT_TRUE(Until([&] { return !flow->GetActiveGame().levelName.empty() && flow->GetActiveGame().levelName != "Wrap"; }, 600));
    RunSeconds(2);
    EXPECT_EQ(flow->GetActiveGame().levelName, "Pong");
    EXPECT_EQ(flow->GamesPlayedInSessionString(), "Game 1 of 1");
}

TEST_F(HubTest, GameStartsWhenPlayerWithoutPhotoLeaves)
{
    Join("a");
    Join("b", false);
    Choose();
    Leave("b");
    EXPECT_FALSE(game->IsInState(LOADING_SESSION)) << "the game must not load before the player is removed";
    Run(2);
    EXPECT_TRUE(game->IsInState(LOADING_SESSION));
}

TEST_F(HubTest, WaitingGameIsForgottenWhenCancelledOrPlayersLeave)
{
    const auto waits = [this] {
        Run(2);
        return game->IsInState(WAITING_FOR_PLAYERS);
    };
    Join("a"), Join("b", false);
    Choose();
    BREvents::Raise(WrapClearQueuedGameEvent()); // a player has cancelled the game
    TakePhoto("b");
    EXPECT_TRUE(waits());

    Join("c", false);
    Choose();
    Leave("a"), Run(2), Leave("b");
    TakePhoto("c");
    EXPECT_TRUE(waits());

    Join("d", false);
    BREvents::Raise(StartBoardGameEvent());
    EXPECT_EQ(Panel(), "PlayersNotReadyPanel");
    Leave("c");
    EXPECT_EQ(Panel(), "BoardgameModeErrorPanel") << "the board game needs two players";
    TakePhoto("d");
    EXPECT_TRUE(waits());
}

TEST_F(HubTest, GamePackPlaysItsGamesInOrder)
{
    Join("a"), Join("b");
    game->StartGamePack({});
    EXPECT_TRUE(game->IsInState(WAITING_FOR_PLAYERS));
    game->StartGamePack(Pack({Level("Skeet"), Level("Pong")}));
    EXPECT_TRUE(game->IsInState(LOADING_SESSION));
    ASSERT_TRUE(Until([&] { return loader->IsReady() && loader->CurrentGame()->Name == "Skeet"; }, 600));
    EXPECT_EQ(flow->GamesPlayedInSessionString(), "Game 1 of 2");
    flow->CompleteLevel("Skeet", false);
    ASSERT_TRUE(Until([&] { return loader->IsReady() && loader->CurrentGame()->Name == "Pong"; }, 600));
    EXPECT_EQ(flow->GamesPlayedInSessionString(), "Game 2 of 2");
}

TEST_F(HubTest, GameModesRequireTheirPlayerCount)
{
    Join("a");
    BREvents::Raise(StartBoardGameEvent());
    EXPECT_EQ(Panel(), "BoardgameModeErrorPanel");
    Join("b");
    EXPECT_EQ(Panel(), "JourneyModePanel");
    BREvents::Raise(StartSurvivalModeEvent());
    EXPECT_EQ(Panel(), "SurvivalModeErrorPanel");
    Leave("b");
    EXPECT_EQ(Panel(), "SurvivalModeDifficultyPanel");
    EXPECT_TRUE(game->IsInState(WAITING_FOR_PLAYERS));

    StartSurvivalModeEvent event;
    event.Difficulty = EDifficultyMode::NORMAL;
    BREvents::Raise(event);
    RunSeconds(1);
    EXPECT_EQ(manager->GetIngamePlayers().size(), 4);
    EXPECT_EQ(players->PlayerCount(), 1) << "in a game for one player, AI players must not take part";
}

TEST_F(HubTest, PhonesCanStartOnlyCatalogueGames)
{
    Join("a");
    const auto ask = [&](int level, int theme, int mode) {
        GubboGameSelectedEvent event;
        event.Message = Shared<LoadSceneMessage>::Make();
        event.Message->LevelId = static_cast<uint8_t>(level);
        event.Message->ThemeId = static_cast<uint8_t>(theme);
        event.Message->Mode = static_cast<uint8_t>(mode);
        BREvents::Raise(event);
        return game->IsInState(LOADING_SESSION);
    };
    const int pong = EnabledGames::Instance()->GetMinigameIndex("Pong");
    EXPECT_FALSE(ask(0, 0, 0)) << "the living room is not a game";
    EXPECT_FALSE(ask(200, 1, 0));
    EXPECT_FALSE(ask(pong, 77, 0));
    EXPECT_FALSE(ask(pong, 1, 9));
    EXPECT_TRUE(ask(pong, 1, 2));
}

TEST_F(HubTest, CelebrationShowsWinnerLastThenReopensLivingRoom)
{
    Join("a")->SetStarsCount(1), Join("b")->SetStarsCount(5);
    Celebrate();
    const auto isIn = [&](const char* guid) {
        return players->GetPlayerFromGuid(guid)->RenderersTurnedOn() && players->GetPlayerFromGuid(guid)->AvatarView->RenderersEnabled();
    };
    RunSeconds(2.1);
    EXPECT_FALSE(isIn("a"));
    RunSeconds(.3);
    EXPECT_TRUE(isIn("a"));
    EXPECT_FALSE(isIn("b")) << "the winner must appear last";
    RunSeconds(.5);
    EXPECT_TRUE(isIn("b"));
    EXPECT_EQ(Panel(), "");
    RunSeconds(5.5);
    EXPECT_EQ(Panel(), "ContinueAfterCelebration");

    const Ref<SceneObject> slide = FindField(*Find<WrapServerUI>(), "m_AfterSessionSlide").As<Ref<SceneObject>>();
    BREvents::Raise(CelebrationContinueEvent());
    EXPECT_TRUE(slide->IsActive()) << "the slide must appear after the first session";
    EXPECT_EQ(Panel(), "ContinueOnSessionSlide");
    RunSeconds(10);          // a player reads the slide
    menu->SetVisible(false); // as the menu's buttons do
    BREvents::Raise(AfterSessionSlideContinueEvent());
    EXPECT_FALSE(slide->IsActive());
    EXPECT_TRUE(game->IsInState(WAITING_FOR_PLAYERS));
    EXPECT_TRUE(manager->SignInPlayersEnabled());
    EXPECT_EQ(manager->GetPlayerData("b")->PositionInLastSession, 4) << "after the celebration, nobody may count as the winner";
    EXPECT_EQ(Panel(), "LobbyPanel");
    const auto signs = FindField(*players, "m_JoinMessages").As<std::vector<Ref<SceneObject>>>();
    EXPECT_EQ(std::count_if(signs.begin(), signs.end(), [](const Ref<SceneObject>& sign) { return sign->IsActive(); }), 2)
        << "each free seat must show its invitation";
    const Ref<SceneObject> address = FindField(*Find<WrapServerUI>(), "m_Invitation").As<Ref<SceneObject>>();
    EXPECT_TRUE(address->IsActive());
    Join("c"), Join("d");
    EXPECT_FALSE(address->IsActive()) << "with four players, the address must be hidden";
    manager->OnPlayerDisconnected("d");
    EXPECT_TRUE(address->IsActive());
    int gestures = 0;
    players->GetPlayerFromGuid("a")->AnimationTriggeredEvent.Add([&](const std::string&) { ++gestures; });
    RunSeconds(30);
    EXPECT_GT(gestures, 0);
}

TEST_F(HubTest, PlayerWithoutPhotoIsAskedForItAfterCelebration)
{
    Join("a");
    Join("b", false);
    const auto phone = networking->ClientStatesManager()->GetState<GubboClientState>("b");
    const EnumValue photo = GubboClientState::EClientUIState::TAKE_PHOTO;
    game->ChangeState(LOADING_SESSION);
    RunSeconds(1);
    Celebrate();
    RunSeconds(8.5);
    EXPECT_NE(phone->UIState.Value(), photo) << "the phone must be able to end the celebration first";
    ServerPrefs::Instance().AfterSessionSlideShown = true;
    BREvents::Raise(CelebrationContinueEvent());
    RunSeconds(3);
    EXPECT_EQ(phone->UIState.Value(), photo);
    EXPECT_FALSE(players->AreAllPlayerDone());
}

TEST_F(HubTest, CelebrationEndsWhenLastPlayerLeaves)
{
    Join("a");
    Celebrate();
    RunSeconds(8.5);
    ASSERT_EQ(Panel(), "ContinueAfterCelebration");
    Leave("a");
    Run(2);
    EXPECT_TRUE(game->IsInState(WAITING_FOR_PLAYERS));
    EXPECT_TRUE(manager->SignInPlayersEnabled());
    EXPECT_FALSE(ServerPrefs::Instance().AfterSessionSlideShown) << "a slide that nobody has seen must be shown later";

    Join("b");
    Celebrate();
    RunSeconds(8.5);
    BREvents::Raise(CelebrationContinueEvent());
    ASSERT_EQ(Panel(), "ContinueOnSessionSlide");
    Leave("b");
    Run(2);
    EXPECT_TRUE(game->IsInState(WAITING_FOR_PLAYERS));
    EXPECT_FALSE(FindField(*Find<WrapServerUI>(), "m_AfterSessionSlide").As<Ref<SceneObject>>()->IsActive()) << "the slide must be hidden";
}

TEST_F(HubTest, CelebrationAwardsTrophyForRepeatedGame)
{
    static int trophy;
    trophy = 0;
    QZ5Trophies::Unlock = [](int id) { trophy = id; };
    TrophyManager::Instance().Initialize();
    Join("a");
    constexpr int times = 5;
    Choose("JUNGLE_Pong", times);
    for (int i = 0; i < times; ++i) {
        ASSERT_TRUE(Until([&] { return loader->IsReady() && !loader->CurrentGameIsRunning(); }, 600)) << i;
        manager->StartGame(false);
        ASSERT_TRUE(Starts("Pong"));
        flow->CompleteLevel("Pong", false);
        Until([&] { return !loader->CurrentGameIsRunning(); });
    }
    Enter();
    EXPECT_EQ(trophy, 0);
    RunSeconds(6);
    EXPECT_EQ(trophy, static_cast<int>(ETrophyTypes::SAMEGAME));
    QZ5Trophies::Unlock = {};
    TrophyManager::Instance() = {};
}
