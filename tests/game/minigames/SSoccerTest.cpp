#include "game/characters/PlayerAvatarView.h"
#include "game/level/hazards/Teleports.h"
#include "game/minigames/launch/ssoccer/SSoccerLevelObjects.h"
#include "game/minigames/launch/SwingVisuals.h"
#include "SwingTest.h"

struct SSoccerTest : SwingLevelTest {
    SSoccerTest() : SwingLevelTest("SSoccer") {}

    Ref<RigidBody> Ball() { return Find<BallManager>()->CurrentBall() ? Find<BallManager>()->CurrentBall()->Get<RigidBody>() : nullptr; }
    std::string FirstPlayerOf(EPlayerTeam team)
    {
        const auto mates = players.As<ServerTeamPlayerManager>()->GetPlayersForTeam(team);
        return mates.at(0)->Guid();
    }
    int PointsOf(EPlayerTeam team) { return Ape(FirstPlayerOf(team)).playerData->PointsCount(); }
    void ThrowIntoGoalOf(EPlayerTeam team)
    {
        constexpr float beyondApes = 5.8f; // metres from the middle; no ape can stop the ball there
        Ball()->SetPosition({team == EPlayerTeam::One ? -beyondApes : beyondApes, 1.5f, 0});
        Ball()->SetVelocity({team == EPlayerTeam::One ? -9.f : 9.f, 0, 0});
    }
    bool Plays() { return Ball() && Ape("a").IsInState(S::IN_AIR); }
};

TEST_F(SSoccerTest, FallenPlayersHeadIsDrawnAboveGround)
{
    float body = 0, drawn = 0; // metres: the lowest head of all bodies, and the lowest one as drawn
    for (int fall = 0; fall < 3; ++fall) {
        for (const char* guid : {"a", "b", "c", "d"})
            Press(guid);
        RunSeconds(1.2f + .2f * fall);
        for (const char* guid : {"a", "b", "c", "d"})
            Release(guid);
        for (int i = 0; i < 120; ++i) {
            Run();
            for (const char* guid : {"a", "b", "c", "d"}) {
                const PlayerAvatarView& view = *Ape(guid).AvatarView;
                body = std::min(body, view.LowestOfHead());
                drawn = std::min(drawn, view.LowestOfHead() + view.DrawOffset.y);
            }
        }
    }
    EXPECT_LT(body, -.1f) << "no head has sunk into the ground, so this test has checked nothing";
    EXPECT_GT(drawn, -.03f);
}

TEST_F(SSoccerTest, BothTeamsSwingSymmetrically)
{
    Ball()->object->SetActive(false);
    const auto outermost = [this](float side) {
        const std::vector<Ref<ServerPlayer>> all = players->Players();
        return (*std::ranges::max_element(all, {}, [=](const auto& ape) { return ape->MovableRoot()->Position().x * side; }))->Guid();
    };
    const std::string left = outermost(-1), right = outermost(1);
    Press(left);
    Press(right);
    for (int i = 0; i < 90; ++i) {
        Run();
        const Vector3 one = Ape(left).SpineBody()->Position(), two = Ape(right).SpineBody()->Position();
        ASSERT_LT(glm::distance(one, {-two.x, two.y, two.z}), .35f)
            << "the teams' swings must mirror each other, " << i << " frames after the press";
    }
}

TEST_F(SSoccerTest, BallRollsEquallyFarToBothGoals)
{
    RunSeconds(1); // by now, the ball has had its first push
    players->ForEach([](ServerPlayer& ape) { ape.object->SetActive(false); });
    std::vector<Vector3> places;
    for (const float side : {-1.f, 1.f}) {
        Ball()->SetPosition({0, 5.5f, 0});
        Ball()->SetVelocity({side * 2, 0, 0});
        Ball()->SetAngularVelocity({});
        RunSeconds(4);
        places.push_back(Ball()->Position() * Vector3(side, 1, 1));
    }
    EXPECT_GT(places[0].x, 3) << "no seam in the ground may stop the ball";
    EXPECT_LT(glm::distance(places[0], places[1]), .05f);
}

// Players who let go when the throw leads to the ball.
struct SSoccerAimTest : SSoccerTest, testing::WithParamInterface<EPlayerTeam> {};
INSTANTIATE_TEST_SUITE_P(Teams, SSoccerAimTest, testing::Values(EPlayerTeam::One, EPlayerTeam::Two),
                         [](const auto& info) { return std::string(EnumName(info.param)); });
TEST_P(SSoccerAimTest, PlayerReleasedTowardsBallReachesIt)
{
    const std::string guid = FirstPlayerOf(GetParam());
    const SwingPlayer& ape = Ape(guid);
    Catch(guid);
    // The others would be in the ape's way.
    players->ForEach([&](ServerPlayer& other) { other.Puppet->SetPlayersCollision(&other == &ape, true, false); });
    const Vector3 sling = ape.CurrentSling()->transform().Position();
    Ball()->kinematic = true;
    Ball()->SetPosition(sling + Vector3(GetParam() == EPlayerTeam::One ? 3.6f : -3.6f, -1, 0));
    RunSeconds(.5);
    ASSERT_TRUE(Until([&] { return Angle(ape.ReleaseImpulse(), Ball()->Position() - ape.SpineBody()->Position()) < 8; }));
    Release(guid);
    Ball()->kinematic = false; // now the ball falls like the ape
    EXPECT_TRUE(Until([&] { return glm::distance(ape.SpineBody()->Position(), Ball()->Position()) < 1.6f; }));
}

TEST_P(SSoccerAimTest, SwingingPlayerKicksBallAwayFromOwnGoal)
{
    const auto mates = players.As<ServerTeamPlayerManager>()->GetPlayersForTeam(GetParam());
    const auto fromMiddle = [](const Ref<ServerPlayer>& ape) { return std::abs(ape->MovableRoot()->Position().x); };
    const std::string guid = (*std::ranges::min_element(mates, {}, fromMiddle))->Guid();
    const float forwards = GetParam() == EPlayerTeam::One ? 1 : -1;
    Catch(guid);
    players->ForEach([&](ServerPlayer& other) { other.object->SetActive(other.Guid() == guid); });
    const Vector3 sling = Ape(guid).CurrentSling()->transform().Position();
    constexpr int meetings = 24;
    float away = 0; // sum of the ball's speeds away from the player's own goal, in metres per second
    for (int i = 0; i < meetings; ++i) {
        const Vector3 place = sling + AngleAxis(i * 360.f / meetings, Forward) * Right * 2.f;
        for (int frame = 0; frame < 90 && glm::length(Ball()->Velocity()) < 1; ++frame, Run()) {
            Ball()->SetPosition(place);
            Ball()->SetVelocity({});
        }
        RunSeconds(.1);
        away += Ball()->Velocity().x * forwards;
        Ball()->SetVelocity({});
    }
    EXPECT_GT(away / meetings, 2) << "average speed away from the player's own goal";
}

TEST_F(SSoccerTest, AimArrowLeadsToBallAndNeverTowardsOwnGoal)
{
    const std::string guid = FirstPlayerOf(EPlayerTeam::One);
    Catch(guid);
    const SwingPlayer& ape = Ape(guid);
    const std::vector<Ref<Transform>> marks = ape.object->InChildren<SwingFlightPreview>()->transform().Children();
    const auto isShown = [](const Ref<Transform>& mark) { return mark->object->IsActive(); };
    const Vector3 sling = ape.CurrentSling()->transform().Position();
    Ball()->kinematic = true;
    Ball()->SetPosition(sling + Vector3(-1, 2.9f, 0));
    Run(); // in this frame, the arrow still points to the ball's previous position
    for (int i = 0; i < 120; ++i, Run())
        if (ape.SpineBody()->Position().x > Ball()->Position().x)
            ASSERT_FALSE(std::ranges::any_of(marks, isShown));

    const Vector3 ball = sling + Vector3(4, -1, 0);
    Ball()->SetPosition(ball);
    ASSERT_TRUE(Until([&] { return std::ranges::any_of(marks, isShown); }));
    EXPECT_TRUE(
        std::ranges::any_of(marks, [&](const auto& mark) { return isShown(mark) && glm::distance(mark->Position(), ball) < 2.5f; }));
}

TEST_F(SSoccerTest, OnlyFirstOfTwoGoalsCountsBeforeNextBall)
{
    ThrowIntoGoalOf(EPlayerTeam::Two);
    ASSERT_TRUE(Until([&] { return PointsOf(EPlayerTeam::One) == 1; }));
    Find<SSoccerGameState>()->GoalNotify(EPlayerTeam::Two, Ape("a").object);
    EXPECT_EQ(PointsOf(EPlayerTeam::Two), 0);
    RunSeconds(.5);
    EXPECT_FALSE(Ball());
    const double scored = now;
    ASSERT_TRUE(Until([&] { return Plays(); }));
    EXPECT_LT(now - scored, 2.3) << "seconds until play continues";
    ThrowIntoGoalOf(EPlayerTeam::One);
    EXPECT_TRUE(Until([&] { return PointsOf(EPlayerTeam::Two) == 1; }));
}

TEST_F(SSoccerTest, CloudsReplacePlayersAfterGoal)
{
    Catch("a");
    Release("a");
    ThrowIntoGoalOf(EPlayerTeam::Two);
    std::vector<Vector3> places;
    ASSERT_TRUE(Until([&] {
        if (Ape("a").IsInState(ServerPlayer::EState::RESPAWN))
            return true;
        places.clear();
        players->ForEach([&](ServerPlayer& ape) { places.push_back(ape.VisualsCenter->Position()); });
        return false;
    }));
    Run(2);
    const Vector3 eye = Camera::Main()->transform().Position();
    players->ForEach([](ServerPlayer& ape) { EXPECT_FALSE(ape.AvatarView->RenderersEnabled()) << ape.Guid(); });
    for (const Vector3& place : places)
        EXPECT_TRUE(std::ranges::any_of(FindAll<ParticleSystem>(), [&](const Ref<ParticleSystem>& cloud) {
            return cloud->Count() > 0 && Angle(cloud->transform().Position() - eye, place - eye) < 1;
        }));
}

TEST_F(SSoccerTest, PlayerKicksForwardsOnlyAfterSwinging)
{
    const auto ape = players->GetPlayerFromGuid<SSoccerPlayer>("a");
    ASSERT_TRUE(ape->IsInState(S::IN_AIR));
    EXPECT_EQ(ape->Kick(), Vector3(0));
    Catch("a");
    Release("a");
    Run();
    ASSERT_TRUE(ape->IsInState(S::IN_AIR));
    EXPECT_GT(ape->Kick().x * ape->Forwards(), 0);
}

TEST_F(SSoccerTest, IdlePlayersDropToGroundAtStart)
{
    for (const char* guid : {"a", "b", "c", "d"})
        EXPECT_TRUE(Until([&] { return Ape(guid).MovableRoot()->Position().y < 1; }))
            << "players who do not press must be released at the start";
}

// In the wizard world, a ball already flies during the introduction, while all players still hang on their slings.
TEST_F(SSoccerTest, BallDoesNotPassThroughPlayerHangingOnSling)
{
    Ape("a").ChangeState(S::IDLE);
    Run(2);
    const Vector3 ape = Ape("a").SpineBody()->Position(), outwards = Right * (ape.x > 0 ? 1.f : -1.f);
    Ball()->SetPosition(ape - outwards * 1.6f);
    Ball()->SetVelocity(outwards * 9.f);
    RunSeconds(.3);
    ASSERT_TRUE(Ball()) << "the ball has gone into the goal";
    EXPECT_LT(glm::dot(Ball()->Position() - ape, outwards), 0);
}

TEST_F(SSoccerTest, BallWithoutExtraComponentsStillScores)
{
    const Ref<RigidBody> ball = Ball();
    for (const Ref<BRGameObject>& extra : ball->object->GetAll<BRGameObject>())
        Destroy(extra);
    Run();
    ball->kinematic = true; // the ball waits, like the first one of a game
    Find<GameStateBase>()->ChangeState(GameStateBase::INTRO_TO_ROUND);
    ASSERT_TRUE(Until([&] { return !ball->kinematic; }));
    ThrowIntoGoalOf(EPlayerTeam::Two);
    EXPECT_TRUE(Until([&] { return PointsOf(EPlayerTeam::One) == 1; }));
}

TEST_F(SSoccerTest, GameContinuesAfterTimeUntilNextGoal)
{
    const Ref<SSoccerGameState> game = Find<SSoccerGameState>();
    game->PauseGameTimer(false);
    RunSeconds(game->GameTimeLeft() - 4);
    ASSERT_TRUE(Until([&] { return Plays(); }));
    Ball()->SetPosition({0, 1, 0});
    Ball()->kinematic = true; // so that nobody scores by chance
    RunSeconds(game->GameTimeLeft() + 1);
    EXPECT_FALSE(game->IsTimeUp());
    const int before = PointsOf(EPlayerTeam::One);
    ASSERT_TRUE(Ball());
    Ball()->kinematic = false;
    ThrowIntoGoalOf(EPlayerTeam::Two);
    ASSERT_TRUE(Until([&] { return PointsOf(EPlayerTeam::One) > before; }));
    RunSeconds(4);
    EXPECT_FALSE(game->IsInState(GameStateBase::GAMEPLAY));
}

TEST_F(SSoccerTest, GroundBouncesPlayersAndBall)
{
    SwingPlayer& ape = Ape("a");
    Drop(ape, {-2, 2, 0});
    EXPECT_TRUE(Until([&] { return ape.MovableRoot()->Velocity().y > 4; }));
    ape.object->SetActive(false); // or it may push the ball into a goal
    Ball()->SetPosition({0, 1, 0});
    Ball()->SetVelocity({});
    RunSeconds(1);
    EXPECT_TRUE(Until([&] { return Ball()->Position().y > 1.5f; })) << "the ground must throw the ball up, too";
}

// A player who comes back while the others play is released at once.
TEST_F(SSoccerTest, RespawnedPlayerRejoinsDuringRound)
{
    SwingPlayer& ape = Ape("a");
    Catch("a");
    Release("a");
    ASSERT_TRUE(Until([&] { return ape.IsInState(S::IN_AIR); }));
    ape.Respawn();
    RunSeconds(.1);
    ASSERT_TRUE(ape.IsInState(ServerPlayer::EState::RESPAWN));
    RunSeconds(1);
    EXPECT_TRUE(ape.IsInState(S::IN_AIR));
}

struct SSoccerRingTest : SwingLevelTest {
    SSoccerRingTest() : SwingLevelTest("SSoccer", "abcd", ETheme::WIZARD) {}
};
TEST_F(SSoccerRingTest, PlayerAndHatLeaveRingSmallAndGrowBack)
{
    const std::vector<Ref<GenericTeleport>> rings = FindAll<GenericTeleport>();
    const Ref<GenericTeleport> below =
        *std::ranges::min_element(rings, {}, [](const auto& ring) { return ring->transform().Position().y; });
    SwingPlayer& ape = Ape("a");
    const Ref<SceneObject> hat = NewSceneObject("Hat", ape.Puppet->GetBoneTransform(BasePuppetBehaviour::Bone::HEAD)->transform());
    hat->Add<MeshRenderer>();
    const Transform& worn = hat->transform();
    const Transform& body = ape.Puppet->Rig()->muscles.at(0).target->transform();
    Drop(ape, below->transform().Position() + Up);
    float smallest = 1;
    for (int i = 0; i < 30; ++i, Run())
        smallest = std::min(smallest, std::max(worn.LocalScale().x, body.LocalScale().x));
    EXPECT_LT(smallest, .4f);
    EXPECT_TRUE(Until([&] { return std::abs(worn.LocalScale().x - 1) < .01f; })) << "the hat must grow back to its full size";
}
