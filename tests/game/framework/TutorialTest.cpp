#include "game/framework/level/TutorialGameState.h"
#include "game/level/items/Items.h"
#include "PlayersTest.h"

struct TutorialTest : PlayersTest {
    Ref<GameStateBase> game;

    void Begin()
    {
        ServerPrefs::Instance().TutorialMode = ETutorialMode::On;
        Write("templates/test/Star", "WakeRecorder: { name: star }");
        Write("settings/test/Items", "ItemPrefabList: { m_ItemPrefabs: [{ id: Star, prefab: test/Star }] }");
        TestContext::level = "TutWobble";
        Write("scenes/TutWobble_server", R"(/Level:
  TestContext:
  ItemFactory: { m_ItemPrefabs: test/Items }
  /Stars: { SpawnInLine: { m_LineLength: 8 } }
  /Game: { TutorialGameStateBase: { m_IntroType: Tutorial, m_StarSpawnManager: /Stars, m_StarSpawnCount: 3 } }
  /Places: { SpawnInLine: { m_LineLength: 8 } }
  /Players: { ServerPlayerManager: { )" + rules +
                                             " } }");
        Open("TutWobble", ETheme::TUTORIAL);
        game = Find<GameStateBase>();
        RunSeconds(2.1);
        ASSERT_TRUE(game->IsInState(GameStateBase::GAMEPLAY));
    }
    static void Finish(const std::string& guid)
    {
        TutorialFinishedEvent event;
        event.PlayerGuid = guid;
        BREvents::Raise(event);
    }
    bool IsOver()
    {
        RunSeconds(1.5);
        return flow->GetActiveGame().levelName != "TutWobble";
    }
};

TEST_F(TutorialTest, TutorialEndsWhenAllPhonePlayersHaveFinished)
{
    const Ref<PlayerData> a = Join("a");
    Join("b");
    Join("c")->IsAI = true;
    Begin();
    EXPECT_EQ(FindAll<WakeRecorder>().size(), 3) << "the tutorial must create its stars";
    a->GiveStar();
    Finish("a"), Finish("a"), Finish("c"), Finish("nobody");
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(UIClientStates::WAIT_FOR_OTHER_PLAYERS));
    EXPECT_TRUE(Logged("Could not find player wih provided Guid"));
    EXPECT_FALSE(IsOver());
    Finish("b");
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(UIClientStates::LOOK_AT_TV));
    EXPECT_TRUE(IsOver());
    EXPECT_EQ(ServerPrefs::Instance().GetPlayCountInSession("TutWobble"), 1);
}

TEST_F(TutorialTest, TutorialWithoutPhonesWaitsForAllAIPlayers)
{
    Join("a")->IsAI = true;
    Join("b")->IsAI = true;
    Begin();
    Finish("a");
    EXPECT_FALSE(IsOver());
    Finish("b");
    EXPECT_TRUE(IsOver());
}

TEST_F(TutorialTest, TutorialStopsWaitingForDisconnectedPlayer)
{
    rules = "m_PlayerPrefab: test/Player, PlayerSpawnManager: /Places"; // without m_NPCPrefab, no AI player replaces a disconnected player
    Join("a");
    const Ref<PlayerData> b = Join("b");
    Begin();
    const Ref<PlayerData> a = manager->GetPlayerData("a");
    a->SetIsDisconnected(true);
    Finish("a"); // the ape finishes while its phone is disconnected for a moment
    a->SetIsDisconnected(false);
    b->SetIsDisconnected(true);
    manager->OnPlayerDisconnected("b");
    RunSeconds(4);
    EXPECT_FALSE(IsOver()) << "a disconnected phone must get some time to return";
    RunSeconds(1);
    EXPECT_TRUE(IsOver());
}
