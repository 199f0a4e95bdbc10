#include "tests/PlayedLevel.h"
#include <gtest/gtest.h>

// Every level of the catalogue that has a scene, played by four computer players to its end. A new game needs no line here.
struct EveryLevel : testing::TestWithParam<std::string> {};

TEST_P(EveryLevel, IsPlayedToItsEnd)
{
    const MiniGame game = EnabledGames::Instance()->GetGameByLevelName(GetParam());
    const ETheme theme = game.availableThemes.empty() ? ETheme::JUNGLE : game.availableThemes.front().Theme;
    const PlayedLevel played = LevelProcess(game.levelName, theme, 1).Result();
    EXPECT_EQ(played.troubles, "");
    if (theme != ETheme::TUTORIAL) {
        EXPECT_GT(played.Most(), 0) << "nobody scores";
        EXPECT_GT(played.presses, 0);
    }
}
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(EveryLevel);
INSTANTIATE_TEST_SUITE_P(Catalogue, EveryLevel, testing::ValuesIn(LevelsWithScenes()), [](const auto& info) { return info.param; });
