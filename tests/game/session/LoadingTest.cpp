#include "engine/ui/Canvas.h"
#include "game/audio/GlobalAudioManager.h"
#include "SessionTest.h"
#include <set>

REGISTER(WakeRecorder)

namespace {
// Records the events of a load.
struct LoadRecorder : BRMonoBehaviour {
    std::string lastLoadID;
    std::multiset<std::string> sounds; // that are preloaded

    void OnCreate() override
    {
        BREvents::AddListener(this, &LoadRecorder::OnUnload);
        BREvents::AddListener(this, &LoadRecorder::OnLoaded);
        BREvents::AddListener(this, &LoadRecorder::OnReady);
        BREvents::AddListener(this, &LoadRecorder::OnStart);
        BREvents::AddListener(this, &LoadRecorder::OnSounds);
        BREvents::AddListener(this, &LoadRecorder::OnSoundsGone);
    }
    void OnUnload(const SceneLoader::OnGameWillUnload& event) { GameTest::heard += event.Name + " unloads, "; }
    void OnLoaded(const SceneLoader::OnGamePreLoaded& event)
    {
        GameTest::heard += event.Name + " is loaded, ";
        lastLoadID = event.LoadID;
    }
    void OnSounds(const OnPreloadedAudio& event) { sounds.insert(event.Prefix); }
    void OnSoundsGone(const OnUnloadedAudio& event) { sounds.extract(event.Prefix); }
    void OnReady(const OnPlayersInLevelReadyEvent& event) { GameTest::heard += std::to_string(event.Players.size()) + " players, "; }
    void OnStart(const SceneLoader::StartGameEvent& event)
    {
        GameTest::heard += EnabledGames::Instance()->GetMinigame(event.LevelId).levelName + " starts, ";
    }
};
}

struct Loading : SessionTest {
    Ref<LoadRecorder> recorder = New<SceneObject>("Recorder")->Add<LoadRecorder>();
    Loading() { recorder->object->SurviveScenes(); }
};

TEST_F(Loading, SceneIsLoadedCompletelyBeforeGameStarts)
{
    Join("Ann");
    Play({Level("Pong")});
    EXPECT_EQ(Time::scale, 0);
    EXPECT_FALSE(loader->GetSceneHasRanAtLeastOnce("Pong"));
    ASSERT_TRUE(Starts("Pong"));
    EXPECT_TRUE(loader->GetSceneHasRanAtLeastOnce("Pong"));
    EXPECT_EQ(Heard(), " unloads, Pong is loaded, Pong wakes, Pong runs, 1 players, Pong starts, ");
    EXPECT_EQ(Time::scale, 1);
    EXPECT_EQ(PreparedScene::Current(), "Pong_jungle_server");
    EXPECT_TRUE(Logged("The scene Pong_jungle_server has no game state"));

    loader->StartGame("Pong", "");
    EXPECT_TRUE(Logged("Game already started: Pong"));
}

TEST_F(Loading, FirstLevelWaitsForLogos)
{
    const Ref<SceneObject> overlay = Instantiate(Resources::Load<SceneObject>("startup/Overlay"));
    const size_t logos = overlay->transform().Find("Logos")->object->AllInChildren<WidgetGroup>(true).size();
    RunSeconds(.2);
    const double start = now;
    flow->LoadLevel(Level("Pong"));
    ASSERT_TRUE(Until([&] { return loader->IsReady(); }, 1200));
    EXPECT_NEAR(now - start, 2. * logos, .2);
    RunSeconds(.9);
    EXPECT_TRUE(overlay) << "the logos must stay for a second, because the first frame may take time";
    RunSeconds(.2);
    EXPECT_FALSE(overlay);
}

TEST_F(Loading, NewLoadReplacesUnfinishedOne)
{
    flow->LoadLevel(Level("Pong"));
    ASSERT_TRUE(Until([&] { return loader->IsReady(); })); // the scene is held and would start soon
    const std::string first = recorder->lastLoadID;
    flow->LoadLevel(Level("Skeet"));
    Run(2);
    flow->LoadLevel(Level("Murican"));
    ASSERT_TRUE(Until([&] { return recorder->lastLoadID != first; }));
    loader->StartGame("Murican", first);
    EXPECT_TRUE(Logged("Game cannot be started (some other game is now loading!): Murican"));
    ASSERT_TRUE(Starts("Murican"));
    Settle();
    EXPECT_EQ(Heard(), " unloads, Pong is loaded, Pong unloads, Skeet is loaded, Skeet unloads, Murican is loaded, Murican wakes, "
                       "Murican runs, 0 players, Murican starts, ");
}

TEST_F(Loading, MissingSceneReturnsToLivingRoom)
{
    MiniGame lost;
    lost.levelName = "Nowhere";
    lost.coreMechanic = ECoreMechanic::Turn;
    EnabledGames::Instance()->AddMiniGame(lost);
    flow->LoadLevel(Level("Nowhere"));
    ASSERT_TRUE(Starts("Wrap"));
    EXPECT_TRUE(Logged("There is no scene for the level Nowhere"));
    Settle();
    EXPECT_FALSE(flow->RestartInProgress());
}

TEST_F(Loading, SoundsOfPreviousLevelsAreUnloaded)
{
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"))->SurviveScenes();
    Play({Level("Pong")});
    ASSERT_TRUE(Starts("Pong"));
    flow->GetConfigForLoadedLevel("Pong")->Mode = EGameMode::PRACTICE;
    flow->CompleteLevel("Pong", false);
    ASSERT_TRUE(Until([&] { return !loader->CurrentGameIsRunning(); }));
    ASSERT_TRUE(Starts("Pong"));
    EXPECT_EQ(recorder->sounds.count("PONG"), 1u);
    flow->RestartGame(false); // a player wants to stop
    ASSERT_TRUE(Starts("Wrap"));
    EXPECT_EQ(recorder->sounds.count("PONG") + recorder->sounds.count("JUNGLE"), 0u);
}

TEST_F(Loading, StartGameDoesNothingWithoutLoadedScene)
{
    loader->StartGame("Pong", "");
    Run(3);
    EXPECT_EQ(Heard(), "");
}
