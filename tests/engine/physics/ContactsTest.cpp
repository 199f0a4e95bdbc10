#include "Fixture.h"

using namespace engine;

namespace {
// Records its object's callbacks: "Ape+Floor" on enter, "Ape-Floor" on exit, triggers in brackets. Stays are only counted.
struct Listener : Component {
    static inline std::string heard;
    static inline int stays;
    std::function<void()> then;

    void Write(char sign, std::string other)
    {
        heard += object->name + sign + other + ' ';
        if (then)
            then();
    }
    void OnContactStart(const Contact& contact) override { Write('+', contact.collider->object->name); }
    void OnContactStay(const Contact&) override { ++stays; }
    void OnContactEnd(const Contact& contact) override { Write('-', contact.collider->object->name); }
    void OnTriggerEnter(Collider& other) override { Write('+', "(" + other.object->name + ")"); }
    void OnTriggerStay(Collider&) override { ++stays; }
    void OnTriggerExit(Collider& other) override { Write('-', "(" + other.object->name + ")"); }
};
}

struct Contacts : PhysicsTest {
    Contacts() { Heard(); }
    static std::string Heard()
    {
        Listener::stays = 0;
        return std::exchange(Listener::heard, {});
    }
    template<class T>
    static Ref<T> Listens(Ref<T> component)
    {
        component->object->template Add<Listener>();
        return component;
    }
    static Ref<BoxCollider> Zone(std::string name, Vector3 place, Vector3 size)
    {
        auto zone = Listens(Box(std::move(name), place, size));
        zone->trigger = true;
        return zone;
    }
};

TEST_F(Contacts, BothObjectsGetContactStartAndEndOnce)
{
    Listens(Box("Floor", {0, -.5f, 0}, {4, 1, 4}));
    auto ball = Listens(Ball("Ball", {0, .6f, 0}));
    Run(30);
    EXPECT_EQ(Heard(), "Floor+Ball Ball+Floor ");
    Run(300); // by now, the ball sleeps
    EXPECT_TRUE(ball->IsAsleep());
    EXPECT_EQ(Listener::stays, 600);
    EXPECT_EQ(Heard(), "");
    ball->SetPosition({0, 5, 0});
    Run(4);
    EXPECT_EQ(Heard(), "Floor-Ball Ball-Floor ");
}

TEST_F(Contacts, TriggerReparentedInHandlerFollowsNewBody)
{
    const auto holder = Ball("Holder", {0, 5, 0}), other = Ball("Other", {0, 3, 0});
    const auto hand = At("Hand", {0, 3, 0});
    hand->transform().SetParent(other->transform());
    const auto item = Zone("Item", {0, 5, 0}, Vector3(1));
    item->transform().SetParent(holder->transform());
    item->object->Get<Listener>()->then = [&] { item->transform().SetParent(hand->transform(), false); };
    other->kinematic = true;
    Run(60);
    EXPECT_EQ(item->transform().Position(), other->Position());
}

TEST_F(Contacts, RotatingTriggerReportsBoxExactlyOnce)
{
    Box("Post", {0, 0, -3}, Vector3(1))->object->Add<RigidBody>()->kinematic = true;
    const auto door = Zone("Door", Vector3(0), {4, 1, .2f});
    door->center = {2, 0, 0};
    for (int turn = 60; turn < 120; ++turn) { // around 90 degrees, the door points at the post
        door->transform().SetRotation(AngleAxis(turn, Up));
        Run();
    }
    EXPECT_EQ(Heard(), "Door+(Post) Door-(Post) ");
}

TEST_F(Contacts, TriggerDetectsTriggersKinematicAndSleepingBodies)
{
    Box("Floor", {0, -.5f, 0}, {20, 1, 20});
    auto sleeper = Ball("Sleeper", {0, .5f, 0});
    auto held = Ball("Held", {1, 3, 0});
    held->Sleep();
    auto flag = Ball("Flag", {-1, 1, 0});
    flag->kinematic = true;
    flag->object->Get<SphereCollider>()->trigger = true;
    Run(200);
    EXPECT_TRUE(sleeper->IsAsleep());
    EXPECT_NEAR(held->Position().y, 3, 1e-4f);

    auto zone = Zone("Zone", {0, 2, 0}, {8, 8, 8}); // the floor has no body, so the zone does not report it
    Run(2);
    EXPECT_EQ(Heard(), "Zone+(Sleeper) Zone+(Held) Zone+(Flag) ");
    EXPECT_TRUE(held->IsAsleep());
    zone->object->SetActive(false); // disabling sends no exit events
    Run(4);
    zone->object->SetActive(true);
    Run(2);
    EXPECT_EQ(Heard(), "Zone+(Sleeper) Zone+(Held) Zone+(Flag) ");
    zone->SetEnabled(false);
    Run(4);
    EXPECT_EQ(Heard(), "");
    zone->SetEnabled(true);
    Run(2);
    EXPECT_EQ(Heard(), "Zone+(Sleeper) Zone+(Held) Zone+(Flag) ");
    sleeper->object->layer = Layer("NoCollision");
    Run(4);
    EXPECT_EQ(Heard(), "Zone-(Sleeper) ");
    Run(10);
    EXPECT_EQ(Listener::stays, 2 * 10);
}

TEST_F(Contacts, IgnoredPairEndsContactAndFallsThrough)
{
    auto floor = Listens(Box("Floor", {0, -.5f, 0}, {4, 1, 4}));
    auto ball = Ball("Ball", {0, .5f, 0});
    auto other = Ball("Other", {1.2f, .5f, 0});
    Run(200);
    EXPECT_EQ(Heard(), "Floor+Ball Floor+Other ");
    Physics::IgnorePair(*floor, *ball->object->Get<Collider>());
    Run(30);
    EXPECT_EQ(Heard(), "Floor-Ball ");
    EXPECT_LT(ball->Position().y, 0);
    EXPECT_NEAR(other->Position().y, .5f, .001f);
    Physics::IgnorePair(*ball->object->Get<Collider>(), *floor, false);
    ball->SetPosition({0, .5f, 0});
    Run(3);
    EXPECT_EQ(Heard(), "Floor+Ball ");
}

TEST_F(Contacts, ContactsAreReportedForEachColliderOfBody)
{
    auto floor = Listens(Box("Floor", {0, -.5f, 0}, {8, 1, 8}));
    auto body = Listens(At("Shield", {0, .5f, 0})->Add<RigidBody>());
    body->constraints = 16 | 32 | 64;
    std::vector<Ref<Collider>> feet;
    for (float x : {-1, 1}) {
        auto foot = At(x < 0 ? "Left" : "Right", {x, .5f, 0}, body->transform())->Add<SphereCollider>();
        feet.push_back(Listens(foot));
    }
    Run(10);
    EXPECT_EQ(Heard(), "Floor+Left Left+Floor Shield+Floor Floor+Right Right+Floor Shield+Floor ");
    Physics::IgnorePair(*floor, *feet[0]);
    Run(10);
    EXPECT_EQ(Heard(), "Floor-Left Left-Floor Shield-Floor ");
    EXPECT_NEAR(body->Position().y, .5f, .01f); // rests on the other foot
    feet[1]->SetEnabled(false);
    Run(10);
    EXPECT_EQ(Heard(), "");
    EXPECT_LT(body->Position().y, .45f);
}

TEST_F(Contacts, TriggerDeactivatedInHandlerReportsNothingMore)
{
    auto banana = Zone("Banana", {0, 0, 0}, {1, 1, 1});
    banana->object->Get<Listener>()->then = [=] { banana->object->SetActive(false); };
    for (int i = 0; i < 5; ++i)
        Listens(Ball("Limb", {0, i * .01f, 0}, .1f))->kinematic = true;
    Run(5);
    EXPECT_EQ(Heard(), "Banana+(Limb) ");
}

TEST_F(Contacts, TriggerReportsExitsThenEntersThenStays)
{
    const auto sensor = Zone("Sensor", {0, 0, 0}, {2, 2, 2});
    auto staying = Ball("Staying", {0, 0, 0}, .1f), going = Ball("Going", {0, .5f, 0}, .1f), coming = Ball("Coming", {0, 5, 0}, .1f);
    for (Ref<RigidBody> ball : {staying, going, coming})
        ball->kinematic = true;
    Run(3);
    EXPECT_EQ(Heard(), "Sensor+(Staying) Sensor+(Going) ");
    going->SetPosition({0, 9, 0});
    Run();
    coming->SetPosition({0, .5f, 0});
    Listener::stays = 0;
    sensor->object->Get<Listener>()->then = [] { EXPECT_EQ(Listener::stays, 0); };
    Run();
    EXPECT_EQ(Listener::stays, 1);
    EXPECT_EQ(Heard(), "Sensor-(Going) Sensor+(Coming) ");
}

TEST_F(Contacts, ContactsReportSpeedNormalAndImpulse)
{
    struct Measure : Component {
        Vector3 speed, normal, impulse;
        Ref<SceneObject> other;
        void OnContactStart(const Contact& contact) override
        {
            speed = contact.relativeVelocity;
            normal = contact.points[0].normal;
            impulse = contact.impulse;
            other = contact.object;
        }
    };
    auto wall = Box("Wall", {2, 0, 0}, {1, 4, 4})->object->Add<Measure>();
    auto ball = Ball("Ball", {0, 0, 0}, .5f, 1);
    auto own = ball->object->Add<Measure>();
    ball->usesGravity = false;
    ball->mass = 2;
    ball->SetVelocity({5, 0, 0});
    Run(30);
    EXPECT_NEAR(own->speed.x, -5, .01f);
    EXPECT_NEAR(own->normal.x, -1, .01f);
    EXPECT_NEAR(own->impulse.x, -20, .1f);
    EXPECT_NEAR(wall->speed.x, 5, .01f);
    EXPECT_NEAR(wall->normal.x, 1, .01f);
    EXPECT_NEAR(wall->impulse.x, 20, .1f);
    EXPECT_EQ(wall->other, ball->object);
}

TEST_F(Contacts, PoseSetInContactHandlerIsKept)
{
    Box("Floor", {0, -.5f, 0}, {4, 1, 4});
    auto ball = Listens(Ball("Ball", {0, 3, 0}));
    ball->object->Get<Listener>()->then = [&] {
        ball->transform().SetPosition({0, 20, 0});
        ball->transform().SetRotation(Euler(0, 90, 0));
    };
    for (int i = 0; i < 100 && Heard().empty(); ++i)
        Run();
    Run(2);
    EXPECT_GT(ball->transform().Position().y, 19);
    EXPECT_NEAR(ball->transform().Forward().x, 1, .01f);
}
