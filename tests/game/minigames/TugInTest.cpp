#include "game/foundation/Extensions.h"
#include "game/level/hazards/FreezeRay.h"
#include "game/minigames/tug/tugin/TugInBeehive.h"
#include "game/minigames/tug/tugin/TugInFreezeRayManager.h"
#include "TugLevel.h"

struct TugInTest : TugLevel {
    void Begin(ETheme theme = ETheme::JUNGLE)
    {
        Play("TugIn", theme);
        Destroy(Find<TugInBananaManager>()->object); // only the test throws
        for (const auto& flying : FindAll<TugInForceMovingObject>())
            Destroy(flying->object);
        Run();
    }
    static Ref<SceneObject> Throw(const char* what, Vector3 from, Vector3 speed)
    {
        const Ref<SceneObject> thrown =
            Instantiate(Resources::Load<SceneObject>(what), from, Quaternion(1, 0, 0, 0), Find<TugInServerSceneContext>()->transform());
        thrown->Get<TugInForceMovingObject>()->RegisterSpeed(glm::length(speed));
        thrown->Get<RigidBody>()->SetVelocity(speed);
        return thrown;
    }
};

TEST_F(TugInTest, CaughtObjectsScoreForBothBasketHolders)
{
    Begin();
    const struct {
        const char* what;
        int each;
    } cases[]{{"tugin/Banana", 1}, {"tugin/Bunch", 5}, {"tugin/Beehive", -5}};
    int points = 0;
    for (const auto& c : cases) {
        Throw(c.what, {ShieldX(), .8f, 3}, {0, 0, 5});
        RunSeconds(1.5);
        EXPECT_EQ(Points(EPlayerTeam::One), points += 2 * c.each) << c.what;
    }
    EXPECT_EQ(Points(EPlayerTeam::Two), 0);
    EXPECT_EQ(FindAll<TugInBananaForce>().size(), 0u);
}

TEST_F(TugInTest, BeehiveBurstingOnShieldCostsItsHoldersPoints)
{
    Begin();
    Find<TugInGameState>()->ScoreForTeam(EPlayerTeam::One, 10);
    shield->Body()->object->Add<TugInBombExploder>();
    Throw("tugin/Beehive", {ShieldX() + 1.35f, .8f, 3}, {0, 0, 5});
    RunSeconds(1);
    EXPECT_EQ(Points(EPlayerTeam::One), 2 * (10 - 5));
}

TEST_F(TugInTest, MachineSpeedsUpSpawnedObjectsOverTime)
{
    Write("templates/test/Machine", R"(
TugInBananaManager: { m_MinSpeedOverTime: "4, 8 in 1" }
ObjectSpawnerController: { m_SpawnInfos: [{ name: Test, m_SpawnManagers: [/Mouth], m_ObjectsToSpawn: [tugin/Banana] }] }
/Mouth: { SpawnToFreeChildPoint: , /Point: })");
    Begin();
    Instantiate(Resources::Load<SceneObject>("test/Machine"), {0, .8f, 0}, Quaternion(1, 0, 0, 0),
                Find<TugInServerSceneContext>()->transform());
    BREvents::Raise(GameplayEnterEvent());
    RunSeconds(2.5);
    BREvents::Raise(ObjectSpawnerController::SpawnObjectEvent{.SpawnerID = "Test"});
    Run(3);
    EXPECT_NEAR(glm::length(Find<TugInBananaForce>()->cachedRigidbody()->Velocity()), 6, .2f);
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(TugInTest, BananaMissingBasketBouncesOffOrBursts)
{
    Begin();
    const Ref<SceneObject> batted = Throw("tugin/Banana", {ShieldX() + 1.35f, .8f, 3}, {0, 0, 5});
    WaitFor([&] { return !batted || batted->Get<RigidBody>()->Velocity().z < 0; });
    ASSERT_TRUE(batted);
    EXPECT_NEAR(glm::length(batted->Get<RigidBody>()->Velocity()), 6.5f, .1f) << "the banana must leave a little faster than it came";
    const Ref<SceneObject> missed = Throw("tugin/Banana", {ShieldX() + 2.6f, .8f, 3}, {0, 0, 5});
    RunSeconds(1.5);
    EXPECT_FALSE(missed);
    EXPECT_EQ(Points(EPlayerTeam::One), 0);
}

TEST_F(TugInTest, MachineThrowsEvenlyToBothSides)
{
    Play("TugIn", ETheme::JUNGLE);
    std::vector<Ref<TugInBananaForce>> seen;
    float sum = 0; // metres to the right, of all bananas together
    for (const double until = now + 40; now < until; Run())
        for (const auto& banana : FindAll<TugInBananaForce>())
            if (const Vector3 place = banana->transform().Position(); std::abs(place.z) > 3 && !Contains(seen, banana)) {
                seen.push_back(banana);
                sum += place.x;
            }
    ASSERT_GT(seen.size(), 20u);
    EXPECT_NEAR(sum / seen.size(), 0, .4f);
}

TEST_F(TugInTest, PullingTogetherShowsRingsInBothColors)
{
    Begin();
    const auto isRinged = [](const Ref<TugNTugHandle>& grip) {
        return std::ranges::any_of(FindAll<ParticleSystem>(), [&](const Ref<ParticleSystem>& ring) {
            return ring->takesPlayerColor && ring->startColor == grip->Player()->avatarInfo->AvatarColor();
        });
    };
    Pull(shield->HandleLeft());
    RunSeconds(.6);
    EXPECT_FALSE(isRinged(shield->HandleLeft())) << "a player who pulls alone must get no ring";
    PullBoth();
    RunSeconds(.1);
    for (const auto& grip : {shield->HandleLeft(), shield->HandleRight()})
        EXPECT_TRUE(isRinged(grip));
    for (const auto& grip : {other->HandleLeft(), other->HandleRight()})
        EXPECT_FALSE(isRinged(grip)) << "a team that has not pulled must get no ring";
}

TEST_F(TugInTest, ReturnedBeehiveBurstsAndHoneySlowsBasketForAWhile)
{
    Begin();
    // Towards the inner part of the basket's pad.
    const auto hive = Throw("tugin/Beehive", {ShieldX() + 1.1f, .8f, 5}, {0, 0, 3})->Get<TugInBalloon>();
    WaitFor([&] { return hive->cachedRigidbody()->Velocity().z < 0; });
    EXPECT_FALSE(hive->CollidesWithCoopObject());
    WaitFor([&] { return hive->CollidesWithCoopObject(); });
    EXPECT_NEAR(hive->transform().Position().z, 0, .8f) << "the beehive must burst after crossing the middle";
    hive->transform().SetPosition({other->Body()->Position().x + 1.35f, .8f, -4});
    const auto drag = [&] { return other->Body()->drag; };
    const float usual = drag();
    const auto isOnFloor = [] { // whether there is honey on the floor
        const Bitmap floor = Find<PaintReceiver>()->PaintMap()->Read();
        return std::ranges::any_of(floor.pixels, [](uint8_t value) { return value > 0; });
    };
    WaitFor([&] { return drag() > usual; });
    EXPECT_GT(drag(), 2 * usual);
    RunSeconds(.1);
    EXPECT_TRUE(isOnFloor());
    WaitFor([&] { return !hive; });
    EXPECT_EQ(drag(), usual);
    EXPECT_FALSE(isOnFloor()) << "no honey may be left, even if a basket was in it while it splashed";
    EXPECT_EQ(Points(EPlayerTeam::Two), 0) << "a beehive must cost points only in the basket";
}

TEST_F(TugInTest, DisablingBasketInHoneyRestoresItsDrag)
{
    Begin();
    const float usual = other->Body()->drag;
    Throw("tugin/Beehive", other->Body()->Position(), {0, 0, .1f})->Get<TugInBalloon>()->Explode();
    WaitFor([&] { return other->Body()->drag > usual; });
    ASSERT_GT(other->Body()->drag, usual);
    other->Body()->object->SetActive(false);
    Run(2);
    EXPECT_EQ(other->Body()->drag, usual);
}

TEST_F(TugInTest, HoneyDisappearsCompletely)
{
    Begin();
    const auto honey = [] { // number of the floor's pixels with honey
        const Bitmap floor = Find<PaintReceiver>()->PaintMap()->Read();
        int count = 0;
        for (size_t i = 3; i < floor.pixels.size(); i += 4)
            count += floor.pixels[i] > 0;
        return count;
    };
    const auto hive = Throw("tugin/Beehive", {1, .8f, 0}, {0, 0, .1f})->Get<TugInBalloon>();
    hive->Explode();
    RunSeconds(1.5);
    EXPECT_GT(honey(), 4000);
    WaitFor([&] { return !hive; });
    EXPECT_EQ(honey(), 0);
}

TEST_F(TugInTest, BeehiveWorksWithoutHoneyOrAnimator)
{
    Write("templates/test/Hive", "from: tugin/Beehive\n/Looks: { Animator: none }\n/Honey: none\nTugInBalloon: { m_AreaLifeTime: 1 }");
    Begin();
    const auto hive = Throw("test/Hive", {1, .8f, 0}, {0, 0, .1f})->Get<TugInBalloon>();
    hive->Arm();
    hive->Explode();
    RunSeconds(1.2);
    EXPECT_FALSE(hive);
}

TEST_F(TugInTest, FreezeRayFreezesOnlyPlayersInItsLane)
{
    Begin(ETheme::ALIEN);
    const auto frozen = [] {
        std::vector<Ref<TugInPlayer>> players = FindAll<TugInPlayer>();
        std::erase_if(players, [](const auto& player) { return !player->IsFrozen(); });
        return players;
    };
    const Ref<TugNTugPlayer> inLane = shield->HandleLeft()->Player();
    const float lane = Find<FreezeRay>()->transform().Position().x, besideGrip = .95f; // `besideGrip`: metres from the grip to its ape
    const auto put = [](TugNTugCoopObject& shared, float leftGrip) {
        RigidBody& body = *shared.Body();
        body.kinematic = true; // otherwise its spring pulls it back before the ray comes
        body.transform().SetPosition(body.Position() + Right * (leftGrip - shared.HandleLeft()->transform().Position().x));
    };
    put(*shield, lane - besideGrip);
    put(*other, lane + 4);
    EXPECT_TRUE(frozen().empty());
    WaitFor([&] { return !frozen().empty(); });
    ASSERT_FALSE(frozen().empty());
    for (int i = 0; i < 50; ++i) { // meanwhile, the ray shoots at the other team, too
        for (const auto& player : frozen())
            EXPECT_EQ(player, inLane);
        RunSeconds(.1);
    }
    WaitFor([&] { return frozen().empty(); });
    EXPECT_TRUE(frozen().empty());
    for (const char* guid : {"a", "b", "c", "d"})
        EXPECT_EQ(Phone(guid).ActionButtonText, "CLIENT_CONTROLS_TUG") << "the button must say tug again after the ice has melted";
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);

    const Ref<SceneObject> beam = FindRecursive(Find<FreezeRay>()->transform(), "Beam")->object;
    WaitFor([&] { return beam->IsActive(); });
    ASSERT_TRUE(beam->IsActive());
    Find<GameStateBase>()->ChangeState(GameStateBase::GAME_RESULT);
    for (int i = 0; i < 180; ++i, Run())
        ASSERT_FALSE(beam->IsActive()) << "the ray must stay off after the game, frame " << i;
}
