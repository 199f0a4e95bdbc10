#include "Fixture.h"

using namespace engine;

using Queries = PhysicsTest;

// Casts at every shape from every side, near and far. Each hit must be where small steps along the line find the surface.
TEST_F(Queries, RayAndSphereCastsHitSurfacesAtAnyDistance)
{
    Random random(3);
    auto mesh = PhysicsTest::Make<Mesh>();
    mesh->vertices = {{-.5f, -.5f, -.5f}, {.5f, -.5f, -.5f}, {0, -.5f, .6f}, {0, .7f, 0}};
    mesh->triangles = {0, 1, 2, 0, 3, 1, 1, 3, 2, 2, 3, 0};
    for (int kind = 0; kind < 4; ++kind) {
        auto object = At("Target", random.InSphere() * 3);
        object->transform().SetRotation(random.Rotation());
        object->transform().SetLocalScale(kind == 2 ? Vector3(1, 2, .5f) : Vector3(1));
        Ref<Collider> target;
        if (kind == 0)
            target = object->Add<SphereCollider>();
        else if (kind == 1)
            target = object->Add<CapsuleCollider>();
        else if (kind == 2)
            target = object->Add<BoxCollider>();
        else {
            auto triangles = object->Add<MeshCollider>();
            triangles->mesh = mesh;
            target = triangles;
        }
        int hits = 0;
        for (int i = 0; i < 300; ++i) {
            const float far = i % 3 == 0 ? 3 : i % 3 == 1 ? 50 : 3000, radius = i % 2 * .3f;
            const Vector3 from = object->transform().Position() + random.OnSphere() * far;
            const Vector3 direction = Normalize(object->transform().Position() + random.InSphere() * .8f - from);
            RayHit hit;
            if (!(radius > 0 ? Physics::CastSphere(from, radius, direction, hit) : Physics::CastRay(from, direction, hit)))
                continue;
            ++hits;
            EXPECT_EQ(hit.collider, target);
            EXPECT_NEAR(glm::length(hit.normal), 1, 1e-4f);
            EXPECT_LT(glm::dot(hit.normal, direction), .01f);
            const float rounding = .0005f + far * 1e-6f;
            EXPECT_LT(glm::distance(from + direction * hit.distance, hit.point + hit.normal * radius), rounding);
            // The point is on the surface, and nothing blocks the path to it.
            EXPECT_TRUE(Physics::CollidersInSphere(hit.point, .001f + rounding).size()) << kind << " from " << far;
            if (radius > 0)
                EXPECT_TRUE(Physics::CollidersInSphere(from + direction * (hit.distance - .002f - rounding), radius).empty())
                    << kind << " from " << far;
        }
        EXPECT_GT(hits, 100) << kind;
        Destroy(object);
        Run();
    }
}

TEST_F(Queries, CastsFromInsideOrBehindSurfacesHitNothing)
{
    RayHit hit;
    auto box = Box("Box", {0, 0, 0}, {2, 2, 2});
    EXPECT_FALSE(Physics::CastRay({0, 0, 0}, Up, hit));
    EXPECT_TRUE(Physics::CastRay({0, 1.005f, 0}, -Up, hit)); // a little above its top
    EXPECT_NEAR(hit.distance, .005f, 1e-4f);
    EXPECT_FALSE(Physics::CastSphere({0, 1.2f, 0}, .5f, -Up, hit));
    box->object->SetActive(false);

    auto mesh = PhysicsTest::Make<Mesh>();
    mesh->vertices = {{0, 0, 0}, {0, 0, 4}, {4, 0, 0}};
    mesh->uv[0] = {{0, 0}, {0, 1}, {1, 0}};
    mesh->triangles = {0, 1, 2};
    auto triangle = At("Triangle", {0, 0, 0})->Add<MeshCollider>();
    triangle->mesh = mesh;
    ASSERT_TRUE(Physics::CastRay({1, 5, 2}, -Up, hit));
    EXPECT_NEAR(hit.textureCoordinate.x, .25f, 1e-3f);
    EXPECT_NEAR(hit.textureCoordinate.y, .5f, 1e-3f);
    EXPECT_FALSE(Physics::CastRay({1, -5, 2}, Up, hit));
    triangle->transform().SetLocalScale({-1, 1, 1}); // a mirrored triangle still faces up
    ASSERT_TRUE(Physics::CastRay({-1, 5, 2}, -Up, hit));
    EXPECT_NEAR(hit.textureCoordinate.y, .5f, 1e-3f);
    EXPECT_NEAR(hit.normal.y, 1, 1e-4f);
    EXPECT_FALSE(Physics::CastRay({-1, -5, 2}, Up, hit));
}

TEST_F(Queries, QueriesSeeChangesOfSameFrame)
{
    RayHit hit;
    auto parent = At("Parent", {0, 0, 0});
    auto box = At("Box", {0, 0, 0}, parent->transform())->Add<BoxCollider>();
    auto ball = Ball("Ball", {0, 3, 0});
    Run(1);
    parent->transform().SetPosition({50, 0, 0});
    EXPECT_EQ(Physics::CollidersInSphere({50, 0, 0}, .1f).size(), 1);
    EXPECT_TRUE(Physics::CollidersInSphere({0, 0, 0}, 1).empty());
    box->size = Vector3(20);
    EXPECT_EQ(Physics::CollidersInSphere({41, 0, 0}, .1f).size(), 1);
    ball->transform().SetPosition({-50, 0, 0});
    EXPECT_TRUE(Physics::CastLine({-50, 9, 0}, {-50, 0, 0}, hit));
    EXPECT_NEAR(hit.point.y, .5f, .001f);
    ball->transform().SetParent(parent->transform());
    parent->transform().SetPosition({50, 30, 0});
    EXPECT_EQ(Physics::CollidersInBox({-50, 30, 0}, Vector3(.2f)).size(), 1);
    ball->object->layer = Layer("Wall");
    EXPECT_TRUE(Physics::CollidersInSphere({-50, 30, 0}, .1f, LayerMask::Of({"Default"})).empty());
    ball->object->Get<Collider>()->trigger = true;
    EXPECT_TRUE(Physics::CollidersInSphere({-50, 30, 0}, .1f, AllLayers, Triggers::Ignore).empty());
    EXPECT_EQ(Physics::CollidersInSphere({-50, 30, 0}, .1f).size(), 1);
}

TEST_F(Queries, HitsAreSortedByDistanceAndLimitedByBuffer)
{
    for (int i = 0; i < 9; ++i)
        Box("Box", {(i * 4) % 9, 0, 0}, {.5f, 1, 1});
    const std::vector<RayHit> hits = Physics::CastRayAll({-5, 0, 0}, Right);
    ASSERT_EQ(hits.size(), 9);
    for (int i = 0; i < 9; ++i)
        EXPECT_NEAR(hits[i].distance, i + 4.75f, 1e-4f);
    std::array<Ref<Collider>, 4> buffer;
    EXPECT_EQ(Physics::CollidersInSphere({4, 0, 0}, 50, buffer), 4);
    EXPECT_EQ(Physics::CollidersInBox({4, 0, 0}, {1.9f, .1f, .1f}, Euler(0, 20, 0)).size(), 3);
}
