#include "Fixture.h"

using namespace engine;

// A wobbling character: a capsule held at its feet by a hinge about the depth axis. The hinge is on an object of its own.
struct Pin : PhysicsTest {
    Ref<RigidBody> capsule;
    Ref<HingeJoint> hinge;

    void PinCapsule(float tilt, float strength, Ref<Transform> ground = {})
    {
        capsule = At("Capsule", {0, 0, 0})->Add<RigidBody>();
        capsule->mass = 16;
        capsule->constraints = 8 | 16 | 32;
        auto shape = capsule->object->Add<CapsuleCollider>();
        shape->radius = .2f;
        shape->height = .8f;
        shape->center = {0, .4f, 0};
        capsule->transform().SetRotation(Euler(0, 0, tilt));
        auto pin = At("Pin", {0, 0, 0}, ground);
        pin->SetActive(false);
        hinge = pin->Add<HingeJoint>();
        hinge->axis = {0, 0, 1};
        hinge->connectedBody = capsule;
        hinge->spring = {strength, 1, tilt};
        pin->SetActive(true);
    }
    float Tilt() const { return DeltaAngle(0, capsule->transform().EulerAngles().z); }
};

TEST_F(Pin, HingeTurnsCapsuleUprightFromAnyTilt)
{
    for (float tilt = -170; tilt <= 170; tilt += 20) {
        PinCapsule(tilt, 9000);
        EXPECT_NEAR(hinge->Angle(), 0, .01f);
        Run(2);
        EXPECT_GT(hinge->Angle() * tilt, 0) << tilt; // the capsule rotates by minus the hinge's angle
        Run(60);
        EXPECT_NEAR(hinge->Angle(), tilt, .1f);
        EXPECT_NEAR(Tilt(), 0, .1f) << tilt;
        EXPECT_LT(glm::length(capsule->Position()), .001f);
        Destroy(capsule->object);
        Destroy(hinge->object);
        Run();
    }
}

TEST_F(Pin, CapsuleSwaysOnWeakSpringAndStandsOnStrongOne)
{
    PinCapsule(0, 170 * 1.4f);
    capsule->AddForce({10, 0, 0}, ForceMode::Impulse, Space::Local);
    std::vector<int> passes; // frames in which the capsule passes the upright position
    float widest = 0, last = 0;
    for (int frame = 0; frame < 200; ++frame) {
        Run();
        widest = std::max(widest, std::abs(Tilt()));
        if (Tilt() * last < 0)
            passes.push_back(frame);
        last = Tilt();
    }
    EXPECT_NEAR(widest, 8, 2);
    EXPECT_NEAR((passes[2] - passes[0]) / 60.f, 2 * Pi / std::sqrt((170 * 1.4f - 16 * 9.81f * .4f) / 3.3f),
                .04f); // the period of a pendulum of that size

    hinge->spring.strength = 9000;
    Run(12);
    capsule->AddForce({10, 0, 0}, ForceMode::Impulse, Space::Local);
    for (int frame = 0; frame < 60; ++frame) {
        Run();
        EXPECT_LT(std::abs(Tilt()), 1.5f);
    }
}

TEST_F(Pin, CapsuleFollowsMovingGround)
{
    auto ground = At("Ground", {0, 0, 0});
    PinCapsule(0, 9000, ground->transform());
    for (double length : {1 / 60., 1 / 144., 1 / 50.})
        for (int frame = 0; frame < 60; ++frame) {
            ground->transform().SetPosition(ground->transform().Position() + Vector3(2, 1, 0) * length);
            Run(1, length);
            EXPECT_LT(glm::distance(capsule->transform().Position(), ground->transform().Position()), .07f) << length;
            EXPECT_LT(std::abs(Tilt()), 4);
        }
}
