#include "engine/data/Registry.h"
#include "game/characters/PoseRestorers.h"
#include "game/framework/contacts/BouncePlayerOnCollision.h"
#include "game/framework/contacts/ContactForces.h"
#include "game/framework/contacts/GenericCollisions.h"
#include "PlayersTest.h"
#include "tests/game/level/WrittenTest.h"

namespace {
// Records what bodies report about each other when they jump and dash.
struct ContactsWitness : BRMonoBehaviour {
    template<class Event>
    void OnEvent(const Event& event)
    {
        std::string& heard = GameTest::heard += std::to_string(event.m_PlayerID);
        if constexpr (std::is_same_v<Event, JumpEvents::OtherPlayerCollision>)
            heard += " meets " + std::to_string(event.m_HittedPlayerID) + ", ";
        else if constexpr (std::is_same_v<Event, JumpEvents::DashCollision>)
            heard += " dashes into " + std::to_string(event.m_HittedPlayerID) + ", ";
        else
            heard += std::is_same_v<Event, JumpEvents::JumpEnd> ? " lands, " : " stops, ";
    }
    void OnCreate() override
    {
        BREvents::AddListener(this, &ContactsWitness::OnEvent<JumpEvents::OtherPlayerCollision>);
        BREvents::AddListener(this, &ContactsWitness::OnEvent<JumpEvents::DashCollision>);
        BREvents::AddListener(this, &ContactsWitness::OnEvent<JumpEvents::DashForwardEnd>);
        BREvents::AddListener(this, &ContactsWitness::OnEvent<JumpEvents::JumpEnd>);
    }
};

// Records the forces that would throw players, instead of applying them.
struct ContactsCushion : BouncePlayerOnCollision {
    static inline std::vector<Vector3> thrown;
    void GiveForce(Vector3 force, ServerPlayer&, Vector3) override { thrown.push_back(force); }
    float DownFactor() const override { return .5f; }
    CLASS(ContactsCushion, BouncePlayerOnCollision)
};

struct ContactsTest : WrittenTest {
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
    static Ref<RigidBody> BodyOf(const Ref<SceneObject>& level, const char* name)
    {
        return level->transform().Find(name)->object->Get<RigidBody>();
    }
    static void ExpectNear(Vector3 is, Vector3 expected, const char* what)
    {
        EXPECT_LT(glm::distance(is, expected), .1f) << what << ": " << ToText(is.x) << " " << ToText(is.y) << " " << ToText(is.z);
    }
};
}

REGISTER(ContactsCushion)

TEST_F(ContactsTest, CollisionEventSenderFiltersByTagOrLayer)
{
    const auto floor = Box({0, -.5f, 0}, {10, 1, 10});
    const auto sender = floor->Add<FilteredCollisionEventSender>();
    std::vector<std::string> heard;
    const auto note = [&](const Contact& contact, Ref<SceneObject> from) { heard.push_back(contact.object->tag + " on " + from->name); };
    sender->CollisionEnterEvent.Add(note);
    Ball({-2, 1, 0}, "Coconut");
    Ball({2, 1, 0}, "Barrel");
    RunSeconds(1);
    EXPECT_TRUE(heard.empty()) << "an empty filter must block all contacts";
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

TEST_F(ContactsTest, AddForceOnCollisionPausesAfterEachPush)
{
    const auto pad = Box({0, 0, 0}, {4, 1, 4}, true);
    pad->Add<FilteredCollisionEventSender>()->FilterLayers = AllLayers;
    pad->SetActive(false); // the component must not wake before its fields are set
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
    pad->SetActive(false); // during the cooldown
    Run();
    pad->SetActive(true);
    RunSeconds(1);
    const auto third = Ball({1, 1.2f, 0})->Get<RigidBody>();
    RunSeconds(.5);
    EXPECT_NEAR(third->Velocity().z, 3, .01f);
}

TEST_F(ContactsTest, AddForceOnCollisionUsesConfiguredContactType)
{
    struct Case {
        const char* settings;
        bool isZone;
        float speed; // towards the right, because the object is rotated
    };
    for (const Case& one : {Case{"m_CollisionType: Collision", false, 4}, Case{"m_CollisionType: Trigger", false, 0},
                            Case{"m_CollisionType: Both", false, 4}, Case{"m_CollisionType: Collision", true, 0},
                            Case{"m_CollisionType: Both", true, 4}, Case{"m_ScaleWithVelocityMagnitude: yes", false, 0}}) {
        const Ref<SceneObject> level = Read(std::string(R"(
/Bat:
  turn: 0 90 0
  RigidBody: { kinematic: yes }
  BoxCollider: { trigger: )") + (one.isZone ? "yes" : "no") +
                                            R"( }
  FilteredCollisionEventSender: { FilterLayers: all }
  AddForceOnCollision: { m_Force: 0 0 4, m_InLocalSpace: yes, m_ForceMode: VelocityChange, )" +
                                            one.settings + R"( }
/Ball: { at: 0 1.5 0, SphereCollider: , RigidBody: { usesGravity: no } })");
        const Ref<RigidBody> ball = BodyOf(level, "Ball");
        ball->SetVelocity({0, -3, 0});
        RunSeconds(.3);
        EXPECT_NEAR(ball->Velocity().x, one.speed, .01f) << one.settings << (one.isZone ? ", trigger" : "");
        Destroy(level);
        Run();
    }
}

TEST_F(ContactsTest, WindPushesForwardAndAwayFromItsCenter)
{
    const Ref<SceneObject> level = Read(R"(
/Wind:
  turn: 0 90 0
  BoxCollider: { trigger: yes, size: 20 20 20 }
  ConstantForceSource: { ForceToApplyLocal: 0 0 1, ForceToApplyLocalMagnitude: 6, ForceToApplyRelative: 2, AffectedLayers: GamePlayer }
/Feather: { at: 0 0 5, layer: GamePlayer, SphereCollider: , RigidBody: { usesGravity: no, mass: 2 } }
/Stone: { at: 0 5 0, SphereCollider: , RigidBody: { usesGravity: no } }
/Elsewhere: { at: 0 0 30, layer: GamePlayer, SphereCollider: , RigidBody: { usesGravity: no } })");
    RunSeconds(.5);
    ExpectNear(BodyOf(level, "Feather")->Velocity(), {1.5f, 0, .5f}, "Feather");
    ExpectNear(BodyOf(level, "Stone")->Velocity(), {}, "Stone");
    ExpectNear(BodyOf(level, "Elsewhere")->Velocity(), {}, "Elsewhere");
}

TEST_F(ContactsTest, CollisionEffectAppearsBrieflyOnTaggedPart)
{
    Write("templates/Puff", "tag: puff");
    Read(R"(
/Drum:
  RigidBody: { kinematic: yes }
  OnCollisionEffect: { m_TagName: Skin, m_CollisionEffect: { effect: Puff, time: .5, offset: 0 1 0 } }
  /Skin: { at: -2 0 0, tag: Skin, BoxCollider: }
  /Rim: { at: 2 0 0, BoxCollider: }
/First: { at: -2 1.1 0, SphereCollider: , RigidBody: }
/Second: { at: 2 1.1 0, SphereCollider: , RigidBody: })");
    RunSeconds(.3);
    const Ref<SceneObject> puff = FindByTag("puff");
    ASSERT_TRUE(puff);
    ExpectNear(puff->transform().Position(), {-2, 1.5f, 0}, "above the skin");
    puff->tag = "";
    EXPECT_FALSE(FindByTag("puff")) << "each contact must show one effect, and contacts with the untagged rim none";
    RunSeconds(.5);
    EXPECT_FALSE(puff);
}

TEST_F(ContactsTest, MaxVelocityLimitCapsSpeed)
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

TEST_F(ContactsTest, BallComesToRestAtWaterSurface)
{
    const auto pool = Box({0, -2, 0}, {10, 4, 10}, true); // its surface at 0
    pool->layer = Layer("PlayerTrigger");
    pool->SetActive(false);
    const auto water = pool->Add<WaterBuoyancy>();
    Set(*water, "FilterLayers", AllLayers);
    Set(*water, "density", 40.f); // newtons per cubic metre. A ball of 1 kg and half a cubic metre sinks in halfway.
    Set(*water, "damper", 3.f);
    pool->SetActive(true);
    const auto ball = Ball({0, 1, 0});
    ball->layer = Layer("GamePlayer");
    RunSeconds(8);
    EXPECT_LT(std::abs(ball->Get<RigidBody>()->Velocity().y), .1f);
    EXPECT_NEAR(ball->transform().Position().y, 0, .2f);
}

// An object that left the water, or was disabled meanwhile, floats as before: its buoyancy is not applied twice.
TEST_F(ContactsTest, ObjectFloatsAtSameHeightAfterReenteringWater)
{
    const Ref<SceneObject> level = Read(R"(
/Pool: # its surface at 0, and 5 m to each side
  at: 0 -2 0
  scale: 2
  layer: PlayerTrigger
  BoxCollider: { trigger: yes, size: 5 2 5 }
  WaterBuoyancy: { filterTags: [Cork], density: 40, damper: 3 }
/Cork: { at: 0 -3 0, tag: Cork, layer: GamePlayer, SphereCollider: , RigidBody: }
/Stone: { at: 3 -1 0, layer: GamePlayer, SphereCollider: , RigidBody: }
/Beside: { at: 5.3 -1 0, tag: Cork, layer: GamePlayer, SphereCollider: , RigidBody: })");
    const Ref<RigidBody> cork = BodyOf(level, "Cork");
    RunSeconds(.5);
    EXPECT_GT(cork->Velocity().y, 0);
    ExpectNear(BodyOf(level, "Stone")->Velocity(), {0, -4.9f, 0}, "Stone");
    ExpectNear(BodyOf(level, "Beside")->Velocity(), {0, -4.9f, 0}, "Beside");
    RunSeconds(8);
    const float floats = cork->Position().y;
    EXPECT_NEAR(floats, 0, .1f);
    for (const bool isSwitchedOff : {false, true, true}) {
        cork->object->SetActive(!isSwitchedOff);
        cork->SetPosition({0, 2, 0});
        Run(5);
        cork->object->SetActive(true);
        RunSeconds(8);
        EXPECT_NEAR(cork->Position().y, floats, .02f) << (isSwitchedOff ? "deactivated meanwhile" : "only lifted out");
    }
    cork->object->SetActive(false);
    cork->object->SetActive(true);
    RunSeconds(8);
    EXPECT_NEAR(cork->Position().y, floats, .02f) << "deactivated and activated in the same frame";
}

TEST_F(ContactsTest, PlayerCollisionsPushBodiesAndSendEvents)
{
    New<SceneObject>("Witness")->Add<ContactsWitness>();
    const std::string push = "m_ExtraPushForcePlayer: { strength: 3, onlyWithDash: yes }",
                      player = "GenericPhysicsController: { PlayerID: 2 }, GenericCollisions: ";
    const std::string meets = "1 meets 2, 1 dashes into 2, 1 stops, 2 meets 1, ";
    struct Case {
        std::string what;
        bool dashes;
        std::string runner, collisions, other; // settings that differ from the default
        Vector3 runnerThen, otherThen;         // velocities afterwards: two equal bodies share 5 m/s, and the end of a dash takes 70 % off
        std::string told;
    };
    for (const Case& one : {
             Case{"collision without a dash", false, "", push, player, {0, 0, 2.5f}, {0, 0, 2.5f}, "1 meets 2, 2 meets 1, "},
             Case{"dash", true, "", push, player, {0, 0, .75f}, {0, 0, 5.5f}, meets},
             Case{"dash with limited push",
                  true,
                  "",
                  "m_ExtraPushForcePlayer: { strength: 3, limited: yes, limit: 1 1 1 }",
                  player,
                  {0, 0, .75f},
                  {0, 0, 3.5f},
                  meets},
             Case{"dash in the air", true, ", InAir: yes", push, player, {0, 0, .75f}, {0, 2.12f, 4.62f}, meets},
             Case{"dash with bounce force",
                  true,
                  "",
                  "m_ExtraBounceForcePlayer: { strength: 2 }",
                  player,
                  {0, 0, -1.25f},
                  {0, 0, 2.5f},
                  meets},
             Case{"dash into an object that is no player",
                  true,
                  "",
                  "m_ExtraPushForceDefault: { strength: 3 }, " + push,
                  "GenericPhysicsController: { PlayerID: 9 }, GenericCollisions: { IsPlayer: no }",
                  {0, 0, .75f},
                  {0, 0, 5.5f},
                  "1 dashes into -1, 1 stops, 9 meets 1, "},
             Case{"dash into an object without GenericCollisions",
                  true,
                  "",
                  push,
                  "active: yes",
                  {0, 0, 2.5f},
                  {0, 0, 2.5f},
                  "1 dashes into -1, "},
         }) {
        const Ref<SceneObject> level =
            Read("/Runner: { at: 0 0 0, SphereCollider: , RigidBody: { usesGravity: no }, GenericPhysicsController: { PlayerID: 1, "
                 "m_CanDashForward: yes, DashCooldownActive: no, DashStopOnCollision: yes" +
                 one.runner + " }, GenericCollisions: { " + one.collisions +
                 " } }\n/Other: { at: 0 0 2, SphereCollider: , RigidBody: { usesGravity: no }, " + one.other + " }");
        const Ref<RigidBody> runner = BodyOf(level, "Runner");
        if (one.dashes)
            runner->object->Get<GenericPhysicsController>()->callDash();
        else
            runner->SetVelocity({0, 0, 5});
        RunSeconds(.3);
        ExpectNear(runner->Velocity(), one.runnerThen, one.what.c_str());
        ExpectNear(BodyOf(level, "Other")->Velocity(), one.otherThen, one.what.c_str());
        EXPECT_EQ(Heard(), one.told) << one.what;
        Destroy(level);
        Run();
    }
}

TEST_F(ContactsTest, DashEndsOnlyIfShorterThanItsCooldown)
{
    const Ref<SceneObject> level = Read(R"(
/Short: { turn: 0 90 0, RigidBody: { usesGravity: no }, GenericPhysicsController: { PlayerID: 1, m_CanDashForward: yes, DashDurationTime: .3 } }
/Long: { RigidBody: { usesGravity: no }, GenericPhysicsController: { PlayerID: 2, m_CanDashForward: yes } })");
    const auto dash = [] {
        BREvents::Raise(JumpEvents::DashForward(1));
        BREvents::Raise(JumpEvents::DashForward(2));
    };
    RunSeconds(.4);
    dash(); // must be ignored during the cooldown, which lasts .5 s from the start
    Run(2);
    ExpectNear(BodyOf(level, "Short")->Velocity(), {}, "Short");
    RunSeconds(.2);
    dash();
    RunSeconds(.25);
    dash(); // both are still dashing
    ExpectNear(BodyOf(level, "Short")->Velocity(), {5, 0, 0}, "Short");
    RunSeconds(1);
    ExpectNear(BodyOf(level, "Short")->Velocity(), {1.5f, 0, 0}, "Short");
    ExpectNear(BodyOf(level, "Long")->Velocity(), {0, 0, 5}, "Long");
}

TEST_F(ContactsTest, ThrownObjectBouncesAndShowsEffectOnLanding)
{
    New<SceneObject>("Witness")->Add<ContactsWitness>();
    Write("templates/Ring", "tag: ring");
    const Ref<SceneObject> level = Read(R"(
/Ground: { tag: Ground, BoxCollider: { center: 0 -.5 0, size: 20 1 20 }, GenericCollisions: { IsPlayer: no } }
/Nut:
  at: 0 .5 0
  SphereCollider:
  RigidBody:
  GenericPhysicsController: { PlayerID: 3, m_CanBeThrown: yes }
  GenericCollisions: { UsePlayerEffectForGround: no, m_CurrentEffectScale: 2, m_CollisionEffectGround: { effect: Ring, time: .2 }, m_ExtraBounceForceGround: { strength: 3 } }
/Heavy: { at: 5 .5 0, SphereCollider: , RigidBody: , GenericPhysicsController: { PlayerID: 4 } }
/Sticky: { at: -5 .6 0, SphereCollider: , RigidBody: , GenericPhysicsController: { PlayerID: 5, m_CanBeThrown: yes, StayGroundedAfterLand: yes }, GenericCollisions: })");
    RunSeconds(.5);
    EXPECT_EQ(Heard(), "") << "objects that were not in the air must not report a landing";
    for (const char* name : {"Nut", "Heavy", "Sticky"})
        BREvents::Raise(JumpEvents::CallThrow{
            .objectToThrow = BodyOf(level, name)->object, .direction = Up, .magnitude = 4, .forceMode = ForceMode::VelocityChange});
    RunSeconds(.3);
    const Ref<GenericPhysicsController> nut = BodyOf(level, "Nut")->object->Get<GenericPhysicsController>();
    EXPECT_TRUE(nut->InAir);
    EXPECT_GT(nut->transform().Position().y, 1);
    EXPECT_NEAR(BodyOf(level, "Heavy")->Position().y, .5f, .01f);
    EXPECT_NEAR(BodyOf(level, "Sticky")->Position().y, .5f, .05f);
    EXPECT_FALSE(FindByTag("ring"));
    RunSeconds(.6); // the throw takes .82 s in total
    EXPECT_EQ(Heard(), "3 lands, ");
    const Ref<SceneObject> ring = FindByTag("ring");
    ASSERT_TRUE(ring);
    ExpectNear(ring->transform().Position(), {}, "the ring");
    EXPECT_EQ(ring->transform().LocalScale(), Vector3(2));
    EXPECT_TRUE(nut->InAir);
    EXPECT_GT(BodyOf(level, "Nut")->Velocity().y, 1);
    BREvents::Raise(JumpEvents::InterruptJump(3)); // counts as landed: the ground does not throw it again
    RunSeconds(1);
    EXPECT_EQ(Heard(), "3 lands, ");
    EXPECT_FALSE(ring);
    EXPECT_NEAR(nut->transform().Position().y, .5f, .01f);
}

TEST_F(ContactsTest, PlayerJumpsOnRequestExceptInAirDuringCooldown)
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
    BREvents::Raise(JumpEvents::CallJump(1)); // another player's jump
    Run(2);
    EXPECT_NEAR(player->Get<RigidBody>()->Velocity().y, 0, .1f);
    controller->callJump();
    Run(2);
    EXPECT_NEAR(player->Get<RigidBody>()->Velocity().y, 5 * 1.15f, .5f);
    controller->callJump(); // must be ignored: in the air, and during the cooldown
    RunSeconds(.55);
    controller->callJump(); // still in the air, but after the cooldown
    RunSeconds(2);
    EXPECT_FALSE(controller->InAir);
    EXPECT_EQ(told, "up2up2 down2");
    Ball({0, 2, 0})->Add<GenericCollisions>(); // counts as a player, but has no player ID
    RunSeconds(1);
    EXPECT_EQ(errors, std::vector<std::string>());
    BREvents::RemoveListener(start);
    BREvents::RemoveListener(end);
}

TEST_F(ContactsTest, TransformRestorerReassemblesFallenParts)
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

struct ContactsOfPlayers : PlayersTest {};

TEST_F(ContactsOfPlayers, CushionThrowsPlayersBackAtImpactSpeed)
{
    Write("controllers/cushion", "Base Layer:\n  Rests: discoOver\n  Hit: discoTurns");
    first = R"(/Trampoline:
    Animator: { controller: cushion }
    /Cushion: { BoxCollider: { size: 4 .5 4 }, ContactsCushion: { m_ExtraForceSpan: 0 25, m_OnHitAnimationTrigger: Hit } }
  /Ball: { at: 1.5 1 0, SphereCollider: , RigidBody: }
  )";
    Join("a");
    Enter();
    ContactsCushion::thrown.clear();
    const Ref<ContactsCushion> cushion = Find<ContactsCushion>();
    const Ref<Animator> animator = cushion->object->Parent()->Get<Animator>();
    RunSeconds(1);
    EXPECT_EQ(ContactsCushion::thrown.size(), 0u) << "only players must be thrown, not balls";
    EXPECT_TRUE(animator->Current().Is("Rests"));

    const auto fall = [&](float speed) {
        ContactsCushion::thrown.clear();
        const Ref<RigidBody> capsule = Player("a").Puppet->PuppetSetup()->PlayerCapsule;
        Player("a").Puppet->Root()->SetPosition({-.5f, 3, 0});
        Run(3); // off the cushion
        Player("a").Puppet->Root()->SetPosition({-.5f, .5f, 0});
        Player("a").Puppet->EnablePlayerCapsule(true); // a disabled capsule would not fall
        capsule->SetVelocity({0, -speed, 0});
        RunSeconds(.4);
        return ContactsCushion::thrown.empty() ? 0 : ContactsCushion::thrown[0].y;
    };
    EXPECT_NEAR(fall(10), 10, .7f);
    EXPECT_TRUE(animator->Current().Is("Hit"));
    EXPECT_NEAR(fall(5), 5, .7f);
    cushion->transform().SetEulerAngles({180, 0, 0});
    EXPECT_NEAR(fall(10), 5, .4f) << "an upside-down cushion must apply DownFactor";
    Player("a").Respawn();
    RunSeconds(.5);
    EXPECT_EQ(fall(10), 0) << "a respawning player must not be thrown";
    Player("a").ChangeState(ServerPlayer::EState::RESULT);
    EXPECT_NEAR(fall(10), 5, .4f) << "a player who has respawned must be thrown again";
}
