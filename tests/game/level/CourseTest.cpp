#include "tests/course/Course.h"
#include "engine/render/Display.h"
#include "tests/watch/PlayedLevel.h"
#include <gtest/gtest.h>

// The number of players in view.
static int InView()
{
    return std::ranges::count_if(Find<ServerPlayerManager>()->Players(), [](const Ref<ServerPlayer>& player) {
        const Vector3 seen = Camera::Main()->WorldToViewport(player->MovableRoot()->Position());
        return seen.z > 0 && seen.x > 0 && seen.x < 1 && seen.y > 0 && seen.y < 1;
    });
}

TEST(Course, AIPlayersFinishWholeCourse)
{
    static LevelWatch watch; // listens until the process ends
    Display::draws = false;
    Files::SetInstallation(TEST_FOLDER "/course");
    LevelRun level("Course", ETheme::JUNGLE);
    const auto players = Find<ServerPlayerManager>()->Players();
    const auto isThrough = [](const Ref<ServerPlayer>& player) { return player.As<CourseRunner>()->arrivals > 0; };
    const auto isDone = [&] { return CoursePlum::taken == 4 && std::ranges::all_of(players, isThrough); };
    int lost = 0, longestLost = 0; // seconds
    for (int second = 1; second <= 60 || (second <= 240 && !isDone()); ++second) {
        level.RunUntil(second);
        lost = InView() == 4 ? 0 : lost + 1;
        longestLost = std::max(longestLost, lost);
    }
    for (const Ref<ServerPlayer>& player : players)
        EXPECT_TRUE(isThrough(player)) << player->object->name;
    EXPECT_EQ(CoursePlum::taken, 4);
    EXPECT_LE(longestLost, 1) << "only a respawned player may be out of view, for at most a second";
    EXPECT_EQ(watch.played.troubles, "");
}
