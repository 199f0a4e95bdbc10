#include "game/board/BoardGameManager.h"
#include "game/board/scene/BoardDiceController.h"
#include "game/board/scene/BoardGameState.h"
#include "game/board/scene/BoardOrangutan.h"
#include "game/board/scene/BoardPlayer.h"
#include "game/board/scene/BoardServerUI.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"
#include "tests/game/framework/PlayersTest.h"

// Replaces every game: it ends at once, and gives the stars that the test has set.
struct QuickGame : BRGameObject {
    static inline std::function<int(const std::string& guid)> stars;
    static inline int played = 0;

    void OnFirstFrame() override { BREvents::AddListener(this, &QuickGame::OnStart); }
    void OnStart(const SceneLoader::StartGameEvent&)
    {
        ++played;
        for (const Ref<PlayerData>& player : MyNetworkManager::Instance()->GetIngamePlayers())
            player->SetStarsCount(stars(player->Guid));
        FlowManager::Instance()->CompleteLevel(SceneLoader::Instance()->CurrentGame()->Name, false);
    }
    CLASS(QuickGame, BRGameObject)
};
REGISTER(QuickGame)

// The real board, played to its end.
struct BoardPlay : PlayersTest {
    const Ref<BoardGameManager> board = BoardGameManager::Instance();

    BoardPlay()
    {
        std::filesystem::remove(folder + "/scenes/Board_server.yaml");
        EnabledGames::ReloadInstance(); // the real rules
        for (const MiniGame& game : EnabledGames::Instance()->GamesToPlay())
            for (const ThemeSettings& theme : game.availableThemes)
                Write("scenes/" + game.levelName + EThemeExtensions::GetSuffix(theme.Theme) + "_server", "/Game: { QuickGame: }");
        QuickGame::played = 0;
        ServerPrefs::Instance().TutorialMode = ETutorialMode::Off;
        JoinAll("abcd", true);
        Random::Seed(1);
        errors.clear();
    }
    void Begin(FlowManager::EPlayMode mode, EDifficultyMode difficulty = EDifficultyMode::NONE)
    {
        // Quick mode does not wait until players are ready.
        flow->StartMode({.Mode = mode, .Difficulty = difficulty, .QuickMode = difficulty != EDifficultyMode::NONE});
    }
    bool Plays(const std::function<bool()>& until, double longest) // seconds
    {
        for (const double end = now + longest; now < end; Run())
            if (until())
                return true;
        return false;
    }
    static bool IsIn(BoardGameState::EBoardGameState state)
    {
        const Ref<BoardGameState> game = Find<BoardGameState>();
        return game && game->IsInState(state);
    }
    std::string Troubles()
    {
        // The test has no installation folder.
        std::erase_if(errors, [](const std::string& error) { return error.find("Cannot save") != error.npos; });
        return errors.empty() ? "" : testing::PrintToString(errors);
    }
};

TEST_F(BoardPlay, BoardPartyEndsWithCelebration)
{
    QuickGame::stars = [](const std::string& guid) { return guid == "b" ? 3 : Random::game.Range(0, 4); };
    Begin(FlowManager::EPlayMode::BOARD_GAME);
    ASSERT_TRUE(Plays([&] { return flow->RestartInProgress(); }, 1200)) << Troubles();
    EXPECT_TRUE(flow->AwaitingCelebration.SessionFinished);
    EXPECT_GE(QuickGame::played, 4);
    EXPECT_LE(QuickGame::played, 20);
    EXPECT_FALSE(board->PlayersInFinish().empty());
    const std::string winner = board->GetPlayersOrderOnBoard(true).front();
    EXPECT_GE(board->GetIndexForPlayer(winner), 30);
    EXPECT_EQ(manager->GetPlayerData(winner)->PositionInLastSession, 1) << "the winner must get the trophy on the couch";
    EXPECT_EQ(Troubles(), "");
}

TEST_F(BoardPlay, BoardTurnsBetweenGamesAreShort)
{
    QuickGame::stars = [](const std::string&) { return Random::game.Range(0, 4); };
    Begin(FlowManager::EPlayMode::BOARD_GAME);
    double longest = 0, all = 0;
    int turns = 0;
    while (!board->PlayersInFinish().size() && turns < 12) {
        const int played = QuickGame::played;
        const double from = now;
        ASSERT_TRUE(Plays([&] { return QuickGame::played > played || !board->PlayersInFinish().empty(); }, 120)) << Troubles();
        if (turns++ == 0)
            continue; // the first turn also contains the introduction, so it is not measured
        longest = std::max(longest, now - from);
        all += now - from;
    }
    EXPECT_LT(longest, 45);
    EXPECT_LT(all / (turns - 1), 30);
}

TEST_F(BoardPlay, PartyBoardDiceUseEveryFace)
{
    const Ref<BoardGameConfig> party = Resources::Load<BoardGameConfig>("Boards/Party");
    for (const EnumMember& face : EnumMembers<BoardGameConfig::ETheDieFaces>())
        if (const auto value = static_cast<BoardGameConfig::ETheDieFaces>(face.value); value != BoardGameConfig::NONE)
            EXPECT_TRUE(std::ranges::any_of(party->Dice, [=](const auto& die) { return Contains(die.Faces, value); })) << face.name;
}

TEST_F(BoardPlay, SwappingPlayersStayVisible)
{
    QuickGame::stars = [](const std::string& guid) { return guid[0] - 'a'; };
    Begin(FlowManager::EPlayMode::BOARD_GAME);
    ASSERT_TRUE(Plays([&] { return QuickGame::played == 1; }, 60)) << Troubles();
    for (BoardGameConfig::TheDieConfig& die : board->CurrentBoardConfig()->Dice)
        die.Faces = {BoardGameConfig::SWAP};
    ASSERT_TRUE(Plays([&] { return IsIn(BoardGameState::ROLL_DICE); }, 60)) << Troubles();
    const std::map<std::string, int> places{{"a", 8}, {"b", 20}, {"c", 24}, {"d", 28}};
    for (const auto& [guid, place] : places)
        Find<BoardPlayerManager>()->Piece(guid)->SetPositionOnBoard(place);
    ASSERT_TRUE(Plays([&] { return IsIn(BoardGameState::MOVING_ON_BOARD); }, 60));
    int flying = 0, unseen = 0;
    const auto isOver = [&] {
        for (const auto& [guid, place] : places) {
            BoardPlayer& piece = *Find<BoardPlayerManager>()->Piece(guid);
            if (glm::distance(piece.transform().Position(), piece.CurrentBoardSpace()->transform().Position()) < .5f)
                continue;
            const auto body = piece.AvatarView->BodyInPicture();
            ++flying;
            unseen += !body || body->x < 0 || body->x + body->width > 1 || body->y < 0;
        }
        return IsIn(BoardGameState::DO_ACTION_ON_BOARD_SPACE);
    };
    ASSERT_TRUE(Plays(isOver, 20));
    EXPECT_GT(flying, 60);
    EXPECT_EQ(unseen, 0);
    EXPECT_EQ(std::ranges::count_if(places, [&](const auto& one) { return board->GetIndexForPlayer(one.first) != one.second; }), 2);
    EXPECT_GT(board->GetIndexForPlayer("a"), 8) << "the last player must swap forwards";
}

// Two players have no star after the first game, and neither of them ever touches the phone.
TEST_F(BoardPlay, ReelStopsAtRollingPlayerAndDieRollsByItself)
{
    manager->GetPlayerData("a")->IsAI = manager->GetPlayerData("b")->IsAI = false;
    QuickGame::stars = [](const std::string& guid) { return guid < "c" ? 0 : 2; };
    Begin(FlowManager::EPlayMode::BOARD_GAME);
    ASSERT_TRUE(Plays([&] { return QuickGame::played == 1; }, 60)) << Troubles();
    ASSERT_TRUE(Plays([&] { return IsIn(BoardGameState::ROLL_DICE); }, 60)) << Troubles();
    const Ref<BoardServerUI> interface = Find<BoardServerUI>();
    const auto part = [&](const char* name) { return FindRecursive(interface->transform(), name); };
    std::set<std::string> rolled;
    for (int turn = 0; rolled.size() < 2; ++turn) {
        ASSERT_LT(turn, 12) << "the same player is on turn each time";
        if (turn)
            Find<BoardGameState>()->ChangeState(BoardGameState::GAMEPLAY); // without stars, nobody hops: the die follows
        ASSERT_TRUE(Plays([&] { return !part("Result")->object->IsActive(); }, 5));
        ASSERT_TRUE(Plays([&] { return part("Result")->object->IsActive(); }, 5));
        RunSeconds(1);
        const auto faces = part("Players")->object->AllInChildren<PlayerAvatarWidget>();
        const auto aside = [&](const Ref<PlayerAvatarWidget>& face) {
            return std::abs(face->transform().Position().x - part("Mark")->Position().x);
        };
        const Ref<PlayerAvatarWidget> stopped = *std::ranges::min_element(faces, {}, aside);
        EXPECT_LT(aside(stopped), 10);
        EXPECT_EQ(stopped->Player()->Guid, board->GetPlayerOnTurn());
        rolled.insert(board->GetPlayerOnTurn());
    }
    EXPECT_EQ(rolled, (std::set<std::string>{"a", "b"})) << "both last players must get a turn";

    const Ref<BoardPlayer> roller = Find<BoardPlayerManager>()->Piece(board->GetPlayerOnTurn());
    ASSERT_TRUE(Plays([&] { return roller->IsInState(BoardPlayer::EPlayerState::ROLL_DIE); }, 10));
    const double from = now;
    ASSERT_TRUE(Plays([] { return Find<BoardDiceController>()->IsInRolling(); }, 20));
    EXPECT_NEAR(now - from, 10.5, .1) << "seconds until the die rolls by itself";
    ASSERT_TRUE(Plays([&] { return QuickGame::played == 2; }, 60)) << Troubles();
    EXPECT_EQ(Troubles(), "");
}

TEST_F(BoardPlay, SurvivalFinishesWithoutPhonesOrCouchSeats)
{
    QuickGame::stars = [](const std::string&) { return 3; };
    Begin(FlowManager::EPlayMode::SURVIVAL, EDifficultyMode::EASY);
    const auto isOver = [&] {
        if (const Ref<BoardGameState> game = Find<BoardGameState>())
            for (const Ref<Transform>& seat : GetChildren(*FindField(*game, "m_CouchTransform").As<Ref<Transform>>()))
                Destroy(seat->object);
        return flow->RestartInProgress();
    };
    ASSERT_TRUE(Plays(isOver, 900)) << Troubles();
    EXPECT_TRUE(flow->AwaitingCelebration.SessionFinished);
    EXPECT_EQ(Troubles(), "");
}

struct BoardPlayAlone : BoardPlay {
    BoardPlayAlone()
    {
        manager->GetPlayerData("a")->IsAI = false;
        Instantiate(Resources::Load<SceneObject>("persistent/Menu"))->SurviveScenes();
    }
};

TEST_F(BoardPlayAlone, PlayerWithStarsEscapesOrangutan)
{
    QuickGame::stars = [](const std::string&) { return 3; };
    Begin(FlowManager::EPlayMode::SURVIVAL, EDifficultyMode::EASY);
    ASSERT_TRUE(Plays([] { return IsIn(BoardGameState::THE_END); }, 900)) << Troubles();
    EXPECT_EQ(ServerPrefs::Instance().LastUnlockedDifficulty, EDifficultyMode::NORMAL) << "the win must be stored before the celebration";
    ASSERT_TRUE(Plays([&] { return flow->RestartInProgress(); }, 20)) << Troubles();
    EXPECT_TRUE(flow->AwaitingCelebration.SessionFinished);
    EXPECT_EQ(Troubles(), "");
}

TEST_F(BoardPlayAlone, CheckpointDoesNotWakeOrangutan)
{
    QuickGame::stars = [](const std::string&) { return 3; };
    Begin(FlowManager::EPlayMode::SURVIVAL, EDifficultyMode::HARD);
    ASSERT_TRUE(Plays([&] { return board->OrangutanMoveAmount() > 1; }, 60));
    RunSeconds(1);
    EXPECT_TRUE(Find<BoardOrangutan>()->object->InChildren<Animator>()->Current().Is("Asleep"));
}

TEST_F(BoardPlayAlone, PlayerWithoutStarsIsCaughtAndCanRetry)
{
    QuickGame::stars = [](const std::string&) { return 0; };
    Begin(FlowManager::EPlayMode::SURVIVAL, EDifficultyMode::HARD);
    const auto isCaught = [] {
        const Ref<BoardGameState> game = Find<BoardGameState>();
        return game && game->IsInState(BoardGameState::SURVIVAL_GAME_OVER) && game->stateTime() > 3.5f;
    };
    ASSERT_TRUE(Plays(isCaught, 300)) << Troubles();
    EXPECT_EQ(board->OrangutanPosition, 0);
    const int played = QuickGame::played;
    BREvents::Raise(RemoteUIButtonPressed("TryAgain"));
    ASSERT_TRUE(Plays([&] { return QuickGame::played > played; }, 60)) << Troubles();
    EXPECT_EQ(board->OrangutanPosition, -1);
    ASSERT_TRUE(Plays(isCaught, 300));
    BREvents::Raise(RemoteUIButtonPressed("Exit"));
    EXPECT_TRUE(flow->RestartInProgress());
    EXPECT_FALSE(flow->AwaitingCelebration.SessionFinished);
    EXPECT_EQ(Troubles(), "");
}

TEST_F(BoardPlayAlone, CakeIsThrownOnlyAtDistantPlayer)
{
    Begin(FlowManager::EPlayMode::SURVIVAL, EDifficultyMode::HARD);
    board->OrangutanPosition = 0;
    ASSERT_TRUE(Starts("Board"));
    RunSeconds(1);
    const Ref<BoardOrangutan> orangutan = Find<BoardOrangutan>();
    const Ref<BoardPlayer> caught = Find<BoardPlayerManager>()->Piece("a");
    const Ref<Transform> cake = FindField(*orangutan, "m_Cake").As<Ref<Transform>>();
    const Ref<SceneObject> caked = FindField(*caught, "m_Caked").As<Ref<SceneObject>>();
    for (const bool isFar : {false, true}) {
        caked->SetActive(false);
        cake->object->SetActive(true);
        caught->transform().SetPosition(orangutan->transform().Position() + Vector3(isFar ? 4 : 2, 0, 0));
        orangutan->ChangeState(BoardOrangutan::EState::IDLE);
        orangutan->ChangeState(BoardOrangutan::EState::WIN);
        float nearest = Infinity;
        ASSERT_TRUE(Plays(
            [&] {
                nearest = std::min(nearest, glm::distance(cake->Position(), caught->transform().Position() + Up));
                return !cake->object->IsActive();
            },
            5));
        EXPECT_EQ(nearest < .3f, isFar);
        EXPECT_TRUE(caked->IsActive());
    }
}

TEST_F(BoardPlayAlone, DrumRollStopsWhenGameIsRestarted)
{
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"))->SurviveScenes();
    Begin(FlowManager::EPlayMode::SURVIVAL, EDifficultyMode::HARD);
    board->OrangutanPosition = 0;
    ASSERT_TRUE(Starts("Board"));
    Find<BoardOrangutan>()->ChangeState(BoardOrangutan::EState::WIN);
    Run(2);
    EXPECT_TRUE(IsHeard("GEN_OvertimeDrumroll"));
    flow->RestartGame(false);
    ASSERT_TRUE(Starts("Wrap"));
    EXPECT_FALSE(IsHeard("GEN_OvertimeDrumroll"));
}
