#include "engine/physics/Physics.h"
#include "Bench.h"
#include "engine/data/Bones.h"
#include "engine/data/Resources.h"
#include "engine/physics/RagdollRig.h"

using namespace engine;

namespace {
// An arena of 300 colliders with twelve balls and four apes.
struct Arena {
    std::vector<Ref<RigidBody>> capsules;
    std::vector<Ref<RagdollRig>> rigs;

    Arena()
    {
        SwitchScene({});
        Frame::Run();
        Random random(1);
        Box({0, -.5f, 0}, {60, 1, 60});
        for (int i = 0; i < 299; ++i)
            Box({random.Range(-28.f, 28.f), .25f, random.Range(4.f, 28.f)}, {.5f, .5f, .5f});
        for (int i = 0; i < 12; ++i) {
            auto ball = At({i * 2 - 12, 1, -3})->Add<RigidBody>();
            ball->object->Add<SphereCollider>();
            ball->SetVelocity({0, 0, 1});
        }
        for (int i = 0; i < 4; ++i)
            AddApe({i * 2 - 4, .01f, -10});
        Step(30);
    }
    ~Arena()
    {
        SwitchScene({});
        Frame::Run();
    }

    static Ref<SceneObject> At(Vector3 place)
    {
        auto object = New<SceneObject>("Thing");
        object->transform().SetPosition(place);
        return object;
    }
    static void Box(Vector3 place, Vector3 size) { At(place)->Add<BoxCollider>()->size = size; }

    void AddApe(Vector3 place)
    {
        SceneObject& player = SceneObject::MakeDormant("Player");
        SceneObject& body = SceneObject::MakeDormant("Body", &player);
        auto bones = body.Add<Bones>();
        bones->Make(Resources::Load<Skeleton>("ape"));
        capsules.push_back(body.Add<RigidBody>());
        capsules.back()->mass = 16;
        capsules.back()->constraints = 16 | 32 | 64;
        auto shape = body.Add<CapsuleCollider>();
        shape->radius = .2f;
        shape->height = .8f;
        shape->center = {0, .4f, 0};
        rigs.push_back(SceneObject::MakeDormant("Ragdoll", &player).Add<RagdollRig>());
        rigs.back()->Build(*bones);
        player.transform().SetPosition(place);
        Wake(player);
    }

    double time = Time::game;
    void Step(int count = 1)
    {
        for (int i = 0; i < count; ++i)
            Physics::Advance(time += 1 / 60.);
    }
};
}

BENCH("physics step: 300 colliders, 12 balls, 4 apes running", "0.3 ms")
{
    Arena arena;
    float heading = 0;
    return bench::Milliseconds(bench::SecondsPerCall([&] {
        heading += 3;
        for (Ref<RigidBody> capsule : arena.capsules)
            capsule->SetVelocity(Euler(0, heading, 0) * Vector3(0, 0, 4));
        arena.Step();
    }));
}

BENCH("the same step with the apes limp in a heap", "0.3 ms")
{
    Arena arena;
    for (size_t i = 0; i < arena.rigs.size(); ++i) {
        arena.capsules[i]->object->SetActive(false);
        arena.rigs[i]->pinWeight = 0;
        for (const Muscle& muscle : arena.rigs[i]->muscles)
            muscle.body->SetPosition(muscle.body->Position() + Vector3(3 - i * 2, i * 1.2f, 0));
    }
    arena.Step(60);
    return bench::Milliseconds(bench::SecondsPerCall([&] {
        arena.rigs[0]->AddImpulse(RagdollMuscleGroup::Spine, {0, .01f, 0}); // keeps the apes from falling asleep
        arena.Step();
    }));
}

BENCH("a ray cast through the same arena", "1.5 µs")
{
    Arena arena;
    RayHit hit;
    return bench::Microseconds(bench::SecondsPerCall([&] { Physics::CastRay({-20, .3f, 10}, {1, 0, .1f}, hit); }));
}

BENCH("finding all its colliders within 20 m", "30 µs")
{
    Arena arena;
    return bench::Microseconds(bench::SecondsPerCall([&] { Physics::CollidersInSphere({0, 0, 10}, 20); }));
}
