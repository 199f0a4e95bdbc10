#include "tests/watch/PlayedLevel.h"
#include <gtest/gtest.h>
#include <ranges>

// Every level of the catalogue that has a scene, played by four computer players to its end. A new game needs no line here.
struct EveryLevel : testing::TestWithParam<std::string> {};

TEST_P(EveryLevel, IsPlayedToItsEnd)
{
    const MiniGame game = EnabledGames::Instance()->GetGameByLevelName(GetParam());
    const ETheme theme = game.availableThemes.empty() ? ETheme::JUNGLE : game.availableThemes.front().Theme;
    const bool isLesson = theme == ETheme::TUTORIAL;
    int points = 0, presses = 0;
    for (uint64_t seed = 1; seed <= 3 && (seed == 1 || (points == 0 && !isLesson)); ++seed) { // luck may keep one game without a point
        const PlayedLevel played = LevelProcess(game.levelName, theme, seed).Result();
        EXPECT_EQ(played.troubles, "") << "seed " << seed;
        points += played.Most();
        presses += played.presses;
    }
    if (!isLesson) {
        EXPECT_GT(points, 0) << "nobody scores";
        EXPECT_GT(presses, 0);
    }
}

// In its other looks it is played once to its end, and once left for the sofa, where nothing of it is to be heard or seen.
TEST_P(EveryLevel, IsPlayedInItsOtherLooksToo)
{
    const MiniGame game = EnabledGames::Instance()->GetGameByLevelName(GetParam());
    for (const ThemeSettings& look : game.GetAllEnableThemes() | std::views::drop(1))
        for (const auto until : {LevelProcess::Until::End, LevelProcess::Until::Sofa})
            EXPECT_EQ(LevelProcess(game.levelName, look.Theme, 1, until).Result().troubles, "") << EnumName(look.Theme);
}
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(EveryLevel);
INSTANTIATE_TEST_SUITE_P(Catalogue, EveryLevel, testing::ValuesIn(LevelsWithScenes()), [](const auto& info) { return info.param; });
