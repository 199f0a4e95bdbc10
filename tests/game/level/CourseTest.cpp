#include "tests/Course.h"
#include "engine/render/Display.h"
#include "tests/PlayedLevel.h"
#include <gtest/gtest.h>

// How many players the picture shows.
static int InView()
{
    return std::ranges::count_if(Find<ServerPlayerManager>()->Players(), [](const Ref<ServerPlayer>& player) {
        const Vector3 seen = Camera::Main()->WorldToViewport(player->MovableRoot()->Position());
        return seen.z > 0 && seen.x > 0 && seen.x < 1 && seen.y > 0 && seen.y < 1;
    });
}

TEST(Course, ComputersGetThroughEverythingInIt)
{
    static LevelWatch watch; // hears to the end of the process
    Display::draws = false;
    Files::SetInstallation(TEST_FOLDER "/course");
    LevelRun level("Course", ETheme::JUNGLE);
    int worstView = 4;
    for (int second = 1; second <= 60; ++second) {
        level.RunUntil(second);
        worstView = std::min(worstView, InView());
    }
    for (const Ref<ServerPlayer>& player : Find<ServerPlayerManager>()->Players())
        EXPECT_GE(player.As<CourseRunner>()->arrivals, 1) << player->object->name;
    EXPECT_EQ(CoursePlum::taken, 4);
    EXPECT_EQ(worstView, 4);
    EXPECT_EQ(watch.played.troubles, "");
}
