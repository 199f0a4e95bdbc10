#include "game/minigames/launch/tutlauncher/TutLauncher.h"
#include "tests/game/framework/PlayersTest.h"

// The real lesson, with phones.
struct TutLauncherTest : PlayersTest {
    TutLauncherTest()
    {
        JoinAll();
        OpenLevel("TutLauncher", ETheme::TUTORIAL);
    }
    void Begin()
    {
        ASSERT_TRUE(Until([] { return Find<GameStateBase>()->IsInState(GameStateBase::GAMEPLAY); }));
    }
    void LosePhoneForAMoment(const std::string& guid)
    {
        for (const bool isAway : {true, false}) {
            manager->GetPlayerData(guid)->SetIsDisconnected(isAway);
            (isAway ? manager->OnPlayerDisconnected : manager->OnPlayerAdded)(guid);
            RunSeconds(.1);
        }
    }
    int Arrived() const
    {
        return static_cast<int>(std::ranges::count_if(players->Players(), [](const auto& ape) { return !ape->object->IsActive(); }));
    }
};

TEST_F(TutLauncherTest, PlayersAimingDiagonallyAndHoldingArrive)
{
    Begin();
    std::map<std::string, double> pressed;
    const double start = now;
    while (Arrived() < 4 && now < start + 15) {
        Run();
        for (const Ref<ServerPlayer>& player : players->Players()) {
            const auto ape = player.As<TutLauncherPlayer>();
            const Vector3 aim = ape->DirectionTrail()->Up();
            if (ape->IsInState(GolfShootingPlayer::SHOOTING_DIRECTION) && std::abs(aim.x - aim.y) < .1f)
                Press(ape->Guid()), pressed[ape->Guid()] = now;
            else if (ape->IsInState(GolfShootingPlayer::SHOOTING_POWER) && now > pressed[ape->Guid()] + .65)
                Release(ape->Guid());
        }
    }
    EXPECT_EQ(Arrived(), 4) << "players who have arrived before the sea rises";
}

TEST_F(TutLauncherTest, PlayerFallingShortAimsAgainFromLandingPosition)
{
    Begin();
    const auto ape = players->GetPlayerFromGuid<TutLauncherPlayer>("a");
    const auto hop = [&] {
        ASSERT_TRUE(Until([&] { return ape->DirectionTrail()->Up().x > .6f; }));
        Press("a");
        RunSeconds(.1);
        Release("a");
        ASSERT_TRUE(ape->IsInState(GolfShootingPlayer::IN_AIR));
    };
    for (int hops = 0; hops < 3; ++hops) {
        const float from = ape->MovableRoot()->Position().x;
        hop();
        ASSERT_TRUE(Until([&] { return ape->IsInState(GolfShootingPlayer::SHOOTING_DIRECTION); }, 180));
        EXPECT_GT(ape->MovableRoot()->Position().x, from + 1);
        EXPECT_TRUE(Phone("a").ActionButtonInteractable);
    }
    hop();
    manager->GetPlayerData("a")->SetIsDisconnected(true);
    manager->OnPlayerDisconnected("a");
    EXPECT_TRUE(Until([&] { return ape->IsInState(ServerPlayer::EState::DISCONNECTED_IN_TUTORIAL); }, 180))
        << "a disconnected player must not aim again";
}

TEST_F(TutLauncherTest, ReconnectedPhoneNeitherShootsEarlyNorTwice)
{
    const auto ape = players->GetPlayerFromGuid<TutLauncherPlayer>("a");
    LosePhoneForAMoment("a");
    EXPECT_TRUE(ape->IsInState(GolfShootingPlayer::IDLE)) << "play has not begun yet";
    Begin();
    LosePhoneForAMoment("a");
    ASSERT_TRUE(ape->IsInState(GolfShootingPlayer::SHOOTING_DIRECTION));
    Press("a");
    RunSeconds(.5);
    Release("a");
    LosePhoneForAMoment("a");
    EXPECT_TRUE(ape->IsInState(GolfShootingPlayer::IN_AIR));
}
