#include "Fixture.h"

using namespace engine;

using Joints = PhysicsTest;

static Vector3 AnglesOf(Ref<RigidBody> body)
{
    const Vector3 angles = body->transform().EulerAngles();
    return {DeltaAngle(0, angles.x), DeltaAngle(0, angles.y), DeltaAngle(0, angles.z)};
}

TEST_F(Joints, JointRotationStopsAtLimitsOfEachAxis)
{
    auto parent = Ball("Parent", {0, 0, 0}, .1f);
    parent->kinematic = true;
    const Limits limits[3] = {{-80, 30}, {-20, 50}, {-35, 10}};
    for (int axis = 0; axis < 3; ++axis)
        for (int sign : {-1, 1}) {
            auto limb = Ball("Limb", {0, 1, 0}, .1f);
            limb->usesGravity = false;
            auto joint = limb->object->Add<Joint>();
            joint->motionX = axis == 0 ? JointMotion::Limited : JointMotion::Locked;
            joint->motionY = axis == 1 ? JointMotion::Limited : JointMotion::Locked;
            joint->motionZ = axis == 2 ? JointMotion::Limited : JointMotion::Locked;
            joint->limitsX = limits[0];
            joint->limitsY = limits[1];
            joint->limitsZ = limits[2];
            joint->connectedBody = parent;
            Vector3 torque(0), expected(0);
            torque[axis] = sign * .02f;
            expected[axis] = sign < 0 ? limits[axis].min : limits[axis].max;
            for (int i = 0; i < 200; ++i) {
                limb->AddTorque(torque);
                Run();
            }
            EXPECT_LT(glm::distance(AnglesOf(limb), expected), 1) << axis << " " << sign;
            EXPECT_LT(glm::distance(limb->Position(), Vector3(0, 1, 0)), .001f);
            Destroy(limb->object);
            Run();
        }
}

// An ape hangs by its hand on a grip without a body, until the grip lets go.
TEST_F(Joints, JointPullsBodyInHoldsAndReleasesIt)
{
    auto grip = At("Grip", {0, 10, 0});
    auto joint = grip->Add<Joint>();
    auto ape = Ball("Ape", {2.5f, 10, 0}, .2f);
    ape->mass = 10;
    ape->drag = 1; // damps the swing
    joint->automaticAnchor = false;
    joint->connectedAnchor = {0, .3f, 0};
    joint->connectedBody = ape;
    float farthest = 0;
    for (int i = 0; i < 900; ++i) {
        Run();
        farthest = std::max(farthest, glm::distance(ape->Position(), {0, 10, 0}));
    }
    EXPECT_LT(farthest, 2.6f);
    EXPECT_NEAR(glm::distance(ape->Position(), {0, 10, 0}), .3f, .01f);

    grip->transform().SetPosition({1, 10, 0}); // the grip glides there and pulls the ape along
    Run(60);
    EXPECT_NEAR(glm::distance(ape->Position(), {1, 10, 0}), .3f, .02f);
    joint->connectedBody = nullptr;
    Run(60);
    EXPECT_LT(ape->Position().y, 7);
}

TEST_F(Joints, JointHoldsOnlyWhileActiveAndPreventsCollision)
{
    auto post = Box("Post", {0, 0, 0}, {1, 1, 1})->object->Add<RigidBody>();
    post->kinematic = true;
    auto arm = Ball("Arm", {0, .4f, 0}, .3f); // inside the post
    auto joint = At("Joint", {0, .4f, 0})->Add<Joint>();
    joint->object->SetActive(false);
    joint->connectedBody = arm;
    auto own = arm->object->Add<Joint>();
    own->connectedBody = post;
    Run(60);
    EXPECT_LT(glm::distance(arm->Position(), Vector3(0, .4f, 0)), .01f);
    own->SetEnabled(false);
    joint->object->SetActive(true);
    arm->object->layer = Layer("NoCollision");
    Run(60);
    EXPECT_LT(glm::distance(arm->Position(), Vector3(0, .4f, 0)), .01f);
    joint->object->SetActive(false);
    Run(60);
    EXPECT_LT(arm->Position().y, -1);
}
