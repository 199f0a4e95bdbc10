#include "engine/data/Resources.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"
#include "game/level/hazards/Teleports.h"
#include "game/minigames/jump/flagpull/FlagPullPole.h"
#include "game/minigames/jump/WobbleLevelObjects.h"
#include "tests/game/framework/PlayersTest.h"

// Swaying apes in the real level with its real numbers, because these depend on each other.
struct WobbleTest : PlayersTest {
    static constexpr float away = 60; // metres from the pole, where tests put ground of their own

    explicit WobbleTest(ETheme theme = ETheme::JUNGLE, const std::string& changes = "") // changes to the jungle level
    {
        if (!changes.empty())
            Write("scenes/FlagPull_jungle_server", "from: FlagPull_server\n" + changes);
        JoinAll();
        Random::Seed(3);
        Play("FlagPull", theme);
        Find<GameStateBase>()->PauseGameTimer(true);
        FindRecursive(*Find<FlagPullPole>()->transform().Parent(), "Balloons")->object->SetActive(false);
        RunSeconds(1.5); // until all apes sway
    }
    FlagPullPlayer& Ape(const std::string& guid) { return *players->GetPlayerFromGuid<FlagPullPlayer>(guid); }

    // A surface of 8 m with its centre at `at`, rotated by `turn` degrees.
    static Ref<SceneObject> MakeSurface(Vector3 at, float turn)
    {
        const auto face = New<SceneObject>("Face");
        face->layer = Layer("GameplayGround");
        face->transform().SetPosition(at);
        face->transform().SetRotation(AngleAxis(turn, Forward));
        const auto box = face->Add<BoxCollider>();
        box->size = {8, 1, 3};
        box->center = {0, -.5f, 0};
        return face;
    }
    // Throws the ape at the surface, with this lean against its normal.
    static void Throw(FlagPullPlayer& ape, const SceneObject& face, float lean, float speed)
    {
        const Vector3 normal = face.transform().Up();
        ape.Jump(Up, false);
        RigidBody& body = *ape.MovableRoot();
        body.transform().SetRotation(AngleAxis(-lean, Forward) * face.transform().Rotation() * LookRotation(-Forward));
        body.transform().SetPosition(face.transform().Position() + normal * 2.2f);
        body.SetVelocity(-normal * speed);
        body.SetAngularVelocity(Vector3(0));
    }
    Ref<SceneObject> MakeBoard()
    {
        return Instantiate(Resources::Load<SceneObject>("school/Board"), Vector3(away, 0, 0), Quaternion(1, 0, 0, 0),
                           Find<FlagPullPole>()->transform().Parent());
    }
    void StompFromAbove(FlagPullPlayer& ape)
    {
        ape.Jump(Up, false);
        ape.MovableRoot()->transform().SetRotation(LookRotation(-Forward));
        ape.MovableRoot()->transform().SetPosition({away, 6, 0});
        ape.MovableRoot()->SetVelocity({0, 4, 0});
        RunSeconds(.6);
        Press(ape.Guid());
        Release(ape.Guid());
    }
    // Brings the ape to the pole, from the left (-1) or the right (1).
    void Cling(FlagPullPlayer& ape, float side, float height)
    {
        ape.Jump(Up, false);
        RigidBody& body = *ape.MovableRoot();
        body.transform().SetRotation(AngleAxis(-90 * side, Forward) * LookRotation(-Forward));
        body.transform().SetPosition({2.85f * side, height, 0});
        body.SetVelocity({-6 * side, 0, 0});
        body.SetAngularVelocity(Vector3(0));
        RunSeconds(.5);
    }
};

TEST_F(WobbleTest, LeapFollowsPlayersLeanOnAnySurface)
{
    FlagPullPlayer& ape = Ape("a");
    ape.Rules()->ClingsUpright = 0;
    int row = 0;
    for (const float turn : {0.f, 30.f, 90.f, -90.f, 180.f})
        for (const float landing : {-150.f, -30.f, 45.f}) {
            const Ref<SceneObject> face = MakeSurface({away + 30 * row++, 0, 0}, turn);
            Throw(ape, *face, landing, 10);
            ASSERT_TRUE(Until([&] { return ape.IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND); }))
                << "surface rotated by " << turn << " degrees, landing at " << landing;
            RunSeconds(1.5);
            for (const int side : {-1, 1}) {
                const bool leans = Until([&] { return ape.Wobbler()->Lean() * side > 12; });
                ASSERT_TRUE(leans) << "the player must sway to both sides: surface rotated by " << turn << " degrees, landing at "
                                   << landing;
            }
            const float lean = ape.Wobbler()->Lean();
            EXPECT_LT(lean, 50) << "surface rotated by " << turn << " degrees, landing at " << landing;
            const Vector3 wanted = AngleAxis(-lean, Forward) * face->transform().Up();
            Press("a");
            Run();
            const Vector3 speed = ape.MovableRoot()->Velocity() - Physics::gravity * Time::step;
            EXPECT_NEAR(glm::length(speed), ape.Rules()->jumpStrength / ape.MovableRoot()->mass, .2);
            EXPECT_LT(Angle(speed, wanted), 3) << "surface rotated by " << turn << " degrees, landing at " << landing;
            Release("a");
        }
}

TEST_F(WobbleTest, PlayerBesideWallSwaysAwayFromIt)
{
    FlagPullPlayer& ape = Ape("a");
    ape.Rules()->RoomBesideWalls = .05f;
    const Ref<SceneObject> ground = MakeSurface({away, 0, 0}, 0);
    for (const float side : {-1.f, 1.f}) {
        const Ref<SceneObject> wall = MakeSurface({away + 1.5f * side, 3, 0}, 90 * side);
        wall->tag = "WobbleIgnore";
        Throw(ape, *ground, 0, 5);
        ape.MovableRoot()->transform().SetPosition({away + 1.1f * side, 1, 0});
        ASSERT_TRUE(Until([&] { return ape.IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND); })) << side;
        EXPECT_TRUE(Until([&] { return ape.Wobbler()->Lean() * side < -12; }, 180)) << side;
        Destroy(wall);
    }
}

TEST_F(WobbleTest, PlayerMovesWithGroundAndFallsWhenItIsDestroyed)
{
    FlagPullPlayer& ape = Ape("a");
    const Ref<SceneObject> face = MakeSurface({away, 10, 0}, 0);
    Throw(ape, *face, 0, 8);
    ASSERT_TRUE(Until([&] { return ape.IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND); }));
    for (int i = 0; i < 120; ++i) {
        face->transform().SetPosition(face->transform().Position() + Vector3(.02f, .03f, 0));
        Run();
    }
    EXPECT_LT(glm::distance(ape.Wobbler()->PinPoint(), face->transform().Position()), .5f);
    Destroy(face);
    RunSeconds(1);
    EXPECT_TRUE(ape.IsInState(WobbleJumpPlayer::EPlayerState::IN_AIR));
    EXPECT_LT(ape.MovableRoot()->Velocity().y, -5);
}

// The ape keeps swaying while the player reacts, so a few late leaps miss the ring.
TEST_F(WobbleTest, PlayerLeapingWhenRingShinesCatchesIt)
{
    FlagPullPole& pole = *Find<FlagPullPole>();
    std::vector<std::string> misses;
    for (const double late : {.25, .3, .35, .4, .45}) // seconds of reaction time
        for (const char* guid : {"a", "b", "c", "d"}) {
            FlagPullPlayer& ape = Ape(guid);
            const Ref<Transform> shine = FindRecursive(ape.transform(), "Shine");
            const auto shines = [&] { return shine->object->IsActive(); };
            const auto waits = [&] { return ape.IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND) && !shines(); };
            ASSERT_TRUE(Until(waits)) << guid;
            for (int frame = 1; !shines(); ++frame) {
                ASSERT_LT(frame, 3000) << guid << " must sway towards a ring";
                Run();
                if (frame % 600 == 0) { // an ape that stands on its head far from the mast reaches no ring, so it leaps elsewhere
                    Press(guid);
                    Release(guid);
                    Run();
                    ASSERT_TRUE(Until(waits)) << guid;
                }
            }
            const Ref<FlagRing> ring = pole.RingAt(shine->Position());
            RunSeconds(late);
            Press(guid);
            Release(guid);
            for (int i = 0; i < 150 && !ape.IsAttachedToPole(); ++i) // `Until` would take long for each miss
                Run();
            if (!ape.IsAttachedToPole() || pole.RingBeside(ape) != ring)
                misses.push_back(guid + Format(" after {0:0.00} s", late));
            if (ape.IsAttachedToPole())
                pole.ForcePlayerOffPole(ape); // saves the time of sliding down
        }
    EXPECT_LE(misses.size(), 2) << testing::PrintToString(misses);
}

TEST_F(WobbleTest, FlagAtTopOfPoleScoresAndThrowsPlayersOff)
{
    const FlagPullPole& pole = *Find<FlagPullPole>();
    FlagPullPlayer &a = Ape("a"), &b = Ape("b");
    Cling(a, -1, 4);
    ASSERT_TRUE(a.IsAttachedToPole());
    Cling(b, -1, 4.1f);
    EXPECT_TRUE(b.IsAttachedToPole());
    EXPECT_FALSE(a.IsAttachedToPole()) << "the second player must push the first one off this side";
    Cling(a, 1, 4);
    EXPECT_TRUE(a.IsAttachedToPole() && b.IsAttachedToPole()) << "both players must fit on the pole, one on each side";
    for (int i = 0; i < 4 && a.playerData->PointsCount() == 0; ++i) {
        if (!a.IsAttachedToPole())
            Cling(a, 1, 4);
        if (!b.IsAttachedToPole())
            Cling(b, -1, 1.5f);
        Until([&] { return !a.IsAttachedToPole(); });
    }
    RunSeconds(1);
    EXPECT_EQ(a.playerData->PointsCount(), 3);
    EXPECT_EQ(b.playerData->PointsCount() % 3, 0);
    EXPECT_LT(b.MovableRoot()->Position().y, pole.PoleTop->Position().y);
    RunSeconds(2);
    for (const char* guid : {"a", "b", "c", "d"})
        EXPECT_FALSE(Ape(guid).IsOnPole()) << "all players must have left the pole";
}

TEST_F(WobbleTest, LeavingLevelStopsFlagSound)
{
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"))->SurviveScenes();
    Cling(Ape("a"), -1, 4);
    EXPECT_TRUE(IsHeard("FLAG_Raise_Flag"));
    flow->RestartGame(false);
    ASSERT_TRUE(Starts("Wrap"));
    EXPECT_FALSE(IsHeard("FLAG_Raise_Flag"));
}

TEST_F(WobbleTest, BurstingBalloonThrowsAllNearbyPlayers)
{
    std::vector<std::string> apes{"a", "b", "c", "d"}; // from left to right
    std::ranges::sort(apes, {}, [&](const std::string& guid) { return Ape(guid).MovableRoot()->Position().x; });
    FlagPullPlayer &stands = Ape(apes[0]), &hangs = Ape(apes[1]), &flies = Ape(apes[2]), &far = Ape(apes[3]);
    ASSERT_TRUE(Until([&] { return hangs.RingAhead() != nullptr; }));
    Press(apes[1]);
    Release(apes[1]);
    ASSERT_TRUE(Until([&] { return hangs.IsAttachedToPole(); }));
    flies.Jump(Up, false);
    flies.MovableRoot()->transform().SetPosition({-4.3f, 4, 0});
    flies.MovableRoot()->SetVelocity(Vector3(0));
    ASSERT_TRUE(stands.IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND) && far.IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND));
    Instantiate(Resources::Load<SceneObject>("flagpull/Blast"), Vector3(-4.1f, -1, 0), Quaternion(1, 0, 0, 0),
                Find<FlagPullPole>()->transform().Parent())
        ->SetActive(true);
    RunSeconds(.1);
    EXPECT_FALSE(hangs.IsOnPole());
    for (const FlagPullPlayer* thrown : {&hangs, &stands, &flies})
        EXPECT_GT(thrown->MovableRoot()->Velocity().y, 1.5f) << thrown->object->name;
    EXPECT_TRUE(far.IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND));
}

struct WobbleWithAFootTest : WobbleTest {
    WobbleWithAFootTest()
        : WobbleTest(ETheme::JUNGLE, "/FlagPull:\n"
                                     "  +/Foot: { at: 60 1 0, SphereCollider: { trigger: yes, radius: 1 }, CollisionEventSender: }\n"
                                     "  /Pole: { FlagPullPole: { BottomTrigger: /Foot } }\n")
    {
    }
};

TEST_F(WobbleWithAFootTest, PoleThrowsOffPlayerAtItsFoot)
{
    FlagPullPlayer& ape = Ape("a");
    const auto staysAt = [&](float place) {
        const Ref<SceneObject> ground = MakeSurface({place, 0, 0}, 0);
        Throw(ape, *ground, 0, 3);
        EXPECT_TRUE(Until([&] { return ape.IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND); }, 60));
        for (int i = 0; i < 60; ++i, Run())
            if (ape.IsInState(WobbleJumpPlayer::EPlayerState::IN_AIR))
                return false;
        return true;
    };
    EXPECT_TRUE(staysAt(away + 10));
    EXPECT_FALSE(staysAt(away));
    RunSeconds(.05);
    EXPECT_GT(ape.MovableRoot()->Velocity().y, 1);
}

TEST_F(WobbleTest, LeapArrowIsLargeOnlyWhenLeadingToRing)
{
    const FlagPullPlayer& ape = Ape("a");
    const Ref<SceneObject> arrow = FindRecursive(ape.transform(), "Leap")->Find("Arrow")->object;
    const auto sizeWhen = [&](bool leadsToRing) {
        EXPECT_TRUE(Until([&] { return arrow->IsActive() && bool(ape.RingAhead()) == leadsToRing; })) << leadsToRing;
        return arrow->transform().WorldScale().x;
    };
    const float elsewhere = sizeWhen(false), toRing = sizeWhen(true);
    EXPECT_GT(toRing, elsewhere * 1.4f);
    EXPECT_NEAR(sizeWhen(false), elsewhere, .01f);
}

TEST_F(WobbleTest, LeapArrowPointsInLeapDirectionNearRing)
{
    FlagPullPlayer& ape = Ape("a");
    const Ref<SceneObject> arrow = FindRecursive(ape.transform(), "Leap")->Find("Arrow")->object;
    const Ref<SceneObject> ground = Find<FlagPullPole>()->transform().Parent()->Find("Left deck")->object;
    for (const float landing : {0.f, 180.f}) { // the ape lands on its feet, then on its head, with its feet close to the ring
        Throw(ape, *ground, landing, 5);
        ape.MovableRoot()->transform().SetPosition({-3.1f, 2.2f, 0});
        ASSERT_TRUE(Until([&] { return ape.IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND); })) << landing;
        int toRing = 0;
        for (int i = 0; i < 300; ++i, Run())
            if (arrow->IsActive()) {
                toRing += bool(ape.RingAhead());
                ASSERT_LT(Angle(arrow->transform().Up(), ape.GetShootDirection()), 15) << landing << " at " << ape.Wobbler()->Lean();
            }
        EXPECT_GT(toRing, 10) << landing;
    }
}

TEST_F(WobbleTest, StompBreaksBoardAndThrowsOffPlayerOnIt)
{
    FlagPullPlayer& stands = Ape("b");
    const Ref<SceneObject> board = MakeBoard();
    Throw(stands, *board, 0, 5);
    RunSeconds(.5);
    ASSERT_TRUE(stands.Wobbler()->Surface() == board);
    StompFromAbove(Ape("a"));
    RunSeconds(.6);
    EXPECT_FALSE(board);
    EXPECT_LT(Ape("a").MovableRoot()->Position().y, -2) << "the stomping player must fall through the board";
    EXPECT_TRUE(stands.IsInState(WobbleJumpPlayer::EPlayerState::IN_AIR));
}

TEST_F(WobbleTest, StompBreaksBoardAtLowFrameRate)
{
    const Ref<SceneObject> board = MakeBoard();
    StompFromAbove(Ape("a"));
    constexpr double length = 1 / 15.; // seconds per frame; the board stops the ape within a single frame
    Run(15, length);
    EXPECT_FALSE(board);
}

TEST_F(WobbleTest, DrumThrowsPlayerToPoleAndGivesBonusTime)
{
    FlagPullPlayer& ape = Ape("a");
    RunSeconds(19); // until the drums have appeared
    for (const float side : {-1.f, 1.f}) {
        ape.Jump(Up, false);
        RigidBody& body = *ape.MovableRoot();
        body.transform().SetRotation(LookRotation(-Forward));
        body.transform().SetPosition({6.15f * side, 4.9f, 0});
        body.SetVelocity({0, -5, 0});
        body.SetAngularVelocity(Vector3(0));
        EXPECT_TRUE(Until([&] { return ape.IsInBonusPeriod(); })) << side;
        EXPECT_TRUE(Until([&] { return ape.IsAttachedToPole(); })) << side;
        ape.DisableBonusPeriod();
    }
}

TEST_F(WobbleTest, FrozenPlayerStopsSwayingAndThawsAtRoundEnd)
{
    FlagPullPlayer& ape = Ape("a");
    ape.HitByFreezeRay();
    RunSeconds(.6);
    for (int i = 0; i < 15; ++i, Run())
        EXPECT_LT(std::abs(ape.Wobbler()->Lean()), 3);
    ape.ChangeState(ServerPlayer::EState::RESULT);
    EXPECT_TRUE(Until([&] { return std::abs(ape.Wobbler()->Lean()) > 12; }));
}

TEST_F(WobbleTest, PlayerIsHiddenWhileRespawning)
{
    FlagPullPlayer& ape = Ape("a");
    ape.Respawn();
    EXPECT_FALSE(ape.AvatarView->RenderersEnabled());
    RunSeconds(.2);
    EXPECT_TRUE(ape.AvatarView->RenderersEnabled());
}

TEST_F(WobbleTest, PlayerStaysInLevelDespiteInfiniteForce)
{
    FlagPullPlayer& ape = Ape("a");
    ape.Jump(Up * 30.f, false);
    Run();
    const Vector3 before = ape.MovableRoot()->Position();
    ape.MovableRoot()->AddForce({3e38f, 3e38f, 0}, ForceMode::Impulse);
    ape.MovableRoot()->AddForce({3e38f, 3e38f, 0}, ForceMode::Impulse);
    RunSeconds(.1);
    EXPECT_LT(glm::distance(ape.MovableRoot()->Position(), before), 3);
    RunSeconds(2);
    EXPECT_TRUE(ape.IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND));
}

TEST_F(WobbleTest, TumblingSpeedOfKnockedPlayerIsLimited)
{
    FlagPullPlayer& ape = Ape("a");
    ape.Jump(Up * 30.f, false);
    ape.MovableRoot()->SetAngularVelocity({0, 0, 80});
    Run(3);
    EXPECT_LT(std::abs(ape.MovableRoot()->AngularVelocity().z), 20);
}

struct WizardsWobbleTest : WobbleTest {
    WizardsWobbleTest() : WobbleTest(ETheme::WIZARD) {}
};

TEST_F(WizardsWobbleTest, PlayerFlyingOverRingFallsInAndLeavesOtherRing)
{
    FlagPullPlayer& ape = Ape("a");
    RigidBody& body = *ape.MovableRoot();
    for (const float side : {-1.f, 1.f}) {
        ape.Jump(Up, false);
        body.transform().SetRotation(LookRotation(-Forward));
        body.transform().SetPosition({5 * side, 4, 0});
        body.SetVelocity({6 * side, 1, 0});
        float height = 0; // the ape's height in the frame before it leaves the other ring
        const auto isThrough = [&] {
            if (body.Position().x * side < 0)
                return true;
            height = body.Position().y;
            return false;
        };
        ASSERT_TRUE(Until(isThrough, 180)) << side;
        EXPECT_LT(height, 3) << "the player must fall into the ring before vanishing: " << side;
        RunSeconds(1);
    }
}

TEST_F(WizardsWobbleTest, PlayerKnockedDownAtRingExitStaysInLevel)
{
    FlagPullPlayer& ape = Ape("a");
    RigidBody& body = *ape.MovableRoot();
    for (const Ref<GenericTeleport>& ring : FindAll<GenericTeleport>())
        for (const float turn : {115.f, 135.f})
            for (const float height : {0.f, .2f}) {
                ape.Jump(Up, false);
                ring->TeleportToMe(ape, *ring->m_TeleportToTeleport);
                RunSeconds(.1);
                const float side = ring->transform().Position().x < 0 ? -1 : 1;
                body.transform().SetRotation(AngleAxis(-turn * side, Forward) * LookRotation(-Forward)); // its head is behind the ring
                body.transform().SetPosition(Vector3(6.9f * side, height, 0) - body.transform().Up() * .9f);
                body.SetVelocity({5 * side, -11, 0});
                body.SetAngularVelocity(Vector3(0));
                RunSeconds(1.5);
                const Vector3 place = ape.Puppet->Pelvis()->Position();
                EXPECT_TRUE(std::abs(place.x) < 6.65f && place.y > 0) << side << " " << turn << ": " << place.x << " " << place.y;
            }
}

using WobbleSchoolTest = PlayersTest;

TEST_F(WobbleSchoolTest, AIPlayersStandStillInLesson)
{
    Write("scenes/TutWobble_tutorial_server",
          "from: TutWobble_server\n/School: { /Players: { ServerPlayerManager: { m_NPCPrefab: school/Wobbler } } }");
    Join("a");
    Join("b")->IsAI = true;
    Play("TutWobble", ETheme::TUTORIAL);
    const auto ape = players->GetPlayerFromGuid<WobbleJumpPlayer>("b");
    RunSeconds(1);
    for (int i = 0; i < 180; ++i) {
        Run();
        ASSERT_TRUE(ape->IsInState(ServerPlayer::EState::AI_TUTORIAL)) << "after " << i;
        ASSERT_LT(std::abs(ape->Wobbler()->Lean()), 12) << "after " << i;
    }
}

TEST_F(WobbleSchoolTest, DisconnectedPlayerStandsStillInLesson)
{
    JoinAll("ab");
    manager->GetPlayerData("a")->SetIsDisconnected(true);
    Play("TutWobble", ETheme::TUTORIAL);
    const auto sways = [](const char* guid) {
        const auto ape = Find<ServerPlayerManager>()->GetPlayerFromGuid<WobbleJumpPlayer>(guid);
        return std::abs(ape->Wobbler()->Lean()) > 12;
    };
    RunSeconds(1);
    EXPECT_TRUE(Until([&] { return sways("b"); }));
    for (int i = 0; i < 180; ++i) {
        Run();
        ASSERT_FALSE(sways("a")) << "after " << i;
    }
}
