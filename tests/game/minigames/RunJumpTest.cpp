#include "engine/data/Resources.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"
#include "game/level/items/Items.h"
#include "game/minigames/jump/runjump/RunJumpPlayer.h"
#include "game/minigames/jump/RunJumpOneWayCollider.h"
#include "game/ui/host/AnnouncementPlate.h"
#include "tests/game/framework/PlayersTest.h"

// The real room with its real numbers, because they depend on each other.
struct RunJumpTest : PlayersTest {
    void Begin(bool areAI = false)
    {
        JoinAll("abcd", areAI);
        Random::Seed(3);
        Play("RunJump", ETheme::JUNGLE);
    }
    RunJumpPlayer& Runner(const std::string& guid) { return *players->GetPlayerFromGuid<RunJumpPlayer>(guid); }
    static Vector3 Feet(const RunJumpPlayer& runner) { return runner.MovableRoot()->Position(); }
    // Puts the ape on the ground at `x`, running to the left or to the right.
    RunJumpPlayer& Put(const std::string& guid, float x, bool left)
    {
        RunJumpPlayer& runner = Runner(guid);
        runner.object->SetActive(true);
        runner.MovableRoot()->SetPosition({x, 0, 0});
        runner.MovableRoot()->SetVelocity(Vector3(0));
        if (runner.MovingLeft != left)
            runner.ChangeDirection(true);
        runner.ChangeState(HoldJumpPlayer::RUN);
        return runner;
    }
    void Deactivate(std::initializer_list<const char*> guids)
    {
        for (const char* guid : guids)
            Runner(guid).object->SetActive(false);
    }
};

TEST_F(RunJumpTest, FirstPressJumpsAtOnceAndSecondJumpsAgain)
{
    Begin();
    Deactivate({"b", "c", "d"});
    for (const Ref<RunJumpOneWayCollider>& shelf : FindAll<RunJumpOneWayCollider>())
        shelf->object->Parent()->SetActive(false);
    Find<RunJumpServerSceneContext>()->transform().Find("Ceiling")->object->SetActive(false);
    RunJumpPlayer& runner = Put("a", -2, false);
    RunSeconds(.1);
    const auto leap = [&](double secondPressAfter) { // measures how high, how far and how long it leaps
        const float from = Feet(runner).x;
        const double start = Time::game;
        Press("a");
        EXPECT_GT(runner.Velocity().y, 12) << "the jump must start in the frame of the press";
        float top = 0;
        bool pressed = false;
        do {
            Run();
            if (!pressed && Time::game - start > secondPressAfter) {
                pressed = true;
                Press("a"), Press("a"), Press("a");
            }
            top = std::max(top, Feet(runner).y);
        } while (!runner.IsInState(HoldJumpPlayer::RUN) && Time::game - start < 5);
        return Vector3(top, std::abs(Feet(runner).x - from), Time::game - start);
    };
    runner.MovableRoot()->SetPosition({-1, 0, 0});
    const Vector3 once = leap(99);
    EXPECT_NEAR(once.x, 3, .15) << "a single jump must just reach a shelf";
    EXPECT_NEAR(once.y, 3.3, .3) << "a jump must cover less distance than running";
    EXPECT_NEAR(once.z, .93, .08);
    EXPECT_NEAR(Feet(runner).y, 0, .02) << "the player's feet must be on the ground";

    Put("a", -1, false);
    RunSeconds(.1);
    EXPECT_NEAR(leap(.45).x, 4.75, .2) << "a third press must do nothing";
}

TEST_F(RunJumpTest, JumpDirectlyAfterLandingNeverGoesBackwards)
{
    Begin();
    Deactivate({"b", "c", "d"});
    for (const bool left : {false, true}) {
        const RunJumpPlayer& runner = Put("a", 0, left); // it has just landed
        for (int leaps = 0; leaps < 2; ++leaps) {
            Press("a");
            EXPECT_GE(runner.Velocity().x * runner.Direction(), 0) << leaps;
            RunSeconds(.2);
        }
        EXPECT_EQ(runner.JumpCounter, 2);
    }
}

TEST_F(RunJumpTest, ShelfLetsPlayersThroughOnlyFromBelow)
{
    Begin();
    Deactivate({"b", "c", "d"});
    RunJumpPlayer& runner = Put("a", -6.4f, false);
    RunSeconds(.05);
    Press("a");
    float worst = 0;
    ASSERT_TRUE(Until([&] { return runner.IsInState(HoldJumpPlayer::RUN); }));
    EXPECT_NEAR(Feet(runner).y, 2.7, .02);
    for (int i = 0; i < 60; ++i) { // after a double jump, the runner comes down faster
        if (i == 1 || i == 25)
            Press("a");
        Run();
        if (i > 30)
            worst = std::max(worst, 2.7f - Feet(runner).y);
    }
    EXPECT_LT(worst, .25) << "the player must not sink into the shelf";
    RunSeconds(3);
    EXPECT_NEAR(Feet(runner).y, 0, .02) << "the player must run off the shelf";
}

TEST_F(RunJumpTest, WallsAndOtherPlayersTurnRunnerAround)
{
    Begin();
    Deactivate({"c", "d"});
    RunJumpPlayer &left = Put("a", -2, false), &right = Put("b", 2, true);
    ASSERT_TRUE(Until([&] { return left.MovingLeft; }));
    Run();
    EXPECT_FALSE(right.MovingLeft);
    EXPECT_LT(left.Velocity().x, -3);
    EXPECT_GT(left.Velocity().y, 3) << "the collision must visibly throw the player up";
    EXPECT_GT(right.Velocity().x, 3);

    RunSeconds(1);
    Deactivate({"b"});
    Put("a", 5, false);
    Run();
    Press("a"); // jumps into the wall
    for (int i = 0; i < 60; ++i) {
        Run();
        if (left.MovingLeft)
            EXPECT_LT(left.Velocity().x, -3) << "the player must not slide down the wall";
    }
    EXPECT_TRUE(left.MovingLeft);

    RunJumpPlayer &ahead = Put("c", 0, true), &behind = Put("d", .9f, true);
    behind.MovableRoot()->SetVelocity({-8, 1, 0});
    ASSERT_TRUE(Until([&] { return !behind.MovingLeft; }));
    EXPECT_TRUE(ahead.MovingLeft) << "a player hit from behind must run on";
}

TEST_F(RunJumpTest, PlayerRunningIntoCarrierTakesCoconut)
{
    Begin();
    Deactivate({"c", "d"});
    RunJumpPlayer &first = Put("a", -1, false), &second = Put("b", -6, true);
    const Vector3 view = Camera::Main()->transform().Position();
    first.MovableRoot()->SetPosition({0, 2.2f, 0}); // where the coconut hangs
    ASSERT_TRUE(Until([&] { return first.IsCarrier(); }));
    EXPECT_TRUE(Until([&] { return glm::distance(Camera::Main()->transform().Position(), view) > .01f; })) << "the camera must shake";
    EXPECT_EQ(Phone("a").GameSpecificParam, GubboClientState::GOTPINEAPPLE);
    EXPECT_FALSE(FindByTag("Objective"));

    const int points = first.playerData->PointsCount();
    RunSeconds(.5);
    Put("a", -1, false), Put("b", 1, true);
    ASSERT_TRUE(Until([&] { return first.MovingLeft; }));
    EXPECT_TRUE(first.IsCarrier()) << "nobody may take the coconut in the first second";
    RunSeconds(.6);
    Put("a", -1, false), Put("b", 1, true);
    ASSERT_TRUE(Until([&] { return second.IsCarrier(); }));
    EXPECT_FALSE(first.IsCarrier());
    EXPECT_EQ(Phone("a").GameSpecificParam, GubboClientState::NONE);
    EXPECT_EQ(first.playerData->PointsCount(), points + 1) << "the coconut must be worth one point per second";
    RunSeconds(.2);
    EXPECT_TRUE(second.IsCarrier()) << "the coconut must not go back in the same collision";
}

TEST_F(RunJumpTest, PlayerJumpingIntoCarrierTakesCoconutAtAnyHeight)
{
    Begin();
    Deactivate({"b", "c", "d"});
    const char *carrier = "a", *leaper = "b";
    Put(carrier, -1, false).MovableRoot()->SetPosition({0, 2.2f, 0}); // where the coconut hangs
    ASSERT_TRUE(Until([&] { return Runner(carrier).IsCarrier(); }));
    for (const float apart : {2.f, 3.f, 4.f, 5.f}) {
        RunSeconds(1.1); // until then, nobody can steal it
        Put(carrier, -apart / 2, false), Put(leaper, apart / 2, true);
        Run();
        Press(leaper);
        ASSERT_TRUE(Until([&] { return Runner(leaper).IsCarrier(); }, 40)) << apart;
        std::swap(carrier, leaper);
        Deactivate({leaper});
    }
}

TEST_F(RunJumpTest, FloatingPointsDoNotCoverCoconut)
{
    Begin();
    Deactivate({"b", "c", "d"});
    RunJumpPlayer& carrier = Put("a", -1, false);
    carrier.MovableRoot()->SetPosition({0, 2.2f, 0}); // where the coconut hangs
    ASSERT_TRUE(Until([&] { return carrier.IsCarrier(); }));
    const Transform& coconut = carrier.Puppet->Rig()->object->InChildren<AnnouncementObstacle>()->transform();
    int numbers = 0;
    for (int i = 0; i < 40; ++i) {
        RunSeconds(.1);
        const Vector3 crown = coconut.ToWorldPoint(Up * .5f) + carrier.AvatarView->DrawOffset;
        const Vector2 seen = Vector2(Camera::Main()->WorldToViewport(crown)) * Vector2(Display::size);
        for (const Ref<AnnouncementPlate>& number : FindAll<AnnouncementPlate>())
            if (const Rect place = number->ScreenRect(); place.width > 0) {
                ++numbers;
                EXPECT_FALSE(place.Contains(seen)) << i << " tenths of a second after taking the coconut";
            }
    }
    EXPECT_GT(numbers, 0) << "no number was shown, so this test has checked nothing";
}

TEST_F(RunJumpTest, BananasInAirScoreFiveWithoutCoconut)
{
    Begin();
    Destroy(FindByTag("Objective"));
    for (const int points : {5, 10}) {
        ASSERT_TRUE(Until([] { return FindByTag("Collectible") != nullptr; }, 15 * 60));
        Put("a", 0, false).MovableRoot()->SetPosition(FindByTag("Collectible")->transform().Position());
        ASSERT_TRUE(Until([] { return !FindByTag("Collectible"); })) << "the player must collect the bananas";
        EXPECT_EQ(Runner("a").playerData->PointsCount(), points);
    }
}

TEST_F(RunJumpTest, GameplayCameraCanFollowCarrier)
{
    Write("scenes/RunJump_jungle_server", R"(from: RunJump_server
/RunJump:
  /Common:
    +/Near:
      at: 0 2 -8
      Camera: { fieldOfView: 28.6 }
      RelativeTrackingCameraModule: { m_OffsetDirWorld: 0 0 -1, m_OffsetDistance: 8, m_Settings: { enableRotation: no, translationSpeed: 20, lockYAxis: yes } }
    /Director: { RunJumpCameraController: { m_GameplayCamera: /Near, m_PreShootCamera: /Look } })");
    Begin();
    Deactivate({"b", "c", "d"});
    const Ref<RunJumpCameraController> camera = Find<RunJumpServerSceneContext>()->SpecificCameraController();
    Put("a", -1, false).MovableRoot()->SetPosition({0, 2.2f, 0}); // where the coconut hangs
    ASSERT_TRUE(Until([&] { return Runner("a").IsCarrier(); }));
    camera->SwitchToGameplayCamera();
    RunSeconds(1.5);
    for (int look = 0; look < 20; ++look, RunSeconds(.1)) {
        EXPECT_TRUE(camera->TransformInSight(Feet(Runner("a")))) << Feet(Runner("a")).x;
        EXPECT_NEAR(camera->CameraCenter().x, Feet(Runner("a")).x, 1);
    }
    const Vector3 other{Feet(Runner("a")).x > 0 ? -6.f : 6.f, 0, 0};
    EXPECT_FALSE(camera->TransformInSight(other));
    const Ref<SceneObject> there = New<SceneObject>("There");
    there->transform().SetPosition(other);
    camera->TrackObject(there, .1f);
    camera->UpdateTrackObject(there, 1);
    camera->UpdateTrackObject(Runner("a").MovableRoot()->object, 0);
    RunSeconds(1);
    EXPECT_TRUE(camera->TransformInSight(other));
    camera->StartRoutine(camera->StartCamera());
    RunSeconds(3.5);
    EXPECT_LT(camera->CameraCenter().z, -16) << "the camera must show the whole room again";
}

TEST_F(RunJumpTest, LostCoconutReappears)
{
    Begin();
    Deactivate({"b", "c", "d"});
    RunJumpPlayer& runner = Runner("a");
    const auto take = [&] {
        return Until([&] {
            runner.MovableRoot()->SetPosition({0, 2.2f, 0});
            return runner.IsCarrier();
        });
    };
    ASSERT_TRUE(take());
    runner.PlayerHitByGhost(0, Vector3(0));
    EXPECT_FALSE(runner.IsCarrier());
    ASSERT_TRUE(take()) << "the coconut must hang at its first position again";

    runner.Respawn(); // as if the runner had fallen out of the level with the coconut
    EXPECT_FALSE(runner.IsCarrier());
    RunSeconds(.5);
    EXPECT_TRUE(runner.IsInState(HoldJumpPlayer::RUN)) << "the respawned player must run again";
    EXPECT_LT(glm::distance(Feet(runner), runner.transform().Position()), 1.5) << "the player must be back at the spawn point";
    EXPECT_TRUE(take());
}

TEST_F(RunJumpTest, FrozenPlayerCannotJumpUntilThawed)
{
    Begin();
    Deactivate({"b", "c", "d"});
    RunJumpPlayer& runner = Put("a", -3, false);
    RunSeconds(.1);
    runner.HitByFreezeRay();
    RunSeconds(.9);
    EXPECT_TRUE(runner.IsInState(HoldJumpPlayer::STUNNED));
    Press("a");
    EXPECT_EQ(runner.JumpCounter, 0);
    RunSeconds(.2);
    EXPECT_TRUE(runner.IsInState(HoldJumpPlayer::RUN));
    Press("a");
    EXPECT_EQ(runner.JumpCounter, 1);
}

// Objects from which levels with runners are built.
struct RunJumpThingsTest : RunJumpTest {
    RunJumpPlayer* runner = nullptr;

    Ref<SceneObject> Place(const std::string& text, Vector3 at)
    {
        Begin();
        Deactivate({"b", "c", "d"});
        runner = &Put("a", -3, false);
        const std::string name = "test/" + std::to_string(std::hash<std::string>()(text)); // templates are read only once
        Write("templates/" + name, text);
        return Instantiate(Resources::Load<SceneObject>(name), at, Quaternion(1, 0, 0, 0), Find<RunJumpServerSceneContext>()->transform());
    }
};

TEST_F(RunJumpThingsTest, TrampolineKeepsRunnerUprightAndInRoom)
{
    Place("from: sets/Trampoline", {0, 0, 0});
    RunSeconds(3);
    EXPECT_LT(glm::length(Feet(*runner)), 7);
    EXPECT_GT(runner->MovableRoot()->transform().Up().y, .99);
    Press("a");
    EXPECT_GT(runner->Velocity().y, 12) << "the runner must be able to jump on";
}

TEST_F(RunJumpThingsTest, BounceGroundThrowsPlayersOnlyFromItsSide)
{
    Place("BoxCollider: { size: 1 1 2 }\ntag: TurningWall\nlayer: GameplayGround\nRunJumpBounceGround: { m_BounceType: Specific, "
          "m_InstanceSpecificSetUp: { "
          "ExtraForceSpan: 8 8, "
          "ExtraForceMode: VelocityChange, MinimumYBounce: 9, MaximumYBounce: 9, MinimumXBounce: 4, MaximumXBounce: 4, "
          "MaxVelocityBeforeApply: 0 99 } }",
          {0, .5f, 0});
    ASSERT_TRUE(Until([&] { return runner->Velocity().y > 5; }));
    EXPECT_LT(runner->Velocity().x, 0) << "the runner must be thrown back";

    runner->MovableRoot()->SetPosition({-.3f, 1.4f, 0});
    runner->MovableRoot()->SetVelocity(Vector3(0));
    for (int i = 0; i < 20; ++i) {
        Run();
        ASSERT_LT(runner->Velocity().y, 1);
    }
}

TEST_F(RunJumpThingsTest, WindHoldsRunnerUntilItDrops)
{
    Place("BoxCollider: { trigger: yes, size: 2 3 2 }\nRunJumpTimedForceApplier: { AppliedForce: 0 3 0, forceMode: VelocityChange, "
          "m_CycleInterval: 2, LayerFilter: all }",
          {0, 1.5f, 0});
    ASSERT_TRUE(Until([&] { return runner->IsInState(HoldJumpPlayer::IN_MODIFIER); }));
    ASSERT_TRUE(Until([&] { return !runner->IsInState(HoldJumpPlayer::IN_MODIFIER); }));
    EXPECT_TRUE(runner->IsInState(HoldJumpPlayer::JUMP));

    runner->ChangeState(ServerPlayer::EState::RESULT);
    runner->MovableRoot()->SetPosition(Vector3(0));
    RunSeconds(3); // until the wind blows again
    EXPECT_TRUE(runner->IsInState(ServerPlayer::EState::RESULT)) << "the wind must not bring a player back into play";
}

TEST_F(RunJumpThingsTest, PressJumpsOutOfBeam)
{
    Place("from: runjump/Beam", {0, 6, 0});
    ASSERT_TRUE(Until([&] { return runner->IsInState(HoldJumpPlayer::IN_MODIFIER); }));
    RunSeconds(.5);
    ASSERT_TRUE(runner->IsInState(HoldJumpPlayer::IN_MODIFIER));
    Press("a");
    RunSeconds(.5);
    EXPECT_GT(Feet(*runner).x, .5f);
}

TEST_F(RunJumpThingsTest, CannonShootsRunnerAlongItsPath)
{
    const Ref<SceneObject> cannon =
        Place("BoxCollider: { trigger: yes, size: 1 2 2 }\nTweenPath: { waypoints: [4 4 0], duration: .5 }\nRunJumpSplineFollower: { "
              "LayerFilter: all, m_ChangeDirectionOnEnter: no, m_BarrelTime: .1 }",
              {0, 1, 0});
    ASSERT_TRUE(Until([&] { return Feet(*runner).y > .1f; }));
    cannon->SetActive(false);
    ASSERT_TRUE(Until([&] { return Feet(*runner).y > 3.5; }));
    EXPECT_NEAR(Feet(*runner).x, 4, .8);
    EXPECT_FALSE(runner->MovingLeft);
    EXPECT_TRUE(runner->AvatarView->RenderersEnabled()) << "the runner must be visible after leaving the cannon";
    EXPECT_FALSE(Logged("Did not find particle system")) << "a cannon without a trail must log no warning";

    RunSeconds(1);
    cannon->SetActive(true);
    Put("a", -1, false);
    EXPECT_TRUE(Until([&] { return Feet(*runner).y > 3.5; }, 60)) << "a cannon that was disabled during a shot must work again";
}

TEST_F(RunJumpThingsTest, CoconutGrowsWithRunnerComingOutOfRing)
{
    Place("/In: { from: runjump/Ring, at: 2 0 0, turn: 0 -90 0, PlatformerTeleport: { m_TeleportToTeleport: /Out } }\n"
          "/Out: { from: runjump/Ring, at: 2 2.75 0, turn: 0 -90 0, PlatformerTeleport: { m_TeleportToTeleport: /In } }",
          {4, 0, 0});
    ASSERT_TRUE(Until([&] {
        runner->MovableRoot()->SetPosition({0, 2.2f, 0});
        return runner->IsCarrier();
    }));
    RunSeconds(.5);
    const Transform& coconut = runner->Puppet->Rig()->object->InChildren<AnnouncementObstacle>()->transform();
    const Transform& body = runner->Puppet->Rig()->muscles.at(0).target->transform();
    const auto above = [&](const RunJumpPlayer& ape) { // metres
        return glm::distance(coconut.Position(),
                             ape.Puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::HEAD)->transform().Position());
    };
    const float usual = above(*runner), size = coconut.WorldScale().y;
    Put("a", 3, false);
    ASSERT_TRUE(Until([&] { return body.LocalScale().y < .5f; })) << "the runner must come out of the ring small";
    for (; body.LocalScale().y < .9f; Run()) {
        EXPECT_NEAR(above(*runner) / usual, body.LocalScale().y, .1);
        EXPECT_NEAR(coconut.WorldScale().y / size, body.LocalScale().y, .1);
    }

    ASSERT_TRUE(Until([&] { return body.LocalScale().y < .5f; })) << "the runner must go through the rings again";
    RunJumpPlayer& thief = Put("b", -3, true);
    const Ref<AttachableItem> item = runner->CurrentItems().at(0);
    item->DetachFromPlayer(true, false);
    item->AttachToPlayer(thief, true);
    RunSeconds(.5);
    EXPECT_NEAR(coconut.WorldScale().y, size, .01) << "a coconut taken while it grows must get its full size";
    EXPECT_NEAR(above(thief), usual, .05);
}

TEST_F(RunJumpThingsTest, GhostTakesCoconutAndItReappearsElsewhere)
{
    const Ref<SceneObject> haunted =
        Place("/Ghost: { SphereCollider: { trigger: yes, radius: .6 }, RunJumpGhost: { coconut: runjump/Coconut, spawnPoint: /There, "
              "m_spawnDelay: 1, m_CollisionCooldown: 1 } }\n/There: { at: 0 3 0 }",
              {3, .8f, 0});
    ASSERT_TRUE(Until([&] {
        runner->MovableRoot()->SetPosition({0, 2.2f, 0});
        return runner->IsCarrier();
    }));
    Put("a", 1, false);
    ASSERT_TRUE(Until([&] { return runner->MovingLeft; }));
    EXPECT_FALSE(runner->IsCarrier());
    EXPECT_FALSE(FindByTag("Objective"));
    Destroy(haunted->transform().Find("Ghost")->object);
    RunSeconds(1.1);
    ASSERT_TRUE(FindByTag("Objective")) << "the coconut must reappear even if the ghost was destroyed";
    EXPECT_LT(glm::distance(FindByTag("Objective")->transform().Position(), haunted->transform().Position() + Up * 3), .1);
}

TEST_F(RunJumpThingsTest, BananaScoresOnePoint)
{
    Place("SphereCollider: { trigger: yes }\nRunJumpCollectibleItem:", {0, .8f, 0});
    ASSERT_TRUE(Until([&] { return runner->playerData->PointsCount() > 0; }));
    EXPECT_EQ(runner->playerData->PointsCount(), 1);
}

TEST_F(RunJumpTest, AIPlayersFightForCoconutWithoutGettingStuck)
{
    Begin(true);
    std::map<std::string, double> stands;
    std::string carrier;
    int changes = 0;
    while (Find<GameStateBase>()->IsInState(GameStateBase::GAMEPLAY)) {
        std::map<std::string, Vector3> before;
        players->ForEach<RunJumpPlayer>([&](RunJumpPlayer& runner) { before[runner.Guid()] = Feet(runner); });
        RunSeconds(.1);
        players->ForEach<RunJumpPlayer>([&](RunJumpPlayer& runner) {
            const Vector3 feet = Feet(runner);
            double& still = stands[runner.Guid()];
            still = glm::distance(feet, before[runner.Guid()]) < .1f ? still + .1 : 0;
            ASSERT_LT(still, 1) << runner.Guid() << " at " << feet.x << " " << feet.y;
            ASSERT_TRUE(std::abs(feet.x) < 6.75f && feet.y > -.2f && feet.y < 6) << feet.x << " " << feet.y;
            if (runner.IsCarrier() && carrier != runner.Guid()) {
                carrier = runner.Guid();
                ++changes;
            }
        });
    }
    EXPECT_GT(changes, 10) << "changes of the carrier in one minute";
    int points = 0;
    players->ForEach([&](ServerPlayer& player) { points += player.playerData->PointsCount(); });
    EXPECT_GT(points, 25);
}
