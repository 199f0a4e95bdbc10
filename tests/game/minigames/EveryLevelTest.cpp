#include "tests/watch/PlayedLevel.h"
#include <gtest/gtest.h>
#include <ranges>

// Four AI players play every level of the catalogue that has a scene to its end. New games are included automatically.
struct EveryLevel : testing::TestWithParam<std::string> {};

TEST_P(EveryLevel, LevelCanBePlayedToItsEnd)
{
    const MiniGame game = EnabledGames::Instance()->GetGameByLevelName(GetParam());
    const ETheme theme = game.availableThemes.empty() ? ETheme::JUNGLE : game.availableThemes.front().Theme;
    const bool isLesson = theme == ETheme::TUTORIAL;
    int points = 0, presses = 0;
    for (uint64_t seed = 1; seed <= 3 && (seed == 1 || (points == 0 && !isLesson)); ++seed) { // by chance, a game may end without a point
        const PlayedLevel played = LevelProcess(game.levelName, theme, seed).Result();
        EXPECT_EQ(played.troubles, "") << "seed " << seed;
        points += played.Most();
        presses += played.presses;
    }
    if (!isLesson) {
        EXPECT_GT(points, 0) << "no player has scored in three games";
        EXPECT_GT(presses, 0);
    }
}

// In each of its other worlds, a level is played once to its end, and once left early for the sofa. Nothing of the level may be heard or
// seen there.
TEST_P(EveryLevel, LevelCanBePlayedInItsOtherWorlds)
{
    const MiniGame game = EnabledGames::Instance()->GetGameByLevelName(GetParam());
    for (const ThemeSettings& world : game.GetAllEnableThemes() | std::views::drop(1))
        for (const auto until : {LevelProcess::Until::End, LevelProcess::Until::Sofa})
            EXPECT_EQ(LevelProcess(game.levelName, world.Theme, 1, until).Result().troubles, "") << EnumName(world.Theme);
}
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(EveryLevel);
INSTANTIATE_TEST_SUITE_P(Catalogue, EveryLevel, testing::ValuesIn(LevelsWithScenes()), [](const auto& info) { return info.param; });
