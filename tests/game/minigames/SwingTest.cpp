#include "SwingTest.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/level/items/ItemReleaser.h"
#include "game/minigames/launch/jumper/JumperLevelObjects.h"
#include "game/minigames/launch/SwingVisuals.h"
#include "game/session/TarvoxenSettings.h"

struct SwingTest : SwingLevelTest {
    explicit SwingTest(ETheme world = ETheme::JUNGLE) : SwingLevelTest("Jumper", "abcd", world) {}
    JumperPlayer& Ape(const std::string& guid) { return *players->GetPlayerFromGuid<JumperPlayer>(guid); }
};
struct SwingAtTheHarbourTest : SwingTest {
    SwingAtTheHarbourTest() : SwingTest(ETheme::PIRATE) {}
};
struct SwingOverDrumsTest : SwingTest {
    SwingOverDrumsTest() : SwingTest(ETheme::ALIEN) {}
};

TEST_F(SwingTest, RopeNeitherStretchesNorJerks)
{
    float size = .6f;
    // Levels may scale and rotate their slings.
    for (const Ref<SwingSling>& sling : Find<SceneContext>()->object->AllInChildren<SwingSling>()) {
        sling->transform().SetLocalScale(Vector3(size += .3f));
        sling->transform().SetRotation(AngleAxis(100 * size, Up));
    }
    for (const char* guid : {"a", "b", "c", "d"}) {
        const JumperPlayer& ape = Ape(guid);
        Catch(guid);
        RunSeconds(1);
        const Vector3 sling = ape.CurrentSling()->transform().Position();
        using enum BasePuppetBehaviour::Bone;
        const RigidBody &left = *ape.Puppet->GetBoneTransform(ARM_UPPER_L)->Get<RigidBody>(),
                        &right = *ape.Puppet->GetBoneTransform(ARM_UPPER_R)->Get<RigidBody>();
        const auto neck = [&] { return (left.Position() + right.Position()) / 2.f - sling; };
        const auto angle = [&] { return glm::degrees(std::atan2(neck().y, neck().x)); };
        float shortest = 100, longest = 0, slowest = 1000, fastest = 0;
        for (int i = 0; i < 300; ++i) {
            const float before = angle();
            Run();
            const float length = glm::length(neck()), rate = std::abs(DeltaAngle(before, angle())) * 60;
            shortest = std::min(shortest, length), longest = std::max(longest, length);
            slowest = std::min(slowest, rate), fastest = std::max(fastest, rate);
        }
        const float rope = ape.Rules()->RopeLength;
        EXPECT_GT(shortest, rope - .1f) << guid;
        EXPECT_LT(longest, rope + .25f) << guid;
        EXPECT_GT(slowest, 100) << guid;
        EXPECT_LT(fastest, 450) << guid;
        Release(guid);
        RunSeconds(3);
    }
}

TEST_F(SwingTest, PlayersSharingSlingStayApart)
{
    for (const float side : {-1.f, 1.f}) { // once, both players rotate in the same direction; once, in opposite ones
        Catch("a");
        const Vector3 sling = Ape("a").CurrentSling()->transform().Position();
        Drop(Ape("b"), sling + Vector3(side * .8f, .4f, 0));
        Catch("b");
        ASSERT_EQ(Ape("b").CurrentSling(), Ape("a").CurrentSling());
        EXPECT_NE(Ape("b").Rope()->slot, Ape("a").Rope()->slot);
        RunSeconds(2);
        float nearest = 100;
        for (int i = 0; i < 120; ++i, Run())
            nearest = std::min(nearest, glm::distance(Ape("a").SpineBody()->Position(), Ape("b").SpineBody()->Position()));
        EXPECT_GT(nearest, .6f) << side;
        Release("a");
        Release("b");
        RunSeconds(3);
    }
}

TEST_F(SwingTest, WaitingPlayerStaysBesideSlingWhenGameEnds)
{
    std::map<std::string, Vector3> before;
    for (const char* guid : {"a", "b", "c", "d"})
        before[guid] = Ape(guid).AvatarView->DrawOffset;
    players->ChangeAllPlayerState(ServerPlayer::EState::RESULT);
    RunSeconds(.5);
    for (const auto& [guid, aside] : before)
        EXPECT_LT(glm::distance(Ape(guid).AvatarView->DrawOffset, aside), .05f) << guid;
}

TEST_F(SwingTest, HandHoldsNearSlingAndLassoHoldsFarOne)
{
    const JumperPlayer& ape = Ape("a");
    const auto lasso = [&] { return ape.Rope()->object->AllInChildren<MeshRenderer>(); };
    const auto fromRim = [&](Vector3 hand) { // metres
        const SwingSling& sling = *ape.CurrentSling();
        return std::abs(glm::distance(hand, sling.transform().Position()) - sling.m_Rim);
    };
    Catch("a");
    RunSeconds(1);
    EXPECT_TRUE(lasso().empty());
    EXPECT_LT(fromRim(RubberArm(*ape.Puppet, true).Hand() + ape.AvatarView->DrawOffset), .3f);

    Release("a");
    Drop(Ape("a"), ape.SpineBody()->Position() - Right * 2.4f);
    Catch("a");
    ASSERT_FALSE(lasso().empty());
    EXPECT_LT(fromRim(lasso().front()->transform().Position()), .1f);
}

TEST_F(SwingTest, SwingingPlayerIsDrawnInPlaceWithHeadMoreUpright)
{
    const JumperPlayer& ape = Ape("a");
    const auto leans = [&](RagdollMuscleGroup group) {
        return Angle(ape.Puppet->GetMuscle(group).front()->target->transform().Rotation() * Up, Up);
    };
    Catch("a");
    RunSeconds(1);
    float body = 0, face = 0;
    for (int i = 0; i < 120; ++i, Run()) {
        for (const auto group : {RagdollMuscleGroup::Hips, RagdollMuscleGroup::Spine, RagdollMuscleGroup::Leg, RagdollMuscleGroup::Foot})
            for (const Muscle* part : ape.Puppet->GetMuscle(group))
                EXPECT_LT(glm::distance(part->target->transform().Position() + ape.AvatarView->DrawOffset, part->body->Position()), .15f)
                    << part->joint->name << ", frame " << i;
        body += leans(RagdollMuscleGroup::Spine);
        face += leans(RagdollMuscleGroup::Head);
    }
    EXPECT_LT(face, body * .8f);
}

TEST_F(SwingTest, SlingCanRotateAllPlayersInSameDirection)
{
    Catch("a"); // the first ride rotates in the sling's direction
    SwingSling& sling = *Ape("a").CurrentSling();
    sling.m_CalculateRotationDirection = sling.m_AcceleratePlayer = false;
    for (const float side : {-1.f, 1.f}) {
        Release("a");
        Drop(Ape("a"), sling.transform().Position() + Vector3(side * .8f, .4f, 0));
        Catch("a");
        ASSERT_EQ(Ape("a").CurrentSling(), &sling);
        RunSeconds(.5);
        EXPECT_FLOAT_EQ(Ape("a").Rope()->RotationRate(), Ape("a").Rules()->EnterRotationSpeed.Min) << side;
    }
    sling.m_AcceleratePlayer = Ape("a").Rules()->StopRotatorOnCollision = true;
    sling.ReattachPlayer(Ape("a")); // as if the player had touched the ground
    RunSeconds(.2);
    EXPECT_EQ(Ape("a").Rope()->RotationRate(), 0);
}

TEST_F(SwingTest, MeetingPlayersAreDrawnAtDifferentDepths)
{
    const auto depth = [this](const char* guid) {
        const auto body = Ape(guid).VisualsRoot()->object->InChildren<SkinnedMeshRenderer>();
        return body->propertyBlock.Get<Vector3>("_DrawOffset").z;
    };
    EXPECT_EQ(depth("a"), 0);
    const auto parts = Ape("a").VisualsRoot()->object->AllInChildren<MeshRenderer>(true);
    parts.front()->object->SetActive(false); // like a face that is not shown yet
    Drop(Ape("a"), {0, 8, 0});
    Drop(Ape("b"), {.3f, 8, 0});
    Run();
    EXPECT_GT(std::abs(depth("a") - depth("b")), .5f);
    for (const Ref<MeshRenderer>& part : parts)
        EXPECT_EQ(part->propertyBlock.Get<Vector3>("_DrawOffset").z, depth("a")) << part->object->name;
}

TEST_F(SwingTest, DottedArrowShowsWhenReleaseLeadsToCube)
{
    const JumperPlayer& ape = Ape("a");
    Catch("a");
    const SceneObject& arrow = *ape.object->InChildren<SwingFlightPreview>()->transform().Children().at(0)->object;
    ASSERT_TRUE(Until([&] { return !arrow.IsActive(); })) << "the arrow must not show all the time";
    ASSERT_TRUE(Until([&] { return arrow.IsActive(); }));
    const std::vector<Vector3> cubes = ape.Goals();
    RunSeconds(.45); // average time until a person who sees the arrow lets go
    Release("a");
    EXPECT_TRUE(Until(
        [&] { return std::ranges::any_of(cubes, [&](Vector3 cube) { return glm::distance(ape.SpineBody()->Position(), cube) < 2; }); }));
}

TEST_F(SwingTest, DottedArrowIsHiddenWhenGuardIsInTheWay)
{
    JumperPlayer& ape = Ape("a");
    const SceneObject& arrow = *ape.object->InChildren<SwingFlightPreview>(true)->transform().Find("Head")->object;
    const JumperCollectibleItem& guard = *Find<JumperCollectibleItem>();
    guard.object->Get<Collider>()->SetEnabled(false); // so that the guard is only in the way, and knocks nobody
    Catch("a");
    for (int i = 0; i < 180; ++i) {
        const Vector3 sling = ape.CurrentSling()->transform().Position(), cube = Find<JumperScoreCube>()->transform().Position();
        guard.transform().SetPosition((sling + cube) / 2.f);
        Run();
        EXPECT_FALSE(i > 5 && arrow.IsActive()) << i;
    }
    EXPECT_TRUE(Until([&] {
        guard.transform().SetPosition(Up * 50.f);
        return arrow.IsActive();
    }));
}

// The guard moves in physics steps, and a fast screen shows more frames than there are steps.
TEST_F(SwingTest, DottedArrowDoesNotFlickerAtHighFrameRate)
{
    constexpr double frame = 1 / 144., flicker = .045; // seconds: a frame at 144 Hz, and the longest time that counts as a flicker
    const SceneObject& arrow = *Ape("a").object->InChildren<SwingFlightPreview>(true)->transform().Find("Head")->object;
    Catch("a");
    int changes = 0, flickers = 0;
    bool isShown = arrow.IsActive();
    double since = now;
    for (const double end = now + 20; now < end;) {
        Run(1, frame);
        if (arrow.IsActive() == isShown)
            continue;
        ++changes;
        flickers += now - since < flicker;
        isShown = !isShown;
        since = now;
    }
    EXPECT_GT(changes, 10) << "the arrow must keep appearing and disappearing";
    EXPECT_LT(flickers, 8);
}

TEST_F(SwingTest, FirstPressDropsPlayerAndReleaseThrowsThem)
{
    const JumperPlayer& ape = Ape("a");
    Press("a");
    Run();
    Run();
    EXPECT_LT(Speed(ape), 1) << "the first press must only drop the player";
    ASSERT_TRUE(Until([&] { return ape.IsInState(S::ATTACHED); }));
    RunSeconds(1);
    const Vector3 expected = ape.ReleaseImpulse() / 10.f;
    Release("a");
    Run();
    EXPECT_GT(Speed(ape), 6);
    EXPECT_LT(Angle(ape.MovableRoot()->Velocity(), expected), 10);
}

TEST_F(SwingTest, FallenPlayerHangsAgainAndCanSwing)
{
    std::string guid = "a"; // the player who hangs furthest out, and falls deepest
    for (const char* other : {"b", "c", "d"})
        if (std::abs(Ape(other).MovableRoot()->Position().x) > std::abs(Ape(guid).MovableRoot()->Position().x))
            guid = other;
    const JumperPlayer& ape = Ape(guid);
    const Vector3 place = ape.MovableRoot()->Position();
    Press(guid);
    Release(guid);
    ASSERT_TRUE(Until([&] { return ape.IsInState(ServerPlayer::EState::RESPAWN); }));
    Press(guid); // the player presses again before the ape hangs again
    ASSERT_TRUE(Until([&] { return ape.IsInState(S::IDLE); }));
    Release(guid);
    RunSeconds(.2);
    EXPECT_TRUE(ape.IsInState(S::IDLE));
    EXPECT_LT(glm::distance(ape.MovableRoot()->Position(), place), .3f) << "the player must hang at the same position again";
    Catch(guid);
}

TEST_F(SwingTest, EachAirTapLiftsLessUntilNextSwing)
{
    const JumperPlayer& ape = Ape("a");
    const auto tap = [&] {
        Press("a");
        Release("a");
        Run();
        return ape.MovableRoot()->Velocity().y;
    };
    tap();
    float first = 0, last = 100;
    for (int i = 0; i < 3; ++i) {
        RunSeconds(.15);
        const float rises = tap();
        EXPECT_GT(rises, 0);
        EXPECT_LT(rises, last);
        first = std::max(first, rises);
        last = rises;
    }
    Find<JumperScoreCube>()->object->SetActive(false); // otherwise the cube would catch the player
    Catch("a");
    ASSERT_TRUE(Until([&] { return ape.MovableRoot()->Velocity().y > 3; }));
    Release("a");
    ASSERT_TRUE(Until([&] { return ape.MovableRoot()->Velocity().y < -.5f; }));
    EXPECT_GT(tap(), (first + last) / 2);
}

TEST_F(SwingTest, OneDashPerSwingCanReplaceAirTaps)
{
    const Ref<MechanicsTweakables> tuning = TarvoxenSettings::MechanicsTweakables(); // shared, so it is restored later
    tuning->SwingUseAirJump = false;
    const JumperPlayer& ape = Ape("a");
    const auto tap = [&] { // how much faster the ape gets, in metres per second
        const float before = Speed(ape);
        Press("a");
        Run(3);
        Release("a");
        Run(3);
        return Speed(ape) - before;
    };
    EXPECT_LT(tap(), 1) << "the first drop must allow no dash";
    for (int ride = 0; ride < 2; ++ride) {
        Drop(Ape("a"), Find<SwingSling>()->transform().Position() + Vector3(.8f, .4f, 0));
        Catch("a");
        RunSeconds(.6);
        Release("a");
        ASSERT_TRUE(Until([&] { return Speed(ape) < 7; }, 120));
        EXPECT_GT(tap(), 3) << ride;
        EXPECT_LT(tap(), 1) << ride;
    }
    tuning->SwingUseAirJump = true;
}

TEST_F(SwingTest, SlingConditionIgnoresPlayersNotOnItsSling)
{
    Write("templates/test/Gong", R"(BoxCollider: { trigger: yes, size: .8 .8 2 }
PlayerColliderAttachedToSlingCondition:
EnableGameObjectAction: { m_TargetObjects: [/Lamp], m_RevertOnUnfulfilled: yes }
/Lamp: { active: no })");
    JumperPlayer& ape = Ape("a");
    Catch("a");
    const Ref<SwingSling> sling = ape.CurrentSling();
    const Vector3 passes = sling->transform().Position() + Vector3(ape.Rules()->RopeLength, 0, 0);
    const Ref<SceneObject> gong = Instantiate(Resources::Load<SceneObject>("test/Gong"), passes, Quaternion(1, 0, 0, 0));
    const auto rings = [&] { // whether the lamp lights up within two seconds
        bool isLit = false;
        for (int i = 0; i < 120 && !isLit; ++i, Run())
            isLit = gong->Children()[0]->IsActive();
        return isLit;
    };
    EXPECT_FALSE(rings()) << "the condition has no sling yet";
    FindField(*gong->Get<PlayerColliderAttachedToSlingCondition>(), "m_Sling").As<Ref<SwingSling>>() = sling;
    EXPECT_TRUE(rings());
    Release("a");
    RunSeconds(1);
    Drop(ape, passes + Up * 1.5f);
    EXPECT_FALSE(rings());
}

TEST_F(SwingTest, JumperForceTurnsObjectAtConstantSpeed)
{
    Write("templates/test/Bee", "RigidBody: { usesGravity: no, mass: 1 }\nJumperForceForSling: { m_RelativeForce: 0 0 -6, m_MaxSpeed: 3 }");
    const Ref<SceneObject> bee = Instantiate(Resources::Load<SceneObject>("test/Bee"), {0, 50, 0}, Quaternion(1, 0, 0, 0));
    RigidBody& body = *bee->Get<RigidBody>();
    body.SetVelocity({9, 0, 0});
    float turned = 0; // degrees
    for (int i = 0; i < 30; ++i) {
        const Vector3 before = body.Velocity();
        Run();
        EXPECT_NEAR(glm::length(body.Velocity()), 3, .1f) << i;
        turned += Angle(before, body.Velocity());
    }
    EXPECT_GT(turned, 30);
}

TEST_F(SwingTest, SlingArrowPointsToTargetUntilPlayerCatchesSling)
{
    Write("templates/test/Arrow", R"(scale: .01
Canvas: { space: World }
SwingSlingArrow: { m_ArrowPivot: /Pivot, m_ArrowImage: /Pivot/Shaft }
/Pivot: { x: center 0 0, y: center 0 0, /Shaft: { x: center 0 0, y: center 0 0, Image: } })");
    const Ref<SwingRules> swinging = Ape("a").Rules(); // shared, so it is restored later
    swinging->SlingArrowPrefab = Resources::Load<SceneObject>("test/Arrow");
    flow->StartMode({FlowManager::EPlayMode::GAMEPACK, EDifficultyMode::NONE, Pack({Level("Jumper", ETheme::JUNGLE)}), true});
    Run(3);
    ASSERT_TRUE(Starts("Jumper"));
    players = Find<ServerPlayerManager>();
    ASSERT_TRUE(Until([] { return Find<GameStateBase>()->IsInState(GameStateBase::GAMEPLAY); }));
    swinging->SlingArrowPrefab = nullptr;
    RunSeconds(.2);
    JumperPlayer& ape = Ape("a");
    const Ref<SwingSlingArrow> arrow = ape.object->InChildren<SwingSlingArrow>(true);
    ASSERT_TRUE(arrow);
    EXPECT_FALSE(arrow->object->IsActive());
    const Ref<SwingSling> sling = ape.GetNearestSling(99);
    Drop(ape, sling->transform().Position() + Vector3(3, 3, 0));
    arrow->SetTargetPos(sling->transform().Position());
    arrow->object->SetActive(true);
    RunSeconds(.2);
    const Vector3 way = sling->transform().Position() - arrow->transform().Position();
    const Ref<Rectangle> shaft = FindField(*arrow, "m_ArrowImage").As<Ref<Rectangle>>();
    EXPECT_LT(Angle(shaft->Right(), way), 10);
    EXPECT_NEAR(shaft->Size().x * shaft->WorldScale().x, std::min(glm::length(way), swinging->MaxArmLenght), .1f);
    Drop(ape, sling->transform().Position() + Vector3(.8f, .4f, 0));
    Catch("a");
    EXPECT_FALSE(arrow->object->IsActive());
}

TEST_F(SwingTest, PlayerFallsWhenSlingIsRemovedAndCatchesAnother)
{
    const JumperPlayer& ape = Ape("a");
    for (const bool forGood : {false, true}) {
        Catch("a");
        const Ref<SceneObject> sling = ape.CurrentSling()->object;
        if (forGood)
            Destroy(sling);
        else
            sling->SetActive(false);
        Run();
        Run();
        EXPECT_TRUE(ape.IsInState(S::IN_AIR)) << "after the sling was " << (forGood ? "destroyed" : "disabled");
        Release("a");
        Drop(Ape("a"), Find<SwingSling>()->transform().Position() - Up);
        Catch("a");
        Release("a");
        RunSeconds(3);
    }
}

TEST_F(SwingTest, CubeScoresOnceAndReleasesPlayersWhenDisabled)
{
    JumperPlayer &a = Ape("a"), &b = Ape("b");
    const JumperScoreCube& cube = *Find<JumperScoreCube>();
    const int points = 3;
    Drop(a, cube.transform().Position());
    ASSERT_TRUE(Until([&] { return a.IsSplatted(); }));
    RunSeconds(1);
    EXPECT_EQ(a.playerData->PointsCount(), points);
    EXPECT_LT(glm::distance(a.MovableRoot()->Position(), cube.transform().Position()), 1.2f) << "the player must move with the cube";
    ASSERT_TRUE(Until([&] { return a.IsInState(S::IDLE); }));

    Drop(a, cube.transform().Position());
    Drop(b, cube.transform().Position());
    ASSERT_TRUE(Until([&] { return a.IsSplatted() && b.IsSplatted(); }));
    RunSeconds(.3);
    EXPECT_GT(std::abs(a.MovableRoot()->Position().x - b.MovableRoot()->Position().x), 1.5f)
        << "two players on a cube must stick side by side";
    cube.object->SetActive(false);
    EXPECT_TRUE(a.IsInState(ServerPlayer::EState::RESPAWN) && b.IsInState(ServerPlayer::EState::RESPAWN));
    RunSeconds(2);
    EXPECT_TRUE(a.IsInState(S::IDLE) && b.IsInState(S::IDLE)) << "the players must not respawn a second time";
    EXPECT_EQ(a.playerData->PointsCount(), 2 * points);
}

TEST_F(SwingTest, RemainingPlayerOnCubeMovesToItsCenter)
{
    JumperPlayer &a = Ape("a"), &b = Ape("b");
    const Transform& cube = Find<JumperScoreCube>()->transform();
    Drop(a, cube.Position());
    ASSERT_TRUE(Until([&] { return a.IsSplatted(); }));
    RunSeconds(.7);
    Drop(b, cube.Position());
    ASSERT_TRUE(Until([&] { return a.IsInState(ServerPlayer::EState::RESPAWN); }));
    RunSeconds(.2);
    ASSERT_TRUE(b.IsSplatted());
    EXPECT_LT(std::abs(b.MovableRoot()->Position().x - cube.Position().x), .5f);
}

TEST_F(SwingTest, FourPlayersOnCubeAllShowTheirFaces)
{
    const Transform& cube = Find<JumperScoreCube>()->transform();
    const auto face = [this](const char* guid) {
        return Vector2(Ape(guid).Puppet->GetBoneTransform(BasePuppetBehaviour::Bone::HEAD)->transform().Position());
    };
    const std::vector<const char*> guids{"a", "b", "c", "d"};
    for (const char* guid : guids)
        Drop(Ape(guid), cube.Position());
    ASSERT_TRUE(Until([&] { return std::ranges::all_of(guids, [&](const char* guid) { return Ape(guid).IsSplatted(); }); }));
    RunSeconds(.4);
    for (const char* guid : guids) {
        EXPECT_LT(std::abs(face(guid).x - cube.Position().x), 1.9f) << guid << " must touch the cube";
        for (const char* other : guids)
            if (other != guid)
                EXPECT_GT(glm::distance(face(guid), face(other)), 1.1f) << guid << other;
    }
}

TEST_F(SwingTest, PlayerLeavingCubeLeavesStarsInOwnColor)
{
    JumperPlayer& ape = Ape("a");
    Drop(ape, Find<JumperScoreCube>()->transform().Position());
    Vector3 place{0};
    ASSERT_TRUE(Until([&] {
        if (ape.IsSplatted() && !ape.IsInState(ServerPlayer::EState::RESPAWN))
            place = ape.MovableRoot()->Position();
        return ape.IsInState(ServerPlayer::EState::RESPAWN);
    }));
    EXPECT_TRUE(std::ranges::any_of(FindAll<RididiParticleSystem>(), [&](const Ref<RididiParticleSystem>& effect) {
        return glm::distance(effect->transform().Position(), place) < .5f &&
               std::ranges::any_of(
                   effect->object->AllInChildren<ParticleSystem>(),
                   [&](const Ref<ParticleSystem>& part) { return part->startColor == ape.avatarInfo->AvatarColor(); });
    }));
}

TEST_F(SwingTest, PlayerHittingCubeAsGameEndsSticksToIt)
{
    JumperPlayer& ape = Ape("a");
    const Transform& cube = Find<JumperScoreCube>()->transform();
    Drop(ape, cube.Position() + Vector3(1.6f, 0, 0));
    ASSERT_TRUE(Until([&] { return ape.IsSplatted(); }));
    players->ChangeAllPlayerState(ServerPlayer::EState::RESULT);
    RunSeconds(.3);
    EXPECT_LT(std::abs(ape.MovableRoot()->Position().x - cube.Position().x), .5f);
}

TEST_F(SwingTest, EndingLevelDoesNotRespawnPlayerOnCube)
{
    Drop(Ape("a"), Find<JumperScoreCube>()->transform().Position());
    ASSERT_TRUE(Until([&] { return Ape("a").IsSplatted(); }));
    bool respawns = false;
    const Callback<void(FSMState*)> watch = [&](FSMState* state) { respawns |= *state == ServerPlayer::EState::RESPAWN; };
    Ape("a").StateChangedEvent.Add(watch);
    flow->RestartGame(false);
    ASSERT_TRUE(Until([] { return !Find<JumperScoreCube>(); }));
    EXPECT_FALSE(respawns);
}

TEST_F(SwingTest, GuardKnocksFlyingPlayerButNotOneOnCube)
{
    JumperPlayer& ape = Ape("a");
    const JumperCollectibleItem& guard = *Find<JumperCollectibleItem>();
    const auto isThere = [&] { return guard.object->Get<Collider>()->IsEnabled(); };
    const auto meet = [&] {
        for (int i = 0; i < 20 && isThere(); ++i, Run())
            guard.transform().SetPosition(ape.SpineBody()->Position() + Vector3(.6f, 0, 0));
    };
    Drop(ape, Find<JumperScoreCube>()->transform().Position());
    ASSERT_TRUE(Until([&] { return ape.IsSplatted(); }));
    RunSeconds(.2);
    meet();
    EXPECT_TRUE(isThere());
    const int points = ape.playerData->PointsCount();
    ASSERT_TRUE(Until([&] { return ape.IsInState(S::IDLE); }));

    Drop(ape, {-3, 8.5f, 0});
    meet();
    EXPECT_FALSE(isThere());
    Run();
    EXPECT_GT(std::abs(ape.MovableRoot()->Velocity().x), 1) << "the guard must knock the player aside";
    EXPECT_EQ(ape.playerData->PointsCount(), points - 1);
}

TEST_F(SwingAtTheHarbourTest, PlayerTouchingCarrierTakesNutAndScoresMore)
{
    JumperPlayer &a = Ape("a"), &b = Ape("b");
    Find<ItemReleaser>()->OnTriggerEnter(*a.PlayerTrigger);
    ASSERT_TRUE(a.HasAnyItem());
    RunSeconds(1.1); // until then, nobody can steal the nut
    EXPECT_TRUE(a.HasAnyItem());
    const Vector3 aside{-1.9f, 8, 0};
    Drop(a, aside);
    Drop(b, aside);
    ASSERT_TRUE(Until([&] { return b.HasAnyItem(); }));
    EXPECT_FALSE(a.HasAnyItem());
    EXPECT_EQ(b.playerData->PointsCount(), 0);
    Drop(b, Find<JumperScoreCube>()->transform().Position());
    ASSERT_TRUE(Until([&] { return b.IsSplatted(); }));
    EXPECT_EQ(b.playerData->PointsCount(), 5) << "two more than the cube is worth";
    ASSERT_TRUE(Until([&] { return b.IsInState(S::IDLE); }));
    EXPECT_FALSE(b.HasAnyItem());
}

TEST_F(SwingOverDrumsTest, DrumThrowsFallingPlayerUp)
{
    JumperPlayer& ape = Ape("a");
    const std::vector<Ref<JumperBongoExtraForce>> drums = FindAll<JumperBongoExtraForce>();
    ASSERT_FALSE(drums.empty());
    Find<JumperScoreCube>()->object->SetActive(false); // otherwise the cube would catch the player
    for (const Ref<JumperBongoExtraForce>& drum : drums) {
        Drop(ape, drum->transform().Position() + Up * 3.f);
        ASSERT_TRUE(Until([&] { return ape.MovableRoot()->Velocity().y > 5 || ape.IsInState(ServerPlayer::EState::RESPAWN); }));
        EXPECT_TRUE(ape.IsInState(S::IN_AIR));
    }
}

TEST_F(SwingOverDrumsTest, GapsBetweenDrumsDoNotTrapPlayers)
{
    JumperPlayer& ape = Ape("a");
    Find<JumperScoreCube>()->object->SetActive(false);
    for (float x = -9.6f; x < 9.7f; x += .3f) {
        Drop(ape, {x, 2.3f, 0});
        for (const Muscle& muscle : ape.Puppet->Rig()->muscles)
            muscle.body->SetVelocity({std::copysign(7.f, x), -7, 0});
        RunSeconds(1);
        EXPECT_TRUE(Until([&] { return ape.MovableRoot()->Position().y > 3; })) << x;
    }
}

TEST_F(SwingOverDrumsTest, DrumThrowsRestingPlayerAgain)
{
    JumperPlayer& ape = Ape("a");
    Find<JumperScoreCube>()->object->SetActive(false);
    for (const Ref<JumperBongoExtraForce>& drum : FindAll<JumperBongoExtraForce>()) {
        Drop(ape, drum->transform().Position() + Up * 3.f);
        int throws = 0;
        for (int i = 0; i < 300; ++i, Run()) {
            if (ape.MovableRoot()->Velocity().y < 5)
                continue;
            ++throws;
            for (const Muscle& muscle : ape.Puppet->Rig()->muscles) // as if something held the ape down
                muscle.body->SetVelocity({});
        }
        EXPECT_GT(throws, 4) << drum->object->name;
    }
}

// The real lesson, with phones.
struct SwingSchoolTest : SwingLevelTest {
    SwingSchoolTest() : SwingLevelTest("TutSwing", "abcd", ETheme::TUTORIAL) {}
};

TEST_F(SwingSchoolTest, SwingingPlayerTouchingGroundStaysOnSling)
{
    SwingPlayer& ape = Ape("a");
    Catch("a");
    RunSeconds(2);
    const SwingSling* const sling = ape.CurrentSling().Get();
    const auto height = [&] { return ape.SpineBody()->Position().y - sling->transform().Position().y; };
    ASSERT_TRUE(Until([&] { return height() < -1.8f; }));
    const float fast = std::abs(ape.Rope()->RotationRate());
    const auto ground = New<SceneObject>("Ground");
    ground->layer = Layer("GameplayGround");
    ground->tag = "Ground";
    ground->transform().SetPosition(sling->transform().Position() - Up * 2.2f);
    ground->Add<BoxCollider>()->size = {3, 1, 3};
    EXPECT_TRUE(Until([&] { return std::abs(ape.Rope()->RotationRate()) < fast * .8f; }, 120))
        << "touching the ground must slow the swing down";
    RunSeconds(1);
    Destroy(ground);
    EXPECT_TRUE(Until([&] { return height() > 1; }, 120));
    EXPECT_EQ(ape.CurrentSling().Get(), sling);
}

TEST_F(SwingSchoolTest, PlayersReleasingTowardsPoolReachIt)
{
    int arrived = 0;
    const double start = now;
    std::map<std::string, double> threw;
    while (arrived < 4 && now < start + 18) {
        Run();
        arrived = 0;
        for (const Ref<ServerPlayer>& player : players->Players()) {
            const auto ape = player.As<SwingPlayer>();
            if (!ape->object->IsActive()) {
                ++arrived;
                continue;
            }
            if (!ape->IsButtonPressed() && now > threw[ape->Guid()] + 2)
                Press(ape->Guid());
            if (!ape->IsInState(S::ATTACHED) || ape->stateTime() < .6f)
                continue;
            const Vector3 sling = ape->CurrentSling()->transform().Position(), way = ape->MovableRoot()->Position() - sling;
            const bool isOnPoolSide = way.x * sling.x < 0;
            if (isOnPoolSide && std::abs(way.y) < .4f)
                Release(ape->Guid()), threw[ape->Guid()] = now;
        }
    }
    EXPECT_EQ(arrived, 4) << "players who have arrived before the sea rises";
}

TEST_F(SwingSchoolTest, AimArrowIsHiddenUntilPoolOpens)
{
    const auto isThere = [](const char* name) {
        const Ref<SceneObject> one = Find<SwingPlayer>()->sceneContext->transform().Find(name)->object;
        return one->IsActive();
    };
    const SceneObject& arrow = *players->Players().front()->object->InChildren<SwingFlightPreview>(true)->transform().Find("Head")->object;
    Press("a");
    while (isThere("Tide/Lid")) {
        Run();
        ASSERT_FALSE(arrow.IsActive());
        ASSERT_NE(isThere("Tide/Lid"), isThere("Tide/Now"));
    }
    EXPECT_TRUE(Until([&] { return arrow.IsActive(); }));
}

// Also for players who missed the pool and swing again from another position.
TEST_F(SwingSchoolTest, EachSwingGoesUpBesidePool)
{
    std::map<std::string, int> rides;
    for (const double poolOpens = now + 8; now < poolOpens;) {
        Run();
        for (const Ref<ServerPlayer>& player : players->Players()) {
            const auto ape = player.As<SwingPlayer>();
            if (!ape->IsButtonPressed())
                Press(ape->Guid());
            if (!ape->IsInState(SwingPlayer::EPlayerState::ATTACHED) || !ape->Rope()->IsConnected() || ape->stateTime() < .7f)
                continue;
            const bool isClockwise = ape->Rope()->RotationRate() > 0, isRight = ape->CurrentSling()->transform().Position().x > 0;
            ++rides[ape->Guid()];
            EXPECT_EQ(isClockwise, isRight) << ape->Guid() << ", ride " << rides[ape->Guid()];
            Release(ape->Guid());
        }
    }
    for (const char* guid : {"a", "b", "c", "d"})
        EXPECT_GT(rides[guid], 1) << guid;
}

TEST_F(SwingSchoolTest, NoPlayerArrivesWhileLidIsClosed)
{
    std::map<std::string, double> next;
    for (const double poolOpens = now + 8; now < poolOpens;) {
        Run();
        for (const Ref<ServerPlayer>& player : players->Players()) {
            ASSERT_TRUE(player->object->IsActive()) << player->Guid();
            if (now < next[player->Guid()])
                continue;
            next[player->Guid()] = now + Random::game.Range(.1f, 1.f);
            player->IsButtonPressed() ? Release(player->Guid()) : Press(player->Guid());
        }
    }
}

TEST_F(SwingSchoolTest, PlayersDoNotArriveByBouncingAlone)
{
    RunSeconds(18);
    for (const Ref<ServerPlayer>& player : players->Players())
        EXPECT_TRUE(player->object->IsActive()) << player->Guid();
}

TEST_F(SwingSchoolTest, IdleBouncingPlayersStayApart)
{
    RunSeconds(6);
    for (const Ref<ServerPlayer>& one : players->Players())
        for (const Ref<ServerPlayer>& other : players->Players())
            if (one != other)
                EXPECT_GT(glm::distance(one->MovableRoot()->Position(), other->MovableRoot()->Position()), 1)
                    << one->Guid() << other->Guid();
}
