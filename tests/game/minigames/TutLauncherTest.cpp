#include "game/minigames/launch/tutlauncher/TutLauncher.h"
#include "tests/game/framework/PlayersTest.h"

// The real school, with phones.
struct TutLauncherTest : PlayersTest {
    void Begin()
    {
        EnabledGames::ReloadInstance();
        for (const char* guid : {"a", "b", "c", "d"})
            Join(guid);
        flow->StartMode({FlowManager::EPlayMode::GAMEPACK, EDifficultyMode::NONE, Pack({Level("TutLauncher", ETheme::TUTORIAL)}), false});
        ASSERT_TRUE(Starts("TutLauncher")) << testing::PrintToString(errors);
        ASSERT_TRUE(Until([] { return Find<GameStateBase>()->IsInState(GameStateBase::GAMEPLAY); }));
        players = Find<ServerPlayerManager>();
    }
    int Arrived() const
    {
        return static_cast<int>(std::ranges::count_if(players->Players(), [](const auto& ape) { return !ape->object->IsActive(); }));
    }
};

TEST_F(TutLauncherTest, WhoAimsHalfUpAndHoldsArrives)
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
    EXPECT_EQ(Arrived(), 4) << "long before the sea comes";
}
