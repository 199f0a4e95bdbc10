#include "engine/platform/Device.h"
#include "engine/ui/Controls.h"
#include "game/foundation/Extensions.h"
#include "game/ui/host/MinigameLoadingScreen.h"
#include "tests/game/session/SessionTest.h"

struct LoadingCover : SessionTest {
    const std::string streamingFolder = std::exchange(Device::streamingFolder, folder);
    const Ref<SceneObject> cover = Instantiate(Resources::Load<SceneObject>("persistent/Loading cover"));
    MiniGame game = EnabledGames::Instance()->GetMinigame("Floater");

    LoadingCover()
    {
        game.instructionVideo = ""; // the game's own film may or may not exist
        // Two grey frames, in the simplest film format.
        std::string film = "YUV4MPEG2 W16 H16 F10:1 Ip A1:1 C420jpeg\n";
        for (int i = 0; i < 2; ++i)
            film += "FRAME\n" + std::string(16 * 16 * 3 / 2, '\x80');
        std::ofstream(folder + "/Good.y4m", std::ios::binary) << film;
        std::ofstream(folder + "/Good_pirate.y4m", std::ios::binary) << film;
        std::ofstream(folder + "/Broken.y4m") << "Dear diary, today I filmed nothing.\n";
        Time::scale = 0; // as during every load
    }
    ~LoadingCover() override { Device::streamingFolder = streamingFolder; }

    MinigameLoadingScreen& Screen() const { return *MinigameLoadingScreen::Instance(); }
    // Seconds until the loader may go on.
    double Show(ETheme theme = ETheme::PIRATE, ELoadingScreenType type = ELoadingScreenType::Minigame)
    {
        const double start = now;
        const RoutineHandle shown = loader->StartRoutine(Screen().ShowCover(game, theme, type));
        EXPECT_TRUE(Until([&] { return !shown.IsActive(); }, 900));
        return now - start;
    }
    bool IsSeen(const char* name) const { return FindRecursive(cover->transform(), name)->object->IsActive(); }
    int Count(const char* path) const { return static_cast<int>(cover->transform().Find(path)->object->Children().size()); }
};

TEST_F(LoadingCover, LoadingCoverShowsNextGame)
{
    EXPECT_LT(Show(), 1);
    EXPECT_EQ(cover->transform().Find("Content/Game/Name")->object->Get<Label>()->Text(), "Duck Thieves - Pirate");
    EXPECT_TRUE(IsSeen("Pirate") && IsSeen("Loading") && !IsSeen("Usual"));
    EXPECT_EQ(Count("Content/Goal"), 1);
    EXPECT_EQ(Count("Content/Hints"), 2);

    EXPECT_LT(Show(ETheme::UNIVERSAL, ELoadingScreenType::Empty), .1); // the cover is visible already, and only its text changes
    Run();
    EXPECT_TRUE(IsSeen("Usual") && !IsSeen("Game"));
    EXPECT_EQ(Count("Content/Hints"), 0);

    Screen().HideImmediately();
    Run(5);
    Show(); // the cover is needed again before it has disappeared
    RunSeconds(1);
    EXPECT_TRUE(cover->Get<Canvas>()->IsEnabled());
    Screen().HideImmediately();
    RunSeconds(1);
    EXPECT_FALSE(cover->Get<Canvas>()->IsEnabled());
}

TEST_F(LoadingCover, LoadingCoverDoesNotWaitForMissingVideo)
{
    game.instructionVideo = "Good.y4m";
    EXPECT_LT(Show(), 2);
    EXPECT_TRUE(IsSeen("Video") && IsSeen("Loading on video") && !IsSeen("Loading"));
    for (const char* film : {"Broken.y4m", "Missing.y4m"}) {
        game.instructionVideo = film;
        EXPECT_LT(Show(), 2);
        EXPECT_TRUE(!IsSeen("Video") && !IsSeen("Loading on video") && IsSeen("Loading")) << film;
        Screen().ShowReadyPanel();
    }
}

TEST_F(LoadingCover, LoadingWaitsAtMostTwoSecondsForCoverToAppear)
{
    cover->Get<Animator>()->SetController({}); // so the cover never reports that it has appeared
    EXPECT_NEAR(Show(), 2, .1);
}

TEST_F(LoadingCover, LoadingCoverAsksPlayersWheneverReadyIsRequired)
{
    for (SceneObject* root : SceneRoots())
        root->SurviveScenes();
    Join("Ann");
    const auto withoutTransition = Level("Pong");
    withoutTransition->UseTransition = false;
    flow->StartMode({.Mode = FlowManager::EPlayMode::GAMEPACK, .Pack = Pack({withoutTransition, Level("Skeet"), Level("Murican")})});
    ASSERT_TRUE(Starts("Pong"));
    // The second level is completed while its cover is still shown.
    for (const auto& [last, next] : {std::pair("Pong", "Skeet"), std::pair("Skeet", "Murican")}) {
        flow->CompleteLevel(last, false);
        ASSERT_TRUE(Until([&] { return loader->IsReady() && loader->CurrentGame()->Name == next; }, 900));
        EXPECT_TRUE(flow->LoadedGameRequiresReady());
        EXPECT_FALSE(IsSeen("Loading") || IsSeen("Loading on video"))
            << next << " still shows that it is loading, but waits for the players";
    }
    flow->GetConfigForLoadedLevel("Murican")->InstructionWithoutReady = true;
    EXPECT_FALSE(flow->LoadedGameRequiresReady());
}

TEST_F(LoadingCover, BoardIntroductionIsShownOnce)
{
    const auto title = FindField(Screen(), "m_LabelTitle").As<Ref<BriLocTextLocalizer>>();
    const auto board = Level("Board", ETheme::UNIVERSAL);
    board->UseTransition = false;
    for (const auto& [introduction, expected] :
         {std::pair(2, "GEN_GAMEMODE_HEADER_SURVIVAL_ALT"), std::pair(1, "GEN_GAMEMODE_HEADER_BOARDGAME")}) {
        loader->NeedsBoardGameIntroType = introduction;
        flow->LoadLevel(board);
        Run();
        EXPECT_EQ(title->object->Get<Label>()->Text(), BriLocalized(expected));
        EXPECT_FALSE(IsSeen("Usual"));
        flow->LoadLevel(board);
        Run();
        EXPECT_TRUE(IsSeen("Usual"));
    }
}

TEST_F(LoadingCover, ThemeVideoIsPreferredToGameVideo)
{
    bool& looks = TarvoxenSettings::FlowConfig()->TryFindThemeInstructionVideo;
    looks = true;
    game.instructionVideo = "Good.y4m";
    EXPECT_EQ(Screen().GetThemeVideo(game, ETheme::PIRATE), "Good_pirate.y4m");
    EXPECT_EQ(Screen().GetThemeVideo(game, ETheme::ALIEN), "Good.y4m");
    looks = false;
    EXPECT_EQ(Screen().GetThemeVideo(game, ETheme::PIRATE), "Good.y4m");
}

TEST_F(LoadingCover, LoadingCoverPlaysRecordedGameVideo)
{
    // No leak detection: leaks in the graphics driver cannot be suppressed by name.
    const auto make = [&](const std::string& words) {
        return std::system(
            ("ASAN_OPTIONS=detect_leaks=0 \"" FILM_MAKER "\" Pong JUNGLE 3 " + words + " \"" + folder + "/Pong.mp4\"").c_str());
    };
    const auto player = cover->Get<VideoPlayer>();
    game.instructionVideo = "Pong.mp4";
    ASSERT_EQ(make("7 7"), 0);
    EXPECT_LT(Show(), 2) << "a film of one frame must work";
    const Bitmap alone = player->Picture()->Read();

    ASSERT_EQ(make("7 7.5"), 0);
    EXPECT_LT(Show(), 2) << "the cover must not wait for its time limit";
    const Bitmap first = player->Picture()->Read();
    // A film of one frame is drawn at full quality, so its lighting differs a little.
    const Bitmap small = first.Scaled(16, 9), smallAlone = alone.Scaled(16, 9);
    double difference = 0;
    for (size_t i = 0; i < small.pixels.size(); ++i)
        difference += std::abs(small.pixels[i] - smallAlone.pixels[i]);
    EXPECT_LT(difference / small.pixels.size(), 16) << "a film of one frame must look like the first frame of a longer one";
    EXPECT_EQ(Vector2(first.width, first.height), static_cast<Rectangle&>(*FindRecursive(cover->transform(), "Film")).Size());
    EXPECT_TRUE(IsSeen("Video") && !player->IsPlaying()) << "the film must not play before the level is loaded";
    Screen().ShowReadyPanel();
    EXPECT_TRUE(Until([&] { return player->Time() > .3; }, 900));
    EXPECT_NE(player->Picture()->Read().pixels, first.pixels);
    double latest = 0;
    EXPECT_TRUE(Until([&] { return player->Time() < (latest = std::max(latest, player->Time())); }, 3000)) << "the film must repeat";
}

TEST_F(LoadingCover, LoadingCoverHidesApesDuringSubtitles)
{
    Show();
    const auto areSeen = [&] {
        RunSeconds(1);
        const float edge = static_cast<Rectangle&>(cover->transform()).WorldCorners()[0].y;
        return std::ranges::any_of(GetChildren(*FindRecursive(cover->transform(), "Waiting")),
                                   [&](const auto& ape) { return static_cast<Rectangle&>(*ape).WorldCorners()[1].y > edge; });
    };
    EXPECT_TRUE(areSeen());
    BREvents::Raise(OnSubtitledAudioStarted());
    EXPECT_FALSE(areSeen());
    BREvents::Raise(OnSubtitledAudioStopped());
    EXPECT_TRUE(areSeen());
}

// Players who return to the couch from a paused game never end the pause, and game time stands still during loads.
TEST_F(LoadingCover, LoadingCoverStaysAnimatedAfterPause)
{
    Show(ETheme::UNIVERSAL, ELoadingScreenType::Empty);
    BRTimeManager::Instance()->SetPaused(true, true);
    BRTimeManager::Instance()->Reset();
    for (const Ref<Animator>& part : cover->AllInChildren<Animator>())
        EXPECT_EQ(part->clock, Clock::Real) << part->object->name;
}
