#include "game/foundation/ObjectPool.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/level/hazards/Bouncers.h"
#include "game/level/hazards/FreezeRay.h"
#include "game/level/hazards/GenericTuvrekGhost.h"
#include "game/level/hazards/Movers.h"
#include "game/level/hazards/OneWayCollider.h"
#include "game/level/hazards/TeleportDoors.h"
#include "game/level/hazards/Tentacles.h"
#include "game/level/hazards/Zones.h"
#include "game/level/items/PickupObjectBase.h"
#include "game/level/spawns/LaneLevel.h"
#include "WrittenTest.h"

namespace {
// A ball that acts as a player, and records what happens to it.
struct RollingPlayer : ServerPlayer {
    Ref<RigidBody> MovableRoot() const override { return cachedRigidbody(); }
    void Respawn() override { GameTest::heard += "respawn "; }
    void HitByFreezeRay() override { GameTest::heard += "freeze "; }
    void PlayerHitByGhost(int32_t, Vector3 force) override { GameTest::heard += "ghost" + std::to_string(std::lround(force.x)) + " "; }
    void TeleportTo(Vector3 position, const TeleportParams& params) override
    {
        transform().SetPosition(position);
        params.Apply(*cachedRigidbody());
        GameTest::heard += "teleport ";
    }
    CLASS(RollingPlayer, ServerPlayer)
};

// An item that every player can pick up.
struct Plum : PickupObjectBase {
    bool CanPickup(ServerPlayer&) override { return true; }
    void OnPickup(ServerPlayer& player) override
    {
        GameTest::heard += "plum ";
        PickupObjectBase::OnPickup(player);
    }
    CLASS(Plum, PickupObjectBase)
};

struct HazardsTest : GameTest {
    static Ref<SceneObject> Ball(Vector3 at, bool isPlayer = false, Vector3 velocity = {})
    {
        const Ref<SceneObject> ball = New<SceneObject>("Ball");
        ball->transform().SetPosition(at);
        ball->Add<SphereCollider>();
        ball->Add<RigidBody>()->SetVelocity(velocity);
        if (isPlayer)
            ball->Add<RollingPlayer>();
        return ball;
    }
    template<class T>
    static Ref<T> Box(Vector3 at, Vector3 size, const std::function<void(T&)>& settings = {}, bool trigger = true)
    {
        SceneObject& box = SceneObject::MakeDormant("Box");
        box.transform().SetPosition(at);
        BoxCollider& collider = *box.Add<BoxCollider>();
        collider.size = size;
        collider.trigger = trigger;
        const Ref<T> component = box.Add<T>();
        if (settings)
            settings(*component);
        Wake(box);
        return component;
    }
    template<class T>
    static void Set(Object& on, const char* field, T value)
    {
        FindField(on, field).As<T>() = value;
    }
    static Vector3 Velocity(const Ref<SceneObject>& ball) { return ball->Get<RigidBody>()->Velocity(); }
    static Vector3 Place(const Ref<SceneObject>& ball) { return ball->transform().Position(); }
};
}
REGISTER(RollingPlayer)
REGISTER(Plum)

TEST_F(HazardsTest, PlayersJumpThroughOneWayPlatformAndLandOnIt)
{
    const Ref<Collider> platform = Box<CollisionEventSender>({0, 2, 0}, {10, .2f, 10}, {}, false)->object->Get<Collider>();
    const Ref<OneWayCollider> way = Box<OneWayCollider>(
        {0, .9f, 0}, {10, 2, 10}, [&](OneWayCollider& way) { Set(way, "m_Colliders", std::vector<Ref<Collider>>{platform}); });
    const auto player = Ball({0, .5f, 0}, true, {0, 9, 0}), barrel = Ball({3, .5f, 0}, false, {0, 9, 0});
    RunSeconds(.5);
    EXPECT_GT(Place(player).y, 3);
    EXPECT_LT(Place(barrel).y, 1.5f);
    RunSeconds(2);
    EXPECT_NEAR(Place(player).y, 2.6f, .05f);

    player->transform().SetPosition({0, .5f, 0});
    Run(5);
    way->object->SetActive(false);
    player->transform().SetPosition({0, 4, 0});
    Run();
    way->object->SetActive(true);
    RunSeconds(2);
    EXPECT_NEAR(Place(player).y, 2.6f, .05f) << "the player must land although the zone was inactive when they left it";
}

TEST_F(HazardsTest, RespawnedItemHasAllCollidersEnabled)
{
    const Ref<Plum> plum = Box<Plum>({0, 0, 0}, {1, 1, 1}, [](Plum& plum) {
        plum.object->Add<SphereCollider>()->trigger = true;
        Set(plum, "m_DestroyOnPickup", false);
        Set(plum, "m_RespawnItem", true);
    });
    const auto player = Ball({0, 0, 0}, true);
    player->Get<RigidBody>()->usesGravity = false;
    RunSeconds(1.5);
    EXPECT_EQ(Heard(), "plum ") << "several colliders must cause only one pickup";
    RunSeconds(1);
    EXPECT_EQ(Heard(), "plum ");
    for (const Ref<Collider>& collider : plum->object->GetAll<Collider>())
        EXPECT_FALSE(collider->IsEnabled());

    plum->object->SetActive(false); // as at the end of a round
    Destroy(player);
    RunSeconds(3);
    plum->Respawn();
    for (const Ref<Collider>& collider : plum->object->GetAll<Collider>())
        EXPECT_TRUE(collider->IsEnabled());
}

TEST_F(HazardsTest, SolidItemsCanBePickedUp)
{
    const Ref<Plum> plum = Box<Plum>({0, 0, 0}, {1, 1, 1}, {}, false);
    const auto barrel = Ball({0, 1.5f, 0});
    RunSeconds(.5);
    EXPECT_TRUE(plum->object->IsActive());
    Destroy(barrel);
    Ball({0, 2.5f, 0}, true);
    RunSeconds(1);
    EXPECT_EQ(Heard(), "plum ");
    EXPECT_FALSE(plum->object->IsActive());
}

TEST_F(HazardsTest, ItemTakenWhileDroppingRespawnsAtItsPosition)
{
    const Ref<Plum> plum = Box<Plum>({0, 0, 0}, {1, 1, 1}, [](Plum& plum) {
        Set(plum, "m_DestroyOnPickup", false);
        Set(plum, "m_DropOnAwake", true);
        Set(plum, "m_DropCurve", ValueCurve::Linear(0, 4, 1, 0));
    });
    const auto player = Ball({0, 2, 0}, true);
    player->Get<RigidBody>()->usesGravity = false;
    RunSeconds(.6);
    EXPECT_EQ(Heard(), "plum ");
    Destroy(player);
    plum->Respawn();
    RunSeconds(1.1);
    EXPECT_NEAR(Place(plum->object).y, 0, .01f);

    for (const bool on : {false, true, false, true}) { // levels deactivate and reactivate items in this way
        plum->object->SetActive(on);
        RunSeconds(.3);
    }
    RunSeconds(1);
    EXPECT_NEAR(Place(plum->object).y, 0, .01f);

    Set(*plum, "m_RespawnItem", true);
    Set(*plum, "m_RespawnItemTime", .1f);
    plum->object->SetActive(false);
    plum->object->SetActive(true);
    const auto another = Ball({0, 2, 0}, true);
    another->Get<RigidBody>()->usesGravity = false;
    RunSeconds(.6);
    EXPECT_EQ(Heard(), "plum ");
    Destroy(another);
    RunSeconds(2);
    EXPECT_NEAR(Place(plum->object).y, 0, .01f) << "an item must be at its position even if it respawned before its drop would have ended";
}

TEST_F(HazardsTest, CollectedItemReturnsToPool)
{
    SceneObject& prefab = SceneObject::MakeDormant("Plum");
    prefab.Add<BoxCollider>()->trigger = true;
    prefab.Add<Plum>();
    const auto pools = New<SceneObject>("Pools")->Add<BRPoolManager>();
    pools->CreatePoolFromPrefab(prefab, 1);
    const Ref<SceneObject> plum = pools->RentObject(prefab, -1);
    Ball({0, 0, 0}, true);
    Run(3);
    EXPECT_EQ(Heard(), "plum ");
    EXPECT_FALSE(plum->IsActive());
    ASSERT_EQ(pools->RentObject(prefab, {0, 9, 0}, Quaternion(1, 0, 0, 0), {}, -1), plum);
    EXPECT_TRUE(plum->Get<Collider>()->IsEnabled());
}

TEST_F(HazardsTest, ForceZonesPushOnceBrieflyOrContinuously)
{
    const auto zone = [](GenericForceApplier& zone) {
        zone.LayerFilter = AllLayers;
        zone.AppliedForce = {0, 0, 1};
        zone.forceMode = ForceMode::VelocityChange;
    };
    Box<GenericForceApplier>({0, 0, 0}, {4, 40, 40}, [&](GenericForceApplier& once) {
        zone(once);
        once.applyOncePerEnter = true;
    });
    Box<GenericTimedForceApplier>({10, 0, 0}, {4, 40, 40}, zone);
    Box<GenericForceApplier>({20, 0, 0}, {4, 40, 40}, [&](GenericForceApplier& wind) {
        zone(wind);
        wind.forceMode = ForceMode::Acceleration;
        wind.AppliedForce = {0, 0, 3};
    });
    const auto once = Ball({0, 0, 0}), moment = Ball({10, 0, 0}), always = Ball({20, 0, 0});
    RunSeconds(1);
    EXPECT_NEAR(Velocity(once).z, 1, .1f);
    EXPECT_NEAR(Velocity(moment).z, 13, 2) << "the push must last a fifth of a second";
    EXPECT_NEAR(Velocity(always).z, 3, .2f);
}

TEST_F(HazardsTest, RespawnTriggersRespawnFallenPlayers)
{
    const auto sea = Box<PlayerRespawnTrigger>({0, -5, 0}, {20, 1, 20});
    const auto player = Ball({0, 0, 0}, true);
    Ball({5, 0, 0});
    RunSeconds(1);
    EXPECT_EQ(Heard().substr(0, 8), "respawn ");

    Destroy(player);
    Destroy(sea->object);
    Run();
    Box<RespawnTrigger>({0, -3, 0}, {20, 1, 20});
    const auto ape = Ball({0, 0, 0}, true), head = New<SceneObject>("b_head", ape->transform());
    head->transform().SetLocalPosition({0, 1.5f, 0});
    head->Add<SphereCollider>();
    Heard();
    RunSeconds(.75); // its feet are in
    EXPECT_EQ(Heard(), "");
    RunSeconds(.2);
    EXPECT_EQ(Heard(), "respawn ");
}

TEST_F(HazardsTest, TeleportSendsObjectsToItsExitAndNotBack)
{
    const auto portal = [](ETeleportMode mode) {
        return [=](GenericTeleport& teleport) {
            Set(teleport, "m_FilterLayers", AllLayers);
            teleport.m_TeleportMode = mode;
            teleport.m_ShootForce = {0, 0, 4};
        };
    };
    const auto entry = Box<GenericTeleport>({0, 0, 0}, {2, 2, .2f}, portal(ETeleportMode::ApplyForce));
    const auto exit = Box<GenericTeleport>({50, 0, 0}, {2, 2, .2f}, portal(ETeleportMode::PortalBehaviour));
    exit->transform().SetEulerAngles({0, 90, 0});
    entry->m_TeleportToTeleport = exit; // there is no way back
    std::string passed;
    const Callback<void(Ref<SceneObject>)> note = [&](Ref<SceneObject> who) { passed += who->name + " "; };
    exit->ObjectTeleportedEvent.Add(note);

    const auto ball = Ball({0, 0, -1.2f}, false, {0, 0, 5}), player = Ball({0, 0, 3.2f}, true, {0, 0, -5});
    player->name = "Player";
    for (const auto& one : {ball, player})
        one->Get<RigidBody>()->usesGravity = false;
    RunSeconds(1);
    EXPECT_EQ(passed, "Ball Player ");
    EXPECT_EQ(Heard(), "teleport ");
    EXPECT_NEAR(std::abs(Velocity(ball).x), 5, .1f) << "the speed must stay the same";
    EXPECT_GT(Place(ball).x, 45);

    RunSeconds(1);
    player->transform().SetPosition({0, 0, 1.2f});
    player->Get<RigidBody>()->SetVelocity({0, 0, -5});
    RunSeconds(.5);
    EXPECT_EQ(Heard(), "teleport ") << "the teleport must work a second time";

    const auto raft = Ball({0, 0, 1.2f}, false, {0, 0, -5});
    raft->Get<RigidBody>()->usesGravity = false;
    const Ref<SceneObject> rider = New<SceneObject>("Rider");
    rider->transform().SetParent(raft->transform());
    rider->Add<RigidBody>()->kinematic = true;
    rider->Add<RollingPlayer>();
    RunSeconds(.5);
    EXPECT_EQ(Heard(), "teleport ") << "a player below the entering body must be teleported";
    Destroy(raft);

    exit->m_TeleportToTeleport = entry;
    RunSeconds(2);
    ball->transform().SetPosition({48.8f, 0, 0});
    ball->Get<RigidBody>()->SetVelocity({5, 0, 0});
    RunSeconds(.5);
    EXPECT_NEAR(Velocity(ball).z, 4, .1f) << "the exit must apply its shoot force";
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(HazardsTest, TeleportExitModeSetsExitVelocity)
{
    using enum ETeleportMode;
    const struct {
        ETeleportMode mode;
        Vector3 body, player; // velocities after the exit, in m/s; both have entered with 5 m/s along z
    } cases[]{{ApplyForce, {4, 0, 0}, {4, 0, 0}},
              {KeepSpeedAndDirection, {0, 0, 5}, {0, 0, 5}},
              {ApplyForceToSpeedAndDirection, {0, 0, 4}, {4, 0, 5}},
              {PortalBehaviour, {5, 0, 0}, {-5, 0, 0}},
              {KeepSpeedApplyDirection, {0, 0, 5}, {0, 0, 5}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(EnumName(c.mode));
        const auto entry =
            Box<GenericTeleport>({0, 0, 0}, {9, 2, .2f}, [&](GenericTeleport& teleport) { Set(teleport, "m_FilterLayers", AllLayers); });
        const auto exit = Box<GenericTeleport>({50, 0, 0}, {9, 2, .2f}, [&](GenericTeleport& teleport) {
            teleport.m_TeleportMode = c.mode;
            teleport.m_ShootForce = {0, 0, 4};
            teleport.m_ApplyReflect = false;     // for bodies
            teleport.m_ExtraShootForce = {2, 2}; // for players
            Set(teleport, "m_MassReferenceForAppliedForce", 1.f);
            Set(teleport, "m_PositionOffset", Vector3(0, 3, 0)); // for bodies: separates the two, which arrive at the same time
        });
        exit->transform().SetEulerAngles({0, 90, 0}); // its forward is x
        entry->m_TeleportToTeleport = exit;
        const auto body = Ball({-2, 0, -1}, false, {0, 0, 5}), player = Ball({2, 0, -1}, true, {0, 0, 5});
        body->Get<RigidBody>()->mass = 3;
        for (const auto& one : {body, player})
            one->Get<RigidBody>()->usesGravity = false;
        for (int i = 0; i < 30 && Place(player).x < 40; ++i)
            Run();
        Run(); // impulses act in the next step
        EXPECT_LT(glm::distance(Velocity(body), c.body), .2f);
        EXPECT_LT(glm::distance(Velocity(player), c.player), .2f);
        player->transform().SetPosition({90, 0, 0}); // away from the other
        RunSeconds(.1);
        EXPECT_LT(glm::distance(Velocity(player), c.player + Vector3(2, 0, 0)), .2f) << "the extra force must follow a moment later";
        for (const auto& one : {entry->object, exit->object, body.Get(), player.Get()})
            Destroy(*one);
        Run();
    }
}

TEST_F(HazardsTest, TeleportCanLeadToAnyTransform)
{
    const auto target = New<SceneObject>("Target");
    target->transform().SetPosition({50, 0, 0});
    Box<GenericTeleport>({0, 0, 0}, {2, 2, .2f}, [&](GenericTeleport& teleport) {
        Set(teleport, "m_FilterLayers", LayerMask::Of({"Default"}));
        teleport.m_TeleportToTransform = target->transform();
        teleport.m_ShootForce = {0, 4, 0};
    });
    const auto ball = Ball({0, 0, -1}, false, {0, 0, 5}), player = Ball({0, 0, 1}, true, {0, 0, -5}),
               ghost = Ball({.5f, 0, -1}, false, {0, 0, 5});
    ghost->layer = Layer("Wall");
    for (const auto& one : {ball, player, ghost})
        one->Get<RigidBody>()->usesGravity = false;
    RunSeconds(.5);
    EXPECT_EQ(Heard(), "teleport ");
    for (const auto& one : {ball, player}) {
        EXPECT_NEAR(Place(one).x, 50, .6f);
        EXPECT_NEAR(Velocity(one).y, 4, .2f) << "the entered teleport must apply its shoot force";
    }
    EXPECT_LT(Place(ghost).x, 2) << "objects on other layers must not be teleported";
}

TEST_F(HazardsTest, FastTrackAcceleratesPlayersWhileEnabled)
{
    const Ref<SceneObject> arrows = New<SceneObject>("Arrows");
    const auto strip = Box<FastTrack>({0, 0, 0}, {40, 2, 40}, [&](FastTrack& strip) {
        Set(strip, "m_BoostMagnitude", 6.f);
        Set(strip, "m_ActiveVisuals", arrows);
    });
    strip->transform().SetRotation(Euler(0, 90, 0));
    const auto runner = Ball({0, 0, 0}), barrel = Ball({0, 0, 5});
    runner->layer = Layer("GamePlayer");
    for (const auto& one : {runner, barrel})
        one->Get<RigidBody>()->usesGravity = false;
    const auto gains = [&] {
        const float before = Velocity(runner).x;
        RunSeconds(.5);
        return Velocity(runner).x - before;
    };
    EXPECT_NEAR(gains(), 3, .3f);
    EXPECT_EQ(Velocity(barrel), Vector3(0));
    strip->SetCanBoost(false);
    EXPECT_FALSE(arrows->IsActive());
    EXPECT_NEAR(gains(), 0, .1f);
    strip->SetCanBoost(true);
    EXPECT_TRUE(arrows->IsActive());
    EXPECT_GT(gains(), 1);
}

TEST_F(HazardsTest, ConveyorMovesBodyWithTwoCollidersOnlyOnce)
{
    Box<GenericMover>({0, 0, 0}, {40, 2, 40}, [](GenericMover& belt) {
        belt.LayerFilter = AllLayers;
        belt.frameDisplacement = {.01f, 0, 0};
    });
    const auto crate = Ball({0, 0, 0});
    crate->Get<RigidBody>()->usesGravity = false;
    crate->Add<BoxCollider>();
    RunSeconds(1);
    EXPECT_NEAR(Place(crate).x, .6f, .03f);
    crate->transform().SetPosition({0, 9, 0});
    RunSeconds(1);
    EXPECT_NEAR(Place(crate).x, 0, .03f);
}

TEST_F(HazardsTest, ReactivatedZonesAffectOnlyObjectsInside)
{
    const auto belt = Box<GenericMover>({0, 0, 0}, {4, 4, 4}, [](GenericMover& belt) {
        belt.LayerFilter = AllLayers;
        belt.frameDisplacement = {.01f, 0, 0};
    });
    const auto breeze = Box<GenericTimedForceApplier>({20, 0, 0}, {4, 4, 4}, [](GenericTimedForceApplier& breeze) {
        breeze.LayerFilter = AllLayers;
        breeze.AppliedForce = {0, 0, 9};
    });
    const auto crate = Ball({0, 0, 0}), leaf = Ball({20, 0, 0});
    const auto place = [this](const Ref<SceneObject>& ball, Vector3 at) {
        ball->Get<RigidBody>()->usesGravity = false;
        ball->transform().SetPosition(at);
        ball->Get<RigidBody>()->SetVelocity({});
        Run(5);
    };
    place(crate, {0, 0, 0});
    for (const bool on : {false, true}) {
        belt->object->SetActive(on);
        breeze->object->SetActive(on);
        place(crate, {0, 0, 9});
        place(leaf, {20, 0, 9});
    }
    RunSeconds(.5);
    EXPECT_EQ(Place(crate).x, 0);
    place(leaf, {20, 0, 0});
    EXPECT_GT(Velocity(leaf).z, .1f);
}

TEST_F(HazardsTest, FreezeRayFreezesPlayerUnlessWallBlocksIt)
{
    const auto end = New<SceneObject>("End"), line = New<SceneObject>("Line");
    end->transform().SetPosition({10, 0, 0});
    const auto ray = Box<FreezeRay>({0, 0, 0}, {.1f, .1f, .1f}, [&](FreezeRay& ray) {
        Set(ray, "m_Linerenderer", line->Add<LineRenderer>());
        Set(ray, "m_RayStart", Ref<Transform>(ray.transform()));
        Set(ray, "m_RayEnd", Ref<Transform>(end->transform()));
        Set(ray, "m_GroundLayerMask", LayerMask::Of({"Wall"}));
        Set(ray, "m_PlayerLayerMask", LayerMask::Of({"GamePlayer"}));
    });
    const auto player = Ball({5, 0, 0}, true);
    player->layer = Layer("GamePlayer");
    player->Get<RigidBody>()->kinematic = true;
    Run();
    EXPECT_EQ(Heard(), "freeze ");
    EXPECT_NEAR(line->Get<LineRenderer>()->positions[1].x, 4.5f, .01f);
    const auto wall = Ball({3, 0, 0});
    wall->layer = Layer("Wall");
    wall->Get<RigidBody>()->kinematic = true;
    Run();
    EXPECT_EQ(Heard(), "");
    ray->RayEnabled = false;
    Destroy(wall);
    Run(3);
    EXPECT_EQ(Heard(), "");
}

TEST_F(HazardsTest, BouncerThrowsFasterObjectsBackHarder)
{
    Box<GenericBouncer>(
        {0, 0, 0}, {40, 1, 10},
        [](GenericBouncer& bouncer) {
            Set(bouncer, "m_ExtraForceSpan", Vector2(0, 10));
            Set(bouncer, "m_BouncableObjects", AllLayers);
        },
        false);
    const auto slow = Ball({-10, 1.2f, 0}, false, {0, -5, 0}), fast = Ball({10, 1.2f, 0}, false, {0, -12.5f, 0});
    RunSeconds(.15);
    EXPECT_NEAR(Velocity(slow).y, 2, 1.5f);
    EXPECT_NEAR(Velocity(fast).y, 5, 1.5f);
}

using HazardsWrittenTest = WrittenTest;

TEST_F(HazardsWrittenTest, LaneLevelSpawnsObjectsOfItsSegmentsOnTime)
{
    const auto level = Read(R"(/Log:
/Rock:
/Calm: { GenericLevelSegment: { Duration: 1 } }
/Wild: { GenericLevelSegment: { Duration: 3, Spawns: [
  { LaneIdx: 2, Time: 2, Prefab: /Log }, { LaneIdx: 0, Time: 0, Prefab: /Rock }, { LaneIdx: 1, Time: 2, Prefab: /Rock },
  { LaneIdx: 3, Time: 9, Prefab: /Log }] } }
GenericLevelController: { m_SegmentChoices: [{ Segments: [/Calm] }, { Segments: [/Wild, /Wild] }] })")
                           ->Get<GenericLevelController>();
    std::string came;
    const Callback<void(int, Ref<SceneObject>)> spawn = [&](int lane, Ref<SceneObject> thing) {
        came += thing->name + std::to_string(lane) + " ";
    };
    const Callback<void()> end = [&] { came += "end"; };
    level->StartLevel(spawn, end);
    RunSeconds(.5);
    level->StartLevel(spawn, end); // restarts the level from its beginning
    for (const auto& [seconds, expected] :
         {std::pair{.9, ""}, {.3, "Rock0 "}, {1.7, "Rock0 "}, {.3, "Rock0 Log2 Rock1 "}, {1., "Rock0 Log2 Rock1 end"}}) {
        RunSeconds(seconds);
        EXPECT_EQ(came, expected);
    }
}

TEST_F(HazardsTest, TeleportDoorsOpenTogetherAndCloseWithoutPlayers)
{
    SceneObject& house = SceneObject::MakeDormant("House");
    std::array<Ref<TeleportDoorAnimControl>, 2> doors;
    for (int i = 0; i < 2; ++i) {
        SceneObject& frame = SceneObject::MakeDormant("Frame", &house);
        frame.transform().SetLocalPosition({i * 20.f, 0, 0});
        SceneObject& door = SceneObject::MakeDormant("Door", &frame);
        door.Add<SphereCollider>()->trigger = true;
        doors[i] = door.Add<TeleportDoorAnimControl>();
    }
    Wake(house);
    using enum TeleportDoorAnimControl::EState;
    const auto player = Ball({0, 0, 0}, true);
    player->Get<RigidBody>()->usesGravity = false;
    Run(3);
    EXPECT_TRUE(doors[0]->IsInState(OPEN) && doors[1]->IsInState(OPEN));
    player->transform().SetPosition({20, 0, 0}); // the player has gone through the first door and comes out of the second one
    RunSeconds(1);
    EXPECT_TRUE(doors[0]->IsInState(OPEN));
    player->SetActive(false);
    RunSeconds(1);
    EXPECT_TRUE(doors[0]->IsInState(CLOSE) && doors[1]->IsInState(CLOSE));

    player->SetActive(true);
    Run(3);
    EXPECT_TRUE(doors[0]->IsInState(OPEN) && doors[1]->IsInState(OPEN));
    doors[1]->object->SetActive(false);
    RunSeconds(1);
    EXPECT_TRUE(doors[0]->IsInState(CLOSE)) << "the player at the other door is gone";
    EXPECT_FALSE(doors[1]->IsInState(OPEN)) << "an inactive door must not stay open";
    doors[1]->object->SetActive(true);
    Run(3);
    EXPECT_TRUE(doors[0]->IsInState(OPEN));
    lines.clear();
    Destroy(house);
    Run();
    EXPECT_TRUE(lines.empty()) << testing::PrintToString(lines);
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(HazardsWrittenTest, TeleportDoorTakesColorFromSharedResources)
{
    const Ref<SceneObject> house = Read(R"(
/Shared: { ServerSharedResources: { m_WizardDoorColors: [{ Color: Blue, PortalColor: 0000ff }, { Color: Blue, PortalColor: ff0000 }] } }
/Door:
  TeleportDoorSetup: { m_Visual: /Looks, m_PortalPlane: /Looks, m_LeftHandDoor: yes, m_ExtraShootForce: { Min: 3, Max: 3 }, m_ApplyReflect: no }
  /Looks: { model: beach/Beach ball }
  /Way: { GenericTeleport: }
)");
    const auto door = house->InChildren<TeleportDoorSetup>();
    const Ref<SceneObject> looks = house->transform().Find("Door/Looks")->object;
    const Color own = looks->Get<Renderer>()->material()->color;
    EXPECT_EQ(looks->transform().LocalScale(), Vector3(1, 1, -1));
    const auto way = house->InChildren<GenericTeleport>();
    EXPECT_EQ(way->m_ExtraShootForce.RandomValue(), 3);
    EXPECT_FALSE(way->m_ApplyReflect);
    door->SetDoorColor(EDoorColor::Purple);
    EXPECT_EQ(looks->Get<Renderer>()->material()->color, own) << "a colour that is not in the list must change nothing";
    door->SetDoorColor(EDoorColor::Blue);
    EXPECT_EQ(looks->Get<Renderer>()->material()->color, Color(0, 0, 1));
}

TEST_F(HazardsTest, GhostDisappearsTemporarilyAfterHittingPlayer)
{
    SceneObject& ghost = SceneObject::MakeDormant("Ghost");
    ghost.Add<RigidBody>()->kinematic = true;
    SceneObject& sheet = SceneObject::MakeDormant("Sheet", &ghost);
    sheet.layer = Layer("PlayerTrigger");
    const Ref<GenericTuvrekGhost> component = ghost.Add<GenericTuvrekGhost>();
    Set(*component, "m_PossibleVisuals", std::vector<Ref<SceneObject>>{&SceneObject::MakeDormant("Look", &ghost)});
    Set(*component, "m_BouncyCollider", Ref<Collider>(sheet.Add<SphereCollider>()));
    Set(*component, "m_Mode", GenericTuvrekGhost::GhostMode::BouncyTrigger);
    Set(*component, "m_ColliderLayer", LayerMask{13});
    Set(*component, "m_BounceForceFactor", 7.f);
    Set(*component, "m_DisableDurationAfterHit", 2.f);
    Wake(ghost);
    EXPECT_EQ(sheet.layer, Layer("PlayerTrigger")) << "a mask of several layers must not change the layer";

    const auto player = Ball({.8f, 0, 0}, true);
    player->layer = Layer("GamePlayer");
    player->Get<RigidBody>()->usesGravity = false;
    RunSeconds(1.5);
    EXPECT_EQ(Heard(), "ghost7 ");
    EXPECT_FALSE(ghost.transform().Find("Look")->object->IsActive());
    RunSeconds(1);
    EXPECT_EQ(Heard(), "ghost7 ") << "the ghost must reappear and hit the player again";
    RunSeconds(.5);
    ghost.SetActive(false);
    Destroy(player);
    RunSeconds(3);
    ghost.SetActive(true);
    EXPECT_TRUE(ghost.transform().Find("Look")->object->IsActive());
    EXPECT_TRUE(sheet.Get<Collider>()->IsEnabled());
}

TEST_F(HazardsTest, MonsterShowsThreeTentaclesAndHidesTouchedOnes)
{
    SceneObject& prefab = SceneObject::MakeDormant("Tentacle");
    prefab.Add<SphereCollider>();
    prefab.Add<GenericTentacles>();
    SceneObject& holder = SceneObject::MakeDormant("Monster");
    std::vector<Ref<Transform>> points;
    for (int i = 0; i < 4; ++i) {
        points.push_back(SceneObject::MakeDormant("Point", &holder).transform());
        points.back()->SetLocalPosition({i * 5.f, 0, 0});
    }
    const Ref<GenericTentacleMonster> monster = holder.Add<GenericTentacleMonster>();
    Set(*monster, "m_TentaclePrefab", Ref<SceneObject>(prefab));
    Set(*monster, "m_SpawnPoints", points);
    Wake(holder);
    RunSeconds(2.1);
    EXPECT_GT(monster->CurrentActiveTentacles, 0);
    holder.SetActive(false);
    EXPECT_EQ(monster->CurrentActiveTentacles, 0) << "tentacles of an inactive monster must not count";
    holder.SetActive(true);
    RunSeconds(12);
    EXPECT_EQ(monster->CurrentActiveTentacles, 3);
    Destroy(FindAll<GenericTentacles>().front()->object);
    Destroy(FindAll<GenericTentacles>().back()->object);
    Run(2);
    EXPECT_LE(monster->CurrentActiveTentacles, 2) << "destroyed tentacles must not count";
    for (const Ref<Transform>& point : points)
        Ball(point->Position() + Up * 1.2f);
    RunSeconds(.5);
    EXPECT_LE(monster->CurrentActiveTentacles, 1) << "touched tentacles must hide; only a rested one may appear";
    RunSeconds(3.4); // a touch hides a tentacle only after it has come out
    EXPECT_GT(monster->CurrentActiveTentacles, 0);
}
