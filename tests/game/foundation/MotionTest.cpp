#include "game/foundation/Motion.h"
#include "tests/game/level/WrittenTest.h"

using MotionTest = WrittenTest;

// The position of an object's nose, a metre in front of it, shows both its movement and its rotation.
TEST_F(MotionTest, MotionComponentsMoveAndRotateObjects)
{
    const struct {
        const char* moves;
        float seconds;
        Vector3 nose;
    } table[] = {
        {"MoveToTarget: { Target: /Goal, m_Duration: 2 }", 1, {2, 0, 1}},
        {"MoveToTarget: { Target: /Goal, m_Duration: 2 }", 3, {4, 0, 1}},
        {"MoveToTarget: { Target: /Goal, m_Duration: 2, m_GoBackOnReached: yes }", 3, {2, 0, 1}},
        {"MoveToTarget: { Target: /Goal, m_Duration: 2, m_GoBackOnReached: yes }", 3.5, {1, 0, 1}},
        {"MoveToTarget: { Target: /Goal, m_Duration: 2, m_GoBackOnReached: yes, m_DisableOnReached: yes }", 3.5, {4, 0, 1}},
        {"MoveToTarget: { Target: /Goal, m_Duration: 2, m_ResetPositionOnReached: yes }", 3.5, {3, 0, 1}},
        {"MoveToTarget: { Target: /Goal, m_Duration: 4, m_MovementType: Circle }", 1.57f, {0, 4, 1}}, // a radian per second
        {"MoveToTarget: { Target: /Flees, m_Duration: 1, m_DisableOnReached: yes }", 6, {8, 0, 1}},

        {"TranslateOnAxis: { m_TranslationSpeed: 2 }", 1, {0, 0, 3}},
        {"TranslateOnAxis: { m_TranslationSpeed: 2 }, turn: 0 90 0", 1, {3, 0, 0}},
        {"TranslateOnAxis: { m_TranslationSpeed: 2, b_AxisIsLocalSpace: no }, turn: 0 90 0", 1, {1, 0, 2}},
        {"RotateLocalAxis: { m_RotationRateDegrees: 90, m_DisableWhenInvisible: no }", 1, {1, 0, 0}},
        {"RotateLocalAxis: { m_RotationRateDegrees: 90, m_DisableWhenInvisible: no, RotationOnUpdate: no }", 1, {0, 0, 1}},

        {"TranslateOnAxis: { m_Axis: 1 0 1 }, LockedWorldTransform: { m_LockPositionX: yes }", 1, {0, 0, 2}},

        {"LookAtToTarget: { Target: /Goal }", .1f, {1, 0, 0}},
        {"LookAtToTarget: { Target: /Goal, m_LookAtSpeed: 0 }", 1, {0, 0, 1}},
        {"LookAtToTarget: { Target: /Goal, m_UseLocalSpace: yes }", .1f, {1, 0, 0}},
        {"Follow: { Target: /Goal, Offset: 0 1 0, m_Stabilize: no }", .1f, {4, 1, 1}},
        {"Follow: { Target: /Goal, Offset: 0 1 0 }", .1f, {.58f, .14f, 1}}, // smoothly
        {"Follow: { Target: /Goal, Offset: 0 1 0 }", 3, {4, 1, 1}},
        {"Follow: { Target: /Goal, m_StabilizeThreshold: 4.1 }", 3, {0, 0, 1}},
    };
    for (const auto& [moves, seconds, nose] : table) {
        SCOPED_TRACE(moves);
        const auto level = Read("/Goal: { at: 4 0 0 }\n/Flees: { at: 2 0 0, TranslateOnAxis: { m_Axis: 1 0 0 } }\n/Thing: { " +
                                std::string(moves) + ", /Nose: { at: 0 0 1 } }");
        RunSeconds(seconds);
        const Vector3 now = level->transform().Find("Thing/Nose")->Position();
        EXPECT_LT(glm::distance(now, nose), .2f) << now.x << " " << now.y << " " << now.z;
        Destroy(level);
        Run();
    }
}

TEST_F(MotionTest, RotationRateKeepsConfiguredDirection)
{
    const std::tuple<const char*, float, float> table[] = {
        {"ClockWise", -90, 90}, {"ClockWise", 90, 90}, {"CounterClockWise", 90, -90}, {"CounterClockWise", -90, -90}, {"Any", -90, -90}};
    for (const auto& [direction, wanted, rate] : table) {
        const auto spin = Read("RotateLocalAxis: { m_Direction: " + std::string(direction) + " }")->Get<RotateLocalAxis>();
        spin->SetRotationRate(wanted);
        EXPECT_EQ(spin->RotationRateDegrees(), rate) << direction << " " << wanted;
    }
}

TEST_F(MotionTest, TranslatedObjectIsDestroyedAfterItsDistance)
{
    const auto slide = Read("TranslateOnAxis:")->Get<TranslateOnAxis>();
    slide->Initialise(5, {0, 1, 0}, false, true, 10);
    RunSeconds(1.9);
    ASSERT_TRUE(slide);
    EXPECT_NEAR(slide->transform().Position().y, 9.5f, .2f);
    RunSeconds(.2);
    EXPECT_FALSE(slide);
}
