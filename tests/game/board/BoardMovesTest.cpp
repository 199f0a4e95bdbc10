#include "engine/ui/Label.h"
#include "game/board/BoardGameManager.h"
#include "game/board/scene/BoardGameState.h"
#include "game/board/scene/BoardPlayer.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"
#include "tests/game/framework/PlayersTest.h"

// Pieces on the real board, with a layout of the test's own.
struct BoardMoves : PlayersTest {
    const Ref<BoardGameConfig> layout = New<BoardGameConfig>();
    Ref<BoardPlayerManager> pieces;

    BoardMoves()
    {
        std::filesystem::remove(folder + "/scenes/Board_server.yaml");
        EnabledGames::ReloadInstance(); // the real rules
        JoinAll("abcd", true);
        for (int i = 0; i < 33; ++i) {
            layout->BoardTiles.push_back(Shared<BoardTile>::Make());
            layout->BoardTiles.back()->TileType = i < 30 ? EBoardTileType::GAME : EBoardTileType::FINISH;
        }
        AddSpring(4, 2);
        AddSpring(6, -2); // leads back to the first spring
        AddSpring(12, 3);
        AddSpring(20, 0);
        FindField(*flow, "m_FirstPlayBoardGameConfig").As<Ref<BoardGameConfig>>() = layout;
        flow->StartMode({.Mode = FlowManager::EPlayMode::BOARD_GAME});
        EXPECT_TRUE(Starts("Board"));
        Find<BoardGameState>()->object->SetActive(false); // so that only the test moves the pieces
        pieces = Find<BoardPlayerManager>();
        errors.clear();
    }
    void AddSpring(int index, int shift)
    {
        layout->BoardTiles[index]->TileType = EBoardTileType::SPRING;
        layout->BoardTiles[index]->SpringShift = shift;
    }
    BoardPlayer& Piece(const char* guid) { return *pieces->Piece(guid); }
    int Moved(int value, bool direct = false) // returns the position of `a` afterwards
    {
        const RoutineHandle move = pieces->StartRoutine(Piece("a").MoveByTileAmount(value, false, direct));
        for (int longest = 3000; move.IsActive() && longest > 0; --longest)
            Run();
        EXPECT_FALSE(move.IsActive()) << "the move must end";
        EXPECT_EQ(BoardGameManager::Instance()->GetIndexForPlayer("a"), Piece("a").CurrentBoardSpace()->BoardIndex());
        return Piece("a").CurrentBoardSpace()->BoardIndex();
    }
};

TEST_F(BoardMoves, MovesEndOnFreeSpaces)
{
    struct Case {
        const char* what;
        int from, b, c, move, end;
        bool direct;
    };
    for (const Case& one : {Case{"to an empty space", 1, 0, 0, 1, 2, false},
                            {"past an occupied space", 1, 2, 0, 2, 3, false},
                            {"onto an occupied space", 7, 8, 0, 1, 9, false},
                            {"onto two occupied spaces", 7, 8, 9, 1, 10, false},
                            {"backwards onto an occupied space", 11, 9, 0, -2, 8, false},
                            {"backwards in one hop over two players", 11, 10, 9, -3, 8, true},
                            {"to the start, which has room for all", 1, 0, 0, -3, 0, false},
                            {"onto a spring", 11, 0, 0, 1, 15, false},
                            {"onto a spring that leads to an occupied space", 11, 15, 0, 1, 16, false},
                            {"onto a spring that leads to another one and back", 3, 0, 0, 1, 4, false},
                            {"onto a spring without a shift", 19, 0, 0, 1, 20, false},
                            {"to an occupied finish", 29, 30, 0, 1, 30, false},
                            {"beyond the finish", 29, 0, 0, 9, 32, false}}) {
        Piece("a").SetPositionOnBoard(one.from);
        Piece("b").SetPositionOnBoard(one.b);
        Piece("c").SetPositionOnBoard(one.c);
        EXPECT_EQ(Moved(one.move, one.direct), one.end) << one.what;
    }
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(BoardMoves, PiecePaysStarsForHopsButNotForSprings)
{
    Piece("a").SetPositionOnBoard(1);
    Piece("b").SetPositionOnBoard(3);
    Piece("a").playerData->SetStarsCount(2);
    Piece("a").ShowPlayerStars();
    const RoutineHandle move = pieces->StartRoutine(Piece("a").MoveByPlayerStars());
    while (move.IsActive())
        Run();
    EXPECT_EQ(Piece("a").playerData->StarsCount(), 0);
    EXPECT_EQ(BoardGameManager::Instance()->GetIndexForPlayer("a"), 4 + 2 - 2)
        << "b's space leads to a spring, and a second spring leads back";
}

TEST_F(BoardMoves, NumberAbovePieceShowsDistanceToMove)
{
    Piece("a").ShowPlayerNumbersToMove(3);
    const Ref<Label> number = Piece("a").object->InChildren<Label>(); // finds only visible labels
    ASSERT_TRUE(number);
    EXPECT_EQ(number->Text(), "3");
}

TEST_F(BoardMoves, CrownOrCakeReplacesCap)
{
    Piece("a").AvatarView->EnableAllRenderers(true); // the piece has arrived on the board
    const auto wearsCap = [this] { return FindRecursive(Piece("a").transform(), "Tuft")->LocalScale().x < .1f; };
    Piece("a").SetProps({EAvatarPropId::HEAD_OBJECT_BASEBALLCAP});
    EXPECT_TRUE(wearsCap());
    Piece("a").SetPositionOnBoard(3);
    EXPECT_FALSE(wearsCap());
    PropsChangedMessage clothes;
    clothes.PropIds = {static_cast<int32_t>(EAvatarPropId::HEAD_OBJECT_BASEBALLCAP)};
    Send<GubboPropsChangedEvent>("a", clothes); // the player puts the cap on again
    EXPECT_FALSE(wearsCap());
    Piece("b").SetPositionOnBoard(5);
    EXPECT_TRUE(wearsCap()) << "a piece that no longer leads must wear its cap";
    Piece("a").GetCakeOnHead();
    EXPECT_FALSE(wearsCap());
}
