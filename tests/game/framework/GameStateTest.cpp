#include "engine/audio/Audio.h"
#include "game/camera/CameraControllers.h"
#include "game/framework/level/GameStateBase.h"
#include "game/session/TarvoxenSettings.h"
#include "PlayersTest.h"

// Overtime ends when the test sets `isDecided`.
struct DuelGameState : GameStateBase {
    static inline bool isDecided;
    bool CanFinishTheGame() override { return isDecided; }
    CLASS(DuelGameState, GameStateBase)
};
REGISTER(DuelGameState)

// Records what the game announces, and in which second.
struct GameEventRecorder : BRMonoBehaviour {
    double start = Time::real;

    template<class Event>
    void Record(const Event&)
    {
        const std::string name = typeid(Event).name();
        GameTest::heard +=
            name.substr(name.find_first_not_of("0123456789")) + " " + ToText(std::round((Time::real - start) * 10) / 10) + "\n";
    }
    template<class... Events>
    void RecordAll()
    {
        (BREvents::AddListener(this, &GameEventRecorder::Record<Events>), ...);
    }
    void OnCreate() override
    {
        RecordAll<GameStartedEvent, GameplayEndIntroToGameEvent, GameplayEndIntroToRoundEvent, GameplayEnterEvent, RoundResultEnter,
                  OnRoundResultsStartedEvent, GameplayRoundResetEvent, GameplayEnterResultEvent, SceneLoader::OnGameWillUnload>();
    }
    CLASS(GameEventRecorder, BRMonoBehaviour)
};
REGISTER(GameEventRecorder)

struct GameStateTest : PlayersTest {
    Ref<GameRules> rulesAsset;
    Ref<GameStateBase> game;
    GameRules::WinningCondition condition;
    std::vector<GameRules::WinningCondition> laterConditions; // follow `condition` in the rules

    GameStateTest()
    {
        DuelGameState::isDecided = false;
        Join("a"), Join("b");
        New<SceneObject>("GameEventRecorder")->Add<GameEventRecorder>()->object->SurviveScenes();
    }
    void Begin(EGameMode mode = EGameMode::NORMAL, float duration = 0)
    {
        rulesAsset = EnabledGames::Instance()->GetMinigame("Pong").gameRules;
        rulesAsset->WinningConditions = laterConditions;
        rulesAsset->WinningConditions.insert(rulesAsset->WinningConditions.begin(), condition);
        rulesAsset->GameIntroType = EIntroType::Tutorial; // the shortest introduction
        rulesAsset->OnLoad();
        TestContext::level = "Pong";
        Write("scenes/Pong_server", "/Level:\n  TestContext:\n  " + first + "/Game: { DuelGameState: { " + PlayersTest::game +
                                        " } }\n  /Places: { SpawnInLine: { m_LineLength: 8 } }\n  /Players: { ServerPlayerManager: { " +
                                        rules + " } }");
        const auto level = Level("Pong");
        level->GameDuration = duration;
        Play({level});
        ASSERT_TRUE(Until([&] { return loader->IsReady(); }));
        flow->GetConfigForLoadedLevel("Pong")->Mode = mode; // as the players chose
        ASSERT_TRUE(Starts("Pong")) << testing::PrintToString(errors);
        game = Find<GameStateBase>();
        Find<GameEventRecorder>()->start = Time::real;
        players = Find<ServerPlayerManager>();
    }
};

TEST_F(GameStateTest, TimedGameShowsResultsAfterOvertime)
{
    condition.RoundCount = 1;
    condition.TimeLimitForGame = 10;
    condition.PostTimerEnabled = true;
    condition.PostTimerTimeScale = .5f;
    condition.PostTimerMaxDuration = -1;
    Begin();
    Heard();
    RunSeconds(2.1);
    EXPECT_EQ(Heard(), "GameplayEndIntroToGameEvent 2\nGameplayEndIntroToRoundEvent 2\nGameplayEnterEvent 2\n");
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(UIClientStates::ACTION_BUTTON));
    EXPECT_TRUE(Player("a").Score({}, Player("a").object, 25));

    RunSeconds(28.9); // since second 12, the game has been in overtime, which runs in slow motion
    EXPECT_EQ(Time::scale, .5f);
    EXPECT_TRUE(Player("b").Score({}, Player("b").object, 10)) << "points must count during overtime";
    EXPECT_EQ(Heard(), "");
    DuelGameState::isDecided = true;
    RunSeconds(1.1);
    EXPECT_FALSE(Player("b").Score({}, Player("b").object, 10));
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(UIClientStates::LOOK_AT_TV));
    RunSeconds(1.6);
    EXPECT_EQ(Heard(), "RoundResultEnter 33.5\nOnRoundResultsStartedEvent 33.5\nGameplayEnterResultEvent 33.5\n");
    EXPECT_EQ(Time::scale, 0) << "the game must stand still during the results";
    EXPECT_EQ(manager->GetPlayerData("a")->StarsCount(), 3) << "two stars for the points and one for the most points";
    EXPECT_EQ(manager->GetPlayerData("b")->StarsCount(), 1);
    EXPECT_EQ(ServerPrefs::Instance().GetPlayCountInSession("Pong"), 1);

    RunSeconds(1.5);
    ASSERT_TRUE(Starts("Wrap"));
    EXPECT_EQ(manager->GetPlayerData("a")->PointsCount(), 0);
}

TEST_F(GameStateTest, TeamIntroShowsTeamsOneAfterAnother)
{
    first = "/View: { ModularCamera: }\n  /Usual: { at: 9 0 0, FixedCameraModule: }\n"
            "  /One: { at: 1 0 0, IntroCameraModule: { StayTime: 1, InterpolationDuration: .5 } }\n"
            "  /Two: { at: 2 0 0, IntroCameraModule: { StayTime: 1, InterpolationDuration: .5 } }\n"
            "  /Control: { MinigameCameraBase: { m_Camera: /View, m_StartModule: /Usual } }\n  ";
    PlayersTest::game = "m_IntroType: Team, m_IntroCameraAnimatedByHand: no, m_TeamIntroTypeData: { Team1Camera: /One, Team2Camera: /Two }";
    Begin();
    const auto shows = [this](double seconds) {
        RunSeconds(seconds);
        return Find<ModularCamera>()->transform().Position().x;
    };
    EXPECT_EQ(shows(.9), 1);
    EXPECT_NEAR(shows(.35), 1.5, .1) << "halfway between both teams";
    EXPECT_EQ(shows(1.2), 2);
    EXPECT_EQ(shows(.7), 9);
}

TEST_F(GameStateTest, GameEndsAfterLastRound)
{
    condition.RoundCount = 2;
    Begin();
    RunSeconds(2.1);
    Heard();
    game->FinishCurrentRound();
    EXPECT_EQ(Heard(), "RoundResultEnter 2.1\nOnRoundResultsStartedEvent 2.1\nGameplayRoundResetEvent 2.1\nGameplayEndIntroToRoundEvent "
                       "2.1\nGameplayEnterEvent 2.1\n");
    EXPECT_EQ(game->CurrentRound(), 2);
    EXPECT_FALSE(game->GameTimerStarted());
    game->FinishCurrentRound();
    EXPECT_EQ(Heard(), "RoundResultEnter 2.1\nOnRoundResultsStartedEvent 2.1\nGameplayEnterResultEvent 2.1\n");
    game->FinishCurrentRound();
    EXPECT_EQ(Heard(), "");
    EXPECT_TRUE(Logged("Can't finish current round. Round is already finished!"));
}

TEST_F(GameStateTest, GameTimeLimitOverridesRoundTimeLimit)
{
    condition.RoundCount = 1;
    condition.TimeLimitForGame = 10;
    condition.TimeLimitForRound = 5;
    Begin();
    EXPECT_EQ(std::ranges::count_if(
                  lines, [](const std::string& line) { return line.ends_with("Cannot have time limit on both rounds and whole game!!!"); }),
              1);
    RunSeconds(11.9);
    EXPECT_TRUE(game->IsInState(GameStateBase::GAMEPLAY));
    RunSeconds(2);
    EXPECT_TRUE(game->IsInState(GameStateBase::GAME_RESULT));
}

TEST_F(GameStateTest, ModeWithoutTimeLimitUsesLimitOfFirstCondition)
{
    condition.GameMode = EGameMode::NORMAL;
    condition.RoundCount = 1;
    condition.TimeLimitForGame = 10;
    laterConditions = {{.GameMode = EGameMode::PRACTICE, .RoundCount = 2}};
    for (const EGameMode mode : {EGameMode::HARD, EGameMode::PRACTICE}) { // HARD has no condition at all
        Begin(mode);
        RunSeconds(11.9);
        EXPECT_TRUE(game->IsInState(GameStateBase::GAMEPLAY)) << EnumName(mode);
        RunSeconds(2);
        EXPECT_TRUE(game->IsInState(GameStateBase::GAME_RESULT)) << EnumName(mode);
        if (mode == EGameMode::HARD)
            ASSERT_TRUE(Starts("Wrap"));
    }
}

TEST_F(GameStateTest, LevelReportsMissingFieldsAndUnknownTags)
{
    rules = "m_PlayerPrefab: test/Player";
    first = "/Fence: { tag: TurnigWall }\n  /Duck: { tag: Duck }\n  ";
    Begin();
    EXPECT_TRUE(Logged("scenes/Pong_server.yaml:5: DuelGameState has no m_ServerUISettings: "));
    EXPECT_TRUE(Logged("scenes/Pong_server.yaml:7: ServerPlayerManager has no PlayerSpawnManager: "));
    EXPECT_TRUE(Logged("templates/test/Player.yaml:3: TestPlayer has no m_AnimationController: "));
    EXPECT_FALSE(Logged(" has no m_PlayerPrefab"));
    EXPECT_TRUE(Logged("Fence has the tag 'TurnigWall', which nothing looks for; did you mean 'TurningWall'?"));
    EXPECT_FALSE(Logged("Duck has the tag"));
    EXPECT_FALSE(Logged("has no game state"));
}

TEST_F(GameStateTest, GameTimerStopsInPauseButNotInSlowMotion)
{
    condition.RoundCount = 1;
    condition.TimeLimitForGame = 60;
    Begin(EGameMode::NORMAL, 20); // the 20 s set in the queue override the 60 s of the rules
    RunSeconds(2.05);
    const auto passes = [&](double seconds) {
        const int before = game->GameTimeLeft();
        RunSeconds(seconds);
        return before - game->GameTimeLeft();
    };
    EXPECT_EQ(game->GameTimeLeft(), 20);
    EXPECT_EQ(passes(3), 3);
    const auto time = BRTimeManager::Instance();
    time->SetPaused(true, false);
    EXPECT_EQ(passes(3), 0);
    time->SetPaused(false, false);
    time->StartSlowMo(.4f, -1);
    EXPECT_EQ(passes(3), 3);
    time->StopSlowMo();
    game->PauseGameTimer(true);
    EXPECT_EQ(passes(3), 0);
    game->PauseGameTimer(false);
    EXPECT_FALSE(game->IsLastRound());
    EXPECT_EQ(passes(10), 10);
    EXPECT_TRUE(game->IsLastRound()) << "the remaining time is too short for another round";
}

TEST_F(GameStateTest, ResultsCanWaitForButtonPress)
{
    bool& waits = TarvoxenSettings::FlowConfig()->WaitForInputOnResults;
    waits = true;
    condition.RoundCount = 1;
    const auto isPlayed = [this] { return flow->GetActiveGame().levelName == "Pong"; };
    Begin();
    RunSeconds(2.1);
    game->FinishCurrentRound();
    RunSeconds(10);
    EXPECT_TRUE(isPlayed());
    EXPECT_EQ(Phone("b").ActionButtonText, "GEN_CONTINUE");
    Press("b");
    Run(2);
    EXPECT_FALSE(isPlayed());
    ASSERT_TRUE(Starts("Wrap"));

    Begin(EGameMode::PRACTICE);
    RunSeconds(2.1);
    game->FinishCurrentRound();
    RunSeconds(1.4);
    EXPECT_TRUE(game);
    RunSeconds(.5);
    EXPECT_FALSE(game) << "practice results must not wait for a button";
    waits = false;
}

TEST_F(GameStateTest, AnnouncerExplainsGameOnlyFirstTime)
{
    Audio::Open(Audio::Output::Clock);
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"))->SurviveScenes();
    condition.RoundCount = 1;
    PlayersTest::game = "m_IntroType: Group"; // overrides the type in the rules
    const auto announced = [this] {
        std::string all; // each announcement, after the second in which it begins
        constexpr int rate = 20;
        for (int frame = 0; frame < 16 * rate; ++frame, Run(1, 1. / rate))
            for (const Ref<AudioSource>& source : FindAll<AudioSource>()) {
                const std::string name = source->clip ? source->clip->name : "";
                const bool isSaid = source->IsPlaying() && (name.starts_with("GEN_HYPE_BOB") || name.ends_with("_INS_RECAP"));
                if (isSaid && all.find(name) == std::string::npos)
                    all += std::to_string(std::lround(1. * frame / rate)) + " " + name + "\n";
            }
        return all;
    };
    Begin();
    EXPECT_EQ(announced(), "1 GEN_HYPE_BOB_TEAMS\n4 GEN_HYPE_BOB_READY\n15 PONG_INS_RECAP\n");
    game->FinishCurrentRound();
    ASSERT_TRUE(Starts("Wrap"));
    Begin();
    EXPECT_EQ(announced(), "1 GEN_HYPE_BOB_TEAMS\n4 GEN_HYPE_BOB_READY\n") << "the explanation must not be repeated";
}

TEST_F(GameStateTest, ApeVoicesUseNoGameRandomNumbers)
{
    Begin();
    const uint64_t next = Random(Random::game).Next();
    RunSeconds(3); // meanwhile, an impatient ape calls out
    Player("a").PlayNoActionEffect();
    EXPECT_EQ(Random(Random::game).Next(), next);
}

TEST_F(GameStateTest, PracticeGivesNoStarsAndLeadsToRealGame)
{
    condition.RoundCount = 1;
    Begin(EGameMode::PRACTICE);
    RunSeconds(2.1);
    Player("a").Score({}, Player("a").object, 25);
    game->FinishCurrentRound();
    RunSeconds(.1);
    EXPECT_EQ(manager->GetPlayerData("a")->StarsCount(), 0);
    EXPECT_EQ(ServerPrefs::Instance().GetPlayCountInSession("Pong"), 0);
    RunSeconds(1.5);
    ASSERT_TRUE(Until([&] { return !loader->CurrentGameIsRunning(); }));
    ASSERT_TRUE(Starts("Pong"));
    EXPECT_FALSE(flow->GetConfigForLoadedLevel("Pong")->IsPractice());
}
