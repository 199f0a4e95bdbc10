#include "Fixture.h"

using namespace engine;

using Bodies = PhysicsTest;

TEST_F(Bodies, BodyTakesForcesRightAfterItStopsBeingKinematic)
{
    auto ball = Ball("Ball", {0, 5, 0});
    ball->kinematic = true;
    ball->AddForce({0, 0, 9}, ForceMode::Impulse);
    ball->SetVelocity({9, 0, 0});
    Run(3);
    EXPECT_EQ(ball->Position(), Vector3(0, 5, 0));
    ball->kinematic = false;
    ball->usesGravity = false;
    ball->mass = 4;
    ball->AddForce({0, 0, 8}, ForceMode::Impulse);
    EXPECT_EQ(ball->Velocity(), Vector3(0)); // forces act in the next step
    Run();
    EXPECT_NEAR(ball->Velocity().z, 2, 1e-4f);
    Run();
    EXPECT_NEAR(ball->Velocity().z, 2, 1e-4f); // but only in that step
    ball->SetRotation(Euler(0, 90, 0));
    ball->SetVelocity({0, 0, 0});
    ball->AddForce({0, 0, 60}, ForceMode::Acceleration, Space::Local);
    ball->AddForce({0, 240, 0});
    Run();
    EXPECT_NEAR(ball->Velocity().x, 1, 1e-4f);
    EXPECT_NEAR(ball->Velocity().y, 1, 1e-4f);
}

TEST_F(Bodies, BodyAsleepFromCreationSleepsUntilHit)
{
    struct Sleepy : Component {
        void OnCreate() override { object->Get<RigidBody>()->Sleep(); } // before the body itself wakes
    };
    SceneObject& spear = SceneObject::MakeDormant("Spear");
    spear.Add<Sleepy>();
    auto body = spear.Add<RigidBody>();
    spear.Add<SphereCollider>();
    Wake(spear);
    body->transform().SetPosition({0, 9, 0});
    Run(60);
    EXPECT_EQ(body->Position(), Vector3(0, 9, 0));
    Ball("Stone", {0, 12, 0});
    Run(60);
    EXPECT_LT(body->Position().y, 8);
}

TEST_F(Bodies, DragSlowsBodiesAndFrozenAxesStayStill)
{
    for (float drag : {.5f, 10.f, 100.f}) {
        auto ball = Ball("Ball", {0, drag, 0});
        ball->usesGravity = false;
        ball->drag = drag;
        ball->constraints = 8;
        ball->SetVelocity({6, 0, 6});
        EXPECT_EQ(ball->Velocity(), Vector3(6, 0, 0));
        Run();
        EXPECT_NEAR(ball->Velocity().x, 6 * std::max(0.f, 1 - drag / 60), 1e-4f);
        Destroy(ball->object);
    }
}

TEST_F(Bodies, MovingKinematicBodyPushesButTeleportedOneDoesNot)
{
    auto arm = Box("Arm", {0, 0, 0}, {1, 1, 1})->object->Add<RigidBody>();
    arm->kinematic = true;
    auto ball = Ball("Ball", {20, 0, 0});
    ball->usesGravity = false;
    Run(2);
    arm->transform().SetPosition({19, 0, 0}); // teleported from far away to just beside the ball
    Run(10);
    EXPECT_LT(ball->Velocity().x, .5f);
    for (int i = 0; i < 30; ++i) {
        arm->transform().SetPosition(arm->transform().Position() + Vector3(.1f, 0, 0));
        Run();
        if (i > 2)
            EXPECT_NEAR(arm->Velocity().x, 6, .01f);
    }
    EXPECT_GT(ball->Velocity().x, 5.9f);
}

TEST_F(Bodies, NonFiniteValuesAreIgnoredAndLoggedOnce)
{
    auto ball = Ball("Ball", {0, 5, 0});
    const float none = std::numeric_limits<float>::quiet_NaN();
    Run();
    ball->AddForce({none, 0, 0});
    ball->SetVelocity({0, Infinity, 0});
    ball->transform().SetPosition({none, 0, 0});
    Run(3);
    EXPECT_TRUE(IsFinite(ball->transform().Position()));
    EXPECT_LT(ball->Velocity().y, -.5f); // the ball keeps falling
    ASSERT_EQ(errors.size(), 1u);
    errors.clear();
}

// Two players carry a shield. It rotates around one of them while the other pushes.
TEST_F(Bodies, ShieldRotatesAroundPlayerAndAdoptsColliders)
{
    Box("Floor", {0, -.5f, 0}, {40, 1, 40});
    auto shield = At("Shield", {0, 0, 0})->Add<RigidBody>();
    shield->constraints = 16 | 64;
    auto plate = At("Plate", {0, .7f, .5f}, shield->transform())->Add<BoxCollider>();
    plate->size = {3, .8f, .2f};
    auto player = Ball("Player", {-.9f, .45f, 0}, .4f);
    auto other = At("Other", {.9f, .45f, 0}, shield->transform())->Add<SphereCollider>();
    other->radius = .4f;
    Run(2);
    auto capsule = At("Capsule", {-.9f, .45f, 0})->Add<SphereCollider>(); // added during play
    capsule->radius = .4f;
    EXPECT_FALSE(capsule->Body());
    player->object->SetActive(false);
    capsule->transform().SetParent(shield->transform());
    EXPECT_EQ(capsule->Body(), shield);
    for (int i = 0; i < 60; ++i) {
        Vector3 pivot = shield->transform().ToLocalPoint(other->transform().Position());
        pivot.y = shield->CenterOfMass().y;
        shield->SetCenterOfMass(pivot);
        shield->AddTorque({0, 2 * Time::step, 0}, ForceMode::VelocityChange, Space::Local);
        Run();
    }
    EXPECT_GT(shield->AngularVelocity().y, 1);
    EXPECT_GT(shield->transform().EulerAngles().y, 30);
    EXPECT_LT(glm::distance(other->transform().Position(), Vector3(.9f, .4f, 0)), .06f);
    EXPECT_NEAR(shield->Position().y, -.05f, .01f); // the shield rests on its players
}

TEST_F(Bodies, FallingMeshCollidesAsItsConvexHull)
{
    Box("Floor", {0, -.5f, 0}, {20, 1, 20});
    const auto table = Make<Mesh>(); // a table top on four legs that are only lines
    table->vertices = {{-1, 0, -1}, {1, 0, -1}, {1, 0, 1}, {-1, 0, 1}, {-1, .5f, -1}, {1, .5f, -1}, {1, .5f, 1}, {-1, .5f, 1}};
    table->triangles = {4, 7, 6, 4, 6, 5, 0, 4, 5, 1, 5, 6, 2, 6, 7, 3, 7, 4};
    const auto body = At("Table", {0, 2, 0})->Add<RigidBody>();
    body->object->Add<MeshCollider>()->mesh = table;
    body->transform().SetLocalScale({1, 2, 1});
    const auto ball = Ball("Ball", {.3f, 4, .2f}, .2f);
    Run(180);
    EXPECT_NEAR(body->transform().Position().y, 0, .03f);
    EXPECT_NEAR(ball->transform().Position().y, 1.2f, .03f);
}

TEST_F(Bodies, SimulatedChildIsNotMovedByItsParent)
{
    auto parent = Ball("Parent", {0, 0, 0}), child = Ball("Child", {5, 0, 0});
    child->transform().SetParent(parent->transform());
    parent->usesGravity = child->usesGravity = false;
    parent->SetVelocity({0, 3, 0});
    parent->SetAngularVelocity({0, 0, 2});
    Run(60);
    EXPECT_LT(glm::distance(child->transform().Position(), Vector3(5, 0, 0)), 1e-4f);
    EXPECT_NEAR(parent->transform().Position().y, 3, .01f);
    parent->object->SetActive(false); // this deactivates the child too, so queries must no longer find it
    EXPECT_TRUE(Physics::CollidersInSphere({5, 0, 0}, 1).empty());
}

TEST_F(Bodies, SceneChangeRestoresGravityForSurvivingBodies)
{
    auto floor = Box("Floor", {0, -.5f, 0}, {9, 1, 9});
    auto ball = Ball("Ball", {0, 4, 0}), hanging = Ball("Hanging", {3, 4, 0});
    auto grip = At("Grip", {3, 4, 0})->Add<Joint>();
    grip->connectedBody = hanging;
    for (Ref<SceneObject> object : {floor->object, ball->object, hanging->object, grip->object})
        object->SurviveScenes();
    Physics::gravity = Vector3(0);
    Run(30);
    EXPECT_NEAR(ball->Position().y, 4, 1e-4f);
    SwitchScene({});
    Run(120);
    EXPECT_NEAR(ball->Position().y, .5f, .01f);
    EXPECT_NEAR(hanging->Position().y, 4, .01f);
    for (Ref<SceneObject> object : {floor->object, ball->object, hanging->object, grip->object})
        Destroy(object);
}
