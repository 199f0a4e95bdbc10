#include "engine/data/Bones.h"
#include "engine/data/Resources.h"
#include "engine/physics/RagdollRig.h"
#include "Fixture.h"

using namespace engine;

// Step hooks and contacts do anything to anything: create, destroy, toggle, reparent, join, change every field. The sanitizers find
// references that are kept too long, and the same seed must give the same world.
namespace {
struct RandomChanger : Component {
    static inline Random random;
    static inline int left; // actions left in this frame

    static Ref<SceneObject> Any()
    {
        const auto roots = SceneRoots();
        if (roots.empty())
            return {};
        SceneObject* at = roots[random.Range(0, roots.size())];
        while (!at->Children().empty() && random.Value() < .7f)
            at = at->Children()[random.Range(0, at->Children().size())];
        return at;
    }
    template<class T>
    static Ref<T> AnyOf()
    {
        const std::vector<Ref<T>> all = FindAll<T>(true);
        return all.empty() ? nullptr : all[random.Range(0, all.size())];
    }

    static void ChangeSomething()
    {
        if (--left < 0)
            return;
        const Ref<SceneObject> any = Any();
        auto body = AnyOf<RigidBody>();
        auto collider = AnyOf<Collider>();
        switch (random.Range(0, 26)) {
        case 0:
        case 1:
        case 2:
        case 3: {
            auto made = PhysicsTest::At("Made", random.InSphere() * 4, random.Value() < .4f && any ? any->transform() : Ref<Transform>());
            made->Add<RandomChanger>();
            if (random.Value() < .7f)
                made->Add<RigidBody>();
            random.Value() < .5f ? void(made->Add<SphereCollider>()) : void(made->Add<BoxCollider>());
            break;
        }
        case 4:
        case 5:
        case 6:
            if (any && any->name != "Floor")
                Destroy(any);
            break;
        case 7:
        case 8:
            if (any && any->name != "Floor")
                any->SetActive(!any->OwnActive());
            break;
        case 9:
            if (const Ref<SceneObject> other = Any(); any && other && !other->transform().IsBelow(any->transform()))
                any->transform().SetParent(other->transform());
            break;
        case 10:
            if (any)
                any->transform().SetParent(nullptr);
            break;
        case 11:
            if (body) {
                auto joint = body->object->Add<HingeJoint>();
                joint->connectedBody = AnyOf<RigidBody>();
                joint->spring.strength = random.Range(0.f, 1000.f);
            }
            break;
        case 12:
            if (any)
                any->Add<Joint>()->connectedBody = body;
            break;
        case 13:
            if (auto joint = AnyOf<Joint>())
                Destroy(joint);
            break;
        case 14:
            if (body && !body->object->name.starts_with("b_"))
                Destroy(body);
            break;
        case 15:
            if (body)
                body->kinematic = !body->kinematic;
            break;
        case 16:
            if (collider)
                collider->trigger = !collider->trigger;
            break;
        case 17:
            if (auto other = AnyOf<Collider>(); other && collider)
                Physics::IgnorePair(*collider, *other, random.Value() < .7f);
            break;
        case 18:
            if (auto sphere = AnyOf<SphereCollider>())
                sphere->radius = random.Range(.1f, .8f);
            break;
        case 19:
            if (any)
                any->transform().SetLocalScale(Vector3(random.Range(.5f, 1.5f), random.Range(.5f, 1.5f), 1));
            break;
        case 20:
            if (body)
                body->AddForceAt(random.InSphere() * 5, random.InSphere(), ForceMode::Impulse);
            break;
        case 21:
            if (body)
                body->SetCenterOfMass(random.InSphere());
            break;
        case 22:
            if (collider)
                collider->SetEnabled(!collider->IsEnabled());
            break;
        case 23:
            if (auto rig = AnyOf<RagdollRig>())
                rig->SetMode(static_cast<RagdollRigMode>(random.Range(0, 3)));
            break;
        case 24:
            if (auto rig = AnyOf<RagdollRig>())
                rig->SetGroupWeights(static_cast<RagdollMuscleGroup>(random.Range(0, 7)), random.Value(), random.Value() < .5f);
            break;
        case 25:
            Physics::CollidersInSphere(random.InSphere() * 3, 1);
            if (body)
                random.Value() < .5f ? body->Sleep() : body->SetPosition(random.InSphere() * 4);
            break;
        }
    }
    void OnPhysicsStep() override { ChangeSomething(); }
    void OnContactStart(const Contact&) override { ChangeSomething(); }
    void OnContactEnd(const Contact&) override { ChangeSomething(); }
    void OnTriggerEnter(Collider&) override { ChangeSomething(); }
    void OnTriggerExit(Collider&) override { ChangeSomething(); }
};
}

struct RandomTest : PhysicsTest {
    std::string Simulate(uint64_t seed)
    {
        SwitchScene({});
        Run();
        RandomChanger::random = Random(seed);
        Box("Floor", {0, -5, 0}, {40, 1, 40});
        for (int i = 0; i < 2; ++i) {
            SceneObject& player = SceneObject::MakeDormant("Player");
            auto bones = SceneObject::MakeDormant("Body", &player).Add<Bones>();
            bones->Make(Resources::Load<Skeleton>("ape"));
            bones->object->Add<RigidBody>();
            bones->object->Add<CapsuleCollider>();
            SceneObject::MakeDormant("Ragdoll", &player).Add<RagdollRig>()->Build(*bones);
            Wake(player);
        }
        std::string places;
        for (int frame = 0; frame < 400; ++frame) {
            RandomChanger::left = 6;
            if (FindAll<RandomChanger>().size() < 15)
                for (int i = 0; i < 4; ++i)
                    RandomChanger::ChangeSomething();
            Run(1, frame % 3 ? 1 / 60. : 1 / 45.);
            for (const Ref<RigidBody>& body : FindAll<RigidBody>())
                EXPECT_TRUE(IsFinite(body->Position()) && IsFinite(body->Velocity())) << seed << " " << frame;
        }
        for (const Ref<RigidBody>& body : FindAll<RigidBody>())
            places += Format("{0} {1} {2}\n", body->Position().x, body->Position().y, body->Position().z);
        return places;
    }
};

TEST_F(RandomTest, RandomChangesKeepPhysicsFiniteAndRepeatable)
{
    for (uint64_t seed = 1; seed <= 12; ++seed) {
        const std::string places = Simulate(seed);
        EXPECT_EQ(Simulate(seed), places) << seed;
    }
}
