#include "Fixture.h"

using namespace engine;

namespace {
struct BounceRecorder : Component {
    int starts = 0;
    float arrived = 0;
    void OnContactStart(const Contact& contact) override
    {
        ++starts;
        arrived = contact.relativeVelocity.y;
    }
};

Ref<Mesh> FlatMesh(uint32_t tiles)
{
    auto mesh = PhysicsTest::Make<Mesh>();
    for (uint32_t z = 0; z <= tiles; ++z)
        for (uint32_t x = 0; x <= tiles; ++x)
            mesh->vertices.push_back({x, 0, z});
    for (uint32_t z = 0; z < tiles; ++z)
        for (uint32_t x = 0; x < tiles; ++x) {
            const uint32_t a = z * (tiles + 1) + x, b = a + 1, c = a + tiles + 1, d = c + 1;
            mesh->triangles.insert(mesh->triangles.end(), {a, c, b, b, c, d});
        }
    return mesh;
}
}

using Exactness = PhysicsTest;

TEST_F(Exactness, BallsBounceWithFullSpeedAndOneContact)
{
    Box("Floor", {0, -.5f, 0}, {1000, 1, 20});
    std::vector<Ref<BounceRecorder>> balls;
    for (int i = 0; i < 100; ++i)
        balls.push_back(Ball("Ball", {i * 2 - 100, 1 + i * .0713f, 0}, .3f, 1)->object->Add<BounceRecorder>());
    std::vector<float> back(100);
    for (int frame = 0; frame < 100; ++frame) {
        Run();
        for (int i = 0; i < 100; ++i)
            if (balls[i]->starts == 1)
                back[i] = std::max(back[i], balls[i]->object->Get<RigidBody>()->Velocity().y);
    }
    for (int i = 0; i < 100; ++i) {
        EXPECT_GT(back[i], balls[i]->arrived * .95f) << i;
        EXPECT_LT(back[i], balls[i]->arrived * 1.02f) << i;
        if (i > 25)
            EXPECT_EQ(balls[i]->starts, 1) << i;
    }
}

TEST_F(Exactness, SlidingBodyNeverHopsAtTileEdges)
{
    for (int i = 0; i < 60; ++i)
        for (int j = 0; j < 3; ++j)
            Box("Tile", {i, -.1f, j - 1}, {1, .2f, 1});
    At("Ground", {0, 0, 20})->Add<MeshCollider>()->mesh = FlatMesh(60);
    for (float z : {0.f, .3f, .5f, 25.f, 25.5f, 25.77f}) {
        auto body = At("Capsule", {1, .4f, z})->Add<RigidBody>();
        body->constraints = 16 | 32 | 64;
        auto capsule = body->object->Add<CapsuleCollider>();
        capsule->radius = .2f;
        capsule->height = .8f;
        capsule->material = PhysicsTest::Make<PhysicsMaterial>();
        capsule->material->friction = 0;
        body->SetVelocity({6, 0, 0});
        float highest = 0, lowest = 1;
        for (int i = 0; i < 400; ++i) {
            Run();
            highest = std::max(highest, body->Position().y);
            lowest = std::min(lowest, body->Position().y);
        }
        EXPECT_LT(highest, .401f) << z;
        EXPECT_GT(lowest, .396f) << z;
        EXPECT_NEAR(body->Velocity().x, 6, .01f) << z;
        Destroy(body->object);
    }
}

TEST_F(Exactness, FastBodiesDoNotFallThroughThinFloor)
{
    Box("Floor", {0, -.05f, 0}, {100, .1f, 100});
    std::vector<Ref<RigidBody>> bodies;
    for (int i = 0; i < 90; ++i) {
        auto body = At("Fast", {i % 10 * 3 - 15, 5 + i * .0371f, i / 10 * 3 - 9})->Add<RigidBody>();
        if (i % 3 == 0)
            body->object->Add<SphereCollider>()->radius = .1f;
        else if (i % 3 == 1) {
            auto capsule = body->object->Add<CapsuleCollider>();
            capsule->radius = .06f;
            capsule->height = .2f;
        } else
            body->object->Add<BoxCollider>()->size = Vector3(.2f, .3f, .1f);
        body->SetVelocity({0, -30, 0});
        bodies.push_back(body);
    }
    Run(120);
    for (Ref<RigidBody> body : bodies)
        EXPECT_GT(body->Position().y, 0) << body->object->Components()[2]->type.info->name();
}
