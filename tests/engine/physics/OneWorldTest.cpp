#include "Fixture.h"
#include "tests/CaseName.h"

using namespace engine;

namespace {
struct FrameLength {
    const char* name;
    double length;
    float scale;
};
struct Glides : Component {
    Vector3 speed;
    void OnFrame() override { transform().SetPosition(transform().Position() + speed * Time::delta); }
};
struct KeepsDepthAndHeading : Component {
    void OnFrame() override
    {
        Vector3 place = transform().Position();
        place.z = 0;
        transform().SetPosition(place);
        transform().SetRotation(Euler(0, Time::game * 200, 0));
    }
};
}

struct OneWorld : PhysicsTest, testing::WithParamInterface<FrameLength> {
    // Runs 200 frames. In each of them, the visible speed along x must be `speed`, within `tolerance` (a share of it).
    void ExpectEvenSpeed(Ref<Transform> object, float speed, float tolerance = .02f)
    {
        const auto [name, length, scale] = GetParam();
        Time::scale = scale;
        Run(std::ceil(1 / (length * scale)), length);
        float least = 1e9, most = 0, last = object->Position().x;
        double time = Time::game;
        for (int i = 0; i < 200; ++i) {
            Run(1, length);
            const float seen = (object->Position().x - last) / (Time::game - time);
            last = object->Position().x;
            time = Time::game;
            least = std::min(least, seen);
            most = std::max(most, seen);
        }
        EXPECT_GT(least, speed * (1 - tolerance)) << name;
        EXPECT_LT(most, speed * (1 + tolerance)) << name;
    }
};
INSTANTIATE_TEST_SUITE_P(AtAnyRate, OneWorld,
                         testing::Values(FrameLength{"60 Hz", 1 / 60., 1}, FrameLength{"50 Hz", 1 / 50., 1},
                                         FrameLength{"144 Hz", 1 / 144., 1}, FrameLength{"slow motion", 1 / 60., .4f}),
                         [](const auto& info) { return CaseName(info.param.name); });

TEST_P(OneWorld, BodyMovesEvenlyWhileDepthAndHeadingAreSet)
{
    auto ball = Ball("Ball", {0, 0, 0});
    ball->usesGravity = false;
    ball->SetVelocity({5, 0, .5f});
    ball->object->Add<KeepsDepthAndHeading>();
    ExpectEvenSpeed(ball->transform(), 5);
    EXPECT_NEAR(ball->Position().z, 0, .02f);
}

TEST_P(OneWorld, BodyBelowMovingParentMovesEvenly)
{
    auto parent = At("Parent", {0, 0, 0});
    parent->Add<Glides>()->speed = {3, 0, 0};
    auto ball = Ball("Ball", {0, 0, 0});
    ball->usesGravity = false;
    ball->transform().SetParent(parent->transform());
    ball->SetVelocity({2, 0, 0});
    ExpectEvenSpeed(ball->transform(), 5);
}

TEST_P(OneWorld, BodyOnMovingPlatformMovesEvenly)
{
    auto platform = At("Platform", {0, -.5f, 0})->Add<RigidBody>();
    platform->kinematic = true;
    platform->object->Add<BoxCollider>()->size = {10, 1, 10};
    platform->object->Add<Glides>()->speed = {2, 0, 0};
    auto ball = At("Rider", {0, .5f, 0})->Add<RigidBody>();
    ball->constraints = 16 | 32 | 64;
    ball->object->Add<SphereCollider>();
    ExpectEvenSpeed(ball->transform(), 2);
}

TEST_P(OneWorld, KinematicChildOfSimulatedParentMovesEvenly)
{
    auto parent = Ball("Parent", {0, 0, 0});
    parent->usesGravity = false;
    parent->SetVelocity({4, 0, 0});
    auto child = Ball("Child", {0, 3, 0});
    child->kinematic = true;
    child->transform().SetParent(parent->transform());
    ExpectEvenSpeed(child->transform(), 4);
}

using OneWorldTest = PhysicsTest;

TEST_F(OneWorldTest, BallBetweenShieldAndRidersDoesNotThrowShield)
{
    auto shield = Box("Shield", {0, 0, 0}, {3, 1, .2f})->object->Add<RigidBody>();
    shield->usesGravity = false;
    shield->constraints = 4 | 16 | 32 | 64;
    for (float x : {-.3f, .3f}) {
        auto rider = Ball("Rider", {x, 0, -.9f}, .4f);
        rider->kinematic = true;
        rider->transform().SetParent(shield->transform());
    }
    auto ball = Ball("Ball", {0, 0, -.3f}, .3f);
    ball->usesGravity = false;
    ball->constraints = 2 | 4; // moves only along z, so it cannot slip out
    float fastest = 0;
    for (int i = 0; i < 120; ++i) {
        Run();
        fastest = std::max(fastest, glm::length(shield->Velocity()));
    }
    EXPECT_LT(fastest, .1f);
    EXPECT_LT(glm::length(shield->Position()), 4) << "the shield may creep, but must not fly away";
}
