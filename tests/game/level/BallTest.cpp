#include "engine/physics/Physics.h"
#include "game/level/items/BallManager.h"
#include "WrittenTest.h"

namespace {
struct BallTest : WrittenTest {
    Ref<BallManager> Court(const std::string& settings = "")
    {
        for (const char* kind : {"Plain", "Heavy", "Large"})
            Write(std::string("templates/") + kind, std::string("tag: ") + kind + "\nRigidBody: { usesGravity: no }");
        return Read("/Places: { SpawnToFreeChildPoint: , /A: { at: -2 6 0 }, /B: { at: 2 6 0 } }\n"
                    "/Balls: { BallManager: { m_Balls: [Plain], m_SpawnManager: /Places" +
                    settings + " } }\n")
            ->InChildren<BallManager>();
    }
};
constexpr const char* morphs = ", m_MorphBallsEnabled: yes, m_MorphBalls: [Plain, Heavy, Large], m_MorphIntervalMinMax: .5 .5";
}

TEST_F(BallTest, NewBallReplacesOldOneAtNextSpawnPoint)
{
    const auto balls = Court();
    EXPECT_EQ(balls->GetBallPosition(), Vector3(0));
    const Ref<SceneObject> first = balls->CreateOrResetBall();
    EXPECT_EQ(balls->GetBallPosition(), Vector3(-2, 6, 0));
    const Ref<SceneObject> second = balls->CreateOrResetBall();
    Run();
    EXPECT_FALSE(first);
    EXPECT_EQ(balls->CurrentBall(), second);
    balls->DestroyBall();
    Run();
    EXPECT_FALSE(balls->CurrentBall());
    EXPECT_EQ(balls->GetBallSpawnPosition(), Vector3(2, 6, 0));
    FindField(*Find<SpawnManager>(), "m_SpawnPoints").As<std::vector<Ref<Transform>>>().clear();
    EXPECT_EQ(balls->CreateRandomBall()->transform().Position(), Vector3(0)) << "without spawn points, the ball must appear at the origin";
}

TEST_F(BallTest, BallMorphsInOrderAndKeepsItsVelocity)
{
    const auto balls = Court(morphs);
    std::vector<Ref<SceneObject>> told;
    const auto listen = [&](const VolleyBallMorphedCompleted& event) { told.push_back(event.NewBall); };
    BREvents::AddListener(Callback<void(const VolleyBallMorphedCompleted&)>(listen), balls);
    balls->CreateOrResetBall()->Get<RigidBody>()->SetVelocity({3, 0, 0});
    std::string kinds;
    for (int i = 0; i < 4; ++i) {
        RunSeconds(.52);
        kinds += balls->CurrentBall()->tag + " ";
        EXPECT_NEAR(balls->CurrentBall()->Get<RigidBody>()->Velocity().x, 3, .01f);
    }
    EXPECT_EQ(kinds, "Plain Heavy Large Plain ");
    EXPECT_NEAR(balls->GetBallPosition().x, -2 + 3 * 2.08f, .3f);
    ASSERT_EQ(told.size(), 4);
    EXPECT_EQ(told.back(), balls->CurrentBall());
}

TEST_F(BallTest, RestlessBallHopsWhenLyingStill)
{
    const Ref<SceneObject> ball = Read("RigidBody: { usesGravity: no }\nRestlessBall:\n");
    RunSeconds(1);
    EXPECT_EQ(ball->transform().Position(), Vector3(0));
    RunSeconds(.5);
    EXPECT_GT(ball->transform().Position().y, .3f);
}
