#include "engine/data/Bones.h"
#include "engine/data/Resources.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Extensions.h"
#include "game/foundation/ObjectPool.h"
#include "game/level/hazards/GenericTuvrekGhost.h"
#include "game/minigames/jump/treadmill/TreadmillItems.h"
#include "game/minigames/jump/treadmill/TreadmillObstacles.h"
#include "game/minigames/jump/treadmill/TreadmillTrack.h"
#include "tests/game/framework/PlayersTest.h"
#include <set>

// Every lane gets the same objects in the same order, each lane shifted by a quarter of the stretch. In another order the objects would be
// worth more or less, and the order of joining would decide the game.
TEST(TreadmillStretches, StretchesGiveAllLanesSameObjects)
{
    constexpr int floors = 4, umbrellas = 17, ghosts = 21;
    constexpr float longest = (60 - 2.7f) / 4; // seconds: four stretches fill a game, and objects take a while to arrive
    const auto hundredths = [](float seconds) { return std::lround(100 * seconds); };
    for (const char* name : {"Middle one", "Middle two", "Hard one", "Hard two", "Pads", "Barrels", "Weightless", "Haunting", "Potions",
                             "Potions and barrels"}) {
        const auto stretch = Resources::Load<SceneObject>(std::string("treadmill/") + name)->Get<GenericLevelSegment>();
        EXPECT_LE(stretch->Duration, longest) << "the last objects would not arrive, and lanes would lose different ones";
        std::array<std::set<std::pair<long, std::string>>, 4> lanes;
        for (const auto& spawn : stretch->Spawns) {
            EXPECT_LT(spawn.Time, stretch->Duration) << "the object would never spawn";
            if (spawn.LaneIdx == ghosts)
                continue;
            const int floor = spawn.LaneIdx < umbrellas ? (spawn.LaneIdx - 1) % floors : 0;
            const int lane = spawn.LaneIdx < umbrellas ? (spawn.LaneIdx - 1) / floors : spawn.LaneIdx - umbrellas;
            const long round = hundredths(stretch->Duration), time = (hundredths(spawn.Time) + lane * round / 4) % round;
            // Each lane has its own barrel buttons.
            const std::string thing = spawn.Prefab->name.substr(0, spawn.Prefab->name.find(" button "));
            lanes.at(lane).emplace(time, thing + " on " + std::to_string(floor));
        }
        for (const auto& lane : lanes)
            EXPECT_EQ(lane, lanes[0]) << name;
    }
}

// The real belt, with phones and nothing on it.
struct TreadmillTest : PlayersTest {
    Ref<Transform> level;

    TreadmillTest()
    {
        JoinAll("ab");
        Play("Treadmill", ETheme::JUNGLE);
        level = Find<TreadmillServerSceneContext>()->transform();
        Destroy(Find<GenericLevelController>());
        EXPECT_TRUE(Until([this] { return Runner("a").IsInState(HoldJumpPlayer::RUN); }));
    }
    TreadmillPlayer& Runner(const std::string& guid) { return *players->GetPlayerFromGuid<TreadmillPlayer>(guid); }
    Vector3 PositionOf(const std::string& guid) { return Runner(guid).MovableRoot()->Position(); }
    Ref<SceneObject> Put(const std::string& thing, const std::string& before, float distance, float height = 0)
    {
        return Instantiate(Resources::Load<SceneObject>("treadmill/" + thing), PositionOf(before) + Vector3(0, height, distance),
                           Quaternion(1, 0, 0, 0), level);
    }
    int Points(const std::string& guid) { return manager->GetPlayerData(guid, true)->PointsCount(); }
};

TEST_F(TreadmillTest, HitPlayerReturnsToLaneWithinTwoSecondsWithoutScoring)
{
    const Vector3 start = PositionOf("a");
    const Ref<SceneObject> log = Put("Log", "a", 3), second = Put("Log", "a", 6);
    Put("Banana", "a", 5);
    ASSERT_TRUE(Until([&] { return Runner("a").IsDown(); }));
    float furthest = 0;
    const double hit = Time::game;
    while (Runner("a").IsDown()) {
        ASSERT_LT(Time::game - hit, 2);
        furthest = std::max(furthest, glm::distance(PositionOf("a"), start));
        Run();
    }
    EXPECT_LT(furthest, 2.5) << "a hit player must stay in view, even if a second log follows";
    EXPECT_FALSE(log || second) << "the logs must be removed after the hit";
    RunSeconds(.1);
    EXPECT_LT(glm::distance(PositionOf("a"), start), .1);
    EXPECT_EQ(Points("a"), 0);
    Put("Banana", "a", 2);
    RunSeconds(.5);
    EXPECT_EQ(Points("a"), 1);
    EXPECT_FALSE(Runner("b").IsDown());
}

TEST_F(TreadmillTest, ArrowWarnsOfApproachingObstacle)
{
    const auto warns = [this](const char* guid) { return Runner(guid).transform().Find("Jump")->object->IsActive(); };
    Put("Banana", "b", 5);
    Put("Log", "a", 14);
    RunSeconds(.1);
    EXPECT_FALSE(warns("a")) << "the log is still too far away";
    RunSeconds(.5);
    EXPECT_TRUE(warns("a"));
    EXPECT_FALSE(warns("b"));
    Press("a");
    EXPECT_TRUE(Until([&] { return !warns("a"); })) << "the arrow must disappear after the jump";
}

TEST_F(TreadmillTest, UmbrellaCarriesPlayerUntilPressOrTimeout)
{
    Put("Umbrella", "a", 0, 3.55f);
    Press("a");
    ASSERT_TRUE(Until([&] { return Runner("a").IsInState(HoldJumpPlayer::IN_MODIFIER); }));
    Press("a");
    EXPECT_TRUE(Runner("a").IsInState(HoldJumpPlayer::IN_MODIFIER)) << "a player must not leave the umbrella at once";
    RunSeconds(1);
    EXPECT_GT(PositionOf("a").y, PositionOf("b").y + .85) << "the umbrella must carry the player above all logs";
    Press("a");
    EXPECT_TRUE(Runner("a").IsInState(HoldJumpPlayer::FALLING));
    Put("Umbrella", "b", 0, 3.55f);
    Press("b");
    RunSeconds(4);
    EXPECT_TRUE(Runner("b").IsInState(HoldJumpPlayer::RUN)) << "the umbrella must release the player after a while";
}

TEST_F(TreadmillTest, AIPlayerUsesTrampolineToReachBananas)
{
    constexpr float to = 15, third = 3.9f; // metres: distance of the trampoline, and height of the third floor
    const float ground = PositionOf("b").y;
    manager->GetPlayerData("b", false)->SetIsDisconnected(true);
    manager->OnPlayerDisconnected("b");
    const Ref<SceneObject> trampoline = Put("Pad", "b", to);
    for (const float behind : {3.1f, 4.6f, 6.f})
        Put("Banana", "b", to + behind, third);
    ASSERT_TRUE(Until([&] { return PositionOf("b").y > ground + .2f; }));
    EXPECT_LT(std::abs(trampoline->transform().Position().z - PositionOf("b").z), 1.5f)
        << "the AI player must not jump over the trampoline";
    EXPECT_TRUE(Until([&] { return Points("b") == 3; }));
}

TEST_F(TreadmillTest, GhostKnocksPlayerOverAndFliesOn)
{
    Runner("a").HitByFreezeRay(); // the ghost must knock over frozen players, too
    const Ref<SceneObject> ghost = Put("Ghost", "a", 0);
    ASSERT_TRUE(Until([&] { return Runner("a").IsDown(); }, 10));
    const float met = ghost->transform().Position().z;
    RunSeconds(.1);
    EXPECT_TRUE(!ghost || ghost->transform().Position().z < met - .3f);
}

TEST_F(TreadmillTest, ReactivatedGhostKnocksSamePlayerOverAgain)
{
    const Ref<SceneObject> ghost = Put("Ghost", "a", 0);
    for (int time = 0; time < 2; ++time) {
        ghost->transform().SetPosition(PositionOf("a"));
        ghost->SetActive(true);
        ASSERT_TRUE(Until([&] { return Runner("a").IsDown(); }, 10)) << time;
        ghost->SetActive(false);
        ASSERT_TRUE(Until([&] { return !Runner("a").IsDown(); }));
    }
}

TEST_F(TreadmillTest, GhostModelDoesNotCollideByItself)
{
    Write("templates/test/Look", "layer: PlayerTrigger\nGenericTuvrekGhost: { m_Mode: BouncyTrigger, m_BouncyCollider: /Body }\n"
                                 "/Body: { SphereCollider: { trigger: yes, radius: 1 } }");
    Write("templates/test/Haunts", "TreadmillTuvrekGhostInstantiator: { m_GhostPrefab: test/Look, m_GhostRoot: /Looks }\n/Looks:");
    const Ref<SceneObject> ghost = Instantiate(Resources::Load<SceneObject>("test/Haunts"), PositionOf("a"), Quaternion(1, 0, 0, 0), level);
    const Ref<GenericTuvrekGhost> model = ghost->Children()[0]->InChildren<GenericTuvrekGhost>();
    ASSERT_TRUE(model);
    EXPECT_FALSE(model->transform().Find("Body")->object->IsActive()) << "the model's own collider must be disabled";
}

TEST_F(TreadmillTest, FixedTrampolineThrowsPlayerRepeatedly)
{
    Write("templates/test/Trampoline", "from: treadmill/Pad\nTreadmillObjectMover: none");
    Instantiate(Resources::Load<SceneObject>("test/Trampoline"), PositionOf("a"), Quaternion(1, 0, 0, 0), level);
    int throws = 0;
    bool rises = false;
    for (const double end = Time::game + 6; Time::game < end; Run())
        throws += !std::exchange(rises, Runner("a").Velocity().y > 5) && rises;
    EXPECT_GE(throws, 3);
}

TEST_F(TreadmillTest, ButtonCanSkipLanesWithObstacles)
{
    Write("templates/test/Careful", "from: treadmill/Button\nTreadmillButton: { m_Spawns: [{ m_Lane: 2, m_Obstacle: treadmill/Barrel, "
                                    "m_CheckForObstaclesAtSpawn: yes }] }");
    const auto hanging = [] {
        return std::ranges::count_if(FindAll<TreadmillObjectMover>(),
                                     [](const auto& thing) { return thing->object->tag == "TreadmillObstacle"; });
    };
    for (int i = 0; i < 2; ++i) {
        Instantiate(Resources::Load<SceneObject>("test/Careful"), {0, -2.4f, 50}, Quaternion(1, 0, 0, 0), level);
        Run(2);
        EXPECT_EQ(hanging(), 1);
    }
}

TEST_F(TreadmillTest, BarrelsShowColorOfPlayerWhoReleasedThem)
{
    for (const char* guid : {"a", "b"}) {
        const Ref<SceneObject> button = Put("Barrel button 4", guid, 2);
        std::vector<Ref<PlayerColoredRenderer>> marks;
        ASSERT_TRUE(Until([&] {
            marks.clear();
            for (const Ref<TreadmillObjectMover>& thing : FindAll<TreadmillObjectMover>())
                if (thing->object->tag == "TreadmillObstacle")
                    marks.push_back(thing->object->InChildren<PlayerColoredRenderer>());
            return marks.size() == 3 && marks[0];
        })) << guid;
        for (const Ref<PlayerColoredRenderer>& mark : marks)
            EXPECT_EQ(mark->object->Get<Renderer>()->material()->color, Runner(guid).avatarInfo->AvatarColor()) << guid;
        for (const Ref<PlayerColoredRenderer>& mark : marks)
            Destroy(*mark->object->Parent());
        Destroy(*button);
        Run();
    }
}

TEST_F(TreadmillTest, PlanetFloatsUntilGravityEnablerEvenWhenReused)
{
    Write("templates/test/Gravity", "layer: GamePlayer\nBoxCollider: { trigger: yes, size: 14 4 .5 }\nTreadmillGravityEnabler:\n");
    Instantiate(Resources::Load<SceneObject>("test/Gravity"), {0, 1.5f, 40}, Quaternion(1, 0, 0, 0), level);
    const Ref<SceneObject> planet = Put("Floating planet", "a", 50, 3.9f);
    const float floating = planet->transform().Position().y;
    for (int time = 0; time < 2; ++time) {
        planet->transform().SetPosition({PositionOf("a").x, floating, 50});
        RunSeconds(.5);
        EXPECT_NEAR(planet->transform().Position().y, floating, .1);
        RunSeconds(1.4);
        EXPECT_LT(planet->transform().Position().y, floating - 2);
        planet->SetActive(false);
        planet->SetActive(true);
    }
}

// Obstacles that act when a player steps on a button. They are far away from the runners.
struct TreadmillObstaclesTest : TreadmillTest {
    static inline int s_Made = 0;

    Ref<SceneObject> Make(const std::string& settings, const std::string& more = "")
    {
        const std::string name = "test/Obstacle " + std::to_string(s_Made++); // templates are read once
        Write("templates/" + name, "RigidBody: { kinematic: yes }\nTreadmillObstacleSettings: { " + settings + ", m_Speed: 50 }\n" + more);
        const Ref<SceneObject> made = Instantiate(Resources::Load<SceneObject>(name), {-2.9f, -2.4f, 60}, Quaternion(1, 0, 0, 0), level);
        return made;
    }
    void PressButton()
    {
        BREvents::Raise(TreadmillButtonSender());
        RunSeconds(.3);
    }
    static Vector3 PositionOf(const Ref<SceneObject>& thing) { return thing->transform().Position(); }
};

TEST_F(TreadmillObstaclesTest, ObstaclesMoveAsConfigured)
{
    const Ref<SceneObject> sideways = Make("m_Type: Movable, m_Movement: LeftRight");
    FindField(*sideways->Get<TreadmillObstacleSettings>(), "m_SpawnerController").As<Ref<ObjectSpawnerController>>() =
        level->Find("Grid")->object->Get<ObjectSpawnerController>();
    const Ref<SceneObject> up = Make("m_Type: Movable, m_Movement: UpByOne");
    const Ref<SceneObject> there = Make("m_Type: Movable, m_Lane: 2, m_Floor: 1");
    FindField(*there->Get<TreadmillObstacleSettings>(), "m_SpawnerController").As<Ref<ObjectSpawnerController>>() =
        level->Find("Grid")->object->Get<ObjectSpawnerController>();
    bool isThere = false;
    for (const int lane : {2, 3, 4, 3, 2, 1, 2}) {
        PressButton();
        EXPECT_NEAR(PositionOf(sideways).x, -2.9 + 2.2 * (lane - 1), .01);
        isThere = !isThere;
        EXPECT_NEAR(PositionOf(there).x, isThere ? -.7 : -2.9, .01) << "every second press must move the obstacle back";
    }
    EXPECT_NEAR(PositionOf(up).y, -2.4 + 7 * 1.75, .01);
    EXPECT_EQ(PositionOf(up).z, 60);

    constexpr int lanes = 3, floors = 4;
    level->Find("Grid")->object->Get<ObjectSpawnerController>()->GetAllSpawnInfos().resize(lanes * floors);
    sideways->SetActive(false);
    sideways->SetActive(true);
    for (const int lane : {2, 3, 2, 1}) {
        PressButton();
        EXPECT_NEAR(PositionOf(sideways).x, -2.9 + 2.2 * (lane - 1), .01) << "the obstacle must turn round at the last of three lanes";
    }
}

TEST_F(TreadmillObstaclesTest, ObstaclesRemoveOnlyConfiguredObjects)
{
    const std::vector<std::pair<std::string, std::string>> kinds{
        {"Obstacles", "TreadmillObstacle"}, {"Collectibles", "Collectible"}, {"Modifiers", "Modifier"}, {"Nothing", ""}};
    for (const auto& [kind, tag] : kinds)
        Write("templates/test/Thing " + kind,
              "tag: " + (tag.empty() ? "Objective" : tag) + "\nSphereCollider:\nRigidBody: { usesGravity: no }");
    for (const auto& [sweeps, own] : kinds) {
        const Ref<SceneObject> wall = Make("m_DestroyTags: " + sweeps, "BoxCollider: { size: 9 2 1 }");
        std::vector<Ref<SceneObject>> things;
        for (const auto& [kind, tag] : kinds) {
            const Vector3 before = PositionOf(wall) + Vector3(2 * static_cast<float>(things.size()) - 3, 0, -2);
            things.push_back(Instantiate(Resources::Load<SceneObject>("test/Thing " + kind), before, Quaternion(1, 0, 0, 0), level));
            things.back()->Get<RigidBody>()->SetVelocity({0, 0, 6});
        }
        RunSeconds(.6);
        for (size_t i = 0; i < kinds.size(); ++i) {
            EXPECT_EQ(!things[i] || !things[i]->IsActive(), sweeps == kinds[i].first && !own.empty())
                << sweeps << " hit by a thing of the kind " << kinds[i].first;
            if (things[i])
                Destroy(things[i]);
        }
        Destroy(wall);
        Run();
    }
}

TEST_F(TreadmillObstaclesTest, CannonFiresOneBallPerPressAndNoneWhenDisabled)
{
    const Ref<SceneObject> cannon = Make("m_Type: Cannon, m_Projectile: /Ball", "/Ball: { from: treadmill/Cannonball, at: 0 .6 -1 }");
    const auto balls = [] {
        return std::ranges::count(FindAll<TreadmillObjectMover>(), "Ball", [](const auto& mover) { return mover->object->name; });
    };
    EXPECT_EQ(balls(), 0);
    PressButton();
    RunSeconds(1.5);
    PressButton();
    RunSeconds(1.5);
    EXPECT_EQ(balls(), 1) << "the second ball flies as long as the first one";
    RunSeconds(1.1);
    EXPECT_EQ(balls(), 0);
    errors.clear();
    cannon->SetActive(false);
    PressButton();
    EXPECT_EQ(balls(), 0);
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(TreadmillObstaclesTest, FreezeRayFreezesOnlyAfterButtonPress)
{
    const Ref<SceneObject> ray = Make("m_Type: FreezeRay, m_ShotDuration: .5",
                                      "FreezeRay: { m_Linerenderer: /Beam, m_RayStart: /Beam, "
                                      "m_RayEnd: /End, m_PlayerLayerMask: GamePlayer }\n/Beam: { LineRenderer: }\n/End: { at: 0 -6 0 }");
    ray->transform().SetPosition(TreadmillTest::PositionOf("a") + Up * 4.f);
    RunSeconds(.3);
    EXPECT_FALSE(Runner("a").IsFrozen());
    PressButton();
    EXPECT_TRUE(Runner("a").IsFrozen());
    RunSeconds(1.5);
    EXPECT_FALSE(Runner("a").IsFrozen());
}

TEST_F(TreadmillObstaclesTest, PotionChangesAllJumpsUntilNextPotion)
{
    const auto head = [this](const std::string& guid) {
        return Runner(guid).Puppet->Root()->object->Get<Bones>()->Find("head")->LocalScale().x;
    };
    const auto television = [this] { return FindRecursive(Runner("a").transform(), "Television")->LocalScale().x; };
    Runner("a").SetProps({EAvatarPropId::HEAD_OBJECT_TV});
    const float usual = Runner("b").m_FirstJumpHeight, usualTelevision = television();
    for (const bool changed : {true, false}) {
        Put("Potion", "a", 2);
        RunSeconds(2.2);
        EXPECT_EQ(Runner("b").m_FirstJumpHeight != usual, changed);
        EXPECT_EQ(head("b") > 1.5, changed) << "each potion must change the heads of all players";
        EXPECT_EQ(television() > usualTelevision, changed);
        EXPECT_LT(head("a"), .1) << "the television replaces the head";
    }
}
