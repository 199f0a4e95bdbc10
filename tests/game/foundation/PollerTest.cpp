#include "game/foundation/Poller.h"
#include "../Fixture.h"
#include "game/foundation/Curve.h"

using PollerTest = GameTest;

TEST_F(PollerTest, PollerIsDueOncePerIntervalForWholeFrame)
{
    RunSeconds(3);
    EXPECT_TRUE(Poller::IsTime(1)); // the game has run longer than that
    EXPECT_TRUE(Poller::IsTime(1));
    Run();
    EXPECT_FALSE(Poller::IsTime(1));
    int times = 0;
    for (int i = 0; i < 600; ++i) {
        Run();
        times += Poller::IsTime(1);
    }
    EXPECT_EQ(times, 9);
}

TEST_F(PollerTest, CoroutineBarrierWaitsForAllRoutines)
{
    struct Runner : Component {
        Routine WaitCR(float seconds)
        {
            co_await Seconds(seconds);
            GameTest::heard += 'w';
        }
        Routine AllCR()
        {
            const Ref<Runner> self = *this;
            co_await CoroutineBarrier::RunMultiple(self, {[self] { return self->WaitCR(.1f); }, [self] { return self->WaitCR(.3f); }});
            GameTest::heard += '.';
        }
    };
    auto runner = New<SceneObject>("Runner")->Add<Runner>();
    runner->StartRoutine(runner->AllCR());
    RunSeconds(.25);
    EXPECT_EQ(Heard(), "w");
    RunSeconds(.2);
    EXPECT_EQ(Heard(), "w.");
}

TEST(PollerCurves, OpenAndClosedCurvesPassThroughTheirPoints)
{
    CurveSpline spline;
    spline.numSegments = 4;
    spline.controlPoints = {{0, 0, 0}, {4, 0, 0}};
    EXPECT_EQ(spline.Build().size(), 5u);
    EXPECT_EQ(spline.Build().back(), Vector3(4, 0, 0));
    spline.numSegments = 2;
    spline.controlPoints.push_back({4, 4, 0});
    spline.isClosed = true;
    const auto closed = spline.Build();
    ASSERT_EQ(closed.size(), 7u);
    EXPECT_EQ(closed[2], Vector3(4, 0, 0));
    EXPECT_EQ(closed[6], closed[0]);
    spline.controlPoints.resize(1); // a single point is its own neighbour
    EXPECT_EQ(spline.Build().back(), Vector3(0));

    CurveLinear lines;
    lines.controlPoints = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}};
    lines.isClosed = true;
    const Matrix4 moved = glm::translate(Matrix4(1), Vector3(0, 0, 5));
    EXPECT_EQ(lines.Build(&moved).back(), Vector3(0, 0, 5));
    EXPECT_EQ(lines.controlPoints.size(), 3u);
}
