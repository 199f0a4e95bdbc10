#include "game/minigames/jump/rhinojump/RhinoBarrels.h"
#include "game/ui/host/AnnouncementPlate.h"
#include "game/ui/host/UIServerGeneric.h"
#include "tests/game/framework/PlayersTest.h"
#include "tests/game/level/WrittenTest.h"

// The real ramps, with phones or AI players. Barrels appear when the test says so.
struct RhinoJumpTest : PlayersTest {
    explicit RhinoJumpTest(ETheme theme = ETheme::JUNGLE, bool areAI = false)
    {
        JoinAll("abcd", areAI);
        Play("RhinoJump", theme);
        Run();
        Find<RhinoSpawnManager>()->Toggle(false);
    }
    RhinoJumpPlayer& Ape(const std::string& guid) { return *players->GetPlayerFromGuid<RhinoJumpPlayer>(guid); }
    int Points(const std::string& guid) { return manager->GetPlayerData(guid, true)->PointsCount(); }

    Ref<RhinoBarrel> Roll(const std::string& kind, float from = -7.3f)
    {
        const auto barrel = Instantiate(Resources::Load<SceneObject>("rhinojump/" + kind), {from, 5.4f, 0}, Quaternion(1, 0, 0, 0),
                                        Find<RhinoSpawnManager>()->transform())
                                ->Get<RhinoBarrel>();
        barrel->Initialize(from > 0);
        return barrel;
    }
    // Puts the ape into the air at `at`. Without `speed`, it stays there, because it has no gravity.
    void Put(const std::string& guid, Vector3 at, Vector3 speed = Vector3(0))
    {
        RhinoJumpPlayer& ape = Ape(guid);
        ape.Jump(Up, false);
        ape.MovableRoot()->usesGravity = speed != Vector3(0);
        ape.MovableRoot()->transform().SetPosition(at);
        ape.MovableRoot()->SetVelocity(speed);
    }
    void HangAll(float x = 0)
    {
        float height = 6; // one above the other, otherwise they would bounce apart
        for (const char* guid : {"a", "b", "c", "d"})
            Put(guid, {x, std::exchange(height, height + 3), 0});
    }
    static int HitPenalty() { return RhinoJumpRules::Instance()->ScorePenaltyForHit; }
};

TEST_F(RhinoJumpTest, ConsecutiveBarrelsScoreMoreUntilOneHits)
{
    HangAll();
    std::vector<int> points;
    for (int i = 0; i < 4; ++i) {
        const Ref<RhinoBarrel> barrel = Roll("Barrel", i % 2 ? 7.3f : -7.3f);
        EXPECT_TRUE(Until([&] { return !barrel; })) << "the barrel must break at the other end";
        points.push_back(Points("a"));
    }
    EXPECT_EQ(points, (std::vector{1, 3, 6, 9}));
    Put("a", {0, 3, 0}, -Up);
    RunSeconds(2);
    const Ref<RhinoBarrel> barrel = Roll("Barrel");
    ASSERT_TRUE(Until([&] { return Points("a") < 9; }));
    EXPECT_EQ(Points("a"), 9 - HitPenalty());
    EXPECT_TRUE(barrel) << "the barrel must roll on after the hit";
    Until([&] { return !barrel; });
    EXPECT_EQ(Points("a"), 9 - HitPenalty()) << "the barrel must score nothing for the player it has hit";
    EXPECT_EQ(Points("b"), 12);
    HangAll();
    const Ref<RhinoBarrel> next = Roll("Barrel");
    Until([&] { return !next; });
    EXPECT_EQ(Points("a"), 10 - HitPenalty()) << "after a hit, the next barrel must be worth one point";
}

TEST_F(RhinoJumpTest, GoldenBarrelReleasesBananasOnHitAndScoresOnStomp)
{
    HangAll();
    const Ref<RhinoBarrel> missed = Roll("Banana barrel");
    EXPECT_TRUE(Until([&] { return !missed; }));
    EXPECT_EQ(Points("a"), 0) << "jumping over a golden barrel must score nothing";
    HangAll(4); // above a place that the barrel does not reach before it bursts
    Put("a", {0, 3, 0}, -Up);
    RunSeconds(1);
    Roll("Banana barrel");
    ASSERT_TRUE(Until([] { return !FindAll<RhinoJumpBanana>().empty(); }));
    EXPECT_EQ(Points("a"), 0) << "being hit by a golden barrel must cost nothing";
    const Ref<SceneObject> banana = FindAll<RhinoJumpBanana>().front()->object;
    const auto eat = [&] { Put("b", banana->transform().Position()); };
    eat();
    RunSeconds(.2);
    EXPECT_EQ(Points("b"), 0) << "a banana must not be collected while it flies";
    HangAll(4);
    Put("a", {4, 18, 0}); // this ape still tumbles, and would collect bananas itself
    RunSeconds(3);
    eat();
    RunSeconds(.2);
    EXPECT_EQ(Points("b"), 2);

    for (const Ref<RhinoJumpBanana>& left : FindAll<RhinoJumpBanana>())
        Destroy(left->object); // otherwise player c would collect some
    Run();
    HangAll(4); // otherwise ape b might hang where ape c is about to fall
    const Ref<RhinoBarrel> stomped = Roll("Banana barrel");
    stomped->cachedRigidbody()->kinematic = true; // the barrel stays where the test puts it
    stomped->transform().SetPosition({0, .7f, 0});
    Put("c", {0, 4, 0}, Up);
    RunSeconds(.55);
    Press("c");
    EXPECT_TRUE(Until([&] { return !stomped; }));
    EXPECT_EQ(Points("c"), 2);
    EXPECT_TRUE(FindAll<RhinoJumpBanana>().empty());
}

TEST_F(RhinoJumpTest, PlayersMeetingInAirBounceApart)
{
    HangAll(6);
    RunSeconds(1); // apes that have just jumped pass through others
    const RigidBody &one = *Ape("a").MovableRoot(), &other = *Ape("b").MovableRoot();
    Put("a", {-1, 6, 0});
    Put("b", {1, 6, 0});
    RunSeconds(1);
    Ape("a").MovableRoot()->SetVelocity({2, 0, 0});
    Ape("b").MovableRoot()->SetVelocity({-1, 0, 0});
    ASSERT_TRUE(Until([&] { return one.Velocity().x < 0; }));
    EXPECT_NEAR(other.Velocity().x - one.Velocity().x, 4, .5f);
    RunSeconds(.5);
    EXPECT_GT(glm::distance(one.Position(), other.Position()), 2);
}

TEST_F(RhinoJumpTest, DrumThrowsPlayerWithoutStartingBonusTime)
{
    static int bonuses;
    bonuses = 0;
    BREvents::AddListener<OnActivateBonusMode>([](const auto&) { ++bonuses; });
    HangAll(30);
    Write("templates/test/Drum", "BoxCollider: { size: 3 1 3 }\nRhinoJumpBouncingBongo:");
    Instantiate(Resources::Load<SceneObject>("test/Drum"), {0, 30, 0}, Quaternion(1, 0, 0, 0), Find<RhinoSpawnManager>()->transform());
    BREvents::Raise(SceneLoader::StartGameEvent()); // as if the drum had been there from the start
    Put("a", {0, 33, 0}, -Up * 5.f);
    ASSERT_TRUE(Until([&] { return Ape("a").MovableRoot()->Velocity().y > 0; }));
    Run();
    const RandomSpan& force = RhinoJumpRules::Instance()->BongoExtraForce;
    const float speed = Ape("a").MovableRoot()->Velocity().y, mass = Ape("a").MovableRoot()->mass;
    EXPECT_GT(speed, force.Min / mass - 1);
    EXPECT_LT(speed, force.Max / mass + 1);
    EXPECT_EQ(bonuses, 0);
}

TEST_F(RhinoJumpTest, PlayerLandingOnOthersStandsBesideThem)
{
    for (const char* guid : {"a", "b", "c", "d"}) {
        Put(guid, {0, 2, 0}, -Up);
        ASSERT_TRUE(Until([&] { return Ape(guid).Wobbler()->IsOnTheGround(); }));
        RunSeconds(.3);
    }
    std::vector<float> places;
    for (const char* guid : {"a", "b", "c", "d"})
        places.push_back(Ape(guid).Wobbler()->PinPoint().x);
    std::ranges::sort(places);
    for (size_t i = 1; i < places.size(); ++i)
        EXPECT_GT(places[i] - places[i - 1], 1) << testing::PrintToString(places);
}

TEST_F(RhinoJumpTest, StuckBarrelIsRemoved)
{
    const Ref<RhinoBarrel> barrel = Roll("Barrel");
    barrel->transform().SetPosition({0, 20, 0});
    barrel->cachedRigidbody()->kinematic = true;
    RunSeconds(1);
    EXPECT_TRUE(barrel);
    RunSeconds(1);
    EXPECT_FALSE(barrel);
}

struct RhinoJumpAITest : RhinoJumpTest {
    RhinoJumpAITest() : RhinoJumpTest(ETheme::JUNGLE, true) {}
};

TEST_F(RhinoJumpAITest, AIPlayerDoesNotStompOnBarrelBelow)
{
    HangAll(30);
    Put("a", {0, 3, 0});
    RunSeconds(1.2); // by now, a press is a stomp
    const Vector3 belly = Ape("a").Puppet->Pelvis()->transform().Position();
    const Ref<RhinoBarrel> barrel = Roll("Barrel");
    barrel->cachedRigidbody()->usesGravity = false;
    barrel->transform().SetPosition(belly - Vector3(4, .9f, 0));
    barrel->cachedRigidbody()->SetVelocity({5, 0, 0});
    ASSERT_TRUE(Until([&] { return barrel->transform().Position().x > belly.x - 1.5f; }));
    EXPECT_TRUE(Ape("a").IsInState(WobbleJumpPlayer::EPlayerState::IN_AIR)) << "the AI player must not stomp on the barrel";
}

struct RhinoJumpBelowADrumTest : RhinoJumpTest {
    RhinoJumpBelowADrumTest() : RhinoJumpTest(ETheme::ALIEN) {}
};

TEST_F(RhinoJumpBelowADrumTest, FloatingPointsDoNotCoverDrumSign)
{
    HangAll(30);
    const Ref<Transform> sign = FindRecursive(Find<BaseSceneContext>()->transform(), "Twice");
    Find<UIServerGeneric>()->ShowFloatingAnnouncement(*sign, {.score = 1, .offset = {0, -100}}); // directly on the sign
    RunSeconds(.4);
    const Vector2 middle = Vector2(Camera::Main()->WorldToViewport(sign->Position())) * Vector2(Display::size);
    EXPECT_FALSE(Find<AnnouncementPlate>()->ScreenRect().Contains(middle));
}

TEST_F(RhinoJumpTest, BarrelSpawnsAsSoonAsSpawnPointIsFree)
{
    const Ref<RhinoSpawnManager> barrels = Find<RhinoSpawnManager>();
    const Ref<SpawnManager> places = FindField(*barrels, "m_SpawnManager").As<Ref<SpawnManager>>();
    auto& free = FindField(*places, "m_SpawnPoints").As<std::vector<Ref<Transform>>>();
    const std::vector<Ref<Transform>> all = std::exchange(free, {});
    errors.clear();
    barrels->Toggle(true);
    RunSeconds(2);
    EXPECT_FALSE(barrels->IsBarrelActive());
    EXPECT_EQ(errors, std::vector<std::string>());
    free = all;
    Run(2);
    EXPECT_TRUE(barrels->IsBarrelActive());
}

TEST_F(RhinoJumpTest, GameWaitsForLastBarrelThenStopsScoring)
{
    const Ref<GameStateBase> game = Find<GameStateBase>();
    HangAll();
    RunSeconds(game->GameTimeLeft() - 1);
    const Ref<RhinoBarrel> barrel = Roll("Barrel");
    RunSeconds(2);
    EXPECT_FALSE(game->IsTimeUp());
    ASSERT_TRUE(Until([&] { return !barrel; }));
    EXPECT_EQ(Points("a"), 1);
    ASSERT_TRUE(Until([&] { return game->IsTimeUp(); }));
    Ape("a").JumpedOverSuccessfully();
    EXPECT_EQ(Points("a"), 1);
}

TEST_F(RhinoJumpTest, PlayerInAirAtEndStopsFlyingAnimationOnLanding)
{
    RhinoJumpPlayer& ape = Ape("a");
    Press("a");
    ASSERT_TRUE(Until([&] { return ape.AnimatorGoingToState(0, "Flying"); }));
    ape.ChangeState(ServerPlayer::EState::RESULT);
    ASSERT_TRUE(Until([&] { return ape.Wobbler()->IsOnTheGround(); }));
    RunSeconds(.3);
    EXPECT_FALSE(ape.AnimatorGoingToState(0, "Flying"));
}

struct RhinoJumpWithRingsTest : RhinoJumpTest {
    RhinoJumpWithRingsTest() : RhinoJumpTest(ETheme::WIZARD) {}
};

TEST_F(RhinoJumpWithRingsTest, RingsTeleportBarrelsOnlyWhileWhirling)
{
    HangAll(30);
    const Ref<CyclingTeleport> ring = Find<CyclingTeleport>();
    for (int i = 0; i < 2; ++i) {
        const bool whirled = ring->m_TeleportToTeleport != nullptr;
        ASSERT_TRUE(Until([&] { return (ring->m_TeleportToTeleport != nullptr) != whirled; }));
        const Ref<RhinoBarrel> barrel = Roll("Barrel");
        ASSERT_TRUE(Until([&] { return barrel->transform().Position().y < 2; }));
        EXPECT_EQ(barrel->transform().Position().x > 0, !whirled);
        Destroy(barrel->object);
    }
}

using RhinoJumpWrittenTest = WrittenTest;

TEST_F(RhinoJumpWrittenTest, CyclingTeleportUsesItsExitsInTurn)
{
    const Ref<SceneObject> ways = Read("/In: { CyclingTeleport: { m_TeleportList: [/A, /B, /C], m_TeleportCycleDelay: 1 } }\n"
                                       "/A: { GenericTeleport: }\n/B: { GenericTeleport: }\n/C: { GenericTeleport: }\n");
    const auto way = ways->InChildren<CyclingTeleport>();
    std::string exits;
    for (int i = 0; i < 4; ++i) {
        RunSeconds(1.03);
        exits += way->m_TeleportToTeleport->object->name;
    }
    EXPECT_EQ(exits, "BCAB");
}
