#include "game/foundation/RandomSpan.h"
#include "../Fixture.h"

TEST(RandomSpanTest, SpanClampsInterpolatesAndRandomizes)
{
    const struct {
        Vector2 range;
        float at, clamped, share; // `share` is the value at the fraction `at` of the span
    } table[] = {
        {{2, 6}, 1, 2, 6}, {{2, 6}, 7, 6, 6}, {{2, 6}, .25f, 2, 3}, {{2, 6}, -1, 2, 2},
        {{6, 2}, 5, 6, 2}, {{6, 2}, 7, 2, 2}, {{0, 0}, 3, 0, 0},
    };
    for (const auto& [range, at, clamped, share] : table) {
        SCOPED_TRACE(std::to_string(range.x) + " to " + std::to_string(range.y) + " at " + std::to_string(at));
        const RandomSpan span(range.x, range.y);
        EXPECT_EQ(Clamp(range, at), clamped);
        EXPECT_EQ(LerpValue(range, at), share);
        EXPECT_EQ(span.Lerp(at), share);
        float least = 99, most = -99;
        for (int i = 0; i < 200; ++i)
            for (const float value : {span.RandomValue(), RandomValue(range)}) {
                least = std::min(least, value);
                most = std::max(most, value);
            }
        EXPECT_NEAR(least, std::min(range.x, range.y), .2f);
        EXPECT_NEAR(most, std::max(range.x, range.y), .2f);
    }
}

TEST(RandomSpanTest, SharedValuesChangeForAllOwnersButNotCopies)
{
    RandomSpan shared{1, 2};
    const RandomSpan copy = shared;
    EXPECT_EQ(&(shared *= 3), &shared);
    EXPECT_EQ(Vector2(shared), Vector2(3, 6));
    EXPECT_EQ(Vector2(copy), Vector2(1, 2));

    const auto wind = Shared<Vector3Class>::Make(Vector3(1, 2, 3)), reader = wind;
    wind->y = 9;
    EXPECT_EQ(Vector3(*reader), Vector3(1, 9, 3));
    EXPECT_EQ(Vector2(Vector2Class(Vector2(4, 5))), Vector2(4, 5));
}

TEST(RandomSpanTest, RandomPointsFillEllipsoid)
{
    Vector3 most(0);
    for (int i = 0; i < 2000; ++i) {
        const Vector3 point = InsideUnitSphere({1, 2, 0});
        EXPECT_LE(point.x * point.x + point.y * point.y / 4, 1.0001f);
        most = glm::max(most, glm::abs(point));
    }
    EXPECT_GT(most.x, .9f);
    EXPECT_GT(most.y, 1.8f);
    EXPECT_EQ(most.z, 0);
}
