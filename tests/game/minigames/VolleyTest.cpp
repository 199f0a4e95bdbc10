#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"
#include "game/level/hazards/FreezeRay.h"
#include "game/level/hazards/Tentacles.h"
#include "game/minigames/jump/volley/VolleyBalls.h"
#include "tests/game/framework/PlayersTest.h"

// The real court in the chosen world, with phones or AI players.
struct VolleyTest : PlayersTest {
    bool areAI = false;

    void Begin(ETheme theme, float seconds = 0) // 0: the usual duration
    {
        JoinAll("abcd", areAI);
        Play("Volley", theme, seconds);
        Run();
    }
    VolleyPlayer& Ape(const std::string& guid) { return *players->GetPlayerFromGuid<VolleyPlayer>(guid); }
    void Throw(const std::string& guid, Vector3 from, Vector3 speed, float lean = 0)
    {
        VolleyPlayer& ape = Ape(guid);
        ape.Jump(Up, false);
        ape.MovableRoot()->transform().SetRotation(AngleAxis(-lean, Forward) * LookRotation(-Forward));
        ape.MovableRoot()->transform().SetPosition(from);
        ape.MovableRoot()->SetVelocity(speed);
        ape.MovableRoot()->SetAngularVelocity(Vector3(0));
    }
    void ClearTheWay() // moves all apes out of the ball's way
    {
        for (const char* guid : {"a", "b", "c", "d"})
            Throw(guid, {0, 400, 0}, Vector3(0));
    }
    float LandingPlace(const Ref<SceneObject>& ball) // along x
    {
        float last = Infinity;
        EXPECT_TRUE(Until([&] {
            if (ball)
                last = ball->transform().Position().x;
            return !ball;
        }));
        return last;
    }
    Ref<SceneObject> DropBallWhen(const std::function<bool()>& isTrue)
    {
        const Ref<SceneObject> ball = Find<BallManager>()->CurrentBall();
        ball->Get<RigidBody>()->kinematic = true;
        ball->transform().SetPosition({3, 6, 0});
        EXPECT_TRUE(Until(isTrue, 1200));
        ball->Get<RigidBody>()->kinematic = false;
        ball->Get<RigidBody>()->SetVelocity({0, -9, 0});
        return ball;
    }
    static long PointsShown()
    {
        return std::ranges::count_if(FindAll<UIFloatingAnnouncement>(), [](const auto& words) { return words->object->IsActive(); });
    }
};

TEST_F(VolleyTest, RingMarksLandingPointAndBestPlacedPlayer)
{
    Begin(ETheme::WIZARD); // in this world, only apes throw the ball back
    const Ref<BallManager> balls = Find<BallManager>();
    const Transform& spot = Find<VolleyLandingSpot>()->transform();
    for (const Vector3& speed : {Vector3(-3, 2, 0), Vector3(4, 1, 0), Vector3(1, 7, 0)}) {
        ASSERT_TRUE(Until([&] { return balls->CurrentBall() && balls->CurrentBall()->IsActive(); }));
        const Ref<SceneObject> ball = balls->CurrentBall();
        float place = -6;
        for (const char* guid : {"a", "b", "c", "d"})
            Throw(guid, {place += 2.5f, 40, 0}, Vector3(0)); // out of the ball's way
        ball->Get<RigidBody>()->SetPosition({2, 5, 0});
        ball->Get<RigidBody>()->SetVelocity(speed);
        RunSeconds(.1);
        const float wanted = spot.Position().x;
        const auto scorers = [&] {
            int points = 0;
            for (const char* guid : {"a", "b", "c", "d"})
                points += Ape(guid).Team == (wanted < 0 ? EPlayerTeam::Two : EPlayerTeam::One) ? Ape(guid).playerData->PointsCount() : 0;
            return points;
        };
        const int before = scorers();
        const EPlayerTeam team = wanted < 0 ? EPlayerTeam::One : EPlayerTeam::Two;
        const std::vector<Ref<ServerPlayer>> mates = players.As<ServerTeamPlayerManager>()->GetPlayersForTeam(team);
        for (const int behind : {0, 1}) { // this player is behind the ball, the other one between the ball and the net
            const float outwards = wanted < 0 ? -1 : 1;
            Throw(mates[behind]->Guid(), {wanted + .9f * outwards, 40, 0}, Vector3(0));
            Throw(mates[1 - behind]->Guid(), {wanted - .6f * outwards, 40, 0}, Vector3(0));
            Run();
            EXPECT_EQ(Find<VolleyLandingSpot>()->WhoseBall(), mates[behind]) << wanted;
        }
        EXPECT_NEAR(LandingPlace(ball), wanted, .5f);
        EXPECT_GT(scorers(), before) << "the other team must score";
    }
}

TEST_F(VolleyTest, ServedBallLandsNeitherTooSoonNorTooLate)
{
    Begin(ETheme::PIRATE);
    const Ref<SceneObject> ball = Find<BallManager>()->CurrentBall();
    ClearTheWay();
    RunSeconds(1.5);
    EXPECT_TRUE(ball);
    EXPECT_TRUE(Until([&] { return !ball; }, 180));
}

TEST_F(VolleyTest, ServedBallsFallPastSaucer)
{
    Begin(ETheme::ALIEN);
    const Ref<BallManager> balls = Find<BallManager>();
    for (int serve = 0; serve < 12; ++serve) { // from each position, and again while the saucer flies
        if (serve == 4) {
            RunSeconds(40);
            LandingPlace(balls->CurrentBall()); // apes may have hit this ball
        }
        ASSERT_TRUE(Until([&] { return balls->CurrentBall() && balls->CurrentBall()->IsActive(); }));
        ClearTheWay();
        const Ref<SceneObject> ball = balls->CurrentBall();
        const float from = ball->transform().Position().x;
        EXPECT_NEAR(LandingPlace(ball), from, .1f);
    }
}

TEST_F(VolleyTest, OnlyLeapTowardsNetSendsBallOver)
{
    Begin(ETheme::JUNGLE); // in this world, only apes throw the ball back
    const Ref<BallManager> balls = Find<BallManager>();
    const auto fliesOver = [&](const std::string& guid, Vector2 from, Vector2 speed) {
        float place = 0;
        for (const char* other : {"a", "b", "c", "d"})
            Throw(other, {place += 3, 400, 0}, Vector3(0)); // out of the way of the ball and of the player who hits it
        EXPECT_TRUE(Until([&] { return balls->CurrentBall() && balls->CurrentBall()->IsActive(); }));
        const Ref<RigidBody> ball = balls->CurrentBall()->Get<RigidBody>();
        const float onwards = Ape(guid).Team == EPlayerTeam::One ? 1 : -1;
        const auto hold = [&] {
            ball->SetPosition({-2.6f * onwards, 4.5f, 0});
            ball->SetVelocity(Vector3(0));
        };
        hold();
        RunSeconds(.3); // otherwise it counts as the same hit
        hold();
        Throw(guid, ball->Position() + Vector3(from.x * onwards, from.y, 0), {speed.x * onwards, speed.y, 0});
        RunSeconds(.6);
        return ball && ball->Position().x * onwards > 0;
    };
    for (const char* guid : {"a", "b", "c", "d"}) {
        EXPECT_TRUE(fliesOver(guid, {-.5f, -2.5f}, {2, 8})) << guid;
        EXPECT_FALSE(fliesOver(guid, {.5f, -2.5f}, {-2, 8})) << guid << " leaps away from the net";
        EXPECT_FALSE(fliesOver(guid, {-1, 1}, {3, -1})) << guid << " comes down on it";
    }
}

TEST_F(VolleyTest, BallHardlyBouncesOffStandingPlayer)
{
    Begin(ETheme::JUNGLE);
    RunSeconds(.5); // until the ball is there
    ASSERT_TRUE(Until([&] { return Ape("a").IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND); }));
    RigidBody& ball = *Find<BallManager>()->CurrentBall()->Get<RigidBody>();
    const Vector3 head = Ape("a").MovableRoot()->Position() + Vector3(0, 3.5f, 0);
    ball.SetPosition(head);
    ball.SetVelocity({0, -8, 0});
    ASSERT_TRUE(Until([&] { return ball.Velocity().y > -4; }, 30)) << "the ball must hit the player";
    float highest = 0;
    for (int frame = 0; frame < 60 && Find<BallManager>()->CurrentBall(); ++frame, Run())
        highest = std::max(highest, ball.Position().y);
    EXPECT_LT(highest, head.y);
}

TEST_F(VolleyTest, HardHitAboveNetSetsBallOnFire)
{
    Begin(ETheme::HAUNTED);
    const float onwards = Ape("a").Team == EPlayerTeam::One ? 1 : -1;
    for (const char* guid : {"a", "b", "c", "d"})
        Throw(guid, {0, 40, 0}, Vector3(0)); // out of the way of the ball and of the player who hits it
    RigidBody& ball = *Find<BallManager>()->CurrentBall()->Get<RigidBody>();
    const Ref<VolleyFireball> fire = ball.object->Get<VolleyFireball>();
    const auto meet = [&](float speed) {
        ball.SetPosition({-2 * onwards, 5, 0});
        ball.SetVelocity({0, 0, 0});
        Throw("a", ball.Position() + Vector3(-.5f * onwards, -2.2f, 0), {onwards, speed, 0});
    };
    meet(4);
    RunSeconds(.5);
    EXPECT_FALSE(fire->IsBurning()) << "a weak hit must not set the ball on fire";
    Throw("a", {0, 40, 0}, Vector3(0));
    RunSeconds(.3); // otherwise it counts as the same hit
    meet(11);
    EXPECT_TRUE(Until([&] { return fire->IsBurning(); }, 30));
    Throw("a", {0, 40, 0}, Vector3(0));
    EXPECT_TRUE(Until([&] { return !fire || !fire->IsBurning(); }, 180));
}

TEST_F(VolleyTest, PredictedLeapMatchesActualLeap)
{
    Begin(ETheme::ALIEN);
    Find<BallManager>()->DestroyBall(); // otherwise the ball and the apes would be in each other's way
    for (const float wait : {.3f, .7f}) {
        RunSeconds(wait);
        ASSERT_TRUE(Until([&] { return Ape("a").GetShootDirection().y > .5f; }));
        constexpr float flown = .3f; // seconds
        const Transform& middle = Ape("a").Puppet->Pelvis()->transform();
        const Vector3 shown = Ape("a").InLeap(middle.Position(), flown);
        EXPECT_GT(shown.y, middle.Position().y + 1);
        Press("a");
        RunSeconds(flown);
        EXPECT_LT(glm::distance(middle.Position(), shown), .7f) << wait;
    }
}

TEST_F(VolleyTest, ArrowsOfNeighbouringPlayersStayApart)
{
    Begin(ETheme::WIZARD);
    Find<BallManager>()->DestroyBall();
    const std::vector<Ref<ServerPlayer>> mates = players.As<ServerTeamPlayerManager>()->GetPlayersForTeam(EPlayerTeam::One);
    float place = -5;
    for (const Ref<ServerPlayer>& mate : mates)
        Throw(mate->Guid(), {place += .9f, 1.5f, 0}, Vector3(0));
    const auto arrow = [&](int mate) { return mates[mate]->transform().Find("Leap/Arrow"); };
    int seen = 0, together = 0;
    for (int frame = 0; frame < 480; ++frame) {
        Run();
        if (!arrow(0)->object->IsActive() || !arrow(1)->object->IsActive())
            continue;
        ++seen;
        together += glm::distance(arrow(0)->Position(), arrow(1)->Position()) < .35f;
    }
    EXPECT_GT(seen, 100);
    EXPECT_LT(together, seen / 20) << "of " << seen << " frames: the arrows may only pass each other";
}

TEST_F(VolleyTest, NoSignsAreShownWhilePlayersRespawn)
{
    Begin(ETheme::WIZARD);
    const auto isSeen = [&](const char* guid) { return Ape(guid).AvatarView->RenderersEnabled(); };
    ASSERT_TRUE(Until([&] { return PointsShown() > 0; }, 1200));
    ASSERT_TRUE(Until([&] { return !isSeen("a"); }, 120));
    int frames = 0;
    for (; !isSeen("a"); ++frames, Run()) {
        EXPECT_EQ(PointsShown(), 0);
        for (const char* guid : {"a", "b", "c", "d"})
            EXPECT_FALSE(Ape(guid).transform().Find("Leap/Arrow")->object->IsActive());
    }
    EXPECT_GT(frames, 5);
}

TEST_F(VolleyTest, EachStingLiftsPlayerOffGround)
{
    Begin(ETheme::WIZARD);
    for (const float force : {90, 30}) {
        ASSERT_TRUE(Until([&] { return Ape("a").IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND); }));
        Ape("a").Sting({0, force, 0});
        EXPECT_TRUE(Until([&] { return Ape("a").IsInState(WobbleJumpPlayer::EPlayerState::IN_AIR); }, 5));
    }
    Ape("a").ChangeState(ServerPlayer::EState::RESULT);
    Ape("a").Sting({0, 90, 0});
    EXPECT_TRUE(Ape("a").IsInState(ServerPlayer::EState::RESULT)) << "a sting must not bring a player back into play";
}

TEST_F(VolleyTest, PointForLastBallIsShown)
{
    Begin(ETheme::JUNGLE, 1);
    for (const char* guid : {"a", "b", "c", "d"})
        Throw(guid, {-3, 40, 0}, Vector3(0)); // out of the ball's way
    DropBallWhen([] { return Find<GameStateBase>()->GameTimeLeft() <= 0; });
    EXPECT_TRUE(Until([&] { return PointsShown() > 0; }));
}

TEST_F(VolleyTest, BallLandingAfterTimeIsUpStaysOnCourt)
{
    Begin(ETheme::JUNGLE, 1);
    const Ref<SceneObject> ball = DropBallWhen([] { return Find<GameStateBase>()->IsTimeUp(); });
    RunSeconds(1);
    EXPECT_TRUE(ball) << "the ball must stay where it lies";
}

TEST_F(VolleyTest, HitSaucerReleasesOneGumballThatNeverScores)
{
    Begin(ETheme::ALIEN);
    Find<BallManager>()->DestroyBall();
    const Ref<BRObjectPool> gumballs = Find<VolleyExtraBallSpawner>()->object->InChildren<BRObjectPool>();
    gumballs->ReturnAll();
    RunSeconds(1);
    Contact hit;
    hit.object = New<SceneObject>("Ball");
    const auto bump = [&] { Find<VolleyExtraBallSpawner>()->OnContactStart(hit); };
    bump();
    EXPECT_EQ(gumballs->RentedObjects().size(), 0) << "only volleyballs may make the saucer release gumballs";
    hit.object->tag = "VolleyBall";
    bump();
    bump();
    EXPECT_EQ(gumballs->RentedObjects().size(), 1);
    RunSeconds(.6);
    bump();
    EXPECT_EQ(gumballs->RentedObjects().size(), 2);
    EXPECT_TRUE(Until([&] { return gumballs->RentedObjects().empty(); }, 1500)) << "gumballs must disappear on the ground";
    for (const char* guid : {"a", "b", "c", "d"})
        EXPECT_EQ(manager->GetPlayerData(guid, true)->PointsCount(), 0);
}

TEST_F(VolleyTest, GumballsUseSaucersVelocityRange)
{
    Begin(ETheme::ALIEN);
    const Ref<VolleyExtraBallSpawner> saucer = Find<VolleyExtraBallSpawner>();
    FindField(*saucer, "m_DirectionSpanMin").As<float>() = FindField(*saucer, "m_DirectionSpanMax").As<float>() = 0; // to the right
    FindField(*saucer, "m_SpawnBlockTime").As<float>() = 0;
    const Ref<BRObjectPool> sweets = saucer->object->InChildren<BRObjectPool>();
    Contact hit;
    hit.object = New<SceneObject>("Ball");
    hit.object->tag = "VolleyBall";
    for (const auto& [speeds, least, most] : {std::tuple{Vector2(2, 3), 2.f, 3.f}, {{-3, .01f}, -3.f, -.01f}, {{-3, -2}, 0.f, 0.f}}) {
        RunSeconds(.1);
        sweets->ReturnAll();
        FindField(*saucer, "m_VelocitySpan").As<Vector2>() = speeds;
        saucer->OnContactStart(hit);
        const float speed = sweets->RentedObjects().back()->Get<RigidBody>()->Velocity().x;
        EXPECT_GE(speed, least);
        EXPECT_LE(speed, most);
    }
}

TEST_F(VolleyTest, AIPlayerLeavesBallsBehindThemToPartner)
{
    areAI = true;
    Begin(ETheme::JUNGLE);
    RunSeconds(.5); // until the ball is there
    const VolleyPlayer& ape = Ape("a");
    for (const char* guid : {"b", "c", "d"})
        Throw(guid, {0, 400, 0}, Vector3(0)); // out of player a's way
    for (const Ref<BaseAI>& ai : FindAll<BaseAI>())
        ai->Personality.ReactionSpeed = 60; // seconds after which the AI player leaps in any direction
    const Ref<SceneObject> ball = Find<BallManager>()->CurrentBall();
    ball->Get<RigidBody>()->kinematic = true;
    const auto leapsAt = [&](float metresAhead) {
        EXPECT_TRUE(Until([&] { return ape.IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND); }));
        ball->transform().SetPosition({ape.MovableRoot()->Position().x + metresAhead * ape.TowardsNet(), 4.5f, 0});
        for (int frame = 0; frame < 240; ++frame)
            if (Run(); ape.IsInState(WobbleJumpPlayer::EPlayerState::IN_AIR))
                return true;
        return false;
    };
    EXPECT_FALSE(leapsAt(-1.3f));
    EXPECT_TRUE(leapsAt(1.3f));
    for (const Ref<BaseAI>& ai : FindAll<BaseAI>())
        ai->Personality.ReactionSpeed = .5f;
    EXPECT_TRUE(leapsAt(-1.3f)) << "an impatient AI player must leap at a ball behind it, too";
}

TEST_F(VolleyTest, MushroomsThrowPlayersTowardsNet)
{
    Begin(ETheme::JUNGLE);
    Find<BallManager>()->DestroyBall(); // otherwise the ball would be served onto the mushrooms
    for (const float side : {-1.f, 1.f}) {
        for (const char* guid : {"b", "c", "d"})
            Throw(guid, {0, 400, 0}, Vector3(0)); // out of player a's way
        Throw("a", {3.85f * side, 4, 0}, {0, -1, 0});
        RunSeconds(.6);
        EXPECT_TRUE(Until([&] { return Ape("a").MovableRoot()->Velocity().y > 5; })) << side;
        EXPECT_LT(Ape("a").MovableRoot()->Velocity().x * side, -.5f) << side;
    }
}

TEST_F(VolleyTest, PufferFishDetachesPlayerFromSideNet)
{
    Begin(ETheme::PIRATE);
    const Ref<Transform> fish = FindRecursive(Find<VolleyWobbleDetacher>()->transform(), "Fish");
    const float beside = fish->Position().x < 0 ? -1 : 1, away = fish->Position().y > 4.2f ? 3 : 5.4f;
    Throw("a", {6.5f * beside, away, 0}, {6 * beside, 0, 0}, -90 * beside);
    ASSERT_TRUE(Until([&] { return Ape("a").IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND); }));
    EXPECT_LT(Ape("a").Wobbler()->SurfaceNormal().x * beside, -.9f);
    EXPECT_TRUE(Until([&] { return Ape("a").IsInState(WobbleJumpPlayer::EPlayerState::IN_AIR); }));
    Run();
    EXPECT_LT(Ape("a").MovableRoot()->Velocity().x * beside, -2);
}

TEST_F(VolleyTest, FreezeRayForgetsPendingSwingAfterPoint)
{
    Write("scenes/Volley_jungle_server", R"(
from: Volley_server
/Volley:
  +/Ray:
    from: sets/Freeze ray
    FreezeRay: { m_Animator: . }
    +Animator: { controller: { Base Layer: { Calm: swellCalm, Left: swell, Right: swell, Reset: swell } } }
)");
    Begin(ETheme::JUNGLE);
    RunSeconds(.5);
    const Ref<Animator> swings = Find<FreezeRay>()->object->Get<Animator>();
    for (const char* way : {"Left", "Right", "Reset"}) {
        swings->SetEnabled(false); // the animator reacts to the trigger only after it is enabled again
        swings->SetTrigger(way);
        DropBallWhen([] { return true; });
        ClearTheWay();
        ASSERT_TRUE(Until([] { return !Find<BallManager>()->CurrentBall(); }));
        Run(3);
        swings->SetEnabled(true);
        Run(3);
        EXPECT_EQ(swings->Current().name, "Calm") << way;
        ASSERT_TRUE(Until([] { return Find<BallManager>()->CurrentBall() && Find<BallManager>()->CurrentBall()->IsActive(); }));
    }
    swings->SetTrigger("Left");
    Run(3);
    EXPECT_EQ(swings->Current().name, "Left") << "without a new point, the ray must swing";
}
