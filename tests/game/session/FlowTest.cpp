#include "engine/platform/Device.h"
#include "SessionTest.h"

struct Flow : SessionTest {
    std::string PlayQueue()
    {
        std::string names;
        for (Shared<MinigameConfig> next; (next = flow->GetNextLevel()); flow->CompleteLevel(next->LevelName, false)) {
            names += next->LevelName + " ";
            if (!Starts(next->LevelName))
                return names + "does not start";
        }
        return names;
    }
};

TEST_F(Flow, GamePackIsPlayedThenReturnsToLivingRoom)
{
    ServerPrefs::Instance().TutorialMode = ETutorialMode::Off;
    Join("Ann", 5), Join("Bob", 3), Join("Cem", 5), Join("Dee", 1);
    Play({Level("TutTugNTug", ETheme::TUTORIAL), Level("Pong"), Level("Skeet", ETheme::TUTORIAL), Level("Murican", ETheme::UNIVERSAL)});
    EXPECT_TRUE(Logged("does not contain theme TUTORIAL so this game will not be added to played games."));
    EXPECT_EQ(flow->GamesPlayedInSessionString(), "Game 1 of 2");
    EXPECT_EQ(PlayQueue(), "Pong Murican ");

    ASSERT_TRUE(Starts("Wrap"));
    Settle();
    EXPECT_TRUE(flow->AwaitingCelebration.SessionFinished);
    EXPECT_EQ(ServerPrefs::Instance().SessionsFinishedCount, 1);
    std::string places;
    for (const Ref<PlayerData>& player : manager->GetIngamePlayers())
        places += std::to_string(player->PositionInLastSession);
    EXPECT_EQ(places, "1213");
}

TEST_F(Flow, DisabledGamesAreSkippedSilently)
{
    for (MiniGame& game : FindField(*EnabledGames::Instance(), "m_gamesToPlay").As<std::vector<MiniGame>>())
        game.disabled = game.levelName == "Skeet";
    Play({Level("Skeet"), Level("Pong")});
    EXPECT_FALSE(Logged("will not be added to played games"));
    EXPECT_EQ(PlayQueue(), "Pong ");
}

TEST_F(Flow, LivingRoomBeforeGameInQueueIsSkipped)
{
    for (const char* level : {"Wrap", "Wrap", "Pong", "Wrap"})
        flow->AddMinigame(Level(level));
    flow->SkipLevelsUntilMinigame();
    EXPECT_EQ(flow->GetNextLevel()->LevelName, "Pong");
}

TEST_F(Flow, BlitzQuickAndAIGamesSkipReadyQuestion)
{
    using enum FlowManager::EPlayMode;
    struct Case {
        FlowManager::EPlayMode mode;
        bool isQuick, hasOnlyAI;
        const char *why, *counter;
    };
    const Ref<PlayerData> ann = Join("Ann");
    for (const Case& one :
         {Case{BLITZ, false, false, "of play mode", "Game 1 of 10"}, Case{GAMEPACK, true, false, "of quick mode", "Game 1 of 1"},
          Case{SINGLE_GAME, false, true, "no human players are present", ""}}) {
        ann->IsAI = one.hasOnlyAI;
        flow->StartMode({one.mode, EDifficultyMode::NONE, Pack({Level("Pong")}), one.isQuick});
        ASSERT_TRUE(one.mode == BLITZ || Until([&] { return loader->IsReady(); })); // blitz games are real levels, which load slowly
        lines.clear();
        EXPECT_FALSE(flow->LoadedGameRequiresReady());
        EXPECT_TRUE(Logged(std::string("Skipping ready because ") + one.why));
        EXPECT_EQ(flow->GamesPlayedInSessionString().value_or(""), one.counter) << one.why;
        flow->RestartGame(false);
        ASSERT_TRUE(Until([&] { return !flow->RestartInProgress(); }));
    }
}

TEST_F(Flow, PracticeIsFollowedByRealGame)
{
    const auto withPractice = Level("Skeet");
    withPractice->Mode = EGameMode::PRACTICE;
    Play({Level("Pong"), withPractice});
    ASSERT_TRUE(Starts("Pong"));
    flow->GetConfigForLoadedLevel("Pong")->Mode = EGameMode::PRACTICE; // as the players chose
    // The pack may be played again, so it must not change.
    EXPECT_FALSE(flow->LastPlayModeSetup().Pack->GetMiniGames().front()->IsPractice());
    flow->CompleteLevel("Pong", false);
    ASSERT_TRUE(Until([&] { return !loader->CurrentGameIsRunning(); }));
    ASSERT_TRUE(Starts("Pong"));
    EXPECT_FALSE(flow->GetConfigForLoadedLevel("Pong")->IsPractice());
    EXPECT_EQ(flow->GamesPlayedInSessionString(), "Game 1 of 2");

    flow->CompleteLevel("Skeet", false);
    EXPECT_TRUE(Logged("Cannot complete the level Skeet: it is not loaded"));
    EXPECT_EQ(loader->CurrentGame()->Name, "Pong");
}

TEST_F(Flow, GameTimeStopsWhileTelevisionIsInBackground)
{
    Run();
    Device::Pause(true);
    EXPECT_EQ(Time::scale, 0);
    Device::Pause(false);
    EXPECT_EQ(Time::scale, 1);
}

TEST_F(Flow, TutorialOptionDecidesWhetherTutorialIsPlayed)
{
    const auto tutorial = Level("TutTugNTug", ETheme::TUTORIAL);
    ServerPrefs& prefs = ServerPrefs::Instance();
    const auto isWanted = [&](ETutorialMode mode) {
        prefs.TutorialMode = mode;
        return flow->ShouldPlayTutorial();
    };
    EXPECT_TRUE(isWanted(ETutorialMode::Once)); // no tutorial is next, so the option alone decides
    EXPECT_FALSE(isWanted(ETutorialMode::Off));
    flow->AddMinigame(tutorial);
    EXPECT_TRUE(isWanted(ETutorialMode::Once));
    prefs.AddPlayCount("TutTugNTug", ETheme::TUTORIAL);
    EXPECT_FALSE(isWanted(ETutorialMode::Once));
    EXPECT_TRUE(isWanted(ETutorialMode::On));
    EXPECT_FALSE(isWanted(ETutorialMode::Off));
    flow->ClearGamesToPlay();

    prefs.TutorialMode = ETutorialMode::On;
    Play({Level("TutTugNTug", ETheme::TUTORIAL), Level("Pong")});
    ASSERT_TRUE(Starts("TutTugNTug"));
    flow->CompleteLevel("TutTugNTug", false);
    flow->ClearGamesToPlay();
    flow->AddMinigame(tutorial);
    EXPECT_FALSE(isWanted(ETutorialMode::On)); // it was played in this session
}

TEST_F(Flow, WinAtHighestDifficultyUnlocksNextOne)
{
    using enum EDifficultyMode;
    struct Case {
        EDifficultyMode played, unlocked;
        bool finished;
        EDifficultyMode then, told;
    };
    for (const Case& one : {Case{EASY, EASY, true, NORMAL, NORMAL}, Case{NORMAL, NORMAL, true, HARD, HARD},
                            Case{HARD, HARD, true, HARD, NONE}, Case{EASY, HARD, true, HARD, NONE}, Case{EASY, EASY, false, EASY, NONE}}) {
        SCOPED_TRACE(
            Format("{0}, while {1} is unlocked, {2}", EnumName(one.played), EnumName(one.unlocked), one.finished ? "won" : "lost"));
        ServerPrefs::Instance().LastUnlockedDifficulty = one.unlocked;
        flow->StartMode({FlowManager::EPlayMode::SURVIVAL, one.played});
        flow->AwaitingCelebration.Reset();
        flow->RestartGame(one.finished);
        EXPECT_EQ(ServerPrefs::Instance().LastUnlockedDifficulty, one.then);
        EXPECT_EQ(flow->AwaitingCelebration.UnlockSurvivalDifficulty, one.told);
        EXPECT_EQ(flow->AwaitingCelebration.CanAddAI(), !one.finished);
        ASSERT_TRUE(Until([&] { return !flow->RestartInProgress(); }));
    }
}

TEST_F(Flow, FinishedSessionIsCountedAndSavedOnce)
{
    flow->StartMode({FlowManager::EPlayMode::BOARD_GAME});
    flow->RestartGame(true);
    flow->RestartGame(true); // two players have pressed
    EXPECT_TRUE(Logged("Trying to restart while restarting!"));
    ServerPrefs stored;
    stored.Load();
    EXPECT_TRUE(stored.BoardGamePlayed);
    EXPECT_EQ(stored.SessionsFinishedCount, 1);
}
