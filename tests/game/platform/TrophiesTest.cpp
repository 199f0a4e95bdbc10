#include "game/platform/TrophyHelper.h"
#include "game/ui/shared/MenuEvents.h"
#include "tests/game/framework/PlayersTest.h"

namespace {
using enum EAvatarPropId;

// Four players on the sofa, and a console that records the trophies that it gets.
struct TrophiesTest : PlayersTest {
    static inline std::string trophies;

    TrophiesTest()
    {
        QZ5Trophies::Unlock = [](int id) { trophies += std::string(EnumName(static_cast<ETrophyTypes>(id))) + " "; };
        TrophyManager::Instance() = {};
        TrophyManager::Instance().Initialize();
        TrophyHelper::ListenToEvents();
        JoinAll();
    }
    ~TrophiesTest() override
    {
        QZ5Trophies::Unlock = {};
        TrophyManager::Instance() = {};
        TrophyHelper::ForgetCustomGames();
    }
    // Trophies since the last call. The console may award the same one again.
    std::string NewTrophies()
    {
        TrophyManager::Instance() = {};
        TrophyManager::Instance().Initialize();
        std::string all = std::exchange(trophies, {});
        return all.substr(0, all.find_last_not_of(' ') + 1);
    }
    PlayerData& DataOf(const std::string& guid) { return *manager->GetPlayerData(guid); }

    std::string EndGame()
    {
        TrophyHelper::CheckRoundEndTrophies(*Find<SceneContext>());
        return NewTrophies();
    }
    std::string EndSession()
    {
        TrophyHelper::CheckGameEndTrophies(*flow, *Find<SceneContext>());
        return NewTrophies();
    }
    void EnterAsTeams()
    {
        for (const char* guid : {"a", "b", "c", "d"})
            DataOf(guid).Team = *guid <= 'b' ? EPlayerTeam::One : EPlayerTeam::Two;
        Enter("Pong", "ServerTeamPlayerManager");
        TrophyHelper::SaveRoundStartPlayers(players->Players());
    }
    static std::vector<std::string> Games()
    {
        std::vector<std::string> names;
        for (const MiniGame& game : EnabledGames::Instance()->GetAllMiniGames(EXCLUDE_DISABLED | EXCLUDE_NON_A_GAME | EXCLUDE_TUTORIAL))
            names.push_back(game.levelName);
        return names;
    }
};
}

TEST_F(TrophiesTest, FourStarsAwardTrophyInEachGame)
{
    Enter();
    TrophyHelper::SaveRoundStartPlayers(players->Players());
    DataOf("b").SetStarsInLastLevel(4);
    const auto level = Find<SceneContext>()->Config();
    std::set<std::string> won;
    for (const std::string& game : Games()) {
        level->LevelName = game;
        won.insert(EndGame());
    }
    EXPECT_EQ(won.size(), Games().size());
    EXPECT_TRUE(won.contains("FOURSTAR_SWHUNTER") && !won.contains(""));
    level->LevelName = "TutSwing";
    EXPECT_EQ(EndGame(), "");
    level->LevelName = "Pong";
    DataOf("b").SetStarsInLastLevel(3);
    EXPECT_EQ(EndGame(), "");
}

TEST_F(TrophiesTest, FourStarTrophyRequiresUninterruptedConnection)
{
    for (const bool isPhoneLost : {false, true}) {
        state = "GameStateBase";
        game = "{ m_IntroType: Tutorial }";
        EnabledGames::Instance()->GetMinigame("Pong").gameRules->OnLoad();
        Enter();
        Until([&] { return Find<GameStateBase>()->IsInState(GameStateBase::GAMEPLAY); });
        Player("a").Score({}, Player("a").object, 99);
        if (isPhoneLost) {
            DataOf("a").SetIsDisconnected(true);
            manager->OnPlayerDisconnected("a");
            DataOf("a").SetIsDisconnected(false);
        }
        Find<GameStateBase>()->FinishCurrentRound();
        Run(5);
        EXPECT_EQ(DataOf("a").StarsInLastLevel(), 4);
        EXPECT_EQ(NewTrophies(), isPhoneLost ? "" : "FOURSTAR_PONG");
        ASSERT_TRUE(Starts("Wrap"));
    }
}

TEST_F(TrophiesTest, CostumeTrophiesDependOnWornItemsAndWinner)
{
    Enter();
    const auto level = Find<SceneContext>()->Config();
    struct Case {
        const char* about;
        ETheme theme;
        std::array<std::vector<EAvatarPropId>, 4> props;
        std::array<int, 4> points;
        int aiPlayer; // −1: none
        const char* trophies;
    };
    const std::vector<EAvatarPropId> boots{FEET_OBJECT_MOONBOOTS}, bone{ACC_OBJECT_BONE}, shades{ACC_OBJECT_STARSHADES};
    for (const Case& one : std::vector<Case>{
             {"one of two winners wears the theme's item", ETheme::ALIEN, {{{NONE_HEAD}, boots}}, {5, 5, 0, 0}, -1, "ALIEN_CUST"},
             {"the first of two winners is an AI player", ETheme::ALIEN, {{{NONE_HEAD}, boots}}, {5, 5, 0, 0}, 0, ""},
             {"only a loser wears the theme's item", ETheme::ALIEN, {{{NONE_HEAD}, boots}}, {5, 0, 0, 0}, -1, ""},
             {"nobody scored, so all players are winners", ETheme::JUNGLE, {{{}, {}, {}, bone}}, {0, 0, 0, 0}, -1, "JUNGLE_CUST"},
             {"the item belongs to another theme", ETheme::PIRATE, {{{}, {}, {}, bone}}, {0, 0, 0, 0}, -1, ""},
             {"all wear an item on the face", ETheme::PIRATE, {{shades, shades, shades, shades}}, {}, -1, "SPECIFIC_CUST FULL_CUST"},
             {"only three wear an item", ETheme::PIRATE, {{shades, shades, shades, {NONE_FEET}}}, {}, -1, ""},
             {"all wear an item", ETheme::PIRATE, {{boots, bone, boots, shades}}, {}, -1, "FULL_CUST"},
             {"one of the four is an AI player", ETheme::PIRATE, {{boots, bone, boots, shades}}, {}, 2, ""}}) {
        level->Theme = one.theme;
        for (int i = 0; i < 4; ++i) {
            PlayerData& player = DataOf(std::string(1, static_cast<char>('a' + i)));
            player.SetProps(one.props.at(i));
            player.SetPointsCount(one.points.at(i));
            player.IsAI = one.aiPlayer == i;
        }
        EXPECT_EQ(EndGame(), one.trophies) << one.about;
    }
}

TEST_F(TrophiesTest, TeamTrophiesDependOnGoalsAndHumanPlayers)
{
    EnterAsTeams();
    for (const char* guid : {"a", "b", "c", "d"})
        DataOf(guid).SetStarsInLastLevel(4);
    scoring->teamScores = {{EPlayerTeam::One, 2}, {EPlayerTeam::Two, 1}};
    EXPECT_EQ(EndGame(), "FOURSTAR_PONG");
    scoring->teamScores[EPlayerTeam::Two] = 0;
    EXPECT_EQ(EndGame(), "FOURSTAR_PONG TEAM_NOGOALS");
    DataOf("b").IsAI = true;
    EXPECT_EQ(EndGame(), "") << "a team with an AI player must not get trophies";
    scoring->teamScores[EPlayerTeam::One] = 0;
    EXPECT_EQ(EndGame(), "FOURSTAR_PONG") << "after a draw, the other team has won too";
}

TEST_F(TrophiesTest, PlayingAllGamesOfThemeAwardsTrophy)
{
    Enter();
    const auto level = Find<SceneContext>()->Config();
    std::string all;
    for (const ETheme theme : gameThemes) {
        level->Theme = theme;
        for (const std::string& game : Games()) {
            EXPECT_EQ(EndGame(), "");
            ServerPrefs::Instance().AddPlayCount(game, theme);
        }
        all += EndGame() + " ";
    }
    EXPECT_EQ(all, "THEME_ALL_PIRATE THEME_ALL_ALIEN THEME_ALL_JUNGLE THEME_ALL_HAUNTED THEME_ALL_WIZARD ALLGAMES ");
}

TEST_F(TrophiesTest, SessionTrophiesDependOnGamesAndMode)
{
    Enter();
    const auto choose = [](std::vector<std::string> games) {
        StartCustomGameModeEvent event;
        event.GamesArray = std::move(games);
        BREvents::Raise(event);
    };
    choose(std::vector<std::string>(4, "JUNGLE_Pong"));
    EXPECT_EQ(EndSession(), "");
    choose({"JUNGLE_Pong", "ALIEN_Pong", "JUNGLE_Pong", "PIRATE_Pong", "JUNGLE_Pong"});
    EXPECT_EQ(EndSession(), "SAMEGAME") << "the theme must not matter";
    std::vector<std::string> ten(10, "JUNGLE_Pong");
    ten[9] = "JUNGLE_Skeet";
    choose(ten);
    EXPECT_EQ(EndSession(), "CUSTOMGAME_TEN_GAMES");
    TrophyHelper::ForgetCustomGames();
    EXPECT_EQ(EndSession(), "");

    auto& session = const_cast<FlowManager::PlayModeSetup&>(flow->LastPlayModeSetup());
    session = {.Mode = FlowManager::EPlayMode::BOARD_GAME};
    EXPECT_EQ(EndSession(), "BOARDGAME_FOUR_PLAYERS");
    DataOf("d").IsAI = true;
    EXPECT_EQ(EndSession(), "");
    session = {.Mode = FlowManager::EPlayMode::SURVIVAL, .Difficulty = EDifficultyMode::HARD};
    EXPECT_EQ(EndSession(), "SURVIVAL");
    session.Difficulty = EDifficultyMode::NORMAL;
    EXPECT_EQ(EndSession(), "");

    session = {.Mode = FlowManager::EPlayMode::BLITZ};
    DataOf("d").PositionInLastSession = 1;
    flow->AwaitingCelebration.SessionFinished = true;
    EXPECT_EQ(EndSession(), "") << "an AI player's win must not award a trophy";
    DataOf("a").PositionInLastSession = 1;
    EXPECT_EQ(EndSession(), "BLITZ_WIN");
    for (const char* guid : {"a", "b", "c"})
        DataOf(guid).IsAI = true;
    session = {.Mode = FlowManager::EPlayMode::SURVIVAL, .Difficulty = EDifficultyMode::HARD};
    EXPECT_EQ(EndSession(), "") << "without human players, there must be no trophy";
}

TEST_F(TrophiesTest, ConsoleReceivesEachTrophyOnce)
{
    TrophyHelper::UnlockTrophy(ETrophyTypes::SURVIVAL);
    TrophyHelper::UnlockTrophy(ETrophyTypes::SURVIVAL);
    EXPECT_EQ(NewTrophies(), "SURVIVAL");
    QZ5Trophies::Unlock = {};
    TrophyManager::Instance().Initialize();
    TrophyHelper::UnlockTrophy(ETrophyTypes::SURVIVAL);
    EXPECT_TRUE(Logged("Trophy manager is not yet initialized"));
}
