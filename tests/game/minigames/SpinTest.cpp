#include "game/minigames/spin/RotateMovePlayer.h"
#include "game/session/TarvoxenSettings.h"
#include "tests/game/framework/PlayersTest.h"

using State = RotateMovePlayer::ERotatePlayerState;

// Apes that turn and go, on a floor with one wall.
struct Spin : PlayersTest {
    Ref<RotateMoveRules> spinning = New<RotateMoveRules>();

    Spin()
    {
        Write("templates/test/Player", "from: spin/Player\n+RotateMovePlayer: { m_VisualParent: /Looks, m_ArrowIndicator: /Indicator, "
                                       "m_ChargeShootIndicator: /Strength }");
        first = "/Floor: { layer: GameplayGround, at: 0 -.5 0, BoxCollider: { size: 40 1 40 } }\n"
                "  /Wall: { layer: Wall, at: 0 2 5, BoxCollider: { size: 40 4 1 } }\n  ";
        spinning->PlayerAcceleration = 36;
        spinning->RigidbodyDrag = 4;
        spinning->PlayerMaxSpeed = 12;
        spinning->ReflectOnWalls = true;
        spinning->BumpVelocityInfluence = 1;
        FindField(*EnabledGames::Instance(), "m_gamesToPlay").As<std::vector<MiniGame>>()[GameIndex("Painter")].gameRules = spinning;
        Join("a"), Join("b");
        Enter("Painter");
        players->ForEach([](ServerPlayer& player) { player.ShowActionButton(true), player.ChangeToDefaultState(); });
    }
    static size_t GameIndex(std::string_view name)
    {
        const auto& games = FindField(*EnabledGames::Instance(), "m_gamesToPlay").As<std::vector<MiniGame>>();
        return std::ranges::find(games, name, &MiniGame::levelName) - games.begin();
    }
    RotateMovePlayer& Ape(const std::string& guid) { return *players->GetPlayerFromGuid<RotateMovePlayer>(guid); }
    void Place(const std::string& guid, Vector3 at, float yaw)
    {
        Ape(guid).transform().SetPosition(at);
        Ape(guid).transform().SetEulerAngles({0, yaw, 0});
        Ape(guid).cachedRigidbody()->SetVelocity({});
    }
    float Yaw(const std::string& guid) { return DeltaAngle(0, Ape(guid).transform().EulerAngles().y); }
};

TEST_F(Spin, RunsWhereItLookedWhenTheThumbWentDown)
{
    const float late = TarvoxenSettings::MechanicsTweakables()->PlayerInputDelay;
    RunSeconds(1);
    Place("a", {0, 0, -8}, 0);
    RunSeconds(.5);
    EXPECT_NEAR(Yaw("a"), 90, 4) << "clockwise, 180 degrees a second";
    Press("a");
    Run(1);
    EXPECT_TRUE(Ape("a").IsInState(State::MOVE));
    EXPECT_NEAR(Yaw("a"), 90 - late * 180, 7);
    RunSeconds(.5);
    const float ran = Ape("a").transform().Position().x;
    EXPECT_GT(ran, 1.5f);
    EXPECT_LT(ran, 4);

    Release("a");
    Run(2);
    Press("a"); // it has hardly turned: nothing more than that is taken back
    const float before = Yaw("a");
    Run(1);
    EXPECT_NEAR(Yaw("a"), before, 10);
}

TEST_F(Spin, WallsTurnWhoeverRunsAndLeaveAimAlone)
{
    Place("a", {0, 0, 3.9f}, 300);
    Place("b", {8, 0, 3.2f}, 300);
    Ape("b").cachedRigidbody()->SetVelocity({0, 0, 5}); // coasts into the wall while it turns
    Press("a");
    RunSeconds(.4);
    EXPECT_GT(std::abs(Yaw("a")), 90) << "it ran into the wall";
    EXPECT_LT(Ape("a").transform().Position().z, 4);
    EXPECT_NEAR(Yaw("b"), DeltaAngle(0, 300 + .4f * 180), 8);
}

// Other games may give the button another meaning.
TEST_F(Spin, GathersStrengthForAShotOrABurst)
{
    spinning->ControlsType = RotateMoveRules::EControlsType::SPIN_CHARGE_SHOOT;
    spinning->ChargeTime = 1;
    spinning->ChargeForceRangeSpan = {2, 10};
    spinning->ChargeCurve = ValueCurve::Linear(0, 0, 1, 1);
    spinning->SwitchToRotateVelocityTreshold = 1;
    Place("a", {0, 0, -8}, 0);
    Press("a");
    RunSeconds(1);
    EXPECT_TRUE(Ape("a").IsInState(State::CHARGING));
    EXPECT_LT(std::abs(Yaw("a")), 31) << "its aim sways instead of going round";
    const float paused = Yaw("a");
    Time::scale = 0;
    Run(5);
    EXPECT_NEAR(Yaw("a"), paused, .01f);
    Time::scale = 1;
    Release("a");
    Run(2);
    EXPECT_TRUE(Ape("a").IsInState(State::FREEMOVE));
    EXPECT_GT(glm::length(Ape("a").cachedRigidbody()->Velocity()), 8);
    RunSeconds(2);
    EXPECT_TRUE(Ape("a").IsInState(State::ROTATE));

    spinning->ControlsType = RotateMoveRules::EControlsType::MOVE_SPIN_BURST;
    Ape("b").ChangeState(State::IDLE);
    Ape("b").ShowActionButton(true);
    Ape("b").ChangeToDefaultState();
    EXPECT_TRUE(Ape("b").IsInState(State::MOVE_AUTO));
    Press("b");
    RunSeconds(1);
    Release("b");
    Run(2);
    EXPECT_NEAR(glm::length(Ape("b").cachedRigidbody()->Velocity()), 9, 1.5f) << "half of the way from 3 to 15 after one second";
    RunSeconds(2);
    EXPECT_TRUE(Ape("b").IsInState(State::MOVE_AUTO));
}

TEST_F(Spin, TheFasterOneShovesTheSlowerOneSideways)
{
    Place("a", {-3, 0, -8}, 90);
    Place("b", {0, 0, -8}, 0);
    Press("a");
    float fastest = 0, highest = 0;
    for (int i = 0; i < 60; ++i) {
        Run(1);
        fastest = std::max(fastest, Ape("b").cachedRigidbody()->Velocity().x);
        highest = std::max(highest, Ape("b").transform().Position().y);
    }
    EXPECT_GT(fastest, 6);
    EXPECT_LT(fastest, 16);
    EXPECT_LT(highest, .1f);
}
