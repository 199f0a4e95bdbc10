#include "engine/data/Registry.h"
#include "game/characters/PoseRestorers.h"
#include "game/framework/contacts/ContactForces.h"
#include "game/framework/contacts/GenericCollisions.h"
#include "tests/game/Fixture.h"

namespace {
struct ContactsTest : GameTest {
    static Ref<SceneObject> Ball(Vector3 at, const char* tag = "")
    {
        const Ref<SceneObject> ball = New<SceneObject>("Ball");
        ball->tag = tag;
        ball->transform().SetPosition(at);
        ball->Add<SphereCollider>();
        ball->Add<RigidBody>();
        return ball;
    }
    static Ref<SceneObject> Box(Vector3 at, Vector3 size, bool trigger = false)
    {
        const Ref<SceneObject> box = New<SceneObject>("Box");
        box->transform().SetPosition(at);
        const auto collider = box->Add<BoxCollider>();
        collider->size = size;
        collider->trigger = trigger;
        return box;
    }
    template<class T>
    static void Set(Object& on, const char* field, T value)
    {
        FindField(on, field).As<T>() = value;
    }
};
}

TEST_F(ContactsTest, SendersPassOnWhatTheirFilterLetsThrough)
{
    const auto floor = Box({0, -.5f, 0}, {10, 1, 10});
    const auto sender = floor->Add<FilteredCollisionEventSender>();
    std::vector<std::string> heard;
    const auto note = [&](const Contact& contact, Ref<SceneObject> from) { heard.push_back(contact.object->tag + " on " + from->name); };
    sender->CollisionEnterEvent.Add(note);
    Ball({-2, 1, 0}, "Coconut");
    Ball({2, 1, 0}, "Barrel");
    RunSeconds(1);
    EXPECT_TRUE(heard.empty()) << "an empty filter lets nothing through";
    sender->filterTags = {"Barrel"};
    Ball({-2, 1, 3}, "Coconut");
    Ball({2, 1, 3}, "Barrel")->layer = Layer("Wall");
    RunSeconds(1);
    EXPECT_EQ(heard, std::vector<std::string>{"Barrel on Box"});
    sender->FilterLayers = LayerMask::Of({"Default"});
    Ball({0, 1, -3}, "Coconut");
    RunSeconds(1);
    EXPECT_EQ(heard.size(), 2u);
}

TEST_F(ContactsTest, KicksOnceAndLeavesOthersAloneForAMoment)
{
    const auto pad = Box({0, 0, 0}, {4, 1, 4}, true);
    pad->Add<FilteredCollisionEventSender>()->FilterLayers = AllLayers;
    pad->SetActive(false); // its component is set up first
    const auto kick = pad->Add<AddForceOnCollision>();
    Set(*kick, "m_CollisionType", AddForceOnCollision::eCollisionType::Both);
    Set(*kick, "m_Force", Vector3(0, 0, 50));
    Set(*kick, "m_Normalize", true);
    Set(*kick, "m_Multiplier", 3.f);
    Set(*kick, "m_ForceMode", ForceMode::VelocityChange);
    Set(*kick, "m_HandsOffDelay", 1.f);
    pad->SetActive(true);
    const auto first = Ball({-1, 1.2f, 0})->Get<RigidBody>(), second = Ball({1, 1.6f, 0})->Get<RigidBody>();
    RunSeconds(.6);
    EXPECT_NEAR(first->Velocity().z, 3, .01f);
    EXPECT_EQ(second->Velocity().z, 0);
    pad->SetActive(false); // while it rests
    Run();
    pad->SetActive(true);
    RunSeconds(1);
    const auto third = Ball({1, 1.2f, 0})->Get<RigidBody>();
    RunSeconds(.5);
    EXPECT_NEAR(third->Velocity().z, 3, .01f);
}

TEST_F(ContactsTest, SpeedsAreLimited)
{
    const auto ball = Ball({0, 0, 0});
    ball->Get<RigidBody>()->usesGravity = false;
    const auto limit = ball->Add<MaxVelocityLimit>();
    limit->MaxVelocity = 5;
    Set(*limit, "m_FakeGravity", Vector3(0, 0, 20));
    RunSeconds(.1);
    EXPECT_NEAR(ball->Get<RigidBody>()->Velocity().z, 2, .4f);
    RunSeconds(1);
    EXPECT_NEAR(ball->Get<RigidBody>()->Velocity().z, 5, .4f);
    limit->MaxVelocity = 1;
    RunSeconds(.1);
    EXPECT_NEAR(ball->Get<RigidBody>()->Velocity().z, 1, .4f);
}

TEST_F(ContactsTest, BallsFloat)
{
    const auto pool = Box({0, -2, 0}, {10, 4, 10}, true); // its surface at 0
    pool->layer = Layer("PlayerTrigger");
    pool->SetActive(false);
    const auto water = pool->Add<WaterBuoyancy>();
    Set(*water, "FilterLayers", AllLayers);
    Set(*water, "density", 40.f); // a ball of half a cubic metre and 1 kg weighs 9.8 N: half of it stays dry
    Set(*water, "damper", 3.f);
    pool->SetActive(true);
    const auto ball = Ball({0, 1, 0});
    ball->layer = Layer("GamePlayer");
    RunSeconds(8);
    EXPECT_LT(std::abs(ball->Get<RigidBody>()->Velocity().y), .1f);
    EXPECT_NEAR(ball->transform().Position().y, 0, .2f);
}

TEST_F(ContactsTest, JumpsAndDashesOnRequest)
{
    std::string told;
    const auto player = Ball({0, .5f, 0});
    player->SetActive(false);
    const auto controller = player->Add<GenericPhysicsController>();
    controller->PlayerID = 2;
    controller->CanJump = true;
    player->Add<GenericCollisions>();
    player->SetActive(true);
    const auto floor = Box({0, -.5f, 0}, {20, 1, 20});
    floor->tag = "Ground";
    floor->Add<GenericCollisions>()->IsPlayer = false;
    const Callback<void(const JumpEvents::JumpStart&)> start = [&](const JumpEvents::JumpStart& e) {
        told += "up" + std::to_string(e.m_PlayerID);
    };
    const Callback<void(const JumpEvents::JumpEnd&)> end = [&](const JumpEvents::JumpEnd& e) {
        told += " down" + std::to_string(e.m_PlayerID);
    };
    BREvents::AddListener(start);
    BREvents::AddListener(end);
    RunSeconds(.3);
    BREvents::Raise(JumpEvents::CallJump(1)); // somebody else
    Run(2);
    EXPECT_NEAR(player->Get<RigidBody>()->Velocity().y, 0, .1f);
    controller->callJump();
    Run(2);
    EXPECT_NEAR(player->Get<RigidBody>()->Velocity().y, 5 * 1.15f, .5f);
    controller->callJump(); // in the air, while it recovers
    RunSeconds(2);
    EXPECT_FALSE(controller->InAir);
    EXPECT_EQ(told, "up2 down2");
    Ball({0, 2, 0})->Add<GenericCollisions>(); // as good as a player, without a number
    RunSeconds(1);
    EXPECT_EQ(errors, std::vector<std::string>());
    BREvents::RemoveListener(start);
    BREvents::RemoveListener(end);
}

TEST_F(ContactsTest, ThingsThatFellApartAreWholeAgain)
{
    const auto ghost = New<SceneObject>("Ghost"), head = New<SceneObject>("Head", ghost->transform()),
               gone = New<SceneObject>("Hat", head->transform());
    head->transform().SetLocalPosition({0, 1, 0});
    const auto body = head->Add<RigidBody>();
    const auto restorer = ghost->Add<TransformRestorer>();
    RunSeconds(1);
    ghost->transform().SetPosition({5, 0, 0});
    Destroy(gone);
    Run();
    EXPECT_LT(head->transform().Position().y, 0);
    restorer->RestoreHierrarchy(true);
    EXPECT_EQ(ghost->transform().Position(), Vector3(5, 0, 0));
    EXPECT_LT(glm::distance(head->transform().Position(), Vector3(5, 1, 0)), .001f);
    EXPECT_EQ(body->Velocity(), Vector3(0));
}
