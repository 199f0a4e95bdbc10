#include "engine/animation/Animator.h"
#include "engine/data/Resources.h"
#include "engine/render/Camera.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/characters/RubberArm.h"
#include "game/minigames/spin/painter/PainterBucket.h"
#include "game/minigames/spin/painter/PainterGameState.h"
#include "game/minigames/spin/painter/PainterPlayer.h"
#include "tests/game/framework/PlayersTest.h"

// The real level, played by four phones.
struct PainterTest : PlayersTest {
    Ref<PainterGameState> game;
    Ref<PainterBucket> bucket;

    PainterTest()
    {
        JoinAll();
        OpenLevel("Painter", ETheme::JUNGLE, 12);
        game = Find<PainterGameState>();
        bucket = Find<PainterBucket>();
        RunSeconds(5); // the introduction
        EXPECT_TRUE(game->IsInState(GameStateBase::GAMEPLAY));
    }
    PainterPlayer& Ape(const std::string& guid) { return *players->GetPlayerFromGuid<PainterPlayer>(guid); }
    int Points(const std::string& guid) { return Ape(guid).playerData->PointsCount(); }
    void Bring(SceneObject& thing, const std::string& guid) { thing.transform().SetPosition(Ape(guid).transform().Position() + Up * .5f); }
    int Phone(const std::string& guid) { return PlayersTest::Phone(guid).GameSpecificParam; }
};

TEST_F(PainterTest, PointsMatchPaintOnFloorAtEnd)
{
    for (const char* guid : {"a", "b", "c", "d"})
        EXPECT_LE(Points(guid), 6) << "players must not paint before the start";
    for (int i = 0; i < 10; ++i) {
        Press("a");
        RunSeconds(.7);
        Release("a");
        RunSeconds(.4);
    }
    RunSeconds(1.5);
    ASSERT_FALSE(Ape("a").CanScore()) << "the time must be up by now";
    const Bitmap floor = game->PaintingGrounds()[0]->PaintMap()->Read();
    for (const char* guid : {"a", "b", "c", "d"}) {
        const float own = PaintReceiver::HueFromRGB(Ape(guid).avatarInfo->PaintColor());
        int pixels = 0;
        for (int y = 0; y < floor.height; ++y)
            for (int x = 0; x < floor.width; ++x)
                pixels += floor.Pixel(x, y).a > 0 && std::abs(PaintReceiver::HueFromRGB(floor.Pixel(x, y)) - own) < .06f;
        EXPECT_EQ(Points(guid), pixels / game->PainterSceneContext->PainterRules()->PixelsForPoint);
    }
    EXPECT_GT(Points("a"), 30);
    EXPECT_TRUE(Ape("a").Leads() && !Ape("b").Leads());
}

TEST_F(PainterTest, BucketBelongsToLastPlayerWhoTouchedIt)
{
    const auto brush = [this](const char* guid) { return Ape(guid).Brush().m_BrushSizeMax.x; };
    Bring(*bucket->object, "a");
    Run(3);
    EXPECT_TRUE(Ape("a").HasBucket());
    EXPECT_EQ(Phone("a"), GubboClientState::GOTBUCKET);

    const auto bump = [this] { Ape("b").transform().SetPosition(Ape("a").transform().Position() + Vector3(.9f, 0, 0)), Run(3); };
    bump();
    EXPECT_TRUE(Ape("a").HasBucket()) << "the bucket must not change hands at once";
    Ape("b").transform().SetPosition({6, 0, 0});
    RunSeconds(1.6);
    bump();
    EXPECT_FALSE(Ape("a").HasBucket());
    EXPECT_TRUE(Ape("b").HasBucket());
    EXPECT_EQ(Phone("a"), GubboClientState::NONE);
    EXPECT_LT(brush("a"), brush("b"));
    EXPECT_EQ(brush("c"), brush("b")) << "a player who never had the bucket must paint as wide as its holder";

    Ape("a").transform().SetPosition({-6, 0, 0}); // otherwise this player might catch the bucket as it flies away
    game->StartRoutine(game->SwitchPlayerToDizzy(Ape("b"), .1f));
    RunSeconds(.3);
    EXPECT_FALSE(Ape("b").HasBucket()) << "a dizzy player must lose the bucket";
    EXPECT_FALSE(bucket->object->Get<RigidBody>()->kinematic);
    RunSeconds(2);
    EXPECT_TRUE(Ape("b").IsInState(RotateMovePlayer::ERotatePlayerState::ROTATE));
}

TEST_F(PainterTest, DizzyPlayerThrowsBucketAwayFromWall)
{
    constexpr float beforeWall = 3;
    for (const auto& [guid, speed] : {std::pair("a", 6.f), std::pair("b", -4.f)}) { // runs at the wall; has just bounced off it
        PainterPlayer& ape = Ape(guid);
        Bring(*bucket->object, guid);
        RunSeconds(1);
        ASSERT_TRUE(ape.HasBucket());
        ape.transform().SetPosition({0, 0, beforeWall});
        ape.transform().SetEulerAngles({0, 0, 0});
        ape.cachedRigidbody()->SetVelocity({0, 0, speed});
        Run(1);
        ape.ChangeState(PainterPlayer::EPainterPlayerState::DIZZY);
        RunSeconds(1);
        EXPECT_FALSE(ape.HasBucket()) << guid << " caught it again";
        EXPECT_LT(bucket->transform().Position().z, beforeWall - 1) << guid;
        ape.transform().SetPosition({-6, 0, 0}); // out of the next player's way
    }
}

TEST_F(PainterTest, BucketTakenThroughPortalStopsSplashing)
{
    const auto drops = [this] { return FindField(*bucket, "m_PaintSplashPS").As<Ref<ParticleSystem>>()->rateOverTime; };
    Bring(*bucket->object, "a");
    Run(3);
    ASSERT_GT(drops(), 0);
    Ape("a").TeleportTo({2, 0, 2}, {});
    RunSeconds(1);
    EXPECT_TRUE(Ape("a").HasBucket());
    EXPECT_EQ(drops(), 0);
}

TEST_F(PainterTest, RotatingPlayerVisiblyHoldsBucket)
{
    const PainterPlayer& ape = Ape("a");
    Bring(*bucket->object, "a");
    RunSeconds(1);
    ASSERT_TRUE(ape.HasBucket());
    const Vector3 eye = Camera::Main()->transform().Position();
    for (int look = 0; look < 20; ++look) {
        RunSeconds(.1);
        const Vector3 rim = bucket->transform().ToWorldPoint({0, .3f, .4f});
        const auto aside = [&](bool isLeft) { // visible distance between hand and rim, in metres
            const Vector3 hand = RubberArm(*ape.Puppet, isLeft).Hand() + ape.AvatarView->DrawOffset;
            return glm::length(glm::cross(hand - eye, Normalize(rim - eye)));
        };
        EXPECT_LT(std::min(aside(true), aside(false)), .25f);
    }
}

TEST_F(PainterTest, GameTimeContinuesAfterBucketIsDestroyed)
{
    Bring(*bucket->object, "a");
    RunSeconds(1);
    EXPECT_TRUE(Ape("a").HasBucket());
    errors.clear();
    Destroy(bucket->object);
    Run(2);
    const int left = game->GameTimeLeft();
    RunSeconds(2);
    EXPECT_FALSE(Ape("a").HasBucket());
    EXPECT_LT(game->GameTimeLeft(), left);
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(PainterTest, ButtonDisabledWhilePressedIsUpWhenReactivated)
{
    const Ref<SceneObject> button = Instantiate(Resources::Load<SceneObject>("painter/Button"));
    const auto isDown = [&] { return button->Get<CapsuleCollider>()->IsEnabled(); };
    const auto stepsOnIt = [&](const std::string& guid) {
        Bring(*button, guid);
        Run(5);
        return isDown();
    };
    EXPECT_TRUE(stepsOnIt("a"));
    button->SetActive(false);
    button->transform().SetPosition({0, 50, 0});
    button->SetActive(true);
    Run(5);
    EXPECT_FALSE(isDown());
    EXPECT_TRUE(stepsOnIt("b"));
}

TEST_F(PainterTest, BalloonPaintsForFirstPlayerWhoTouchesIt)
{
    RunSeconds(2.2); // until the balloons appear
    const auto balloon = Find<PaintBomb2>();
    ASSERT_TRUE(balloon);
    const int before = Points("a"), others = Points("b");
    Bring(*balloon->object, "a"); // player a touches the balloon first, so player b is too late
    Run(2);
    Bring(*balloon->object, "b");
    RunSeconds(1.2);
    EXPECT_FALSE(balloon);
    RunSeconds(.6);
    EXPECT_GT(Points("a"), before + 5);
    EXPECT_LT(Points("b"), others + 3);
}

TEST_F(PainterTest, SolidBalloonBurstsOnContact)
{
    Write("templates/test/Solid", "from: painter/Bomb\nSphereCollider: { trigger: no }");
    const Ref<SceneObject> balloon = Instantiate(Resources::Load<SceneObject>("test/Solid"), game->PainterSceneContext->transform());
    const int before = Points("a");
    Bring(*balloon, "a");
    RunSeconds(1.7);
    EXPECT_FALSE(balloon);
    EXPECT_GT(Points("a"), before + 5);
}

TEST_F(PainterTest, BalloonDisabledWhileBurstingIsWholeWhenReactivated)
{
    const Ref<SceneObject> balloon = Instantiate(Resources::Load<SceneObject>("painter/Bomb"), game->PainterSceneContext->transform());
    Bring(*balloon, "a");
    Run(3);
    balloon->SetActive(false);
    balloon->transform().SetPosition({0, 0, 3});
    balloon->SetActive(true);
    RunSeconds(1.2);
    ASSERT_TRUE(balloon);
    EXPECT_FALSE(balloon->InChildren<PaintingSystem::Painter>()->IsEnabled()) << "the balloon must not go on painting at its new position";
    Bring(*balloon, "b");
    RunSeconds(1.2);
    EXPECT_FALSE(balloon);
}

TEST_F(PainterTest, InactivePillarBecomesMovableWhenPlayBegins)
{
    const Ref<SceneObject> pillar = Instantiate(Resources::Load<SceneObject>("painter/Pillar"), game->PainterSceneContext->transform());
    pillar->SetActive(false);
    EXPECT_NO_THROW(BREvents::Raise(GameplayEndIntroToGameEvent()));
    EXPECT_FALSE(pillar->Get<RigidBody>()->kinematic);
}

TEST_F(PainterTest, GhostPushesPlayerAndTurnsThemPale)
{
    PainterPlayer& ape = Ape("a");
    const Ref<MeshRenderer> body = ape.Puppet->TargetAnimator()->object->InChildren<SkinnedMeshRenderer>();
    const auto pallor = [&] { return body->propertyBlock.Get<Color>("_EmissionColor").r; };
    const Vector3 before = ape.transform().Position();
    const Ref<SceneObject> ghost = Instantiate(Resources::Load<SceneObject>("painter/Ghost"), game->PainterSceneContext->transform());
    ghost->transform().SetPosition(before + Vector3(.3f, .5f, .3f));
    RunSeconds(.3);
    ghost->SetActive(false);
    EXPECT_GT(pallor(), .3f);
    RunSeconds(2);
    EXPECT_EQ(pallor(), 0);
    const Vector3 after = ape.transform().Position(), shown = ape.Puppet->Pelvis()->Position();
    EXPECT_GT(glm::distance(before, after), .4f);
    EXPECT_LT(glm::length(Vector2(shown.x - after.x, shown.z - after.z)), .4f);
}

TEST_F(PainterTest, LeaderWearsCrownInsteadOfTelevisionCostume)
{
    PainterPlayer& ape = Ape("a");
    const auto hiddenBones = [&] {
        return std::ranges::count_if(ape.Puppet->TargetAnimator()->object->AllInChildren<Transform>(true),
                                     [](const Ref<Transform>& bone) { return bone->LocalScale().x < .1f; });
    };
    ape.SetProps({EAvatarPropId::HEAD_OBJECT_TV});
    EXPECT_GT(hiddenBones(), 0) << "the television replaces the head";
    for (int i = 0; i < 2; ++i) {
        ape.ShowLeads(true);
        EXPECT_EQ(hiddenBones(), 0);
        ape.SetProps({EAvatarPropId::HEAD_OBJECT_TV}); // as happens when the player's phone is lost
    }
    ape.ShowLeads(false);
    EXPECT_GT(hiddenBones(), 0);
}
