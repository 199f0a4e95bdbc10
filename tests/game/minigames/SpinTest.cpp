#include "engine/audio/AudioSource.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/minigames/spin/FloaterObjectLauncher.h"
#include "game/minigames/spin/FloaterWaterVortex.h"
#include "game/minigames/spin/HoldToTurnPlayer.h"
#include "game/minigames/spin/RotateMoveAI.h"
#include "game/session/TarvoxenSettings.h"
#include "tests/game/framework/PlayersTest.h"

using State = RotateMovePlayer::ERotatePlayerState;

// Apes that rotate and run, on a floor with one wall.
struct Spin : PlayersTest {
    Ref<RotateMoveRules> spinning = New<RotateMoveRules>();

    Spin()
    {
        Write("templates/test/Player", "from: spin/Player\n+RotateMovePlayer: { m_VisualParent: /Looks, m_ArrowIndicator: /Indicator, "
                                       "m_ChargeShootIndicator: /Strength, m_OffsetToCamera: 2 }");
        first = "/View: { tag: MainCamera, at: 0 20 -25, turn: 40 0 0, Camera: }\n  "
                "/Floor: { layer: GameplayGround, at: 0 -.5 0, BoxCollider: { size: 40 1 40 } }\n"
                "  /Wall: { layer: Wall, at: 0 2 5, BoxCollider: { size: 40 4 1 } }\n  ";
        spinning->PlayerAcceleration = 36;
        spinning->RigidbodyDrag = 4;
        spinning->PlayerMaxSpeed = 12;
        spinning->ReflectOnWalls = true;
        spinning->BumpVelocityInfluence = 1;
        FindField(*EnabledGames::Instance(), "m_gamesToPlay").As<std::vector<MiniGame>>()[GameIndex("Painter")].gameRules = spinning;
        Join("a"), Join("b");
        Enter("Painter");
        players->ForEach([](ServerPlayer& player) { player.ShowActionButton(true), player.ChangeToDefaultState(); });
    }
    static size_t GameIndex(std::string_view name)
    {
        const auto& games = FindField(*EnabledGames::Instance(), "m_gamesToPlay").As<std::vector<MiniGame>>();
        return std::ranges::find(games, name, &MiniGame::levelName) - games.begin();
    }
    RotateMovePlayer& Ape(const std::string& guid) { return *players->GetPlayerFromGuid<RotateMovePlayer>(guid); }
    void Place(const std::string& guid, Vector3 at, float yaw)
    {
        Ape(guid).transform().SetPosition(at);
        Ape(guid).transform().SetEulerAngles({0, yaw, 0});
        Ape(guid).cachedRigidbody()->SetVelocity({});
    }
    float Yaw(const std::string& guid) { return DeltaAngle(0, Ape(guid).transform().EulerAngles().y); }
};

TEST_F(Spin, RunDirectionCompensatesForInputDelay)
{
    const float late = TarvoxenSettings::MechanicsTweakables()->PlayerInputDelay;
    RunSeconds(1);
    Place("a", {0, 0, -8}, 0);
    RunSeconds(.5);
    EXPECT_NEAR(Yaw("a"), 90, 4) << "players must rotate clockwise, by 180 degrees per second";
    Press("a");
    Run(1);
    EXPECT_TRUE(Ape("a").IsInState(State::MOVE));
    EXPECT_NEAR(Yaw("a"), 90 - late * 180, 7);
    RunSeconds(.5);
    const float ran = Ape("a").transform().Position().x;
    EXPECT_GT(ran, 1.5f);
    EXPECT_LT(ran, 4);

    Release("a");
    Run(2);
    Press("a"); // a press undoes the rotation during the input delay, but no more than the player has rotated since the release
    const float before = Yaw("a");
    Run(1);
    EXPECT_NEAR(Yaw("a"), before, 10);
}

TEST_F(Spin, FrozenPlayerStopsRunning)
{
    Press("a");
    RunSeconds(.3);
    Ape("a").HitByFreezeRay();
    Release("a"); // the frozen player does not receive the release
    RunSeconds(1.5f);
    EXPECT_TRUE(Ape("a").IsInState(State::ROTATE));
    Ape("a").HitByFreezeRay();
    Ape("a").ChangeState(ServerPlayer::EState::RESULT);
    RunSeconds(1.5f);
    EXPECT_EQ(Phone("a").UIState.Value(), UIClientStates::EMPTY) << "the phone must show no button during the results";

    Press("b");
    Run();
    Ape("b").ChangeState(ServerPlayer::EState::RESULT);
    Ape("b").HitByFreezeRay();
    EXPECT_TRUE(Ape("b").IsInState(ServerPlayer::EState::RESULT)) << "freezing must not take a player out of the results";
}

TEST_F(Spin, WallTurnsRunningPlayerButNotAimingOne)
{
    Place("a", {0, 0, 3.9f}, 300);
    Place("b", {8, 0, 3.2f}, 300);
    Ape("b").cachedRigidbody()->SetVelocity({0, 0, 5}); // slides into the wall while rotating
    Press("a");
    RunSeconds(.4);
    EXPECT_GT(std::abs(Yaw("a")), 90) << "the wall must turn the player who ran into it";
    EXPECT_LT(Ape("a").transform().Position().z, 4);
    EXPECT_NEAR(Yaw("b"), DeltaAngle(0, 300 + .4f * 180), 8);
}

TEST_F(Spin, PlayerRunsOnInDirectionOfPortalExit)
{
    const Ref<SceneObject> in = New<SceneObject>("In"), out = New<SceneObject>("Out");
    in->transform().SetEulerAngles({0, -90, 0}); // faces players who come along x
    Place("a", {0, 0, -8}, 90);
    Press("a");
    RunSeconds(.5);
    Ape("a").TeleportTo({0, 0, -12}, {.VelocityHandling = TeleportParams::EVelocityHandling::PortalBehaviour,
                                      .EnterPortal = in->transform(),
                                      .ExitPortal = out->transform(),
                                      .TransformOrientation = true});
    EXPECT_NEAR(Yaw("a"), 0, 5);
    RunSeconds(.5);
    EXPECT_GT(Ape("a").transform().Position().z, -9.5f);
}

// Other games may give the button another function.
TEST_F(Spin, HoldingButtonChargesShotOrBurst)
{
    spinning->ControlsType = RotateMoveRules::EControlsType::SPIN_CHARGE_SHOOT;
    spinning->ChargeTime = 2; // slows down the arrow, not the shot
    spinning->ChargeForceRangeSpan = {2, 6};
    spinning->ChargeCurve = ValueCurve::Linear(0, 0, 1, 2); // above 1, the usual maximum
    spinning->SwitchToRotateVelocityTreshold = 1;
    Place("a", {0, 0, -8}, 0);
    Press("a");
    RunSeconds(1);
    EXPECT_TRUE(Ape("a").IsInState(State::CHARGING));
    EXPECT_LT(std::abs(Yaw("a")), 31) << "the aim must sway instead of rotating";
    const float paused = Yaw("a");
    Time::scale = 0;
    Run(5);
    EXPECT_NEAR(Yaw("a"), paused, .01f);
    Time::scale = 1;
    Release("a");
    Run(2);
    EXPECT_TRUE(Ape("a").IsInState(State::FREEMOVE));
    EXPECT_GT(glm::length(Ape("a").cachedRigidbody()->Velocity()), 8);
    RunSeconds(2);
    EXPECT_TRUE(Ape("a").IsInState(State::ROTATE));

    spinning->ControlsType = RotateMoveRules::EControlsType::MOVE_SPIN_BURST;
    Ape("b").ChangeState(State::IDLE);
    Ape("b").ShowActionButton(true);
    Ape("b").ChangeToDefaultState();
    EXPECT_TRUE(Ape("b").IsInState(State::MOVE_AUTO));
    Press("b");
    RunSeconds(1);
    Release("b");
    Run(2);
    EXPECT_NEAR(glm::length(Ape("b").cachedRigidbody()->Velocity()), 9, 1.5f) << "halfway from 3 to 15 m/s after one second";
    RunSeconds(2);
    EXPECT_TRUE(Ape("b").IsInState(State::MOVE_AUTO));
    Press("b"), Release("b");
    Run(2);
    EXPECT_LT(glm::length(Ape("b").cachedRigidbody()->Velocity()), 4);
}

TEST_F(Spin, AimingSoundStopsWhenPlayerIsRemoved)
{
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"));
    spinning->ControlsType = RotateMoveRules::EControlsType::SPIN_CHARGE_SHOOT;
    Press("a");
    RunSeconds(.5);
    EXPECT_TRUE(IsHeard("GEN_Shoot_Aiming"));
    players->DestroyPlayer(players->GetPlayerFromGuid("a"));
    Run(5);
    EXPECT_FALSE(IsHeard("GEN_Shoot_Aiming"));
}

TEST_F(Spin, FasterPlayerPushesSlowerOneWithoutLiftingThem)
{
    Place("a", {-3, 0, -8}, 90);
    Place("b", {0, 0, -8}, 0);
    Press("a");
    float fastest = 0, highest = 0;
    for (int i = 0; i < 60; ++i) {
        Run(1);
        fastest = std::max(fastest, Ape("b").cachedRigidbody()->Velocity().x);
        highest = std::max(highest, Ape("b").transform().Position().y);
    }
    EXPECT_GT(fastest, 6);
    EXPECT_LT(fastest, 16);
    EXPECT_LT(highest, .1f);
}

TEST_F(Spin, HardPushMovesPlayerWithoutLargeJump)
{
    spinning->BumpVelocityInfluence = 2;
    Place("a", {-1.8f, 0, -8}, 90);
    Place("b", {0, 0, -8}, 0);
    Ape("a").cachedRigidbody()->SetVelocity({12, 0, 0});
    float farthest = 0; // metres in one frame
    for (int i = 0; i < 30; ++i) {
        const float before = Ape("b").transform().Position().x;
        Run(1);
        farthest = std::max(farthest, Ape("b").transform().Position().x - before);
    }
    EXPECT_GT(farthest, .05f);
    EXPECT_LT(farthest, .6f);
}

TEST_F(Spin, AIPlayerWithoutTargetTapsOrRunsToWall)
{
    Write("templates/test/Aimless", "RotateMoveAI:");
    Write("templates/test/Fence", "/Near: { layer: Wall, at: 0 2 -12, BoxCollider: { size: 24 4 1 } }\n"
                                  "/Left: { layer: Wall, at: -12 2 -4, BoxCollider: { size: 1 4 18 } }\n"
                                  "/Right: { layer: Wall, at: 12 2 -4, BoxCollider: { size: 1 4 18 } }");
    Instantiate(Resources::Load<SceneObject>("test/Fence"), Find<TestContext>()->transform());
    const LayerMask walls = LayerMask::Of({"Wall"});
    PersonalityNPC& personality = spinning->NPCDefaultPersonality;
    personality.HoldLength = {9, 9}; // seconds
    personality.MarginError = 4;     // degrees; a wall that changes the direction by more ends the run
    personality.Avoids.push_back({.InterestMode = AIInterest::InterestsMode::LAYER, .InterestsLayer = walls, .InterestRange = 20});
    for (const auto& [guid, holds] : {std::pair("a", false), {"b", true}}) {
        personality.HoldChance = holds;
        RotateMovePlayer& ape = Ape(guid);
        Instantiate(*Resources::Load<SceneObject>("test/Aimless"), ape.transform())->Get<RotateMoveAI>()->Initialize(&ape);
        for (int press = 0; press < 4; ++press) {
            ASSERT_TRUE(Until([&] { return ape.IsButtonPressed(); }));
            const double from = Time::game;
            ASSERT_TRUE(Until([&] { return !ape.IsButtonPressed(); }));
            const double held = Time::game - from;
            if (!holds) {
                EXPECT_NEAR(held, .15, .07) << "seconds of a tap";
                continue;
            }
            RayHit wall;
            EXPECT_TRUE(Physics::CastSphere(ape.transform().Position() + Up, 1, ape.transform().Forward(), wall, 3, walls)) << press;
            EXPECT_LT(held, 5) << press;
        }
    }
}

// Two whirlpools whose edges overlap.
struct SpinWhirlpools : Spin {
    SpinWhirlpools()
    {
        Write("templates/test/Whirlpool",
              "SphereCollider: { trigger: yes, radius: 2 }\n/Out: { SpawnToFreeChildPoint: , /Point: { at: -14 0 0 } }\n"
              "FloaterWaterVortex: { m_FilterLayers: GamePlayer Default, m_RadiusSpeed: 2, m_RespawnManager: /Out }");
        Write("templates/test/Whirlpools",
              "FloaterVortexGroup:\n/Left: { from: test/Whirlpool }\n/Right: { from: test/Whirlpool, at: 3 0 0 }");
        Write("templates/test/Nut", "SphereCollider: { radius: .3 }\nRigidBody: { usesGravity: no }\n/Way: { TrailRenderer: { time: 9 } }");
        Make("test/Whirlpools", {0, 0, -8});
    }
    Ref<SceneObject> Make(const char* what, Vector3 at)
    {
        return Instantiate(Resources::Load<SceneObject>(what), at, Quaternion(1, 0, 0, 0), Find<TestContext>()->transform());
    }
};

TEST_F(SpinWhirlpools, WhirlpoolPullsPlayerDownAndReleasesThemElsewhere)
{
    Press("a");
    RunSeconds(.5);
    ASSERT_NEAR(glm::length(Ape("a").AvatarView->DrawOffset), 2, .01f);
    Place("a", {-1.5f, 0, -8}, 0);
    Run(5);
    ASSERT_TRUE(Ape("a").IsInState(State::IN_VORTEX));
    Release("a"); // releasing the button does not help
    RunSeconds(.4);
    const Vector3 drawn = Ape("a").transform().Position();
    EXPECT_LT(glm::length(Vector2(drawn.x, drawn.z + 8)), .8f);
    EXPECT_LT(drawn.y, -.5f);
    EXPECT_EQ(Ape("a").AvatarView->DrawOffset, Vector3(0)) << "the player must be drawn at their real position";
    RunSeconds(2.5); // until the whirlpool has released the player elsewhere
    EXPECT_LT(glm::distance(Ape("a").transform().Position(), Vector3(-14, 0, -8)), .2f);
    EXPECT_TRUE(Ape("a").IsInState(State::ROTATE));

    Place("a", {-1.5f, 0, -8}, 0);
    const Ref<SceneObject> nut = Make("test/Nut", {4, 1, -8});
    Run(20);
    ASSERT_TRUE(Ape("a").IsInState(State::IN_VORTEX));
    ASSERT_LT(nut->transform().Position().y, .9f);
    for (const Ref<FloaterWaterVortex>& vortex : FindAll<FloaterWaterVortex>())
        vortex->object->SetActive(false);
    EXPECT_TRUE(Ape("a").IsInState(State::ROTATE)) << "a disabled whirlpool must release its player";
    RunSeconds(.5);
    EXPECT_NEAR(nut->transform().Position().y, 1, .01f) << "a disabled whirlpool must release its objects";
}

TEST_F(SpinWhirlpools, WhirlpoolPullsBallThroughGround)
{
    Write("templates/test/Ball", "SphereCollider: { radius: .5 }\nRigidBody:");
    const Ref<SceneObject> ball = Make("test/Ball", {-1, 1, -8});
    float lowest = 1;
    for (int i = 0; i < 60; ++i, Run())
        lowest = std::min(lowest, ball->transform().Position().y);
    EXPECT_LT(lowest, 0);
}

TEST_F(SpinWhirlpools, WhirlpoolTakesObjectReleasedInsideItAgain)
{
    const Vector3 within{-1.5f, 0, -8};
    const Ref<SceneObject> nut = Make("test/Nut", within);
    Run(5);
    for (const Ref<FloaterWaterVortex>& vortex : FindAll<FloaterWaterVortex>())
        vortex->transform().Find("Out/Point")->SetPosition(within);
    RunSeconds(1); // the nut goes down in .7 s
    EXPECT_GT(glm::distance(nut->transform().Position(), within), .1f);
}

TEST_F(SpinWhirlpools, DestroyedWhirlpoolFreesReservedPosition)
{
    const auto isKept = [] {
        const auto isOne = [](const Ref<CapsuleCollider>& body) { return body->object->name.starts_with("VortexTemp"); };
        return std::ranges::any_of(FindAll<CapsuleCollider>(), isOne);
    };
    for (const Ref<FloaterWaterVortex>& vortex : FindAll<FloaterWaterVortex>())
        FindField(*vortex, "m_SpawnDelay").As<float>() = 1;
    Place("a", {-.3f, 0, -8}, 0);
    ASSERT_TRUE(Until(isKept));
    Destroy(Find<FloaterVortexGroup>()->object);
    RunSeconds(1.2);
    EXPECT_FALSE(isKept());
}

TEST_F(SpinWhirlpools, WhirlpoolIgnoresObjectsHeldByNeighbourOrGame)
{
    Place("a", {-1.5f, 0, -8}, 0);
    const Ref<SceneObject> nut = Make("test/Nut", {1.4f, 0, -8}); // in both whirlpools
    Run(5);
    int holders = 0;
    for (const Ref<FloaterWaterVortex>& vortex : FindAll<FloaterWaterVortex>())
        holders += vortex->IsInVortext(*nut);
    EXPECT_EQ(holders, 1);
    ASSERT_LT(Ape("a").transform().Position().y, -.1f);
    Ape("a").ChangeState(State::IDLE);
    EXPECT_NEAR(Ape("a").transform().Position().y, 0, .01f) << "a player must leave the whirlpool when the game ends";
    Place("a", {8, 0, -8}, 0);
    RunSeconds(2);
    EXPECT_LT(glm::distance(Ape("a").transform().Position(), Vector3(8, 0, -8)), .2f) << "the player must stay where the game has put them";
    EXPECT_LT(nut->transform().Position().x, -10);
    EXPECT_LT(nut->InChildren<TrailRenderer>()->WorldBounds().extents.x, 1) << "the trail must not cross the water";
}

TEST_F(Spin, SpiralMoveLeadsObjectDownToItsCenter)
{
    Write("templates/test/Duck", "FloaterVortexSpiralMove: { m_CenterPoint: 0 0 -8 }");
    const Ref<SceneObject> duck = Instantiate(Resources::Load<SceneObject>("test/Duck"), {3, 5, -8}, Quaternion(1, 0, 0, 0));
    const auto isAt = [&](Vector3 place) { return glm::distance(duck->transform().Position(), place) < .15f; };
    RunSeconds(1); // one metre nearer, one radian round and two metres deeper
    EXPECT_TRUE(isAt({2 * std::cos(1.f), 3, -8 - 2 * std::sin(1.f)})) << testing::PrintToString(duck->transform().Position());
    RunSeconds(2);
    EXPECT_TRUE(isAt({0, -.8f, -8})) << testing::PrintToString(duck->transform().Position());
    RunSeconds(1);
    EXPECT_TRUE(isAt({0, -.8f, -8}));
}

TEST_F(Spin, LaunchedObjectLandsAtItsTarget)
{
    Write("templates/test/Nut", "SphereCollider: { radius: .1 }\nRigidBody: { kinematic: yes }");
    Write("templates/test/Thrower",
          "/Aim: { at: 6 0 0 }\nFloaterObjectLauncher: { m_ObjectToLaunch: test/Nut, m_Target: /Aim, m_MaxHeight: 3, m_Gravity: 20 }");
    const Vector3 usual = Physics::gravity;
    const Ref<SceneObject> thrower =
        Instantiate(Resources::Load<SceneObject>("test/Thrower"), {0, 6, -8}, Quaternion(1, 0, 0, 0), Find<TestContext>()->transform());
    thrower->Get<FloaterObjectLauncher>()->Launch();
    const Transform& nut = *thrower->transform().Find("Nut");
    float highest = 0;
    for (int i = 0; i < 200 && nut.Position().y >= 6; ++i, Run())
        highest = std::max(highest, nut.Position().y);
    EXPECT_NEAR(highest, 9, .2f);
    EXPECT_NEAR(nut.Position().x, 6, .4f);
    Destroy(thrower);
    Run(2);
    EXPECT_EQ(Physics::gravity, usual);
}

// A player that runs by itself. No game uses it yet.
struct SpinHoldToTurn : PlayersTest {
    HoldToTurnPlayer& Begin(const std::string& settings = "")
    {
        Write("templates/test/Turner", "/Looks:\nHoldToTurnPlayer: { m_VisualParent: /Looks" + settings + " }");
        rules = "m_PlayerPrefab: test/Turner, m_NPCPrefab: test/Computer, PlayerSpawnManager: /Places";
        first = "/Floor: { layer: GameplayGround, at: 0 -.5 0, BoxCollider: { size: 60 1 60 } }\n  ";
        const auto turning = New<HoldToTurnRules>();
        turning->RunningForce = 2;
        FindField(*EnabledGames::Instance(), "m_gamesToPlay").As<std::vector<MiniGame>>()[Spin::GameIndex("Painter")].gameRules = turning;
        Join("a");
        Enter("Painter");
        HoldToTurnPlayer& ape = *players->GetPlayerFromGuid<HoldToTurnPlayer>("a");
        ape.ChangeState(HoldToTurnPlayer::START_INIT);
        RunSeconds(.5);
        EXPECT_TRUE(ape.IsInState(HoldToTurnPlayer::MOVE_AUTO));
        return ape;
    }
};

TEST_F(SpinHoldToTurn, PlayerRunsAheadAndTurnsWhileButtonIsHeld)
{
    const RigidBody& body = *Begin().MovableRoot();
    const Vector3 from = body.Position(), ahead = body.transform().Forward();
    RunSeconds(1);
    EXPECT_NEAR(glm::dot(body.Position() - from, ahead), 2, .3f);
    Press("a");
    RunSeconds(.5);
    EXPECT_NEAR(SignedAngle(ahead, body.transform().Forward(), Up), 90, 8);
    EXPECT_NEAR(glm::length(body.Velocity()), 5, .5f);
    Release("a");
    RunSeconds(.5);
    EXPECT_NEAR(SignedAngle(ahead, body.transform().Forward(), Up), 90, 8);
}

TEST_F(SpinHoldToTurn, PlayerWaitsBeforeGameAndRunsAgainAfterBounce)
{
    HoldToTurnPlayer& ape = Begin();
    const auto hasButton = [this] { return Phone("a").UIState.Value() == EnumValue(UIClientStates::ACTION_BUTTON); };
    ape.ChangeState(HoldToTurnPlayer::IDLE);
    EXPECT_FALSE(hasButton());
    RunSeconds(1);
    const Vector3 waits = ape.MovableRoot()->Position();
    RunSeconds(1);
    EXPECT_LT(glm::distance(ape.MovableRoot()->Position(), waits), .1f);
    ape.ChangeToDefaultState(); // the game begins
    EXPECT_TRUE(hasButton());
    ape.ChangeState(HoldToTurnPlayer::BOUNCE);
    ape.MovableRoot()->SetVelocity({0, 0, -4});
    RunSeconds(.2);
    EXPECT_LT(ape.MovableRoot()->Velocity().z, -3);
    RunSeconds(.2);
    EXPECT_NEAR(glm::dot(ape.MovableRoot()->Velocity(), ape.MovableRoot()->transform().Forward()), 2, .2f);
}

TEST_F(SpinHoldToTurn, PlayerRunsThroughObjectsIgnoredByBodyLayer)
{
    HoldToTurnPlayer& ape = Begin(", m_NonRagdollLayer: GroundOnlyCollision");
    const RigidBody& body = *ape.MovableRoot();
    const Vector3 from = body.Position(), ahead = body.transform().Forward();
    const Ref<SceneObject> crate = New<SceneObject>("Crate");
    crate->transform().SetPosition(from + ahead * 2.f);
    crate->transform().SetRotation(body.transform().Rotation());
    crate->Add<BoxCollider>()->size = {6, 4, 1};
    RunSeconds(2);
    EXPECT_GT(glm::dot(body.Position() - from, ahead), 3.5f);
}
