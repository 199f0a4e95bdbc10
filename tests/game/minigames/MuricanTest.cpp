#include "game/minigames/spin/murican/MuricanGameState.h"
#include "tests/game/framework/PlayersTest.h"

// The real level, played to its end by four computer players.
struct Murican : PlayersTest, testing::WithParamInterface<ETheme> {
    int goals = 0;
    const Callback<void(const OnTeamScoredEvent&)> listener = [this](const OnTeamScoredEvent&) { ++goals; };

    Murican()
    {
        std::filesystem::remove(folder + "/scenes/Murican_server.yaml");
        EnabledGames::ReloadInstance();
        BREvents::AddListener<OnTeamScoredEvent>(listener);
    }
    ~Murican() override { BREvents::RemoveListener<OnTeamScoredEvent>(listener); }
    void Start(ETheme theme)
    {
        const auto level = Level("Murican", theme);
        level->InstructionWithoutReady = true;
        flow->StartMode({FlowManager::EPlayMode::GAMEPACK, EDifficultyMode::NONE, Pack({level}), false});
        ASSERT_TRUE(Starts("Murican")) << testing::PrintToString(errors);
    }
};

TEST_P(Murican, TwoTeamsPlayToTheEnd)
{
    for (const char* guid : {"a", "b", "c", "d"})
        Join(guid)->IsAI = true;
    Start(GetParam());
    int seconds = 0;
    while (loader->CurrentGame()->Name == "Murican" && ++seconds < 300)
        RunSeconds(1);
    EXPECT_LT(seconds, 200);
    EXPECT_GT(goals, 0);
    std::erase_if(errors, [](const std::string& error) { return error.find("ServerPrefs") != std::string::npos; });
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}
INSTANTIATE_TEST_SUITE_P(Looks, Murican, testing::Values(ETheme::JUNGLE, ETheme::HAUNTED, ETheme::ALIEN, ETheme::PIRATE, ETheme::WIZARD),
                         [](const auto& info) { return std::string(EnumValue(info.param).Name()); });
