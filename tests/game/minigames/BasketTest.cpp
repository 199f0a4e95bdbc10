#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"
#include "game/minigames/launch/basket/BasketCatchers.h"
#include "game/minigames/launch/basket/BasketMovers.h"
#include "game/minigames/launch/basket/BasketObjects.h"
#include "game/ui/host/UIServerGeneric.h"
#include "tests/game/framework/PlayersTest.h"
#include <sys/wait.h>
#include <unistd.h>

// The real hoop, with phones or AI players.
struct BasketTest : PlayersTest {
    explicit BasketTest(ETheme theme = ETheme::PIRATE, bool areAI = false)
    {
        JoinAll(areAI ? "abcd" : "ab", areAI);
        Play("Basket", theme);
        RunSeconds(.2);
    }
    BasketPlayer& Ape(const std::string& guid) { return *players->GetPlayerFromGuid<BasketPlayer>(guid); }
    int Points(const std::string& guid) { return manager->GetPlayerData(guid, true)->PointsCount(); }
    Vector3 CentreOf(const SceneObject& thing) { return thing.Get<Collider>()->WorldBounds().center; }

    // Shoots the ape, then moves it to `from`, flying at `speed`.
    void Throw(const std::string& guid, Vector3 from, Vector3 speed)
    {
        Press(guid);
        Run();
        Release(guid);
        RunSeconds(.1);
        Ape(guid).Puppet->TeleportTo(from,
                                     {.VelocityHandling = TeleportParams::EVelocityHandling::ResetVelocities, .AddedVelocity = speed});
    }
    bool ReturnsToStart(const std::string& guid)
    {
        return Until(
            [&] { return Ape(guid).IsInState(GolfShootingPlayer::SHOOTING_DIRECTION) && Ape(guid).MovableRoot()->Position().x < -3; },
            1500);
    }
};

struct HauntedBasketTest : BasketTest { // the web exists only in this world
    HauntedBasketTest() : BasketTest(ETheme::HAUNTED) {}
};

struct BasketAITest : BasketTest { // played by four AI players
    BasketAITest() : BasketTest(ETheme::PIRATE, true) {}
};

TEST_F(BasketTest, AimDotsLeadToArrowAndHideInFlight)
{
    const Transform& aim = *Ape("a").DirectionTrail();
    const auto arrow = FindAll<UIAimArrowControl>().front();
    const Vector2 start(arrow->transform().Find("Power")->Position()), dot(Camera::Main()->WorldToViewport(aim.Child(3)->Position()));
    EXPECT_LT(glm::distance(start, dot * Vector2(Display::size)), 100) << "pixels between the dots and the arrow's shaft";
    Throw("a", CentreOf(*Find<BasketScoreDetector>()->object), Vector3(0));
    EXPECT_FALSE(aim.object->IsActive());
    ASSERT_TRUE(ReturnsToStart("a"));
    EXPECT_TRUE(aim.object->IsActive());
}

TEST_F(BasketTest, ThrowAfterFidgetingDoesNotDependOnCosmeticRandomNumbers)
{
    const auto fly = [&] {
        RunSeconds(12.5); // by now, the ape has fidgeted twice, and its pose changes its flight
        Press("a");
        Run();
        Release("a");
        RunSeconds(1);
        return Ape("a").Puppet->Pelvis()->Position();
    };
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    const pid_t copy = fork(); // a copy of the game that continues from here with other cosmetic random numbers
    if (copy == 0) {
        alarm(60);
        Random::cosmetic = Random(7);
        const Vector3 place = fly();
        _exit(write(ends[1], &place, sizeof place) == sizeof place ? 0 : 1);
    }
    close(ends[1]);
    const Vector3 place = fly();
    Vector3 other(0);
    EXPECT_EQ(read(ends[0], &other, sizeof other), ssize_t(sizeof other));
    close(ends[0]);
    waitpid(copy, nullptr, 0);
    EXPECT_EQ(place, other);
}

TEST_F(BasketTest, HoldPromptStaysBrieflyAfterTappedShot)
{
    Throw("a", {-1.5f, 1.5f, 0}, Up * 9.f);
    EXPECT_TRUE(Ape("a").IsAskedToPress());
    RunSeconds(1.6);
    ASSERT_TRUE(Ape("a").IsInState(GolfShootingPlayer::IN_AIR));
    EXPECT_FALSE(Ape("a").IsAskedToPress()) << "the prompt would cover the player's dive";
    ASSERT_TRUE(ReturnsToStart("a"));
    EXPECT_TRUE(Ape("a").IsAskedToPress());
}

TEST_F(BasketTest, PlayerFallingThroughHoopScoresOncePerShot)
{
    const Vector3 hoop = CentreOf(*Find<BasketScoreDetector>()->object);
    Throw("a", hoop - Up * 2.2f, Up * 9.f);
    RunSeconds(.5);
    EXPECT_EQ(Points("a"), 0) << "flying up through the hoop must score nothing";
    ASSERT_TRUE(Until([&] { return Points("a") == 1; })) << "falling back through the hoop must score";
    EXPECT_FALSE(Ape("a").CanScore());
    ASSERT_TRUE(ReturnsToStart("a"));
    EXPECT_TRUE(Ape("a").CanScore());
    EXPECT_EQ(Points("a"), 1);
}

TEST_F(BasketTest, PlayerEnteringHoopFromSideOrBelowScoresNothing)
{
    const Vector3 hoop = CentreOf(*Find<BasketScoreDetector>()->object);
    const struct {
        const char* how;
        Vector3 from, speed;
    } misses[]{
        {"through the side of the net", {-2.2f, -1.2f, 0}, {11, 1, 0}},
        {"the head enters from below", {0, -2.2f, 0}, {0, 5, 0}},
    };
    for (const auto& [how, from, speed] : misses) {
        Throw("a", hoop + from, speed);
        ASSERT_TRUE(ReturnsToStart("a")) << how;
        EXPECT_EQ(Points("a"), 0) << how;
    }
}

TEST_F(BasketTest, NextScorerPushesPreviousOneOutOfNet)
{
    const Vector3 hoop = CentreOf(*Find<BasketScoreDetector>()->object);
    const auto isHeld = [&](const char* guid) { return Ape(guid).Puppet->IsInState(EBasePuppetState::Animated); };
    Throw("a", hoop + Up * 1.5f, -Up);
    ASSERT_TRUE(Until([&] { return Points("a") == 1; }));
    EXPECT_TRUE(isHeld("a"));
    Throw("b", hoop + Up * 1.5f, -Up * 6.f);
    ASSERT_TRUE(Until([&] { return Points("b") == 1; }));
    EXPECT_TRUE(isHeld("b"));
    EXPECT_FALSE(isHeld("a"));
    EXPECT_TRUE(ReturnsToStart("a"));
    EXPECT_TRUE(ReturnsToStart("b"));
}

TEST_F(BasketTest, PlayerInNetMovesWithHoop)
{
    const Ref<Transform> hoop = Find<BasketScoreDetector>()->transform().Parent();
    Throw("a", hoop->Position() + Up * 1.5f, -Up);
    ASSERT_TRUE(Until([&] { return Points("a") == 1; }));
    RunSeconds(.2);
    hoop->SetPosition(hoop->Position() - Right * 2.f);
    RunSeconds(.1);
    EXPECT_NEAR(Ape("a").MovableRoot()->Position().x, hoop->Position().x, .3f);
}

TEST_F(BasketTest, HoopRingIsDrawnAsFarForwardAsPlayerInNet)
{
    const Ref<Transform> hoop = Find<BasketScoreDetector>()->transform().Parent();
    const auto nearer = [](const SceneObject& thing) {
        return thing.InChildren<MeshRenderer>()->propertyBlock.Get<Vector4>("_DrawOffset");
    };
    Throw("a", hoop->Position() + Up * 1.5f, -Up);
    ASSERT_TRUE(Until([&] { return Points("a") == 1; }));
    Throw("b", hoop->Position(), Vector3(0));
    Run();
    EXPECT_GT(glm::length(nearer(*Ape("a").AvatarView->object)), .1f);
    EXPECT_EQ(nearer(*FindRecursive(*hoop, "Ring")->object), nearer(*Ape("a").AvatarView->object));
}

TEST_F(BasketTest, PlayerWaitingForShotIsHiddenAndIgnoresPresses)
{
    static std::string waiting;
    waiting.clear();
    BREvents::AddListener<GolfShootingPlayer::PlayerIsWaitingForShoot>([](const auto& event) { waiting += event.player->Guid(); });
    BasketPlayer& ape = Ape("a");
    const auto isThere = [&] { return ape.Puppet->Root()->object->IsActive(); };
    ape.ChangeState(GolfShootingPlayer::WAITING_FOR_SHOOT);
    EXPECT_EQ(waiting, "a");
    EXPECT_FALSE(isThere());
    EXPECT_NE(Phone("a").UIState.Value(), EnumValue(UIClientStates::ACTION_BUTTON));
    Press("a"), Release("a");
    RunSeconds(1);
    EXPECT_TRUE(ape.IsInState(GolfShootingPlayer::WAITING_FOR_SHOOT));
    ape.ShootPlayer();
    EXPECT_TRUE(isThere());
    EXPECT_TRUE(ape.IsInState(GolfShootingPlayer::IN_AIR));
    EXPECT_TRUE(ReturnsToStart("a"));
}

TEST_F(BasketTest, PlayerCanShootAgainAfterLanding)
{
    Throw("a", {-4.5f, 3.5f, 0}, -Up);
    ASSERT_TRUE(Until([&] { return Ape("a").IsInState(GolfShootingPlayer::SHOOTING_DIRECTION); }));
    Press("a");
    Run();
    Release("a");
    EXPECT_TRUE(Ape("a").IsInState(GolfShootingPlayer::IN_AIR));
    RunSeconds(.3);
    EXPECT_TRUE(Ape("a").IsInState(GolfShootingPlayer::IN_AIR)) << "the player must not land again at once";
}

TEST_F(BasketTest, BasketWithNutInBonusTimeIsWorthSix)
{
    const Ref<BasketObjectsReleaser> nuts = Find<BasketObjectsReleaser>();
    for (int i = 0; i < 2; ++i)
        nuts->OnTriggerEnter(*Ape("a").PlayerTrigger);
    EXPECT_EQ(Ape("a").CurrentItems().size(), 1) << "a player must carry at most one nut";
    BREvents::Raise(OnActivateBonusMode{.PlayerGuid = "a"});
    Ape("a").Score(BasketPlayer::EScoreType::THE_BASKET, Find<BasketScoreDetector>()->object, -1);
    EXPECT_EQ(Points("a"), 6);
    EXPECT_FALSE(Ape("a").HasAnyItem());
    nuts->OnTriggerEnter(*Ape("a").PlayerTrigger);
    EXPECT_FALSE(Ape("a").HasAnyItem()) << "the player must get no other nut before returning to the start";
    EXPECT_FALSE(Ape("a").CanAttachItem(*New<SceneObject>("Nut")->Add<AttachableItem>()))
        << "the player must not even get one from another player";
}

TEST_F(BasketTest, NutCannotBeStolenAfterTimeIsUp)
{
    const auto steals = [&](const char* thief, const char* owner) {
        const Ref<AttachableItem> nut = Ape(owner).CurrentItems().at(0);
        Ape(thief).Puppet->SetRagdollLayer(Layer("GamePlayer")); // as in flight
        nut.As<StickyItem>()->OnTriggerEnter(*Ape(thief).MovableRoot()->object->Get<Collider>());
        return Ape(thief).HasAnyItem();
    };
    Find<BasketObjectsReleaser>()->OnTriggerEnter(*Ape("a").PlayerTrigger);
    RunSeconds(1.1); // until then, nobody can steal it
    EXPECT_TRUE(steals("b", "a"));
    const Ref<GameStateBase> game = Find<GameStateBase>();
    RunSeconds(game->GameTimeLeft());
    ASSERT_TRUE(Until([&] { return game->IsTimeUp(); }));
    EXPECT_FALSE(steals("a", "b"));
}

TEST_F(BasketTest, LastTakenNutRegrowsFirst)
{
    const Ref<BasketObjectsReleaser> nuts = Find<BasketObjectsReleaser>();
    const auto hanging = [&] {
        std::string all;
        for (const char* name : {"Nut 1", "Nut 2", "Nut 3", "Nut 4"})
            all += FindRecursive(nuts->transform(), name)->object->IsActive() ? name[4] : '-';
        return all;
    };
    nuts->OnTriggerEnter(*Ape("a").PlayerTrigger);
    nuts->OnTriggerEnter(*Ape("b").PlayerTrigger);
    EXPECT_EQ(hanging(), "--34");
    RunSeconds(8.5);
    EXPECT_EQ(hanging(), "-234");
    RunSeconds(8.5);
    EXPECT_EQ(hanging(), "1234");
}

TEST_F(BasketTest, EachItemReleaserTypeGivesAndRespawnsItemsInItsOrder)
{
    struct {
        const char *kind, *fields, *steps;
        std::vector<std::string> expected;
    } cases[]{
        {"ItemReleaser",
         "m_ItemType: StickyScoreAddition, ",
         "take take take wait wait wait take wait",
         {"-23", "--3", "---", "1--", "12-", "123", "-23", "123"}},
        {"BasketObjectsReleaser",
         "",
         "take take take wait take wait wait wait take wait",
         {"-23", "--3", "---", "--3", "---", "--3", "-23", "123", "-23", "-23"}},
    };
    for (const auto& [kind, fields, steps, expected] : cases) {
        const std::string name = std::string("test/") + kind;
        Write("templates/" + name,
              std::string(kind) + ": { " + fields + "m_ObjectsBuffer: [/1, /2, /3], m_TimeToRespawn: 1 }\n/1:\n/2:\n/3:");
        const auto releaser = Instantiate(Resources::Load<SceneObject>(name), {0, 40, 0}, Quaternion(1, 0, 0, 0))->Get<ItemReleaser>();
        std::istringstream words(steps);
        std::vector<std::string> left;
        for (std::string step; words >> step;) {
            if (step == "take") {
                Ape("a").RemoveAllItems();
                releaser->OnTriggerEnter(*Ape("a").PlayerTrigger);
                EXPECT_TRUE(Ape("a").HasTypeOfItem(ItemType::StickyScoreAddition));
            } else
                RunSeconds(1.1);
            left.emplace_back();
            for (const char* one : {"1", "2", "3"})
                left.back() += releaser->transform().Find(one)->object->IsActive() ? *one : '-';
        }
        EXPECT_EQ(left, expected) << kind;
        Destroy(*releaser->object);
    }
}

TEST_F(HauntedBasketTest, WebCatchesPlayerAndReleasesThemAgain)
{
    const Ref<BasketStickyWeb> web = Find<BasketStickyWeb>();
    const auto fallIntoIt = [&] { Throw("a", web->transform().Position() + Up * 3.f, -Up); };
    const auto isStuck = [&] {
        return Ape("a").IsInState(GolfShootingPlayer::SHOOTING_DIRECTION) && Ape("a").MovableRoot()->Position().x > 3;
    };
    fallIntoIt();
    ASSERT_TRUE(Until(isStuck));
    Press("a");
    Run();
    Release("a");
    RunSeconds(.3);
    Ape("a").Puppet->TeleportTo(web->transform().Position() + Up * 2.f, {});
    RunSeconds(.5);
    EXPECT_FALSE(isStuck()) << "the web must not catch the same player again at once";

    ASSERT_TRUE(ReturnsToStart("a"));
    RunSeconds(2);
    fallIntoIt();
    ASSERT_TRUE(Until(isStuck));
    RunSeconds(2.5);
    EXPECT_TRUE(isStuck());
    EXPECT_TRUE(ReturnsToStart("a")) << "the web must release players who do not press";

    RunSeconds(2);
    fallIntoIt();
    ASSERT_TRUE(Until(isStuck));
    Press("a");
    RunSeconds(1.4);
    Release("a");
    EXPECT_TRUE(Until([&] { return Points("a") == 1; })) << "a shot with a full meter must reach the hoop";
}

TEST_F(BasketTest, HookHoldsOnePlayerAndTapThrowsThemIntoHoop)
{
    const Vector3 hook = CentreOf(*Find<BasketHangShootTrigger>()->object);
    const auto hangs = [&](const char* guid) { return Ape(guid).Puppet->IsInState(EBasePuppetState::Hanging); };
    Throw("a", hook - Up * .8f, Up);
    ASSERT_TRUE(Until([&] { return hangs("a"); }));
    Throw("b", hook - Up * .8f, Up);
    RunSeconds(.5);
    EXPECT_TRUE(hangs("a"));
    EXPECT_FALSE(hangs("b"));
    ASSERT_TRUE(ReturnsToStart("b"));
    ASSERT_TRUE(Ape("a").IsInState(GolfShootingPlayer::SHOOTING_DIRECTION));
    Press("a");
    Run();
    Release("a");
    EXPECT_TRUE(Until([&] { return Points("a") == 1; }));
}

TEST_F(BasketTest, HookIgnoresPlayerFallingIntoHoop)
{
    const Vector3 hoop = CentreOf(*Find<BasketScoreDetector>()->object);
    for (int throws = 1; throws <= 4; ++throws) { // the hook's arms are in another position each time
        Throw("a", hoop + Up * 1.5f, -Up);
        ASSERT_TRUE(Until([&] { return Points("a") == throws; })) << throws;
        ASSERT_TRUE(ReturnsToStart("a"));
    }
}

TEST_F(BasketTest, CatcherDropsPlayerWhenDisabledOrDestroyed)
{
    constexpr Vector3 place{6, 3, 0};
    for (const auto& [kind, from] : {std::pair("basket/Hook", -.8f), std::pair("basket/Web", 3.f)}) {
        const Ref<SceneObject> catcher = Instantiate(Resources::Load<SceneObject>(kind), place, Quaternion(1, 0, 0, 0));
        for (const bool forGood : {false, true}) {
            catcher->SetActive(true);
            Throw("a", place + Up * from, -Up * from);
            ASSERT_TRUE(Until([&] { return Ape("a").IsInState(GolfShootingPlayer::SHOOTING_DIRECTION); }));
            ASSERT_GT(Ape("a").MovableRoot()->Position().x, 3) << kind << (forGood ? " before it is destroyed" : " before it is disabled");
            errors.clear();
            if (forGood)
                Destroy(catcher);
            else
                catcher->SetActive(false);
            RunSeconds(.2);
            EXPECT_LT(Ape("a").MovableRoot()->Velocity().y, -1) << kind << (forGood ? " destroyed" : " disabled");
            ASSERT_TRUE(ReturnsToStart("a")) << kind << (forGood ? " destroyed" : " disabled");
            RunSeconds(1);
            EXPECT_EQ(errors, std::vector<std::string>()) << kind << (forGood ? " destroyed" : " disabled");
        }
    }
}

TEST_F(BasketTest, DisabledHookDropsPlayerAndForgetsNearbyOnes)
{
    Write("templates/test/Hook",
          "SphereCollider: { trigger: yes, radius: .8 }\nBasketHangTrigger: { m_PinToHang: /Pin }\n/Pin: { Joint: }");
    constexpr Vector3 place{6, 6, 0};
    const auto hangs = [&] { return Ape("a").Puppet->IsInState(EBasePuppetState::Hanging); };
    for (const char* kind : {"basket/Hook", "test/Hook"}) // players can aim from the first one, but not from the second
        for (const float after : {0.f, 3.f}) {
            const Vector3 home = Ape("a").MovableRoot()->Position();
            const Ref<SceneObject> hook = Instantiate(Resources::Load<SceneObject>(kind), home, Quaternion(1, 0, 0, 0));
            RunSeconds(.1);
            hook->SetActive(false);
            Throw("a", place, Vector3(0));
            hook->transform().SetPosition(place + Vector3(2.2f, 0, 0));
            hook->SetActive(true);
            RunSeconds(.1);
            EXPECT_FALSE(hangs()) << kind << " is too far away";

            hook->transform().SetPosition(Ape("a").MovableRoot()->Position() + Up * .8f);
            ASSERT_TRUE(Until(hangs)) << kind;
            RunSeconds(after);
            ASSERT_TRUE(hangs()) << kind;
            hook->SetActive(false);
            RunSeconds(.4);
            EXPECT_LT(Ape("a").MovableRoot()->Velocity().y, -3) << kind << " after " << after;
            EXPECT_TRUE(ReturnsToStart("a")) << kind << " after " << after;
            Destroy(hook);
        }
}

TEST_F(BasketTest, RockSinksUntilPlayerLandsOnAnotherOne)
{
    const std::string rock = "{ at: %s 1 0, turn: 0 0 30, CollisionEventSender: , BoxCollider: { trigger: yes }, "
                             "BasketShootingPlayerMover: { m_CollisionSender: . } }\n";
    Write("templates/test/Rocks", "BasketUnstableGround:\n/One: " + std::string(rock).replace(rock.find("%s"), 2, "0") +
                                      "/Two: " + std::string(rock).replace(rock.find("%s"), 2, "3"));
    const Ref<SceneObject> rocks = Instantiate(Resources::Load<SceneObject>("test/Rocks"), {0, 40, 0}, Quaternion(1, 0, 0, 0));
    const auto movers = rocks->AllInChildren<BasketShootingPlayerMover>();
    const auto land = [&](const char* guid, int on) {
        movers[on]->object->Get<CollisionEventSender>()->OnTriggerEnter(*Ape(guid).PlayerTrigger);
    };
    using enum BasketShootingPlayerMover::EShootingMoverState;
    land("a", 0);
    RunSeconds(.5);
    EXPECT_TRUE(movers[0]->IsInState(Loaded));
    const Vector3 sunk = movers[0]->transform().LocalPosition() - Up;
    EXPECT_LT(sunk.y, 0);
    EXPECT_NEAR(glm::dot(Normalize(sunk), movers[0]->transform().Up()), -1, .001) << "the rock must sink along its own axis";
    land("b", 1);
    EXPECT_TRUE(movers[0]->IsInState(Shoot));
    EXPECT_TRUE(Until([&] { return Ape("a").IsInState(GolfShootingPlayer::IN_AIR); }));
    EXPECT_TRUE(Ape("b").IsInState(GolfShootingPlayer::SHOOTING_DIRECTION));
    movers[1]->object->Get<CollisionEventSender>()->OnTriggerExit(*Ape("b").PlayerTrigger);
    EXPECT_TRUE(movers[1]->IsInState(Default)) << "no player is on the rock";
}

TEST_F(BasketAITest, HighestAIPlayerDoesNotShootTooSteeply)
{
    const auto ape = std::ranges::max(players->Players(), {}, [](const Ref<ServerPlayer>& one) {
                         return one->transform().Position().y;
                     }).As<BasketPlayer>();
    ape->SetupAim(Up, {-55, -20}); // degrees; most of these directions are too steep
    ASSERT_TRUE(Until([&] { return ape->IsInState(GolfShootingPlayer::SHOOTING_POWER); }));
    EXPECT_GT(Angle(ape->DirectionTrail()->Up(), Up), 40);
}
