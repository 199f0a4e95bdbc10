#include "game/session/TarvoxenSettings.h"
#include "SessionTest.h"

struct Generator : SessionTest {
    const Ref<GamesGenerator> generator = TarvoxenSettings::GamesGenerator();
};

TEST_F(Generator, BlitzMixesMechanicsAndThemesWithoutRepeatingGames)
{
    Join("Ann"), Join("Bob");
    for (int i = 0; i < 20; ++i) {
        const GamesGenerator::Levels games = generator->GenerateBlitzGames(10);
        ASSERT_EQ(games.size(), 10u);
        std::set<std::string> levels;
        std::set<ECoreMechanic> mechanics;
        std::set<ETheme> themes;
        for (size_t k = 0; k < games.size(); ++k) {
            levels.insert(games[k]->LevelName);
            EXPECT_EQ(games[k]->GameDuration, 0) << "star limits fit only the game's own duration";
            if (k < 6) {
                mechanics.insert(games[k]->Minigame().coreMechanic);
                themes.insert(games[k]->Theme);
            }
        }
        EXPECT_EQ(levels.size(), 10u);
        EXPECT_EQ(mechanics.size(), 6u);
        EXPECT_EQ(themes.size(), 5u);
        EXPECT_FALSE(games.back()->Minigame().IsTeamGame);
    }
}

TEST_F(Generator, GamePackForOnePlayerHasNoTeamGames)
{
    Join("Ann");
    GamesGenerator::GamePackGeneratorSetup all{.GameCount = -1};
    const auto levels = generator->GenerateGamePack(all)->GetMiniGames();
    EXPECT_EQ(static_cast<size_t>(all.GameCount), levels.size());
    EXPECT_TRUE(std::none_of(levels.begin(), levels.end(), [](const auto& level) { return level->Minigame().IsTeamGame; }));
}

TEST_F(Generator, GamePackGoesThroughAllThemesAndMechanics)
{
    Join("Ann"), Join("Bob");
    for (const int count : {5, 7, 12}) {
        GamesGenerator::GamePackGeneratorSetup setup{.Duration = 45, .GameCount = count};
        const auto levels = generator->GenerateGamePack(setup)->GetMiniGames();
        ASSERT_EQ(levels.size(), static_cast<size_t>(count));
        std::string worlds;
        std::set<ECoreMechanic> mechanics;
        for (const auto& level : levels) {
            if (mechanics.size() < 5)
                worlds += std::string(EnumValue(level->Theme).Name()) + " ";
            mechanics.insert(level->Minigame().coreMechanic);
            EXPECT_EQ(level->GameDuration, 45);
            EXPECT_TRUE(level->UseTransition);
        }
        EXPECT_EQ(worlds, "PIRATE ALIEN JUNGLE HAUNTED WIZARD ");
        EXPECT_EQ(mechanics.size(), std::min(count, 6));
        EXPECT_TRUE(count == 5 || !levels.back()->Minigame().IsTeamGame);
    }
}

TEST_F(Generator, GamePackFromPhoneGetsTutorialsAndSkipsInvalidGames)
{
    const auto names = [&](ETutorialMode mode) {
        ServerPrefs::Instance().TutorialMode = mode;
        std::string all;
        for (const auto& level : generator
                                     ->GenerateGamepackFromClientData(
                                         {"JUNGLE_Pong", "ALIEN_TugIn", "PIRATE_../secret", "MOON_Pong", "", "JUNGLE", "WIZARD_Skeet"})
                                     ->GetMiniGames())
            all += level->LevelName + " ";
        return all;
    };
    EXPECT_EQ(names(ETutorialMode::Once), "TutTugNTug Pong TugIn TutLauncher Skeet ");
    EXPECT_EQ(names(ETutorialMode::Off), "Pong TugIn Skeet ");
}
