#include "game/board/BoardGameManager.h"
#include "game/board/BoardRules.h"
#include "tests/game/session/SessionTest.h"

// The board's state, which is kept while scenes change.
struct BoardGame : SessionTest {
    using Players = BoardGameManager::Players;
    using enum EBoardTileType;
    const Ref<BoardGameManager> board = BoardGameManager::Instance();
    const Ref<BoardGameConfig> layout = New<BoardGameConfig>();

    BoardGame()
    {
        ServerPrefs::Instance().TutorialMode = ETutorialMode::Off;
        manager->CancelCalls(); // otherwise the living room would load
        for (const char* guid : {"a", "b", "c", "d"})
            Join(guid);
    }
    BoardTile& Add(EBoardTileType type, ECoreMechanic mechanic = ECoreMechanic::UNIVERSAL)
    {
        auto tile = Shared<BoardTile>::Make();
        tile->TileType = type;
        tile->Mechanic = mechanic;
        layout->BoardTiles.push_back(tile);
        return *tile;
    }
    void Games(std::initializer_list<std::pair<const char*, ECoreMechanic>> games) // apart from lessons, the catalogue then has only these
    {
        auto& all = FindField(*EnabledGames::Instance(), "m_gamesToPlay").As<std::vector<MiniGame>>();
        std::erase_if(all, [](const MiniGame& game) { return game.IsAnActualMinigame() && !game.levelName.starts_with("Tut"); });
        for (const auto& [name, mechanic] : games) {
            MiniGame game;
            game.levelName = name;
            game.coreMechanic = mechanic;
            game.IsTeamGame = game.levelName.starts_with("Team");
            all.push_back(game);
        }
    }
    BoardTile& Tile(int index) { return *board->GetBoardTileByIndex(index); }
    std::string Play(int index) // returns the levels until the board appears again
    {
        std::string levels;
        board->PlayGameInBoardGame(Tile(index));
        for (Shared<MinigameConfig> next; (next = flow->GetNextLevel())->LevelName != "Board";
             flow->CompleteLevel(next->LevelName, false)) {
            levels += next->LevelName + " " + ToText(next->GameDuration) + " ";
            if (!Starts(next->LevelName))
                return levels + "does not start";
        }
        return levels + (Starts("Board") ? "Board" : "");
    }
};

TEST_F(BoardGame, BoardSpacesGetGamesOfTheirMechanicInTurn)
{
    using enum ECoreMechanic;
    Games({{"One", Rotate}, {"Two", Rotate}, {"TeamThree", Rotate}, {"Else", Swing}});
    for (int i = 0; i < 4; ++i)
        Add(GAME, Rotate);
    board->StartBoardGame(layout, false);
    EXPECT_EQ((std::set{Tile(0).GameToPlay, Tile(1).GameToPlay, Tile(2).GameToPlay}), (std::set<std::string>{"One", "Two", "TeamThree"}));
    EXPECT_EQ(Tile(3).GameToPlay, Tile(0).GameToPlay) << "after the last game the first one must follow";
    EXPECT_TRUE(layout->BoardTiles[0]->GameToPlay.empty()) << "the layout asset must not change";

    layout->BoardTiles[0]->ExcludeTeamGames = true;
    layout->BoardTiles[0]->ExcludeGames = {"Two"};
    board->StartBoardGame(layout, false);
    EXPECT_EQ(Tile(0).GameToPlay, "One");
    EXPECT_EQ((std::set{Tile(1).GameToPlay, Tile(2).GameToPlay}), (std::set<std::string>{"Two", "TeamThree"}))
        << "a game that one space excludes must stay available for others";
}

TEST_F(BoardGame, SpaceWithoutSuitableGameGetsAnyOther)
{
    using enum ECoreMechanic;
    Games({{"Only", Rotate}, {"TeamBall", TugNTug}});
    Add(START, Wobble);
    Add(GAME, TugNTug).ExcludeTeamGames = true;
    Add(GAME).ExcludeGames = {"Only", "TeamBall"};
    Add(GAME, Turn);
    board->StartBoardGame(layout, false);
    EXPECT_TRUE(Tile(0).GameToPlay == "Only" || Tile(0).GameToPlay == "TeamBall");
    EXPECT_EQ(Tile(1).GameToPlay, "Only");
    EXPECT_FALSE(Tile(2).GameToPlay.empty());
    EXPECT_FALSE(Tile(3).GameToPlay.empty());
    EXPECT_TRUE(Logged("No game suits the space"));
}

TEST_F(BoardGame, BoardSpacePlaysItsGameOnceAndReturnsToBoard)
{
    Games({{"Pong", ECoreMechanic::TugNTug}, {"Skeet", ECoreMechanic::GolfShooting}, {"Murican", ECoreMechanic::Rotate}});
    Add(START).GameToPlay = "Pong";
    Add(GAME).GameToPlay = "Murican";
    Add(GAME).GameToPlay = "Skeet";
    Add(RANDOM_GAME);
    layout->GameDuration = 42;
    board->StartBoardGame(layout, false);
    ASSERT_TRUE(Starts("Board"));
    EXPECT_TRUE(board->IsFisrtStartOfBoardLevel());

    ServerPrefs::Instance().TutorialMode = ETutorialMode::On;
    EXPECT_EQ(Play(0), "TutTugNTug 0 Pong 42 Board");
    EXPECT_FALSE(board->IsFisrtStartOfBoardLevel());
    EXPECT_EQ(Tile(0).TileType, RANDOM_GAME);
    EXPECT_EQ(Tile(0).GameToPlay, "");

    ServerPrefs::Instance().TutorialMode = ETutorialMode::Off;
    board->TopUpRandomMinigame(Tile(3));
    EXPECT_EQ(Tile(3).GameToPlay, "Skeet") << "the farthest game ahead must be chosen: players will still reach the others";
    for (const char* guid : {"a", "b", "c", "d"})
        board->RefreshPlayerOnBoard(guid, 1);
    board->TopUpRandomMinigame(Tile(3));
    EXPECT_EQ(Tile(3).GameToPlay, "Murican") << "all players have passed the space of this game";
    EXPECT_EQ(Play(3), "Murican 42 Board");
    EXPECT_EQ(Play(2), "Skeet 42 Board");
    board->TopUpRandomMinigame(Tile(0));
    EXPECT_FALSE(Tile(0).GameToPlay.empty()) << "after all games have been played, one must be repeated";
    EXPECT_TRUE(board->OrangutanCanMoveInMellowind());
}

TEST_F(BoardGame, PlayerStaysWithinBoardAndCheckpointsSpeedUpOrangutan)
{
    Add(START), Add(GAME), Add(SPRING).SurvivalBobCheckpoint = true, Add(FINISH);
    board->StartBoardGame(layout, true);
    struct Move {
        int to, end, speed;
        size_t finishers;
    };
    for (const Move& move : {Move{-3, 0, 1, 0}, Move{2, 2, 2, 0}, Move{2, 2, 3, 0}, Move{99, 3, 3, 1}, Move{3, 3, 3, 2}}) {
        EXPECT_EQ(board->RefreshPlayerOnBoard("a", move.to), move.end);
        EXPECT_EQ(board->OrangutanMoveAmount(), move.speed) << "each arrival at a checkpoint must let the orangutan move farther";
        EXPECT_EQ(board->PlayersInFinish().size(), move.finishers);
    }
    EXPECT_EQ(board->GetBoardTileByIndex(4), nullptr);
}

TEST_F(BoardGame, FinishedBoardGameIsNotPausedForLostPhones)
{
    Add(START), Add(FINISH);
    board->StartBoardGame(layout, false);
    manager->RemainingPlayerCountToPause = 1;
    board->RefreshPlayerOnBoard("a", 0);
    EXPECT_EQ(manager->RemainingPlayerCountToPause, 1);
    board->RefreshPlayerOnBoard("a", 1);
    EXPECT_LT(manager->RemainingPlayerCountToPause, 0);
}

TEST_F(BoardGame, LastPlacedPlayerRollsAndStarsBreakTies)
{
    for (int i = 0; i < 9; ++i)
        Add(GAME);
    board->StartBoardGame(layout, false);
    EXPECT_EQ(board->GetPlayersOrderOnBoard(true), (Players{"a", "b", "c", "d"})) << "players must be in the order of joining";
    for (const auto& [guid, place, stars] : {std::tuple{"a", 5, 0}, {"b", 7, 5}, {"c", 7, 2}, {"d", 1, 0}}) {
        board->RefreshPlayerOnBoard(guid, place);
        manager->GetPlayerData(guid)->SetStarsCount(stars);
    }
    EXPECT_EQ(board->GetPlayersOrderOnBoard(true), (Players{"c", "b", "a", "d"}));
    EXPECT_EQ(board->GetPlayersOrderOnBoard(false), (Players{"d", "a", "c", "b"}));
    EXPECT_EQ(board->GetAllLeadPlayers(), (Players{"b", "c"}));
    board->ComputePlayerOnTurn();
    EXPECT_EQ(board->GetPlayerOnTurn(), "d");
    EXPECT_TRUE(board->IsPlayerOnTile("a", 5));
    EXPECT_EQ(board->GetPlayersOnTile(7), (Players{"b", "c"}));
}

TEST_F(BoardGame, SpecialDieFaceBecomesLikelierUntilRolled)
{
    Add(START);
    board->StartBoardGame(layout, false);
    const float before = board->ChangeOfSpecialFace();
    for (int i = 0; i < 4; ++i)
        board->LogDieRoll(ETheme::JUNGLE, BoardGameConfig::TWO_STARS);
    EXPECT_NEAR(board->ChangeOfSpecialFace(), before + .4f, 1e-5f);
    EXPECT_TRUE(board->WasTheDiePlayed(ETheme::JUNGLE));
    EXPECT_FALSE(board->WasTheDiePlayed(ETheme::PIRATE));
    board->LogDieRoll(ETheme::JUNGLE, BoardGameConfig::SWAP);
    EXPECT_FLOAT_EQ(board->ChangeOfSpecialFace(), .5f);
}

TEST_F(BoardGame, SurvivalGivesTurnToHumanPlayer)
{
    Add(START);
    manager->GetPlayerData("a")->IsAI = true;
    board->StartBoardGame(layout, true);
    EXPECT_EQ(board->GetPlayerOnTurn(), "b");
    EXPECT_EQ(board->OrangutanPosition, -1);
    EXPECT_FALSE(board->OrangutanCanMoveInMellowind());
}
