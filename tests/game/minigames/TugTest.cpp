#include "game/characters/PlayerAvatarView.h"
#include "game/level/triggers/ObjectActions.h"
#include "game/minigames/tug/pong/PongCourt.h"
#include "game/minigames/tug/TugNTugBall.h"
#include "game/minigames/tug/TugNTugCoopObjectRespawner.h"
#include "game/minigames/tug/TugNTugParts.h"
#include "TugLevel.h"

struct TugTest : TugLevel {
    using Rules = TugNTugRules;
    Ref<PongRules> rules;
    PongRules usual;
    Ref<PongBallForce> ball;

    TugTest()
    {
        EnabledGames::ReloadInstance();
        rules = EnabledGames::Instance()->GetMinigame("Pong").gameRules.As<PongRules>();
    }

    void Begin()
    {
        Play("Pong", ETheme::JUNGLE);
        Find<PongServerSceneContext>()->transform().Find("Middle")->object->SetActive(false); // so that nothing is in the ball's way
        WaitFor([&] { return bool(ball = Find<PongBallForce>()); });
        WaitFor([&] { return ball->IsMoving(); });
        ASSERT_TRUE(ball) << testing::PrintToString(errors);
    }
    void HoldBall() const { ball->cachedRigidbody()->kinematic = true; }
    void Throw(Vector3 place, Vector3 speed) const
    {
        ball->cachedRigidbody()->kinematic = false;
        ball->transform().SetPosition(place);
        ball->cachedRigidbody()->SetVelocity(speed);
    }
};

TEST_F(TugTest, PlayerSignIsShownUntilFirstTap)
{
    Play("Pong", ETheme::JUNGLE);
    Run();
    EXPECT_TRUE(HasSign(*shield->HandleLeft()->Player()));
    Pull(shield->HandleLeft());
    Release(shield->HandleLeft()->Player()->Guid()); // so short that press and release come in one frame
    Run();
    EXPECT_FALSE(HasSign(*shield->HandleLeft()->Player()));
    EXPECT_TRUE(HasSign(*shield->HandleRight()->Player())) << "the other player must keep their own sign";
    for (const bool hasButton : {false, true}) {
        shield->HandleRight()->Player()->ShowActionButton(hasButton);
        Run();
        EXPECT_EQ(HasSign(*shield->HandleRight()->Player()), hasButton);
    }
}

TEST_F(TugTest, TapPullsShieldEquallyFarAtAnyFrameRate)
{
    Begin();
    HoldBall();
    const float middle = ShieldX();
    for (const double frame : {1 / 60., 1 / 30., 1 / 20.}) {
        for (const bool isRight : {false, true}) {
            float farthest = 0;
            Pull(isRight ? shield->HandleRight() : shield->HandleLeft());
            for (double passed = 0; passed < 3; passed += frame) {
                Run(1, frame);
                farthest = std::max(farthest, (ShieldX() - middle) * (isRight ? -1.f : 1.f));
            }
            EXPECT_NEAR(farthest, 1.2f, .1f);
            EXPECT_NEAR(ShieldX(), middle, .02f);
        }
    }
}

TEST_F(TugTest, PullingTogetherHoldsShieldAndRaisesEvents)
{
    Begin();
    HoldBall();
    static std::string told;
    told.clear();
    const auto hear = [&]<class Event>(const char* word, Event) {
        BREvents::AddListener<Event>([word](const Event& event) { told += event.Team == EPlayerTeam::One ? word : ""; });
    };
    hear("left ", TugNTugCoopLeftStart());
    hear("both ", TugNTugCoopDisputedStart());
    hear("left- ", TugNTugCoopLeftEnd());
    hear("still ", TugNTugCoopStillStart());
    const float from = ShieldX();
    PullBoth();
    RunSeconds(.6);
    EXPECT_EQ(told, "left both left- still left- ");
    EXPECT_NEAR(ShieldX(), from, .1f);
}

TEST_F(TugTest, PullingShieldUsesNoGameRandomNumbers)
{
    Begin();
    HoldBall();
    const uint64_t next = Random(Random::game).Next();
    Pull(shield->HandleLeft());
    RunSeconds(1);
    PullBoth();
    RunSeconds(1);
    EXPECT_EQ(Random(Random::game).Next(), next);
}

TEST_F(TugTest, ShieldPowersUpBallWhenBothPullAroundHit)
{
    Begin();
    const float normal = rules->BallShieldNormal, strong = rules->BallShieldDisputed; // metres per second
    const auto isCloudy = [] {
        return std::ranges::any_of(FindAll<RididiParticleSystem>(), [](const Ref<RididiParticleSystem>& effect) {
            return effect->object->name.starts_with("PRT_Omni_Explosion_Toony");
        });
    };
    const struct {
        const char* what;
        double before, after; // seconds from the press to the hit, or from the hit to the press
        float faster;
        bool burns, isQuarrel = false;
    } cases[]{{"nobody pulls", 0, 0, normal, false},
              {"both at once", .12, 0, strong, true},
              {"both too early", .6, 0, normal, false, true},
              {"both as they see the hit", 0, .25, normal + strong, true},
              {"both too late", 0, .45, normal, false, true}};
    for (const auto& c : cases) {
        constexpr float speed = 8, gap = .34f + .42f; // `gap`: metres from the rail at which the ball touches the shield
        HoldBall();
        RunSeconds(3);
        const double flight = std::max(.3, c.before + .05);
        Throw({ShieldX(), .5f, ShieldZ() - gap - speed * static_cast<float>(flight)}, {0, 0, speed});
        RunSeconds(flight - c.before);
        if (c.before > 0) {
            PullBoth();
            Run(4);
            EXPECT_EQ(isCloudy(), c.isQuarrel) << c.what;
        }
        WaitFor([&] { return ball->cachedRigidbody()->Velocity().z < 0; });
        RunSeconds(c.after);
        if (c.after > 0)
            PullBoth();
        Run(4);
        EXPECT_TRUE(c.isQuarrel || !isCloudy()) << c.what;
        EXPECT_NEAR(glm::length(ball->cachedRigidbody()->Velocity()), speed + c.faster, .1f) << c.what;
        EXPECT_EQ(ball->object->Get<TugNTugBall>()->IsPoweredUp(), c.burns) << c.what;
    }
}

TEST_F(TugTest, GoalScoresForBothPlayersAndConcedingTeamServes)
{
    Begin();
    const Ref<PongBallForce> first = ball;
    Throw({-3, .5f, 8}, {0, 0, 12});
    WaitFor([&] { return !first; });
    EXPECT_EQ(Points(EPlayerTeam::Two), 2);
    EXPECT_EQ(Points(EPlayerTeam::One), 0);
    WaitFor([&] { return bool(ball = Find<PongBallForce>()); });
    EXPECT_GT(ball->transform().Position().z, 4) << "the team that let the ball in must serve";
    RunSeconds(1.2);
    EXPECT_LT(ball->transform().Position().z, 4);
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(TugTest, GoalAfterTimeIsUpDoesNotCount)
{
    static std::vector<EPlayerTeam> winners;
    winners.clear();
    BREvents::AddListener<OnTeamWonEvent>([](const auto& event) { winners.push_back(event.Winner); });
    Begin();
    HoldBall();
    Find<UIServerGeneric>()->HideServerUI(false);
    const auto player = shield->HandleLeft()->Player();
    while (player->CanScore())
        RunSeconds(.1);
    const Ref<PongBallForce> last = ball;
    Throw({-3, .5f, 8}, {0, 0, 12});
    WaitFor([&] { return !last; });
    EXPECT_TRUE(std::ranges::none_of(FindAll<PlainLabel>(), [](const Ref<PlainLabel>& label) { return label->Text() == "Goal!"; }));
    EXPECT_EQ(winners, std::vector{EPlayerTeam::None}) << "a draw must raise the event, too";
}

TEST_F(TugTest, GoalAndWinnerEventsAreRaisedOnce)
{
    static std::vector<EPlayerTeam> scorers, winners;
    scorers.clear(), winners.clear();
    BREvents::AddListener<OnTeamScoredEvent>([](const auto& event) { scorers.push_back(event.Team); });
    BREvents::AddListener<OnTeamWonEvent>([](const auto& event) { winners.push_back(event.Winner); });
    Begin();
    HoldBall();
    while (Find<GameStateBase>()->GameTimeLeft() > 0)
        RunSeconds(.1);
    EXPECT_TRUE(winners.empty());
    Throw({-3, .5f, 8}, {0, 0, 12});
    RunSeconds(5);
    EXPECT_EQ(scorers, std::vector{EPlayerTeam::Two});
    EXPECT_EQ(winners, std::vector{EPlayerTeam::Two});
}

TEST_F(TugTest, PauseStopsCelebrationOfLastGoal)
{
    Begin();
    HoldBall();
    const Ref<GameStateBase> game = Find<GameStateBase>();
    while (game->GameTimeLeft() > 0)
        RunSeconds(.1);
    Throw({-3, .5f, 8}, {0, 0, 12});
    WaitFor([] { return Points(EPlayerTeam::Two) > 0; });
    RunSeconds(1.7);
    BRTimeManager::Instance()->SetPaused(true, true);
    RunSeconds(3);
    EXPECT_FALSE(game->IsTimeUp());
    BRTimeManager::Instance()->SetPaused(false, true);
    RunSeconds(1);
    EXPECT_TRUE(game->IsTimeUp());
}

TEST_F(TugTest, NewBallReplacesOneDestroyedInGoal)
{
    Begin();
    Throw({-3, .5f, 8}, {0, 0, 12});
    WaitFor([] { return Points(EPlayerTeam::Two) > 0; });
    Destroy(ball->object);
    WaitFor([] { return !Find<PongBallForce>(); });
    WaitFor([] { return bool(Find<PongBallForce>()); });
    EXPECT_TRUE(Find<PongBallForce>());
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(TugTest, PlayersRemainAfterTheirShieldIsDestroyed)
{
    Begin();
    const std::string left = shield->HandleLeft()->Player()->Guid();
    errors.clear();
    DestroyGameObjectAction& takesAway = *New<SceneObject>("Takes away")->Add<DestroyGameObjectAction>();
    FindField(takesAway, "m_DestroyTriggeringObject").As<bool>() = true;
    takesAway.PerformAction(shield->Body()->object);
    Run(2);
    Press(left), Release(left);
    Find<ServerPlayerManager>()->SetControlledByAI(left, true);
    RunSeconds(2);
    EXPECT_EQ(Find<TugNTugServerSceneContext>()->TugNTugCoopObjects(), std::vector{other});
    Destroy(other->Body()->object, .1f);
    RunSeconds(.2);
    for (const Ref<ServerPlayer>& player : Find<ServerPlayerManager>()->Players())
        EXPECT_TRUE(player && player->AvatarWidget && player->object->InParents<TugNTugServerSceneContext>());
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(TugTest, BallStuckBetweenShieldAndWallIsServedAgain)
{
    Begin();
    HoldBall();
    for (int i = 0; i < 8; ++i) {
        RunSeconds(.42);
        Pull(shield->HandleLeft());
    }
    RunSeconds(.25); // now the shield is as far to the side as it gets
    const Ref<PongBallForce> first = ball;
    Throw({3.64f, .5f, ShieldZ() + .55f}, {3, 0, 8});
    WaitFor([&] { return !first; });
    RunSeconds(.5);
    ball = Find<PongBallForce>();
    ASSERT_TRUE(ball);
    EXPECT_NE(ball, first);
    EXPECT_EQ(Points(EPlayerTeam::Two), 0);
}

TEST_F(TugTest, RespawnedPlayerReturnsToTheirGrip)
{
    Begin();
    HoldBall();
    const auto grip = shield->HandleLeft();
    const auto player = grip->Player();
    Pull(grip);
    RunSeconds(.2);
    ASSERT_GT(ShieldX(), .5f);
    player->Respawn();
    RunSeconds(3);
    EXPECT_LT(glm::distance(player->transform().Position(), grip->transform().Position()), .1f);
    EXPECT_TRUE(player->AvatarView->RenderersEnabled());
    Pull(grip);
    RunSeconds(.2);
    EXPECT_GT(ShieldX(), .5f);
}

TEST_F(TugTest, ShieldCanBePushedAndRespawnedWithoutPlayers)
{
    Begin();
    HoldBall();
    const Vector3 place = shield->Body()->Position();
    shield->Body()->SetVelocity({-5, 0, 0});
    shield->AddForce({3, 0, 0}, ForceMode::VelocityChange, true);
    Run();
    EXPECT_GT(shield->Body()->Velocity().x, 2) << "the push must replace the earlier speed";
    const std::string left = shield->HandleLeft()->Player()->Guid();
    Press(left);
    Find<TugNTugCoopObjectRespawner>()->RespawnObjects();
    EXPECT_LT(glm::distance(shield->Body()->Position(), place), .01f);
    EXPECT_TRUE(shield->Players().empty());
    for (const char* guid : {"a", "b", "c", "d"})
        Press(guid);
    RunSeconds(1);
    EXPECT_LT(glm::distance(shield->Body()->Position(), place), .01f);
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

struct TugOnTheGroundTest : TugTest {
    TugOnTheGroundTest()
    {
        rules->GroundLayer = LayerMask::Of({"GameplayGround"});
        Write("templates/test/Sled", "from: pong/Goal shield\n+TugNTugGrounded:");
        Write("templates/test/Ground", "layer: GameplayGround\nBoxCollider: { size: 20 1 2, material: { friction: 0 } }");
        Write("scenes/Pong_jungle_server",
              "from: Pong_server\n/Pong: { /Court: { /Shields: { TugNTugCoopObjectRespawner: { m_CoopObjectPrefab: test/Sled } } } }");
        Play("Pong", ETheme::JUNGLE);
        WaitFor([&] { return bool(ball = Find<PongBallForce>()); });
        Destroy(ball->object);
    }
};

TEST_F(TugOnTheGroundTest, SledCanBePulledOnlyOnGround)
{
    const auto pulls = [&] { // metres
        RunSeconds(2);
        const float from = ShieldX();
        Pull(shield->HandleLeft());
        RunSeconds(.25);
        return ShieldX() - from;
    };
    EXPECT_NEAR(pulls(), 0, .05f);
    const auto below = [this](float towardsApes) { // metres
        const float side = shield->HandleLeft()->transform().Position().z > shield->Body()->Position().z ? 1 : -1;
        return shield->Body()->Position() + Vector3(0, -.49f, side * towardsApes);
    };
    const Ref<SceneObject> ground = Instantiate(Resources::Load<SceneObject>("test/Ground"), below(.5f), Quaternion(1, 0, 0, 0));
    EXPECT_GT(pulls(), .5f);
    ground->transform().SetPosition(below(1.25f));
    EXPECT_GT(pulls(), .5f) << "the players still stand on the ground";
    Destroy(ground);
    EXPECT_NEAR(pulls(), 0, .05f);
}

// Other ways in which a shared object can move. Games choose one by their rules.
struct TugStyle : TugTest {
    TugStyle()
    {
        usual.Controls = rules->Controls;
        usual.CannotPressWhenOtherPlayerPressesDelay = rules->CannotPressWhenOtherPlayerPressesDelay;
    }
    ~TugStyle() override
    {
        rules->Controls = usual.Controls;
        rules->CannotPressWhenOtherPlayerPressesDelay = usual.CannotPressWhenOtherPlayerPressesDelay;
        rules->Style = usual.Style;
        rules->MovementType = usual.MovementType;
        rules->PlayerSpeedDecay = {};
    }
};

TEST_F(TugStyle, AIPlayerLetsHumanPartnerPullFirst)
{
    rules->CannotPressWhenOtherPlayerPressesDelay = 1.5f; // seconds
    Begin();
    HoldBall();
    ball->transform().SetPosition({ShieldX() + 2.5f, .5f, ShieldZ() - 5}); // so that the player at the left grip wants to pull
    const std::string disconnected = shield->HandleLeft()->Player()->Guid();
    static int presses;
    BREvents::AddListener<GubboButtonDownMessageEvent>([=](const auto& event) { presses += event.PlayerGuid == disconnected; });
    Find<ServerPlayerManager>()->SetControlledByAI(disconnected, true);
    RunSeconds(5);
    EXPECT_GT(presses, 2);
    // Otherwise both would pull at once, which sets no direction.
    WaitFor([&] { return shield->State() == TugNTugCoopObject::EState::STILL; });
    Pull(shield->HandleRight());
    Run(2);
    presses = 0;
    RunSeconds(1.3);
    EXPECT_EQ(presses, 0);
}

TEST_F(TugStyle, ReleasedShieldGlidesAccordingToMovementType)
{
    rules->Controls = Rules::ControlScheme::HOLD;
    rules->PlayerSpeedDecay = ValueCurve::Linear(0, 2, 1, 2);
    Begin();
    HoldBall();
    using enum Rules::MovementControl;
    for (const auto& [control, glides] : {std::pair{TotalControl, false}, {OnlySpeedControl, true}, {FullSlide, true}}) {
        rules->MovementType = control;
        const std::string player = shield->HandleLeft()->Player()->Guid();
        Press(player);
        RunSeconds(.4);
        Release(player);
        RunSeconds(.5);
        EXPECT_EQ(glm::length(shield->MovementSpeed()) > .1f, glides) << static_cast<int>(control);
    }
}

TEST_F(TugStyle, VeryShortHoldStillPullsShield)
{
    rules->Controls = Rules::ControlScheme::HOLD;
    Begin();
    HoldBall();
    const float from = ShieldX();
    const std::string player = shield->HandleLeft()->Player()->Guid();
    Press(player), Release(player); // both before the next physics step
    RunSeconds(.5);
    EXPECT_GT(ShieldX() - from, .05f);
}

TEST_F(TugStyle, FrozenPlayerStopsPulling)
{
    rules->Controls = Rules::ControlScheme::HOLD;
    Begin();
    HoldBall();
    const auto player = shield->HandleLeft()->Player();
    Press(player->Guid());
    Run(5);
    ASSERT_EQ(shield->State(), TugNTugCoopObject::EState::LEFT);
    player->HitByFreezeRay();
    Run(5);
    EXPECT_EQ(shield->State(), TugNTugCoopObject::EState::STILL);
}

TEST_F(TugStyle, PlayerForcedToReleaseHasNoButton)
{
    rules->Controls = Rules::ControlScheme::HOLD;
    Begin();
    HoldBall();
    const auto player = shield->HandleLeft()->Player();
    Press(player->Guid());
    Run(5);
    ASSERT_EQ(shield->State(), TugNTugCoopObject::EState::LEFT);
    player->Release();
    Run(5);
    EXPECT_EQ(shield->State(), TugNTugCoopObject::EState::STILL);
    EXPECT_NE(Phone(player->Guid()).UIState.Value(), EnumValue(UIClientStates::ACTION_BUTTON));
}

TEST_F(TugStyle, PlayerInResultsCannotBeFrozen)
{
    Begin();
    const auto player = shield->HandleLeft()->Player();
    player->ChangeState(ServerPlayer::EState::RESULT);
    Press(player->Guid());
    Run(2);
    player->HitByFreezeRay();
    EXPECT_FALSE(player->IsFrozen());
}

TEST_F(TugStyle, HeldShieldIsStrongUntilOnePlayerReleases)
{
    rules->Controls = Rules::ControlScheme::HOLD;
    Begin();
    constexpr float speed = 8;
    const std::string left = shield->HandleLeft()->Player()->Guid(), right = shield->HandleRight()->Player()->Guid();
    for (const bool letsGo : {false, true}) {
        HoldBall();
        RunSeconds(1);
        Throw({ShieldX(), .5f, ShieldZ() - 3}, {0, 0, speed});
        Press(left), Press(right);
        Run(5);
        if (letsGo)
            Release(left);
        WaitFor([&] { return ball->cachedRigidbody()->Velocity().z < 0; });
        Run(2);
        const float faster = letsGo ? rules->BallShieldNormal : rules->BallShieldDisputed;
        EXPECT_NEAR(glm::length(ball->cachedRigidbody()->Velocity()), speed + faster, .1f);
        Release(left), Release(right);
    }
}

TEST_F(TugStyle, PullingInWobbleStyleRotatesShieldAroundPartner)
{
    rules->Style = Rules::GameStyle::Wobble;
    Begin();
    shield->Body()->object->Get<TugNTugSpring>()->SetEnabled(false); // this spring is only for shields on rails
    const Ref<RigidBody> partner = shield->HandleRight()->Player()->Puppet->Pelvis();
    const Vector3 from = partner->Position(), own = shield->HandleLeft()->transform().Position();
    Pull(shield->HandleLeft());
    RunSeconds(.5);
    EXPECT_GT(glm::distance(shield->HandleLeft()->transform().Position(), own), .3f);
    EXPECT_LT(glm::distance(partner->Position(), from), .3f);

    shield->HandleLeft()->Player()->HitByFreezeRay();
    RunSeconds(2);
    const Vector3 before = shield->HandleLeft()->transform().Position();
    Pull(shield->HandleLeft());
    RunSeconds(.5);
    EXPECT_GT(glm::distance(shield->HandleLeft()->transform().Position(), before), .3f)
        << "the player must be able to pull again after the ice has melted";
}

// The lesson, with some phones, and AI players for the remaining places.
struct TugSchool : PlayersTest {
    void Begin(int phones)
    {
        ServerPrefs::Instance().TutorialMode = ETutorialMode::On;
        for (const char* guid : {"a", "b", "c", "d"})
            Join(guid)->IsAI = phones-- <= 0;
        OpenLevel("TutTugNTug", ETheme::TUTORIAL);
        errors.clear();
    }
    double SecondsUntilItIsOver()
    {
        const double from = now;
        while (now < from + 60 && flow->GetActiveGame().levelName == "TutTugNTug")
            Run();
        return now - from;
    }
};

TEST_F(TugSchool, TwoHumanPlayersShareShieldAndFinishLesson)
{
    Begin(2);
    RunSeconds(3);
    const auto shields = Find<TugNTugServerSceneContext>()->TugNTugCoopObjects();
    const auto shield = shields[shields[0]->HandleLeft()->Player()->playerData->IsAI];
    EXPECT_FALSE(shield->HandleLeft()->Player()->playerData->IsAI);
    EXPECT_FALSE(shield->HandleRight()->Player()->playerData->IsAI);
    const float from = shield->Body()->Position().x;
    Press(shield->HandleLeft()->Player()->Guid());
    RunSeconds(.4);
    EXPECT_GT(std::abs(shield->Body()->Position().x - from), .5f);
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
    EXPECT_LT(SecondsUntilItIsOver(), 32);
}

TEST_F(TugSchool, PlayersPullingFromStartStayVisible)
{
    Begin(4);
    for (const double until = now + 5; now < until; Run())
        for (const char* guid : {"a", "b", "c", "d"})
            Press(guid), Release(guid);
    for (const auto& player : Find<ServerTeamPlayerManager>()->Players())
        EXPECT_TRUE(player->AvatarView->RenderersEnabled()) << player->Guid();
}

TEST_F(TugSchool, LessonFinishesAfterPhoneDisconnects)
{
    Begin(4);
    RunSeconds(8);
    manager->GetPlayerData("a", false)->SetIsDisconnected(true);
    manager->OnPlayerDisconnected("a");
    RunSeconds(10);
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
    EXPECT_LT(SecondsUntilItIsOver(), 20);
}
