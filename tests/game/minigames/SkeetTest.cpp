#include "game/minigames/launch/skeet/Skeet.h"
#include "game/characters/PlayerAvatarView.h"
#include "tests/game/framework/PlayersTest.h"

// The real ledge, with phones.
struct SkeetTest : PlayersTest {
    SkeetTest()
    {
        JoinAll();
        OpenLevel("Skeet", ETheme::PIRATE);
    }
    void BeginPlay()
    {
        ASSERT_TRUE(Until([] { return Find<GameStateBase>()->IsInState(GameStateBase::GAMEPLAY); }));
    }

    Ref<SkeetScoreTrigger> Hang(const std::string& target)
    {
        const Ref<Transform> level = Find<SkeetServerSceneContext>()->transform();
        return Instantiate(Resources::Load<SceneObject>("skeet/" + target), {0, 20, 0}, Quaternion(1, 0, 0, 0), level)
            ->Get<SkeetScoreTrigger>();
    }
    void Touch(SkeetScoreTrigger& target, const std::string& guid, size_t muscle = 0)
    {
        const Ref<ServerPlayer> ape = players->GetPlayerFromGuid(guid);
        target.OnTriggerEnter(*ape->Puppet->Rig()->muscles.at(muscle).body->object->Get<Collider>());
    }
    void Shoot(const std::string& guid)
    {
        const Ref<ServerPlayer> ape = players->GetPlayerFromGuid(guid);
        ASSERT_TRUE(Until([&] { return ape->IsInState(GolfShootingPlayer::SHOOTING_DIRECTION); }));
        Press(guid);
        Run();
        Release(guid);
        RunSeconds(.1);
    }
    int Points(const std::string& guid) { return manager->GetPlayerData(guid, true)->PointsCount(); }
};

TEST_F(SkeetTest, PlayersStayIdleUntilPlayBegins)
{
    while (!Find<GameStateBase>()->IsInState(GameStateBase::GAMEPLAY)) {
        for (const Ref<ServerPlayer>& ape : players->Players())
            ASSERT_TRUE(ape->IsInState(SkeetPlayer::IDLE)) << ape->PlayerID;
        Run();
    }
}

TEST_F(SkeetTest, OnlyFirstTouchOfTargetScoresAndOnlyDuringPlay)
{
    const Ref<SkeetScoreTrigger> early = Hang("Vase two");
    Touch(*early, "a");
    Run();
    EXPECT_TRUE(early) << "a target touched before play must stay";
    EXPECT_EQ(Points("a"), 0);

    BeginPlay();
    Touch(*early, "a", 8);
    EXPECT_EQ(Points("a"), 0) << "touching a target with an arm must score nothing";
    Touch(*early, "a");
    Touch(*early, "b");
    Run();
    EXPECT_EQ(Points("a"), 2);
    EXPECT_EQ(Points("b"), 0);
    EXPECT_FALSE(early);

    const Ref<GameStateBase> game = Find<GameStateBase>();
    RunSeconds(game->GameTimeLeft());
    ASSERT_TRUE(Until([&] { return game->IsTimeUp(); }));
    const Ref<SkeetScoreTrigger> late = Hang("Vase two");
    Touch(*late, "a");
    Run();
    EXPECT_TRUE(late) << "a target touched after play must stay";
    EXPECT_EQ(Points("a"), 2);
}

TEST_F(SkeetTest, BonusTimeDoublesVasesButNotBeehives)
{
    BeginPlay();
    Touch(*Hang("Vase five"), "a");
    EXPECT_EQ(Points("a"), 5);
    OnActivateBonusMode event;
    event.PlayerGuid = "a";
    BREvents::Raise(event);
    Touch(*Hang("Vase five"), "a");
    EXPECT_EQ(Points("a"), 15);
    Touch(*Hang("Hive"), "a");
    EXPECT_EQ(Points("a"), 14);
}

TEST_F(SkeetTest, AimingSoundAndHoldPromptStopDuringLastFlight)
{
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"));
    BeginPlay();
    ASSERT_TRUE(Until([] { return Find<GameStateBase>()->GameTimeLeft() <= 1; }, 6000));
    Shoot("b");
    players->GetPlayerFromGuid("b")->Puppet->TeleportTo({0, 30, 0}, {});
    Press("a");
    RunSeconds(.1);
    EXPECT_TRUE(IsHeard("GEN_Shoot_Aiming"));
    RunSeconds(1);
    EXPECT_TRUE(players->GetPlayerFromGuid("b")->IsInState(GolfShootingPlayer::IN_AIR));
    EXPECT_FALSE(IsHeard("GEN_Shoot_Aiming"));
    EXPECT_FALSE(HasSign(*players->GetPlayerFromGuid("b")))
        << "the hold prompt must be hidden while the phone says to look at the television";
}

TEST_F(SkeetTest, LandedPlayerReturnsToOwnCushion)
{
    BeginPlay();
    const auto ape = players->GetPlayerFromGuid<SkeetPlayer>("a");
    const Vector3 cushion = ape->Puppet->Root()->Position();
    ASSERT_TRUE(Until([&] { return ape->IsInState(GolfShootingPlayer::SHOOTING_DIRECTION); }));
    Press("a");
    RunSeconds(.6);
    Release("a");
    ASSERT_TRUE(ape->IsInState(GolfShootingPlayer::IN_AIR));
    // The ape returns curled up in this ball, so players never lose sight of it.
    const SceneObject& ball = *ape->transform().Find("Curled")->object;
    ASSERT_TRUE(Until([&] {
        EXPECT_NE(ape->AvatarView->RenderersEnabled(), ball.IsActive());
        return ape->IsInState(GolfShootingPlayer::SHOOTING_DIRECTION);
    }));
    EXPECT_LT(glm::distance(ape->Puppet->Root()->Position(), cushion), .1f);
}

TEST_F(SkeetTest, PlayerThrownBackOverStairsSoonAimsAgain)
{
    BeginPlay();
    const auto ape = players->GetPlayerFromGuid<SkeetPlayer>("a");
    const Vector3 aboveHighestStep{-6.8f, 4.5f, 0};
    for (const float speed : {1.f, 4.f, 9.f}) { // metres per second
        Shoot("a");
        ape->Puppet->TeleportTo(aboveHighestStep,
                                {.VelocityHandling = TeleportParams::EVelocityHandling::ResetVelocities, .AddedVelocity = {-speed, -1, 0}});
        RunSeconds(1);
        EXPECT_TRUE(ape->IsInState(GolfShootingPlayer::SHOOTING_DIRECTION)) << speed;
    }
}

TEST_F(SkeetTest, PlayerUpsideDownOnStepGetsUp)
{
    BeginPlay();
    const auto ape = players->GetPlayerFromGuid<SkeetPlayer>("a");
    const Vector3 belly = ape->transform().Position() + Up * .9f;
    Shoot("a");
    EXPECT_TRUE(Until([&] {
        ape->Puppet->Pelvis()->transform().SetPosition(belly);
        ape->Puppet->Pelvis()->transform().SetRotation(AngleAxis(180, Forward));
        return ape->Puppet->IsInState(EBasePuppetState::Landing);
    }));
    EXPECT_TRUE(Until([&] { return ape->IsInState(GolfShootingPlayer::SHOOTING_DIRECTION); }));
}

TEST_F(SkeetTest, HookHoldsPassingPlayerUntilNextShot)
{
    BeginPlay();
    const Vector3 hook{0, 6, 0};
    Instantiate(Resources::Load<SceneObject>("basket/Hook"), hook, Quaternion(1, 0, 0, 0), Find<SkeetServerSceneContext>()->transform());
    const auto ape = players->GetPlayerFromGuid<SkeetPlayer>("a");
    const auto hangs = [&] { return ape->Puppet->IsInState(EBasePuppetState::Hanging); };
    Shoot("a");
    ape->Puppet->TeleportTo(hook - Up * .8f, {.VelocityHandling = TeleportParams::EVelocityHandling::ResetVelocities});
    ASSERT_TRUE(Until(hangs));
    Shoot("a");
    EXPECT_FALSE(hangs());
}
