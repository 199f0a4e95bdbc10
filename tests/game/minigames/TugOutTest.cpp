#include "game/minigames/tug/TugNTugFlying.h"
#include "game/minigames/tug/tugout/TugOutBalls.h"
#include "game/minigames/tug/tugout/TugOutScore.h"
#include "TugLevel.h"

struct TugOutTest : TugLevel {
    Ref<TugOutBall> ball;

    void Begin()
    {
        Play("TugOut", ETheme::JUNGLE);
        for (const auto& supply : FindAll<TugOutBallCheck>())
            supply->SetEnabled(false);
        WaitFor([&] { return bool(ball = Find<TugOutBall>()); });
        WaitFor([&] { return ball->object->Get<TugNTugFlying>()->IsMoving(); });
        ASSERT_TRUE(ball) << testing::PrintToString(errors);
    }
    void Throw(Vector3 place, Vector3 speed) const
    {
        ball->transform().SetPosition(place);
        ball->cachedRigidbody()->SetVelocity(speed);
    }
    // Throws the ball off the shield of team One.
    void BounceOffTeamOne()
    {
        Throw({ShieldX(), .5f, 4}, {0, 0, 9});
        WaitFor([&] { return ball->LastTeam() == EPlayerTeam::One; });
    }
    // The position of a target worth that many points. Waits until there is an intact one.
    Vector3 TargetWorth(int points)
    {
        const auto all = FindAll<TugOutScore>();
        const auto isWhole = [&](const auto& one) { return one->Points() == points && !IsBroken(one->transform().Position()); };
        auto found = all.end();
        ball->cachedRigidbody()->kinematic = true;
        WaitFor([&] { return (found = std::ranges::find_if(all, isWhole)) != all.end(); });
        ball->cachedRigidbody()->kinematic = false;
        return (*found)->transform().Position();
    }
    static bool IsBroken(Vector3 place) { return Physics::CollidersInSphere(place + Up * .5f, .1f).empty(); }
};

TEST_F(TugOutTest, HitScoresOnlyForTeamThatTouchedBall)
{
    Begin();
    const struct {
        bool touched;
        int target, each;
    } cases[]{{false, 1, 0}, {true, 1, 1}, {true, 5, 5}, {true, -2, -2}};
    for (const auto& c : cases) {
        if (c.touched)
            BounceOffTeamOne();
        const int before = Points(EPlayerTeam::One);
        const Vector3 place = TargetWorth(c.target);
        Throw(place + Vector3(0, .5f, 1.8f), {0, 0, -9});
        WaitFor([&] { return ball->transform().Position().z < place.z - 1.5f; }); // the ball flies on to the other team
        EXPECT_EQ(Points(EPlayerTeam::One) - before, 2 * c.each) << c.target;
        EXPECT_EQ(IsBroken(place), c.touched) << c.target;
        EXPECT_LT(ball->transform().Position().z, place.z) << c.target;
    }
    EXPECT_EQ(Points(EPlayerTeam::Two), 0);
}

TEST_F(TugOutTest, HitAfterTimeIsUpShowsNoEffect)
{
    Begin();
    const auto isCelebrated = [] {
        return std::ranges::any_of(FindAll<RididiParticleSystem>(), [](const Ref<RididiParticleSystem>& effect) {
            return effect->object->name.starts_with("PRT_Ball_ExplodeTug");
        });
    };
    for (const bool isOver : {false, true}) {
        BounceOffTeamOne();
        ball->cachedRigidbody()->kinematic = true;
        while (isOver && shield->HandleLeft()->Player()->CanScore())
            RunSeconds(.1);
        const Vector3 place = TargetWorth(1);
        Throw(place + Vector3(0, .5f, 1.8f), {0, 0, -9});
        WaitFor([&] { return IsBroken(place); });
        EXPECT_EQ(isCelebrated(), !isOver);
    }
}

TEST_F(TugOutTest, BurningBallFliesThroughVase)
{
    Begin();
    BounceOffTeamOne();
    const Vector3 place = TargetWorth(5);
    ball->object->Get<TugNTugBallPowerUp>()->ActivatePowerUp();
    Throw(place + Vector3(.3f, .5f, 1.8f), {0, 0, -12});
    WaitFor([&] { return std::abs(ball->transform().Position().z - place.z) > 1.9f; });
    EXPECT_LT(ball->transform().Position().z, place.z);
    EXPECT_EQ(Points(EPlayerTeam::One), 10);
}

TEST_F(TugOutTest, BurningBallFliesThroughSolidPartsOfTarget)
{
    Write("templates/test/Target",
          "/Post: { BoxCollider: { size: 2 2 .3 } }\n/Score: { BoxCollider: { trigger: yes, size: 2 2 .8 }, TugOutScore: }");
    Begin();
    Destroy(Find<TugOutVaseGroups>()->object);
    Instantiate(Resources::Load<SceneObject>("test/Target"), {0, .5f, 0}, Quaternion(1, 0, 0, 0),
                Find<TugOutServerSceneContext>()->transform());
    for (const bool burns : {false, true}) {
        BounceOffTeamOne();
        if (burns)
            ball->object->Get<TugNTugBallPowerUp>()->ActivatePowerUp();
        Throw({0, .5f, 2}, {0, 0, -12});
        RunSeconds(.3);
        EXPECT_EQ(ball->transform().Position().z < 0, burns);
    }
}

TEST_F(TugOutTest, SolidTargetScores)
{
    Write("templates/test/Solid", "/Score: { BoxCollider: { size: 2 2 .8 }, TugOutScore: { m_Points: 3 } }");
    Begin();
    Destroy(Find<TugOutVaseGroups>()->object);
    Instantiate(Resources::Load<SceneObject>("test/Solid"), {0, .5f, 0}, Quaternion(1, 0, 0, 0),
                Find<TugOutServerSceneContext>()->transform());
    BounceOffTeamOne();
    Throw({0, .5f, 2}, {0, 0, -9});
    WaitFor([&] { return ball->cachedRigidbody()->Velocity().z > 0; });
    EXPECT_EQ(Points(EPlayerTeam::One), 2 * 3);
}

TEST_F(TugOutTest, BallServedFromMiddleFliesToEitherTeam)
{
    Begin();
    Destroy(Find<TugOutVaseGroups>()->object);
    int toOne = 0;
    constexpr int balls = 12;
    for (int i = 0; i < balls; ++i) {
        const Ref<SceneObject> served =
            Instantiate(Resources::Load<SceneObject>("tugout/Ball"), {(ShieldX() + other->Body()->Position().x) / 2, .5f, 0},
                        Quaternion(1, 0, 0, 0), Find<TugOutServerSceneContext>()->transform());
        WaitFor([&] { return served->Get<TugNTugFlying>()->IsMoving(); });
        const Vector3 way = served->Get<RigidBody>()->Velocity();
        EXPECT_NEAR(glm::length(way), Find<TugOutServerSceneContext>()->SpecificRules()->BallMinSpeed, .1f);
        toOne += way.z > 0;
        Destroy(served);
    }
    EXPECT_GT(toOne, 0);
    EXPECT_LT(toOne, balls);
}

TEST_F(TugOutTest, ShieldPowersUpBallOnlyJustAfterBothPull)
{
    Begin();
    for (const auto& [before, burns] : {std::pair{.35, false}, {.12, true}}) { // seconds from the press to the hit
        constexpr float speed = 9, gap = .34f + .42f; // `gap`: metres from the rail at which the ball touches the shield
        ball->cachedRigidbody()->kinematic = true;
        RunSeconds(2);
        ball->cachedRigidbody()->kinematic = false;
        Throw({ShieldX(), .5f, ShieldZ() - gap - speed * .4f}, {0, 0, speed});
        RunSeconds(.4 - before);
        PullBoth();
        WaitFor([&] { return ball->cachedRigidbody()->Velocity().z < 0; });
        Run(2);
        EXPECT_EQ(ball->IsPoweredUp(), burns) << before;
    }
}

TEST_F(TugOutTest, LevelWithoutShieldsLogsError)
{
    Write("scenes/TugOut_jungle_server", "from: TugOut_server\n/TugOut: { /Court: { /Shields: none } }");
    EXPECT_ANY_THROW(Play("TugOut", ETheme::JUNGLE)); // the level needs its shields while it loads
    RunSeconds(3);
    EXPECT_NE(testing::PrintToString(errors).find("Coop objects not yet initialized!"), std::string::npos);
}

TEST_F(TugOutTest, VaseGroupWithoutGoodVasesIsReplaced)
{
    Begin();
    ball->cachedRigidbody()->kinematic = true;
    ball->transform().SetPosition({0, .5f, ShieldZ() - 1});
    const auto whole = [] {
        std::vector<Ref<TugOutVase>> vases = FindAll<TugOutVase>();
        std::erase_if(vases, [](const auto& vase) { return !vase->IsWhole(); });
        return vases;
    };
    for (int i = 0; i < 4; ++i) {
        const auto group = whole();
        ASSERT_FALSE(group.empty());
        for (const auto& vase : group)
            if (vase->object->Get<TugOutScore>()->Points() > 0)
                vase->Break();
        RunSeconds(1.5);
        for (const auto& vase : whole())
            EXPECT_EQ(std::ranges::count(group, vase), 0);
    }
}

TEST_F(TugOutTest, MissedBallIsServedAgainFromSameSide)
{
    Begin();
    Find<UIServerGeneric>()->HideServerUI(false);
    const Ref<TugOutBall> lost = ball;
    Throw({ShieldX() + 3, .5f, ShieldZ() + 1}, {0, 0, 9});
    WaitFor([&] { return !lost; });
    for (const auto& grip : {shield->HandleLeft(), shield->HandleRight()})
        EXPECT_EQ(grip->Player()->GetCurrentAnimatorStateInfo(0).clip, "scratch") << "the players must show that they have missed the ball";
    std::set<std::string> said;
    for (const Ref<UIFloatingAnnouncement>& words : FindAll<UIFloatingAnnouncement>())
        said.insert(words->object->InChildren<Label>()->Text());
    EXPECT_EQ(said, (std::set{BriLocalized("GEN_HYPE_MISSED")})) << "the announcement must say that the ball was missed";
    WaitFor([&] { return bool(ball = Find<TugOutBall>()); });
    EXPECT_GT(ball->transform().Position().z, 4);
    EXPECT_EQ(ball->LastTeam(), EPlayerTeam::None);
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(TugOutTest, SideWithoutBallGetsBallsUpToMaximum)
{
    Play("TugOut", ETheme::JUNGLE);
    const int most = Find<TugOutServerSceneContext>()->SpecificRules()->MaxBallsToSpawn;
    for (int i = 0; i < 30; ++i) {
        for (const auto& any : FindAll<TugOutBall>())
            any->cachedRigidbody()->kinematic = true; // each ball stays where it is served
        RunSeconds(1);
    }
    EXPECT_EQ(FindAll<TugOutBall>().size(), 1u + most) << "only the side without a ball may get more";
}

static EPlayerTeam TeamOf(const SceneObject& made) { return FindField(*made.Get<TugOutScore>(), "m_TeamToScore").As<EPlayerTeam>(); }

using TugOutVasesTest = GameTest;

TEST_F(TugOutVasesTest, ScoreObjectToolAssignsNearbyTargetToTeam)
{
    const auto tool = New<SceneObject>("Tool")->Add<TugOutScoreObjectTool>();
    const Ref<SceneObject> near = New<SceneObject>("Near"), far = New<SceneObject>("Far");
    for (const auto& target : {near, far}) {
        target->Add<SphereCollider>();
        target->Add<TugOutScore>();
    }
    far->transform().SetPosition({5, 0, 0});
    FindField(*tool, "m_Team").As<EPlayerTeam>() = EPlayerTeam::Two;
    FindField(*tool, "m_Change").As<bool>() = true;
    Run();
    EXPECT_EQ(TeamOf(*near), EPlayerTeam::Two);
    EXPECT_EQ(TeamOf(*far), EPlayerTeam::None);
}

TEST_F(TugOutVasesTest, SpawnedTargetBelongsToSpawnersTeam)
{
    const Ref<SceneObject> spawner = New<SceneObject>("Spawner"), target = New<SceneObject>("Target"), other = New<SceneObject>("Other");
    FindField(*spawner->Add<TugOutSpawnerTeamSetter>(), "m_Team").As<EPlayerTeam>() = EPlayerTeam::Two;
    for (const auto& [from, made] : {std::pair{spawner, target}, {New<SceneObject>("Another spawner"), other}}) {
        made->Add<TugOutScore>();
        BREvents::Raise(ObjectSpawnerController::ObjectSpawnedEvent{{.sender = from}, made});
    }
    EXPECT_EQ(TeamOf(*target), EPlayerTeam::Two);
    EXPECT_EQ(TeamOf(*other), EPlayerTeam::None);
}
