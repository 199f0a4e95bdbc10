#include "game/characters/PlayerAvatarView.h"
#include "game/characters/RubberArm.h"
#include "game/level/items/LastKick.h"
#include "game/minigames/spin/murican/MuricanGameState.h"
#include "game/minigames/spin/murican/MuricanGoal.h"
#include "game/minigames/spin/murican/MuricanPlayer.h"
#include "tests/game/framework/PlayersTest.h"

// The real level.
struct Murican : PlayersTest {
    Ref<MuricanGameState> game;

    void Start(ETheme theme)
    {
        OpenLevel("Murican", theme);
        game = Find<MuricanGameState>();
        RunSeconds(6); // the introduction
        ASSERT_TRUE(game->IsInState(GameStateBase::GAMEPLAY));
    }
    // Adds a crate that players can push, and that is put back after a goal.
    void StartWithCrate()
    {
        Write("scenes/Murican_jungle_server", R"(from: Murican_server
/Murican:
  +/Crate: { at: 0 0 4, RigidBody: { usesGravity: no } }
  /Game: { MuricanGameState: { m_RespawnObjects: [/Crate] } })");
        JoinAll();
        Start(ETheme::JUNGLE);
    }
    int Points(EPlayerTeam team) { return players.As<ServerTeamPlayerManager>()->GetPlayersForTeam(team)[0]->playerData->PointsCount(); }
};

TEST_F(Murican, GoalScoresForAttackersAndResetsField)
{
    StartWithCrate();
    Transform& crate = *game->transform().Parent()->Find("Crate");
    crate.SetPosition({1, 0, 1});
    crate.object->Get<RigidBody>()->SetVelocity({1, 0, 0});
    const Ref<SceneObject> ball = game->Balls()[0];
    ball->transform().SetPosition(game->GetGoal(EPlayerTeam::One)->transform().ToWorldPoint({0, .7f, -.3f}));
    Run(5);
    EXPECT_FALSE(ball->IsActive());
    EXPECT_EQ(Points(EPlayerTeam::Two), 1);
    EXPECT_EQ(Points(EPlayerTeam::One), 0);
    const int left = game->GameTimeLeft();
    RunSeconds(1.5);
    for (const Ref<ServerPlayer>& scorer : players.As<ServerTeamPlayerManager>()->GetPlayersForTeam(EPlayerTeam::Two))
        for (const float height : {0.f, 2.1f}) {
            const Vector3 seen = Camera::Main()->WorldToViewport(scorer->transform().Position() + Up * height);
            EXPECT_TRUE(seen.x > .1f && seen.x < .9f && seen.y > 0 && seen.y < .7f)
                << "the scorers must be in view, but their height there is " << seen.y;
        }
    RunSeconds(2.5);
    EXPECT_TRUE(ball->IsActive()) << "a new ball must be served after the celebration";
    EXPECT_EQ(crate.Position(), Vector3(0, 0, 4)) << "the crate must be put back to its position";
    EXPECT_GE(game->GameTimeLeft(), left - 1) << "the celebration must cost no game time";
}

TEST_F(Murican, PlayContinuesAfterCrateIsDestroyed)
{
    StartWithCrate();
    errors.clear();
    Destroy(game->transform().Parent()->Find("Crate")->object);
    const Ref<SceneObject> ball = game->Balls()[0];
    ball->transform().SetPosition(game->GetGoal(EPlayerTeam::One)->transform().ToWorldPoint({0, .7f, -.3f}));
    Run(5);
    EXPECT_FALSE(ball->IsActive());
    RunSeconds(5);
    EXPECT_TRUE(ball->IsActive());
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(Murican, AttackerTakingBallInsideGoalScores)
{
    JoinAll();
    Start(ETheme::HAUNTED);
    const auto attacker = players.As<ServerTeamPlayerManager>()->GetPlayersForTeam(EPlayerTeam::Two)[0].As<MuricanPlayer>();
    const Vector3 inside = game->GetGoal(EPlayerTeam::One)->transform().ToWorldPoint({0, 0, -.4f});
    attacker->transform().SetPosition(inside);
    Run(5);
    EXPECT_EQ(Points(EPlayerTeam::Two), 0);
    game->Balls()[0]->transform().SetPosition(inside + Vector3(1, .7f, 0));
    RunSeconds(1);
    EXPECT_EQ(Points(EPlayerTeam::Two), 1);
    EXPECT_TRUE(game->Balls()[1]->IsActive()) << "play must continue with the second ball";
}

// "Your arrow points at the ball? Hold to move!" must also be right for players who run towards their own goal.
struct MuricanKick : Murican, testing::WithParamInterface<std::tuple<ETheme, float>> { // the world, and the run-up in metres
    Ref<ServerPlayer> runner;
    Ref<RigidBody> ball;
    float home = 0; // direction of the runner's own goal along x: 1 or -1

    void RunHomeIntoTheBall()
    {
        JoinAll();
        const auto [theme, runUp] = GetParam();
        Start(theme);
        runner = players->GetPlayerFromGuid("a");
        players->ForEach([&](ServerPlayer& other) { other.object->SetActive(&other == runner); });
        home = game->GetGoal(runner->Team)->transform().Position().x > 0 ? 1 : -1;
        Press("a");
        Run(2); // by now, the press has rotated the runner back to compensate for the input delay
        ball = game->Balls()[0]->Get<RigidBody>();
        ball->SetPosition({home * 5, .6f, 0});
        ball->SetVelocity({});
        runner->transform().SetRotation(LookRotation({home, 0, 0}));
        runner->transform().SetPosition({home * (5 - runUp), 0, 0});
        float nearest = 0; // the ball's nearest position to the runner's own goal, along x
        ASSERT_TRUE(Until([&] {
            nearest = std::max(nearest, ball->Position().x * home);
            return ball->Velocity().x * home < -3;
        })) << "the ball has not been kicked away, and is at "
            << ball->Position().x;
        EXPECT_LT(nearest, 5.4f);
    }
    float BallBehindRunner() const { return (runner->transform().Position().x - ball->Position().x) * home; }
};

TEST_P(MuricanKick, BallHitWhileRunningHomeFliesToOtherGoal)
{
    RunHomeIntoTheBall();
    RunSeconds(1);
    EXPECT_GT(BallBehindRunner(), 0) << "the ball must pass the player who kicked it";
    EXPECT_LT(ball->Position().x * home, 3);
}

TEST_P(MuricanKick, ReturnedBallDoesNotPassThroughKicker)
{
    RunHomeIntoTheBall();
    ASSERT_TRUE(Until([&] { return BallBehindRunner() > .4f; }));
    ball->SetVelocity({home * 14, 0, 0}); // as if an opponent had returned it
    RunSeconds(.3);
    EXPECT_GT(BallBehindRunner(), 0);
}

INSTANTIATE_TEST_SUITE_P(All, MuricanKick,
                         testing::Combine(testing::Values(ETheme::JUNGLE, ETheme::ALIEN, ETheme::PIRATE, ETheme::WIZARD),
                                          testing::Values(4.f, 1.6f)), // metres: with a run-up, and almost without
                         [](const auto& info) {
                             return std::string(EnumName(std::get<0>(info.param))) + (std::get<1>(info.param) > 2 ? "" : "WithShortRunUp");
                         });

TEST_F(Murican, BallNearOpponentsGoalFliesWhereItIsKicked)
{
    JoinAll();
    Start(ETheme::JUNGLE);
    const Ref<ServerPlayer> runner = players->GetPlayerFromGuid("a");
    players->ForEach([&](ServerPlayer& other) { other.object->SetActive(&other == runner); });
    const float home = game->GetGoal(runner->Team)->transform().Position().x > 0 ? 1 : -1;
    const Ref<RigidBody> ball = game->Balls()[0]->Get<RigidBody>();
    ball->SetPosition({-home * 6, .66f, 0}); // outside the zone in which the runner's team clears balls
    ball->SetVelocity({});
    Press("a");
    Run(3);
    ASSERT_LT(glm::length(ball->Velocity()), 1);
    runner->transform().SetPosition({-home * 7.5f, 0, 0});
    runner->transform().SetRotation(LookRotation({home, 0, 0}));
    ASSERT_TRUE(Until([&] { return std::abs(ball->Velocity().x) > 3; }, 60));
    EXPECT_GT(ball->Velocity().x * home, 3);
}

TEST_F(Murican, BallOutsideWallsReturnsToField)
{
    JoinAll();
    Start(ETheme::JUNGLE);
    const Ref<RigidBody> ball = game->Balls()[0]->Get<RigidBody>();
    for (const Vector3& outside : {Vector3(0, .7f, 7), Vector3(3, .7f, -7), Vector3(10.8f, .7f, 0), Vector3(-9, .7f, 5)}) {
        ball->SetPosition(outside);
        ball->SetVelocity({});
        RunSeconds(2);
        const Vector3 place = ball->Position();
        EXPECT_TRUE(std::abs(place.x) < 9 && std::abs(place.z) < 5 && place.y > 0)
            << outside.x << " " << outside.y << " " << outside.z << " -> " << place.x << " " << place.y << " " << place.z;
    }
}

TEST_F(Murican, PlayerRunningWithBallSlowsDown)
{
    JoinAll();
    Start(ETheme::HAUNTED);
    const auto runner = players->GetPlayerFromGuid("a").As<MuricanPlayer>();
    runner->transform().SetPosition({0, 0, 0});
    game->Balls()[0]->transform().SetPosition({.5f, .7f, 0});
    RunSeconds(.5);
    ASSERT_TRUE(runner->IsHoldingItem());
    runner->cachedRigidbody()->kinematic = true; // so that no other player can push the runner away
    Press("a");
    const float fresh = runner->object->Get<ForwardMovement>()->MaxSpeed;
    RunSeconds(2.5);
    EXPECT_LT(runner->object->Get<ForwardMovement>()->MaxSpeed, fresh / 2);
}

TEST_F(Murican, PlayerStealingBallOwnsItAndHoldsItUp)
{
    JoinAll();
    Start(ETheme::HAUNTED);
    const auto teams = players.As<ServerTeamPlayerManager>();
    const Ref<ServerPlayer> victim = teams->GetPlayersForTeam(EPlayerTeam::One)[0], thief = teams->GetPlayersForTeam(EPlayerTeam::Two)[0];
    const Ref<SceneObject> ball = game->Balls()[0];
    players->ForEach([&](ServerPlayer& other) { other.object->SetActive(&other == victim || &other == thief); });
    thief->transform().SetPosition({5, 0, 3});
    victim->transform().SetPosition({0, 0, 0});
    ball->transform().SetPosition({.5f, .7f, 0});
    RunSeconds(1);
    ASSERT_TRUE(victim->IsHoldingItem());
    thief->transform().SetPosition({.9f, 0, 0});
    RunSeconds(1);
    ASSERT_TRUE(thief->IsHoldingItem());
    EXPECT_EQ(ball->Get<LastKick>()->ByTeam(thief->Team), thief);
    for (const bool isLeft : {true, false})
        EXPECT_GT(RubberArm(*thief->Puppet, isLeft).Hand().y, thief->AvatarView->LowestOfHead());
}

TEST_F(Murican, BallSpawnsWithoutFreeSpawnPoint)
{
    Write("scenes/Murican_jungle_server", R"(from: Murican_server
/Murican:
  /Balls: none
  +/Taken: { at: 0 2.5 0, SpawnToFreeChildPoint: { m_FreeSpawnPointLayerMask: GameplayGround }, /A: }
  /Game: { MuricanGameState: { m_BallSpawner: /Taken } })");
    JoinAll();
    Start(ETheme::JUNGLE);
    EXPECT_TRUE(game->Balls()[0]->IsActive());
}

TEST_F(Murican, HockeyStickDoesNotPushItsPlayerOffCourse)
{
    JoinAll();
    Start(ETheme::ALIEN);
    game->Balls()[0]->SetActive(false);
    Transform& ape = players->GetPlayerFromGuid("a")->transform();
    for (const Vector3& place : {Vector3(0), Vector3(0, 0, 4.2f)}) {
        ape.SetPosition(place);
        RunSeconds(4); // two full rotations
        EXPECT_LT(glm::distance(ape.Position(), place), .3f) << place.z;
    }
    ape.SetPosition({0, 0, 0});
    Press("a");
    RunSeconds(.3);
    const Vector3 aim = ape.Forward();
    RunSeconds(.7);
    EXPECT_GT(glm::dot(Normalize(ape.Position()), aim), .97f) << "the player must run where the arrow points";
}

TEST_F(Murican, EachHockeyStickIsHeldInHand)
{
    JoinAll();
    Start(ETheme::ALIEN);
    const Vector3 down(0, -.32f, .78f); // direction of a stick, in its local space
    players->ForEach([&](ServerPlayer& ape) {
        const auto& stick = *FindField(ape, "m_HockeyStick").As<Ref<MuricanStick>>();
        const auto isAround = [&](AvatarSkeletonInfo::SkeletonBones hand) {
            const auto fingers = std::ranges::find(ape.Puppet->Rig()->muscles, ape.Puppet->GetBoneTransform(hand), &Muscle::joint);
            const float angle = Angle(fingers->target->transform().Forward(), stick.transform().ToWorldDirection(down));
            return std::min(angle, 180 - angle) < 15;
        };
        using enum AvatarSkeletonInfo::SkeletonBones;
        EXPECT_TRUE(isAround(HAND_TOP_L) || isAround(HAND_TOP_R)) << ape.PlayerID;
    });
}

TEST_F(Murican, HockeyStickHitCreditsItsPlayerUntilBallRespawns)
{
    JoinAll();
    Start(ETheme::ALIEN);
    const Ref<ServerPlayer> ape = players->GetPlayerFromGuid("a");
    for (const Ref<MuricanStick>& stick : FindAll<MuricanStick>())
        stick->object->SetActive(glm::distance(stick->transform().Position(), ape->transform().Position()) < 2); // only its own stick
    players->ForEach([&](ServerPlayer& other) { other.object->SetActive(&other == ape); });
    ape->transform().SetPosition({0, 0, 0});
    SceneObject& ball = *game->Balls()[0];
    const auto respawn = [&ball] { ball.SetActive(false), ball.SetActive(true); };
    respawn(); // a player may have hit the ball already
    const LastKick& kick = *ball.Get<LastKick>();
    constexpr float beyondItsBody = 1.5f; // metres
    ball.Get<RigidBody>()->SetPosition({beyondItsBody, .5f, 0});
    ball.Get<RigidBody>()->SetVelocity({});
    ASSERT_TRUE(Until([&] { return glm::length(ball.Get<RigidBody>()->Velocity()) > 1; }));
    EXPECT_EQ(kick.ByTeam(ape->Team), ape);
    EXPECT_FALSE(kick.ByTeam(Opponent(ape->Team)));
    respawn();
    EXPECT_FALSE(kick.ByTeam(ape->Team));
}

TEST_F(Murican, PhonesAndAIPlayersFinishGameTogether)
{
    Join("a"), Join("b");
    Join("c")->IsAI = true, Join("d")->IsAI = true;
    Start(ETheme::ALIEN);
    int seconds = 0;
    for (; loader->CurrentGame()->Name == "Murican" && seconds < 200; ++seconds) {
        for (const char* guid : {"a", "b"})
            Press(guid);
        RunSeconds(.6);
        for (const char* guid : {"a", "b"})
            Release(guid);
        RunSeconds(.4);
        if (seconds == 20) { // an AI player takes over
            manager->GetPlayerData("b", false)->SetIsDisconnected(true);
            manager->OnPlayerDisconnected("b");
        }
        if (seconds == 30)
            EXPECT_TRUE(players->GetPlayerFromGuid("b")->AI);
    }
    EXPECT_LT(seconds, 200);
    std::erase_if(errors, [](const std::string& error) { return error.find("Cannot save") != std::string::npos; });
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}
