#include "SessionTest.h"

struct Scoring : SessionTest {
    const std::vector<int32_t> thresholds{10, 20, 30};

    void Gain(const std::string& guid, int points, bool replaces = false, EPlayerTeam team = EPlayerTeam::None)
    {
        OnPlayerGainedPointsEvent event;
        event.PlayerGuid = guid;
        event.Addition = points;
        event.OverridePoints = replaces;
        event.Team = team;
        BREvents::Raise(event);
    }
    // The stars of players with these points, such as "3! 0 1". "!" marks a winner.
    std::string StarsFor(std::vector<int> points)
    {
        std::string text;
        for (size_t i = 0; i < points.size(); ++i)
            Join(std::to_string(i))->SetPointsCount(points[i]);
        for (const auto& [guid, result] : scoring->ComputeResults(thresholds))
            text += (text.empty() ? "" : " ") + std::to_string(result.Stars) + (result.IsWinner ? "!" : "");
        return text;
    }
};

TEST_F(Scoring, StarsComeFromPointsAndWinnerGetsOneMore)
{
    EXPECT_EQ(StarsFor({9, 10, 29, 30}), "0 1 2 4!");
    EXPECT_EQ(StarsFor({25, 25, 0, 0}), "3! 3! 0 0");
    EXPECT_EQ(StarsFor({0, 0, 0, 0}), "1! 1! 1! 1!");
    scoring->StarsMultiplier = 2;
    EXPECT_EQ(StarsFor({35, 12, 0, 0}), "8! 2 0 0");
    EXPECT_EQ(Join("0")->StarsInLastLevel(), 8);
}

TEST_F(Scoring, PointsAddUpOrReplaceAndNeverFallBelowZero)
{
    const Ref<PlayerData> ann = Join("Ann");
    Gain("Ann", 5);
    Gain("Ann", -9);
    EXPECT_EQ(ann->PointsCount(), 0);
    Gain("Ann", 4);
    Gain("Ann", 3);
    EXPECT_EQ(ann->PointsCount(), 7);
    Gain("Ann", 2, true);
    EXPECT_EQ(ann->PointsCount(), 2);
}

TEST_F(Scoring, TeamsWithMostPointsWin)
{
    Join("Ann");
    Gain("Ann", 7, false, EPlayerTeam::Two);
    EXPECT_EQ(scoring->GetWinningTeam(), EPlayerTeam::Two);
    EXPECT_EQ(scoring->GetWinningTeams(), std::vector{EPlayerTeam::Two});
    Join("Bob");
    Gain("Bob", 7, false, EPlayerTeam::One);
    EXPECT_EQ(scoring->GetWinningTeam(), EPlayerTeam::None);
    EXPECT_EQ(scoring->GetWinningTeams().size(), 2u);
}

TEST_F(Scoring, PointsNeedEnabledScoringAndExistingPlayer)
{
    const Ref<PlayerData> ann = Join("Ann");
    Gain("Ann", 7);
    scoring->CanScore = false;
    Gain("Ann", 5);
    scoring->CanScore = true;
    EXPECT_EQ(ann->PointsCount(), 7);

    Gain("Nobody", 5);
    EXPECT_TRUE(Logged("Points for a player that does not exist: Nobody"));
    EXPECT_FALSE(manager->HasPlayer("Nobody"));
}

TEST_F(Scoring, RankingsSkipPlayersWhoLeft)
{
    const std::vector<Ref<PlayerData>> players{Join("Ann", 2), Join("Bob", 9), Join("Cem", 2)};
    players[0]->SetPointsCount(4);
    BREvents::Raise(OnPlayersInLevelReadyEvent(players));
    players[0]->SetPointsCount(5);
    players[2]->SetPointsCount(3);
    players[1]->IsAI = true;
    manager->SetSignInPlayersEnabled(true);
    manager->RemoveAIPlayer();
    Run();
    EXPECT_EQ(scoring->OrderedPlayerIndexesByMinigameScore(), (std::vector{0, 2}));
    EXPECT_EQ(scoring->GetPlayersRankedByPoint(), (std::vector<std::string>{"Ann", "Cem"}));
    EXPECT_EQ(ScoringManager::GetEndGameWinners(players), (std::vector<std::string>{"Ann", "Cem"}));
    EXPECT_EQ(ScoringManager::GetWinningPlayerIndexes(players), std::vector{0});
    scoring->ResetPlayerData();
    EXPECT_EQ(players[0]->StarsCount(), 0);
}
