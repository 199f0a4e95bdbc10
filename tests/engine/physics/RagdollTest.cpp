#include "engine/animation/Animator.h"
#include "engine/animation/Controller.h"
#include "engine/data/Bones.h"
#include "engine/data/Resources.h"
#include "engine/physics/RagdollRig.h"
#include "Fixture.h"

using namespace engine;

namespace {
// A player's ape: its animated body below a capsule, and the ragdoll beside it.
struct Ape {
    Ref<SceneObject> player;
    Ref<RigidBody> capsule;
    Ref<Bones> bones;
    Ref<RagdollRig> rig;
    Ref<Animator> animator;

    explicit Ape(Vector3 at, float size = 1)
    {
        SceneObject& top = SceneObject::MakeDormant("Player");
        SceneObject& body = SceneObject::MakeDormant("Body", &top);
        bones = body.Add<Bones>();
        bones->Make(Resources::Load<Skeleton>("ape"));
        animator = body.Add<Animator>();
        animator->SetController(Resources::Load<AnimatorController>("character"));
        capsule = body.Add<RigidBody>();
        capsule->mass = 16;
        capsule->constraints = 16 | 32 | 64;
        auto shape = body.Add<CapsuleCollider>();
        shape->radius = .2f;
        shape->height = .8f;
        shape->center = {0, .4f, 0};
        shape->material = PhysicsTest::Make<PhysicsMaterial>();
        shape->material->friction = 0;
        body.transform().SetLocalScale(Vector3(size));
        rig = SceneObject::MakeDormant("Ragdoll", &top).Add<RagdollRig>();
        rig->Build(*bones);
        top.transform().SetPosition(at);
        Wake(top);
        player = top;
    }

    void SetWeights(float muscle, float pin)
    {
        for (auto group : {RagdollMuscleGroup::Hips, RagdollMuscleGroup::Spine, RagdollMuscleGroup::Head, RagdollMuscleGroup::Arm,
                           RagdollMuscleGroup::Hand, RagdollMuscleGroup::Leg, RagdollMuscleGroup::Foot})
            rig->SetGroupWeights(group, muscle, pin);
    }
    void Run(float heading, float speed)
    {
        animator->SetTrigger("Running");
        capsule->transform().SetRotation(Euler(0, heading, 0));
        Vector3 velocity = Euler(0, heading, 0) * Vector3(0, 0, speed);
        velocity.y = capsule->Velocity().y;
        capsule->SetVelocity(velocity);
    }
    void Throw(Vector3 impulse)
    {
        rig->SetMode(RagdollRigMode::Active);
        capsule->kinematic = true;
        capsule->object->Get<CapsuleCollider>()->SetEnabled(false);
        SetWeights(.25f, 0);
        animator->SetTrigger("Flying");
        rig->AddImpulse(RagdollMuscleGroup::Spine, impulse);
    }
    void GetUp()
    {
        const Vector3 pelvis = rig->muscles[0].body->Position();
        capsule->transform().SetPosition({pelvis.x, .01f, pelvis.z});
        capsule->kinematic = false;
        capsule->object->Get<CapsuleCollider>()->SetEnabled(true);
        SetWeights(1, 1);
        rig->SetMode(RagdollRigMode::Kinematic);
        animator->SetTrigger("Landing");
    }

    // Positions of the bodies when their joints began to hold, each in the local space of the body that it is joined to.
    std::vector<Vector3> joined;
    void RememberJoints()
    {
        joined.clear();
        for (const Muscle& muscle : rig->muscles)
            if (auto above = muscle.joint->Get<Joint>()->connectedBody)
                joined.push_back(glm::conjugate(above->Rotation()) * (muscle.body->Position() - above->Position()));
    }
    // The largest distance of any body from its position in `joined`.
    float WidestGap() const
    {
        float widest = 0;
        size_t next = 0;
        for (const Muscle& muscle : rig->muscles)
            if (auto above = muscle.joint->Get<Joint>()->connectedBody)
                widest =
                    std::max(widest, glm::distance(muscle.body->Position(), above->Position() + above->Rotation() * joined.at(next++)));
        return widest;
    }
};
}

struct Ragdoll : PhysicsTest {
    // Combines every number of every body into one.
    static uint64_t Hash(std::span<const Ape> apes, uint64_t hash)
    {
        for (const Ape& ape : apes)
            for (const Muscle& muscle : ape.rig->muscles) {
                const Vector3 numbers[] = {muscle.body->Position(), muscle.body->Velocity(), muscle.target->transform().Position()};
                uint32_t words[9];
                std::memcpy(words, numbers, sizeof words);
                for (uint32_t word : words)
                    hash = (hash ^ word) * 1099511628211u;
            }
        return hash;
    }

    // Apes run in circles into each other, are thrown and get up again.
    uint64_t Simulate(int count, int frames)
    {
        SwitchScene({});
        PhysicsTest::Run();
        Random random(5);
        Box("Floor", {0, -.5f, 0}, {60, 1, 60});
        for (int i = 0; i < 4; ++i)
            Box("Wall", Euler(0, i * 90, 0) * Vector3(0, 5, 12), i % 2 ? Vector3(1, 10, 24) : Vector3(24, 10, 1));
        std::vector<Ape> apes;
        for (int i = 0; i < count; ++i)
            apes.emplace_back(Vector3(i * 2 - 3, .01f, 0));
        uint64_t hash = 14695981039346656037u;
        for (int frame = 0; frame < frames; ++frame) {
            for (int i = 0; i < count; ++i) {
                const int moment = (frame + i * 70) % 420;
                if (moment < 200)
                    apes[i].Run(frame * (1.5f + i * .2f), 6);
                else if (moment == 200)
                    apes[i].Throw({random.Range(-60.f, 60.f), random.Range(60.f, 100.f), random.Range(-60.f, 60.f)});
                else if (moment == 400)
                    apes[i].GetUp();
                else if (moment == 419)
                    apes[i].rig->SetMode(RagdollRigMode::Active);
            }
            PhysicsTest::Run();
            hash = Hash(apes, hash);
            for (const Ape& ape : apes)
                for (const Muscle& muscle : ape.rig->muscles) {
                    const Vector3 at = muscle.body->Position();
                    if (!(std::abs(at.x) < 14 && at.y > -.1f && std::abs(at.z) < 14))
                        ADD_FAILURE() << muscle.joint->name << " is at " << at.x << " " << at.y << " " << at.z << " in frame " << frame;
                }
        }
        return hash;
    }
};

TEST_F(Ragdoll, RagdollRunsFliesAndGetsUpSmoothly)
{
    Box("Floor", {0, -.5f, 0}, {200, 1, 200});
    Ape ape({0, .01f, 0});
    Run(30);
    for (int day = 0; day < 2; ++day) {
        for (int i = 0; i < 120; ++i) { // runs, turns and jumps: the ragdoll must not lag behind
            ape.Run(i * 3, 10);
            if (i % 50 == 20)
                ape.capsule->AddForce({0, 4, 0}, ForceMode::VelocityChange);
            Run();
            const Vector3 pelvis = ape.rig->muscles[0].body->Position() - ape.capsule->Position();
            EXPECT_LT(glm::length(Vector2(pelvis.x, pelvis.z)), .05f) << i;
        }
        for (int i = 0; i < 20; ++i) {
            ape.Run(0, 0);
            Run();
        }
        ape.RememberJoints();
        ape.Throw({0, 150, day == 0 ? 108 : -108}); // 185 newton seconds
        Run();
        EXPECT_NEAR(glm::length(ape.rig->muscles[1].body->Velocity()), 18.4f, 1.5f);
        for (int i = 0; i < 700; ++i) {
            if (i == 400)
                ape.SetWeights(0, 0);
            Run();
            EXPECT_LT(ape.WidestGap(), i < 100 ? .02f : .15f) << i;
            EXPECT_GT(ape.rig->muscles[0].body->Position().y, .05f) << i;
        }
        for (const Muscle& muscle : ape.rig->muscles)
            EXPECT_LT(glm::length(muscle.body->Velocity()), .05f) << muscle.joint->name;

        Vector3 seen = ape.rig->muscles[0].target->transform().Position();
        ape.GetUp();
        for (int i = 0; i < 40; ++i) {
            Run();
            const Vector3 now = ape.rig->muscles[0].target->transform().Position();
            EXPECT_LT(glm::distance(now, seen), .06f) << i; // the visible pose never jumps
            EXPECT_GT(now.y, .1f);
            seen = now;
        }
        EXPECT_NEAR(seen.y, .4f, .04f);
        ape.rig->SetMode(RagdollRigMode::Active);
    }
}

TEST_F(Ragdoll, RagdollRunsSmoothlyAtAnyFrameRate)
{
    Box("Floor", {0, -.5f, 0}, {200, 1, 200});
    Ape ape({0, .01f, 0});
    ape.animator->SetEnabled(false); // the pelvis moves only because the ape runs
    for (double length : {1 / 60., 1 / 50., 1 / 144.})
        for (int frame = 0; frame < 150; ++frame) {
            const Vector3 seen = ape.rig->muscles[0].target->transform().Position();
            const Vector3 head = ape.rig->muscles[14].joint->transform().Position();
            ape.Run(0, 6);
            Run(1, length);
            if (frame < 5)
                continue;
            EXPECT_NEAR((ape.rig->muscles[0].target->transform().Position().z - seen.z) / length, 6, .1f) << 1 / length << " " << frame;
            EXPECT_NEAR((ape.rig->muscles[14].joint->transform().Position().z - head.z) / length, 6, .1f) << 1 / length << " " << frame;
        }
}

TEST_F(Ragdoll, RagdollStartsAtPositionAndSizeOfItsBones)
{
    Ape ape({0, .01f, 0}, 1.5f);
    ape.player->SetActive(false);
    ape.capsule->transform().SetPosition({0, 30, 0});
    ape.player->SetActive(true);
    Run(2);
    const Bounds head = ape.rig->muscles[14].colliders[0]->WorldBounds();
    EXPECT_NEAR(head.extents.x, .33f, .001f);
    EXPECT_NEAR(head.center.y, 30 + 1.5f * (.77f + .21f), .1f);
    for (const Muscle& muscle : ape.rig->muscles)
        EXPECT_LT(glm::length(muscle.body->Velocity()), 2) << muscle.joint->name;
}

TEST_F(Ragdoll, RotatingVisibleRagdollDoesNotChangeItsFlight)
{
    std::vector<Vector3> places[2];
    for (bool isTurned : {false, true}) {
        Ape ape({0, 20, 0});
        ape.rig->AddImpulse(RagdollMuscleGroup::Spine, {20, 30, 0});
        ape.rig->shownRotation = isTurned ? AngleAxis(120, Up) : Quaternion(1, 0, 0, 0);
        Run(30);
        for (const Muscle& muscle : ape.rig->muscles)
            places[isTurned].push_back(muscle.body->Position());
        const Muscle& pelvis = ape.rig->muscles[0];
        const Quaternion seen = pelvis.target->transform().Rotation(), expected = ape.rig->shownRotation * pelvis.body->Rotation();
        EXPECT_GT(std::abs(glm::dot(seen, expected)), .99f);
    }
    for (size_t i = 0; i < places[0].size(); ++i)
        EXPECT_LT(glm::distance(places[0][i], places[1][i]), .01f) << i;
}

TEST_F(Ragdoll, RagdollFollowsTeleportedPlayer)
{
    Ape ape({0, .01f, 0});
    ape.capsule->usesGravity = false;
    Run(10);
    for (bool isWholePlayer : {false, true}) {
        const Vector3 there(1000, 50, isWholePlayer ? 3 : 0);
        isWholePlayer ? ape.player->transform().SetPosition(there - ape.capsule->transform().LocalPosition())
                      : ape.capsule->transform().SetPosition(there);
        Run();
        for (const Muscle& muscle : ape.rig->muscles) {
            EXPECT_LT(glm::distance(muscle.body->Position(), there), 1.3f) << muscle.joint->name;
            EXPECT_LT(glm::length(muscle.body->Velocity()), 2) << muscle.joint->name;
        }
    }
}

// Levels move players far away and then to their start positions, all before the first physics step.
TEST_F(Ragdoll, RagdollIsAtLastPositionSetBeforeFirstStep)
{
    const Ape ape({0, 0, 0});
    RayHit hit;
    ape.player->transform().SetPosition({1000, -1000, 1000});
    Physics::CastRay({0, 9, 0}, -Up, hit); // queries flush pending transform writes
    ape.player->transform().SetPosition({-3, 0, 0});
    const Vector3 pelvis = ape.rig->muscles[0].body->Position();
    EXPECT_LT(glm::distance(pelvis, Vector3(-3, .4f, 0)), .2f) << pelvis.x << " " << pelvis.y << " " << pelvis.z;
    Run(1);
    EXPECT_LT(glm::distance(ape.rig->muscles[0].body->Position(), Vector3(-3, .4f, 0)), .2f);
}

// Levels begin near the origin. A rig that has not been drawn yet has no previous pose, so it must not blend from the origin.
TEST_F(Ragdoll, RagdollIsDrawnAtItsPositionFromFirstFrame)
{
    const Ape ape({2, .01f, 0});
    ape.rig->SetMode(RagdollRigMode::Kinematic);
    Run(1);
    EXPECT_NEAR(ape.rig->muscles[0].target->transform().Position().x, 2, .1f);
}

TEST_F(Ragdoll, RagdollSimulationIsDeterministic)
{
    const uint64_t hash = Simulate(4, 3600);
    EXPECT_EQ(Simulate(4, 3600), hash);
    RecordProperty("hash", std::to_string(hash));
}
