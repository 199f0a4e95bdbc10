#include "game/characters/PlayerAvatarView.h"
#include "game/level/hazards/GenericTuvrekGhost.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "game/level/triggers/Conditions.h"
#include "game/minigames/spin/floater/FloaterGorilla.h"
#include "game/minigames/spin/floater/FloaterThings.h"
#include "tests/game/framework/PlayersTest.h"

// The castle's bay, with phones: the guard throws pumpkins there.
struct Floater : PlayersTest {
    Ref<FloaterGorilla> guard;
    Ref<FloaterVisionCone> cone;

    Floater()
    {
        JoinAll("ab");
        OpenLevel("Floater", ETheme::HAUNTED);
        guard = Find<FloaterGorilla>();
        cone = Find<FloaterVisionCone>();
    }
    void BeginPlay()
    {
        ASSERT_TRUE(Until([] { return Find<GameStateBase>()->IsInState(GameStateBase::GAMEPLAY); }, 900));
        Run(2);
        for (const Ref<ObjectSpawnerController>& ducks : FindAll<ObjectSpawnerController>())
            ducks->object->SetActive(false); // otherwise a duck could drop on a player whose points are counted
        for (const Ref<FloaterPickupDuck>& duck : FindAll<FloaterPickupDuck>())
            Destroy(duck->object);
    }
    void PlayToEndWithGuard(FloaterGorilla::EState state)
    {
        BeginPlay();
        const Ref<GameStateBase> game = Find<GameStateBase>();
        RunSeconds(game->GameTimeLeft() - 3);
        guard->ChangeState(state);
        ASSERT_TRUE(Until([&] { return game->IsTimeUp(); }));
    }
    FloaterPlayer& Ape(const std::string& guid) { return *players->GetPlayerFromGuid<FloaterPlayer>(guid); }
    bool IsBusted(const std::string& guid) { return Ape(guid).IsInState(FloaterPlayer::EPlayerState::BUSTED); }
    bool HasSafeSign(const std::string& guid) { return Ape(guid).VisualsRoot()->Find("Safe sign")->object->OwnActive(); }
    int Points(const std::string& guid) { return manager->GetPlayerData(guid, true)->PointsCount(); }
    void PlaceInLight(const std::string& guid, float away)
    {
        Ape(guid).transform().SetPosition(cone->transform().ToWorldPoint({0, 0, away}));
    }
};

TEST_F(Floater, LightCatchesOnlySwimmingPlayersAfterWarning)
{
    BeginPlay();
    for (int i = 0; i < 4; ++i)
        Ape("b").Score(FloaterPlayer::EScoreType::PICKUP_DUCK, nullptr, -1);
    guard->ChangeState(FloaterGorilla::DETECT);
    PlaceInLight("a", 5);
    Press("a");
    Run(15);
    EXPECT_FALSE(IsBusted("a")) << "the light must only blink as a warning at first";
    Release("a");
    ASSERT_TRUE(Until([&] { return cone->CatchesPlayers(); }));
    PlaceInLight("a", 5);
    PlaceInLight("b", 8);
    Run(2);
    EXPECT_FALSE(IsBusted("a")) << "players who stand still must be safe";
    EXPECT_TRUE(HasSafeSign("b"));
    Press("b");
    Run(2);
    EXPECT_TRUE(IsBusted("b"));
    EXPECT_FALSE(HasSafeSign("b"));
    EXPECT_TRUE(HasSafeSign("a"));
    RunSeconds(.5);
    EXPECT_EQ(Points("b"), 2);
    EXPECT_FALSE(IsBusted("a"));
    RunSeconds(.8);
    EXPECT_EQ(Points("b"), 0) << "the guard's pumpkin must cost points, too";

    Release("b"), Press("b");
    Run(2);
    EXPECT_FALSE(Ape("b").IsButtonPressed()) << "a caught player's button must do nothing until the guard looks away";
    ASSERT_TRUE(Until([&] { return guard->IsInState(FloaterGorilla::FALLING_ASLEEP); }));
    EXPECT_FALSE(IsBusted("b"));
    Press("b");
    Run(2);
    EXPECT_TRUE(Ape("b").IsInState(RotateMovePlayer::ERotatePlayerState::MOVE));
}

TEST_F(Floater, SafeSignDoesNotCoverGuardsFace)
{
    BeginPlay();
    guard->ChangeState(FloaterGorilla::DETECT);
    ASSERT_TRUE(Until([&] { return cone->CatchesPlayers(); }));
    constexpr float rightBeforeHim = 2.5f, radius = .4f; // metres: distance from the guard, and radius of the sign's model
    PlaceInLight("a", rightBeforeHim);
    Run(2);
    ASSERT_TRUE(HasSafeSign("a"));
    const Transform& tick = *Ape("a").VisualsRoot()->Find("Safe sign");
    const Vector3 top = tick.Position() + Up * (radius * tick.WorldScale().y);
    EXPECT_LT(Camera::Main()->WorldToViewport(top).y, guard->object->InChildren<PlayerAvatarView>()->FaceInPicture().value().y);
}

TEST_F(Floater, LightRotatesSmoothlyWhileGuardLooks)
{
    BeginPlay();
    Find<FloaterServerSceneContext>()->FloaterRules()->DetectingDuration = 60;
    guard->ChangeState(FloaterGorilla::DETECT);
    float widest = 0; // largest rotation in one frame, in degrees
    for (const double until = Time::game + 30; Time::game < until;) {
        const Vector3 before = cone->transform().Forward();
        Run();
        widest = std::max(widest, Angle(before, cone->transform().Forward()));
    }
    EXPECT_GT(widest, .1f) << "the light must rotate at all";
    EXPECT_LT(widest, 3);
}

TEST_F(Floater, GorillaStateConditionFollowsGuard)
{
    BeginPlay();
    Write("templates/test/Lighthouse", R"(/Lamp: { active: no }
GorillaStateCondition: { state: DETECT }
EnableGameObjectAction: { m_TargetObjects: [/Lamp], m_RevertOnUnfulfilled: yes })");
    const Ref<SceneObject> lamp = Instantiate(Resources::Load<SceneObject>("test/Lighthouse"))->transform().Find("Lamp")->object;
    guard->ChangeState(FloaterGorilla::DETECT);
    Run();
    EXPECT_TRUE(lamp->IsActive());
    guard->ChangeState(FloaterGorilla::FALLING_ASLEEP);
    Run();
    EXPECT_FALSE(lamp->IsActive());
}

TEST_F(Floater, GorillaStateChangeActionWakesGuardAndReverts)
{
    BeginPlay();
    Write("templates/test/Bell",
          "ToggleCondition:\nGorillaStateChangeAction: { state: DETECT, revertState: SLEEP, m_RevertOnUnfulfilled: yes }");
    const auto bell = Instantiate(Resources::Load<SceneObject>("test/Bell"))->Get<ToggleCondition>();
    bell->Toggle();
    EXPECT_TRUE(guard->IsInState(FloaterGorilla::DETECT));
    bell->Toggle();
    EXPECT_TRUE(guard->IsInState(FloaterGorilla::SLEEP));
}

TEST_F(Floater, ReloadingRulesFreesCaughtPlayer)
{
    BeginPlay();
    Ape("a").Score(FloaterPlayer::EScoreType::PICKUP_DUCK, nullptr, -1);
    Ape("a").ChangeState(FloaterPlayer::EPlayerState::BUSTED);
    const int before = Points("a");
    Find<FloaterServerSceneContext>()->FloaterRules()->OnLoad();
    EXPECT_TRUE(Ape("a").IsInState(RotateMovePlayer::ERotatePlayerState::ROTATE));
    RunSeconds(1);
    EXPECT_EQ(Points("a"), before) << "the player was freed before losing points";
}

TEST_F(Floater, GuardSleepsUntilPlayerTouchesGhost)
{
    BeginPlay();
    const Ref<SceneObject> ghost = Find<GenericTuvrekGhost>()->object;
    for (const char* time : {"first", "second"}) {
        for (const auto& [guid, x] : {std::pair("a", -5.f), {"b", 5.f}})
            Ape(guid).transform().SetPosition({x, 0, -4}); // out of the ghost's way
        RunSeconds(6);                                     // the ghost dives after each touch
        guard->ChangeState(FloaterGorilla::SLEEP);
        RunSeconds(1);
        EXPECT_TRUE(guard->IsInState(FloaterGorilla::SLEEP)) << time;
        Ape("a").transform().SetPosition(ghost->transform().Position());
        Run(5);
        EXPECT_TRUE(guard->IsInState(FloaterGorilla::ANTICIPATION)) << time;
    }
}

TEST_F(Floater, DuckIsWorthOnePointAndCrownedDuckThree)
{
    BeginPlay();
    const auto meets = [&](const char* duck) {
        const Vector3 place = Ape("a").transform().Position();
        const auto made =
            Instantiate(Resources::Load<SceneObject>(duck), place, Quaternion(1, 0, 0, 0), Find<FloaterServerSceneContext>()->transform());
        Run(5);
        return !made->IsActive();
    };
    EXPECT_TRUE(meets("floater/Duck"));
    EXPECT_EQ(Points("a"), 1);
    EXPECT_TRUE(meets("floater/Crowned duck"));
    EXPECT_EQ(Points("a"), 4);
    Ape("a").ChangeState(FloaterPlayer::EPlayerState::BUSTED);
    EXPECT_FALSE(meets("floater/Duck")) << "a caught player must collect no duck";
}

TEST_F(Floater, PushedDuckStaysUpright)
{
    BeginPlay();
    Write("templates/test/Duck", "from: floater/Duck\nRigidBody: { kinematic: no, usesGravity: no }");
    const Ref<SceneObject> duck = Instantiate(Resources::Load<SceneObject>("test/Duck"), Find<FloaterServerSceneContext>()->transform());
    duck->Get<RigidBody>()->AddTorque({.5f, .5f, .5f}, ForceMode::Impulse);
    Run(10);
    EXPECT_GT(duck->transform().Up().y, .999f);
    EXPECT_NE(duck->transform().EulerAngles().y, 0);
}

TEST_F(Floater, CatchAnnouncesPointsActuallyLost)
{
    BeginPlay();
    const auto says = [](const char* text) {
        return std::ranges::any_of(FindAll<PlainLabel>(), [=](const Ref<PlainLabel>& label) { return label->Text() == text; });
    };
    Find<UIServerGeneric>()->HideServerUI(false);
    Ape("b").ChangeState(FloaterPlayer::EPlayerState::BUSTED);
    RunSeconds(.5);
    EXPECT_TRUE(says("Busted!")) << "the words must be shown even if the player has no points to lose";
    Ape("a").Score(FloaterPlayer::EScoreType::PICKUP_DUCK, Ape("a").object, -1);
    RunSeconds(1.2); // until the "+1" has disappeared
    Ape("a").ChangeState(FloaterPlayer::EPlayerState::BUSTED);
    RunSeconds(.5);
    EXPECT_EQ(Points("a"), 0);
    EXPECT_TRUE(says("-1"));
    EXPECT_FALSE(says("-2")) << "the player had only one point";
}

TEST_F(Floater, GuardStopsAndPhonesPointToTelevisionWhenTimeIsUp)
{
    PlayToEndWithGuard(FloaterGorilla::DETECT);
    EXPECT_FALSE(cone->CatchesPlayers());
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(UIClientStates::LOOK_AT_TV));
}

TEST_F(Floater, GhostDoesNotWakeGuardAfterTimeIsUp)
{
    PlayToEndWithGuard(FloaterGorilla::SLEEP);
    Ape("a").transform().SetPosition(Find<GenericTuvrekGhost>()->transform().Position());
    Run(5);
    EXPECT_FALSE(guard->CurrentState());
}
