#include "engine/physics/Colliders.h"
#include "game/framework/players/PickupHoldCollide.h"
#include "tests/game/Fixture.h"

namespace {
struct Hands : PickupHoldCollide {
    Ref<Transform> GetObjectParent() const override { return transform(); }
    Vector3 GetObjectPos() const override { return transform().Position() + Up; }
    Quaternion GetObjectRot() const override { return transform().Rotation(); }
    void Touch(Ref<SceneObject> thing) { ProcessCollision(*thing); }
    CLASS(Hands, PickupHoldCollide)
};

struct PickupTest : GameTest {
    const Ref<Hands> a = MakeApe("a"), b = MakeApe("b");
    const Ref<SceneObject> ball = New<SceneObject>("Ball");
    const Ref<RigidBody> body = ball->Add<RigidBody>();

    PickupTest()
    {
        ball->tag = "Ball";
        ball->Add<SphereCollider>();
        ball->transform().SetPosition({4, 0, 0});
    }
    static Ref<Hands> MakeApe(const char* name)
    {
        const Ref<SceneObject> ape = New<SceneObject>(name);
        ape->Add<RigidBody>()->usesGravity = false;
        const Ref<Hands> hands = ape->Add<Hands>();
        FindField(*hands, "m_PickupObjectTag").As<std::string>() = "Ball";
        return hands;
    }
};
}
REGISTER(Hands)

TEST_F(PickupTest, HeldBallCanBeStolenAfterProtectionTime)
{
    a->Touch(ball);
    RunSeconds(.25);
    EXPECT_GT(ball->transform().Position().y, 1) << "the ball must fly in an arc";
    b->Touch(a->object);
    EXPECT_TRUE(a->HasObject()) << "a ball must not be stolen during the protection time";
    RunSeconds(.3);
    EXPECT_EQ(ball->Parent(), a->object);
    EXPECT_EQ(ball->transform().Position(), Vector3(0, 1, 0));
    EXPECT_TRUE(body->kinematic);

    b->Touch(a->object);
    EXPECT_FALSE(a->HasObject());
    b->FinishGettingObject();
    EXPECT_EQ(ball->Parent(), b->object);
    a->Touch(b->object);
    EXPECT_TRUE(b->HasObject()) << "a stolen ball must not be taken back at once";
}

TEST_F(PickupTest, DestroyingBallDuringPickupLogsNoError)
{
    a->Touch(ball);
    while (glm::distance(ball->transform().Position(), Vector3(0, 1, 0)) > .2f) // stops just before the ball arrives
        Run();
    Destroy(ball);
    Run(2);
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(PickupTest, NothingIsPickedUpWithoutPickupTag)
{
    FindField(*a, "m_PickupObjectTag").As<std::string>().clear();
    a->Touch(New<SceneObject>("Wall"));
    EXPECT_FALSE(a->HasObject());
}

TEST_F(PickupTest, HeldBallIsThrownAwayOnCollision)
{
    FindField(*a, "m_CollisionBehaviour").SetNumber(1);
    FindField(*a, "m_ThrowAwayTags").As<std::vector<std::string>>() = {"Wall"};
    FindField(*a, "m_ThrowAwayForceMagnitude").SetNumber(5);
    a->Touch(ball);
    a->FinishGettingObject();
    a->cachedRigidbody()->SetVelocity({0, 0, 2});
    const Ref<SceneObject> wall = New<SceneObject>("Wall");
    wall->tag = "Wall";
    a->Touch(wall);
    EXPECT_FALSE(a->HasObject());
    Run();
    EXPECT_NEAR(body->Velocity().z, 5, .2f);
    a->Touch(ball);
    EXPECT_FALSE(a->HasObject()) << "the ball must not be picked up directly after a throw";
    RunSeconds(.5);
    a->Touch(ball);
    EXPECT_TRUE(a->HasObject());
}
