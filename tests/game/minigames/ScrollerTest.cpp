#include "game/camera/AreaBelowScores.h"
#include "game/foundation/Extensions.h"
#include "game/minigames/jump/scroller/RunJumpCollectibleItem.h"
#include "game/minigames/jump/scroller/ScrollerDanger.h"
#include "game/minigames/jump/scroller/ScrollerPlayer.h"
#include "game/minigames/jump/scroller/ScrollerTower.h"
#include "tests/game/framework/PlayersTest.h"

// The real tower, with phones.
struct ScrollerTest : PlayersTest {
    Ref<ScrollerServerSceneContext> level;

    void Begin(ETheme theme, float seconds = 0) // 0: the usual duration
    {
        JoinAll();
        Random::Seed(3);
        Play("Scroller", theme, seconds);
        level = Find<ScrollerServerSceneContext>();
    }
    ScrollerPlayer& Climber(const std::string& guid) { return *players->GetPlayerFromGuid<ScrollerPlayer>(guid); }
    static float HeightOf(const ScrollerPlayer& climber) { return climber.MovableRoot()->Position().y; }
    void Put(const std::string& guid, float height)
    {
        Climber(guid).MovableRoot()->SetPosition({0, height, 0});
        Climber(guid).MovableRoot()->SetVelocity(Vector3(0));
    }
    void ClimbToFinish(const std::function<void()>& onTheWay = [] {})
    {
        for (float height = 0; !HasFatalFailure() && level->SpecificCameraController()->finishPos > 1000; height += .1f) {
            ASSERT_LT(height, 130);
            Put("a", height);
            Run();
            onTheWay();
        }
    }
    float LargestCameraStep(double seconds) // largest movement of the camera in one frame, in metres
    {
        float widest = 0;
        for (const double end = Time::game + seconds; Time::game < end;) {
            const float before = Camera::Main()->transform().Position().y;
            Run();
            widest = std::max(widest, std::abs(Camera::Main()->transform().Position().y - before));
        }
        return widest;
    }
    float Flood() const { return level->DangerManager()->Surface(); }
    int Parts() const { return static_cast<int>(Find<ScrollerModuleSpawner>()->object->Children().size()); }
};

TEST_F(ScrollerTest, PlayerCaughtByFloodReturnsWithinTwoSeconds)
{
    Begin(ETheme::JUNGLE);
    std::map<std::string, double> dryAt;
    int caught = 0;
    for (const double end = Time::game + 60; Time::game < end; Run())
        players->ForEach<ScrollerPlayer>([&](ScrollerPlayer& climber) {
            double& dry = dryAt.try_emplace(climber.Guid(), Time::game).first->second;
            caught += Time::game - dry > .1 && HeightOf(climber) > Flood();
            if (HeightOf(climber) > Flood())
                dry = Time::game;
            ASSERT_LT(Time::game - dry, 2) << climber.Guid() << " at " << HeightOf(climber) << ", the flood at " << Flood();
        });
    EXPECT_GT(caught, 8);
    EXPECT_GT(Flood(), 30) << "the flood must rise all the time";
}

TEST_F(ScrollerTest, TowerGrowsAheadOfLeaderUpToFinish)
{
    Begin(ETheme::JUNGLE);
    const auto camera = level->SpecificCameraController();
    ClimbToFinish([&] {
        const float view = camera->ModularCamera()->transform().Position().y;
        RayHit wall;
        ASSERT_TRUE(Physics::CastRay({0, view + 11, .5f}, Right, wall, 10)) << "the tower must reach above the view at height " << view;
    });
    EXPECT_EQ(camera->finishPos, 9 * 12);
    const int parts = Parts();
    EXPECT_LE(parts, 5) << "parts far below must be removed";
    Put("a", camera->finishPos + 4);
    RunSeconds(5);
    EXPECT_EQ(Parts(), parts) << "nothing may be built on top of the finish";
    EXPECT_LT(Flood(), camera->finishPos) << "the flood must not reach the finish";
}

TEST_F(ScrollerTest, CameraGlidesToPlayerWhoChangesFloor)
{
    Begin(ETheme::JUNGLE);
    RunSeconds(.5); // until the camera has reached the players
    for (const Vector3& place : {Vector3(0, 9, 0), Vector3(5.5f, 6, 0)}) {
        Climber("a").MovableRoot()->SetPosition(place);
        EXPECT_LT(LargestCameraStep(1), .3f) << "after moving the player to height " << place.y;
    }
}

TEST_F(ScrollerTest, FloodRemovesBananasAtOnce)
{
    constexpr float atOnce = .4f; // seconds
    Begin(ETheme::JUNGLE);
    std::map<std::pair<float, float>, double> sunkSince; // by position
    for (const double end = Time::game + 40; Time::game < end; Run())
        for (const Ref<RunJumpCollectibleItem>& banana : FindAll<RunJumpCollectibleItem>())
            if (const Vector3 place = banana->transform().Position(); place.y < Flood()) {
                const double since = sunkSince.try_emplace({place.x, place.y}, Time::game).first->second;
                ASSERT_LT(Time::game - since, atOnce) << "a banana is still in the flood at height " << place.y;
            }
    EXPECT_GT(Flood(), 12) << "the flood has not risen past enough bananas, so this test has checked little";
}

TEST_F(ScrollerTest, PrizeAtTopIsNotHiddenBehindScores)
{
    Begin(ETheme::JUNGLE);
    Ref<Transform> prize;
    for (float height = 0; !prize || !prize->object->IsActive(); height += .1f) {
        ASSERT_LT(height, 130);
        Put("a", height);
        Run();
        prize = Find<ScrollerModuleSpawner>()->object->Children().back()->transform().Find("Prize");
    }
    EXPECT_TRUE(AreaBelowScores::Contains(prize->Position()));
}

TEST_F(ScrollerTest, PlayerCaughtByFloodLosesAtMostOnePoint)
{
    Begin(ETheme::JUNGLE);
    const auto points = [this] { return Climber("a").playerData->PointsCount(); };
    Climber("a").playerData->SetPointsCount(2);
    for (const int left : {1, 0, 0}) {
        Put("a", Flood() - 1);
        Climber("a").HitByFreezeRay();
        ASSERT_TRUE(Until([&] { return Climber("a").IsInState(HoldJumpPlayer::RESPAWN); }, 10))
            << "the flood must catch frozen players, too";
        EXPECT_EQ(points(), left);
        ASSERT_TRUE(Until([&] { return !Climber("a").IsInState(HoldJumpPlayer::RESPAWN); }));
    }
    Climber("a").playerData->SetPointsCount(2);
    Climber("a").SetCanScore(false); // as if the time were up
    Put("a", Flood() - 1);
    ASSERT_TRUE(Until([&] { return Climber("a").IsInState(HoldJumpPlayer::RESPAWN); }, 10));
    EXPECT_EQ(points(), 2);
}

TEST_F(ScrollerTest, FlagMarksRespawnPointUntilPlayerHasLeft)
{
    Begin(ETheme::JUNGLE);
    const Color own = Climber("a").avatarInfo->AvatarColor();
    const auto isFlown = [&] {
        return std::ranges::any_of(FindAll<ScrollerRespawnPoint>(), [&](const Ref<ScrollerRespawnPoint>& point) {
            return point->transform().Find("Flag")->object->Get<Renderer>()->materials().at(2)->color == own;
        });
    };
    EXPECT_FALSE(isFlown());
    Put("a", Flood() - 1);
    ASSERT_TRUE(Until([&] { return Climber("a").IsInState(HoldJumpPlayer::RESPAWN); }));
    EXPECT_TRUE(isFlown());
    EXPECT_TRUE(Until([&] { return !isFlown(); }));
}

TEST_F(ScrollerTest, GhostDoesNotAffectRespawningPlayer)
{
    Begin(ETheme::HAUNTED);
    Put("a", Flood() - 1);
    ASSERT_TRUE(Until([&] { return Climber("a").IsInState(HoldJumpPlayer::RESPAWN); }));
    Climber("a").PlayerHitByGhost(0, Vector3(0));
    EXPECT_TRUE(Climber("a").IsInState(HoldJumpPlayer::RESPAWN));
}

TEST_F(ScrollerTest, RespawnedPlayersStandOnFloorAndApart)
{
    constexpr float far = 300, thick = .7f; // metres: height above the tower, and least distance between two players
    Begin(ETheme::JUNGLE);
    for (const std::string part : {"Start", "Islands", "Chimney"}) {
        const Ref<SceneObject> made =
            Instantiate(Resources::Load<SceneObject>("scroller/" + part), Up * far, Quaternion(1, 0, 0, 0), level->transform());
        for (const Ref<ScrollerRespawnPoint>& point : made->AllInChildren<ScrollerRespawnPoint>()) {
            std::vector<std::string> coming{"a", "b", "c", "d"}, back;
            for (const std::string& guid : coming)
                point->RespawnPlayer(Climber(guid));
            const auto arrives = [&](const std::string& guid) {
                if (Climber(guid).IsInState(HoldJumpPlayer::RESPAWN))
                    return false;
                const Vector3 place = Climber(guid).MovableRoot()->Position();
                RayHit floor;
                EXPECT_TRUE(Physics::CastRay(place, -Up, floor, 1, LayerMask::Of({"GameplayGround"}), Triggers::Ignore)) << part << guid;
                for (const std::string& other : back)
                    EXPECT_GT(glm::distance(place, Climber(other).MovableRoot()->Position()), thick) << part << guid << other;
                back.push_back(guid);
                return true;
            };
            EXPECT_TRUE(Until([&] { return std::erase_if(coming, arrives), coming.empty(); }));
            RunSeconds(.5);
        }
        Destroy(*made);
    }
}

TEST_F(ScrollerTest, PlayersCaughtTogetherShowOneAnnouncement)
{
    Begin(ETheme::JUNGLE);
    Find<UIServerGeneric>()->HideServerUI(false);
    Put("a", Flood() - 1), Put("b", Flood() - 1);
    ASSERT_TRUE(Until([&] { return Climber("a").IsInState(HoldJumpPlayer::RESPAWN) && Climber("b").IsInState(HoldJumpPlayer::RESPAWN); }));
    std::vector<std::string> words;
    for (const Ref<UIFloatingAnnouncement>& announcement : FindAll<UIFloatingAnnouncement>())
        words.push_back(announcement->object->InChildren<Label>()->Text());
    EXPECT_EQ(words, std::vector{BriLocalized("GEN_HYPE_OUCH")});
}

TEST_F(ScrollerTest, FirstPlayerAtTopEndsGameForAll)
{
    Begin(ETheme::JUNGLE);
    Put("d", Flood() - 1);
    ASSERT_TRUE(Until([&] { return Climber("d").IsInState(HoldJumpPlayer::RESPAWN); }));
    RunSeconds(.5);
    Climber("c").MovableRoot()->SetPosition({0, 2, 4}); // in front of all floors, so this player falls
    level->SpecificGameState()->ReachedGoal(Climber("a"));
    EXPECT_TRUE(Climber("b").IsInState(ServerPlayer::EState::RESULT));
    EXPECT_FALSE(Climber("b").CanScore());
    Press("b");
    Climber("b").PlayerHitByGhost(0, Vector3(0));
    Climber("b").HitByFreezeRay();
    EXPECT_TRUE(Climber("b").IsInState(ServerPlayer::EState::RESULT))
        << "presses, ghosts and freeze rays must not bring a player back into play";
    RunSeconds(2);
    EXPECT_NEAR(HeightOf(Climber("c")), Flood(), 1) << "a player who fell beside the floors must swim";
    EXPECT_NEAR(Climber("d").MovableRoot()->Position().z, 0, .1) << "a respawning player must be put back above the floors";
    level->SpecificGameState()->ReachedGoal(Climber("a"));
    EXPECT_TRUE(level->GameState()->IsInState(GameStateBase::GAMEPLAY)) << "the winner must be celebrated before the results";
    RunSeconds(2);
    EXPECT_TRUE(level->GameState()->IsInState(GameStateBase::GAME_RESULT)) << "no other round may follow";
}

TEST_F(ScrollerTest, FinishTriggerBelowTopEndsGame)
{
    Write("templates/test/Finish", "BoxCollider: { trigger: yes, size: 12 2 2 }\nScrollerFinish:");
    Begin(ETheme::JUNGLE);
    Instantiate(Resources::Load<SceneObject>("test/Finish"), Up * 15.f, Quaternion(1, 0, 0, 0), level->transform());
    RunSeconds(.5);
    EXPECT_FALSE(level->SpecificGameState()->IsWonAtTop());
    Put("b", 15);
    Run(3);
    EXPECT_TRUE(level->SpecificGameState()->IsWonAtTop());
    EXPECT_TRUE(Climber("a").IsInState(ServerPlayer::EState::RESULT));
}

TEST_F(ScrollerTest, ReachingTopAfterTimeIsUpDoesNotWin)
{
    Begin(ETheme::JUNGLE, 1);
    ASSERT_TRUE(Until([&] { return level->GameState()->IsTimeUp(); }));
    level->SpecificGameState()->ReachedGoal(Climber("a"));
    EXPECT_FALSE(level->SpecificGameState()->IsWonAtTop());
    EXPECT_FALSE(Find<RunJumpCollectibleItem>()->CanPickup(Climber("a"))) << "a banana must be worth nothing after the time is up";
}

TEST_F(ScrollerTest, PlayersAtTopStayInViewDuringCelebration)
{
    Begin(ETheme::JUNGLE);
    const auto camera = level->SpecificCameraController();
    ClimbToFinish();
    for (const double end = Time::game + 3; Time::game < end; Run()) // until the camera has followed
        Climber("a").MovableRoot()->SetPosition({5.5f, camera->finishPos + 5, 0});
    for (const char* guid : {"b", "c", "d"})
        Climber(guid).ChangeState(HoldJumpPlayer::RUN);                           // otherwise they would still be carried up
    Climber("a").MovableRoot()->SetPosition({2.2f, camera->finishPos + 3.2f, 0}); // above a shelf
    Climber("b").MovableRoot()->SetPosition({0, camera->finishPos + 1, 0});       // between two shelves
    Climber("c").MovableRoot()->SetPosition({5.5f, camera->finishPos, 0});        // on a shelf
    Climber("d").MovableRoot()->SetPosition({-5.5f, camera->finishPos, 0});       // out of player a's way
    level->SpecificGameState()->ReachedGoal(Climber("a"));
    Climber("c").MovableRoot()->SetVelocity({-3, 0, 0}); // as if another player had landed beside this one
    EXPECT_LT(LargestCameraStep(2), .3f) << "the camera must glide to the winner";
    const auto seen = [](Vector3 place) { return Camera::Main()->WorldToViewport(place).y; };
    for (const char* guid : {"a", "b"}) {
        EXPECT_GT(seen(Climber(guid).VisualsCenter->Position()), 0) << guid;
        EXPECT_LT(seen(Climber(guid).VisualsCenter->Position()), AreaBelowScores::Top) << guid;
    }
    EXPECT_GT(HeightOf(Climber("c")), Flood()) << "the player must not slide off the shelf";
    const Vector3 eyes = level->DangerManager()->transform().Find("Monster")->Position();
    EXPECT_LT(seen(eyes), seen(Climber("a").MovableRoot()->Position())) << "the monster's eyes must be below the winner";
}

TEST_F(ScrollerTest, PlayerStartsRunningInDirectionOfSpawnPoint)
{
    Begin(ETheme::JUNGLE);
    ScrollerPlayer& climber = Climber("a");
    for (const char* other : {"b", "c", "d"})
        Climber(other).MovableRoot()->SetPosition({0, 2, 4}); // others in its way would turn it round
    for (const float way : {1.f, -1.f}) {
        for (const Ref<Transform>& place : GetChildren(*level->transform().Find("Places")))
            place->SetRotation(LookRotation(Right * way));
        players->ResetPlayer("a");
        climber.ChangeState(HoldJumpPlayer::IDLE);
        climber.ChangeState(HoldJumpPlayer::RUN);
        RunSeconds(.1);
        EXPECT_GT(climber.Velocity().x * way, 1);
        EXPECT_GT(climber.MovableRoot()->transform().Forward().x * way, .9);
    }
}

TEST_F(ScrollerTest, EveryPressIsSwimStrokeInHarbour)
{
    Begin(ETheme::PIRATE);
    EXPECT_EQ(Climber("a").ClientState->ActionButtonText, "CLIENT_CONTROLS_SWIM") << "the phone's button must say swim";
    Put("a", 1);
    for (int press = 0; press < 20; ++press) {
        Press("a");
        EXPECT_GT(Climber("a").Velocity().y, 2.2) << press;
        RunSeconds(.2); // the swimmer still rises at the next press
    }
}

TEST_F(ScrollerTest, MashingPlayerClimbsStraightUpInHarbour)
{
    Begin(ETheme::PIRATE);
    const auto swimsAhead = [&](float rest) { // distance in metres, with `rest` seconds between two strokes
        Put("a", 3);
        for (const double end = Time::game + 1.5; Time::game < end; RunSeconds(rest))
            Press("a");
        return Climber("a").MovableRoot()->Position().x * Climber("a").Direction();
    };
    const float mashing = swimsAhead(.1f), calmly = swimsAhead(.5f);
    EXPECT_NEAR(mashing, 0, .5);
    EXPECT_GT(calmly, 1);
}

TEST_F(ScrollerTest, KnocksLiftSwimmersLessThanStrokesInHarbour)
{
    Begin(ETheme::PIRATE);
    Climber("a").PlayerHitByGhost(0, Vector3(0));
    float fastest = 0;                                               // upward speed in metres per second
    for (const double end = Time::game + 3; Time::game < end; Run()) // meanwhile, the players run into each other
        players->ForEach<ScrollerPlayer>([&](ScrollerPlayer& climber) { fastest = std::max(fastest, climber.Velocity().y); });
    EXPECT_GT(fastest, 1);
    EXPECT_LT(fastest, 2.2);
}

TEST_F(ScrollerTest, WardrobesTeleportPlayersUpButNotDown)
{
    Begin(ETheme::WIZARD);
    ScrollerPlayer& climber = Climber("a");
    const auto runInto = [&](Vector3 place) {
        climber.MovableRoot()->SetPosition(place);
        if (climber.MovingLeft != place.x < 0)
            climber.ChangeDirection(true);
        RunSeconds(.5);
        return HeightOf(climber);
    };
    EXPECT_GT(runInto({6.2f, 6, 0}), 5);
    EXPECT_GT(runInto({-6.2f, 0, 0}), 5);
}

TEST_F(ScrollerTest, DrumThrowsPlayerTwoFloorsUp)
{
    Begin(ETheme::ALIEN);
    constexpr Vector3 aside{-3.3f, 0, 0};
    Instantiate(Resources::Load<SceneObject>("scroller/Drum"), aside, Quaternion(1, 0, 0, 0), level->transform());
    const auto drop = [&] {
        Climber("a").MovableRoot()->SetPosition(aside + Up * 2.f);
        Climber("a").MovableRoot()->SetVelocity(Vector3(0));
    };
    drop();
    Climber("a").ChangeState(HoldJumpPlayer::FALLING);
    EXPECT_TRUE(Until([&] { return HeightOf(Climber("a")) > 6; })); // at once, or after others in the way have turned the player round
    level->SpecificGameState()->ReachedGoal(Climber("b"));
    drop();
    RunSeconds(1);
    EXPECT_LT(HeightOf(Climber("a")), 2) << "after the game, the drum must not throw players up";
}

TEST_F(ScrollerTest, ShiftingItemChangesOnlyIfItHasShakingPart)
{
    Begin(ETheme::JUNGLE);
    Write("templates/test/Shakes", "/Part: { tag: Objective, at: 0 0 1 }");
    Write("templates/test/Rests", "/Part:");
    for (const std::string first : {"Shakes", "Rests"}) {
        Write("templates/test/Shifts " + first,
              "ScrollerShiftingItem: { m_ItemsPrefab: [test/" + first + ", test/Rests], m_DurationPerDifferentItem: [1, 2] }");
        const Ref<SceneObject> shelf = Instantiate(Resources::Load<SceneObject>("test/Shifts " + first), level->transform());
        std::string shown;
        for (int i = 0; i < 4; ++i) {
            RunSeconds(i == 0 ? .5 : 1);
            shown += shelf->Children()[0]->IsActive() ? '1' : '2';
        }
        EXPECT_EQ(shown, first == "Shakes" ? "1221" : "1111");
        if (first == "Shakes")
            EXPECT_EQ(GetChildren(shelf->Children()[0]->transform())[0]->LocalPosition(), Vector3(0, 0, 1))
                << "after shaking, the part must be back at its position";
    }
}
