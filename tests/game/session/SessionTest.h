#pragma once
#include "game/net/ServersideClientStateManager.h"
#include "game/session/FlowManager.h"
#include "game/session/ScoringManager.h"
#include "game/session/ServerPrefs.h"
#include "tests/game/net/NetTest.h"
#include "tests/game/WrittenFiles.h"

// Is in each of the small scenes of these tests, and records when it wakes and runs its first frame.
struct WakeRecorder : Component {
    std::string name;
    void OnCreate() override { GameTest::heard += name + " wakes, "; }
    void OnFirstFrame() override { GameTest::heard += name + " runs, "; }
    CLASS(WakeRecorder, Component, name)
};

// A television that can run a session, with small scenes in place of the real ones. It has no loading cover, so loading takes a few frames.
struct SessionTest : NetTest, WrittenFiles {
    Ref<FlowManager> flow;
    Ref<SceneLoader> loader;
    Ref<ScoringManager> scoring;

    SessionTest() : NetTest(Role::Host)
    {
        for (const char* level : {"Wrap", "Board", "Pong", "Skeet", "Murican", "TutTugNTug"})
            Write(std::string("scenes/") + level + "_server", std::string("/Recorder: { WakeRecorder: { name: ") + level + " } }");
        const Ref<SceneObject> lasting = Instantiate(Resources::Load<SceneObject>("persistent/Flow"));
        loader = lasting->Get<SceneLoader>();
        flow = lasting->Get<FlowManager>();
        scoring = lasting->Get<ScoringManager>();
        for (SceneObject* root : SceneRoots())
            root->SurviveScenes();
        EnabledGames::ReloadInstance(); // other tests may have changed the rules
        for (MiniGame& game : FindField(*EnabledGames::Instance(), "m_gamesToPlay").As<std::vector<MiniGame>>())
            game.disabled = false; // games without a scene are disabled, but here every game gets a small scene
        ServerPrefs::Instance() = {};
        ServerPrefs::Instance().IntroSlidesShown = true;
        Time::scale = 1;
    }
    ~SessionTest() override { manager->ShutdownServer(); }

    Ref<PlayerData> Join(const std::string& guid, int stars = 0)
    {
        const Ref<PlayerData> player = manager->GetPlayerData(guid, true);
        player->InGame = true;
        player->SetStarsCount(stars);
        return player;
    }
    static Shared<MinigameConfig> Level(const char* name, ETheme theme = ETheme::JUNGLE)
    {
        return Shared<MinigameConfig>::Make(std::string(name), theme);
    }
    static Ref<GamePack> Pack(std::vector<Shared<MinigameConfig>> levels)
    {
        const auto pack = New<GamePack>();
        for (const auto& level : levels)
            pack->AddMiniGame(level);
        return pack;
    }
    void Play(std::vector<Shared<MinigameConfig>> levels)
    {
        flow->StartMode({FlowManager::EPlayMode::GAMEPACK, EDifficultyMode::NONE, Pack(std::move(levels)), true});
    }
    bool Starts(const std::string& level)
    {
        return Until([&] { return loader->CurrentGameIsRunning() && loader->CurrentGame()->Name == level; });
    }
};
