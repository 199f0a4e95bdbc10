#include "engine/physics/Physics.h"
#include "game/camera/AreaBelowScores.h"
#include "game/camera/CameraControllers.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/level/LevelSettings.h"
#include "PlayersTest.h"

struct GameRulesTest : PlayersTest {
    static Ref<GameRules> Rules(std::vector<GameRules::WinningCondition> conditions = {})
    {
        const auto rules = New<GameRules>();
        rules->WinningConditions = std::move(conditions);
        rules->OnLoad();
        return rules;
    }
};

TEST_F(GameRulesTest, PointsAreConvertedToStars)
{
    const Ref<GameRules> rules = Rules();
    struct Case {
        int points, stars;
        float gauge;
    };
    for (const Case& one : {Case{0, 0, 0}, Case{9, 0, .3f}, Case{10, 1, 1 / 3.f}, Case{15, 1, .5f}, Case{30, 3, 1}, Case{99, 3, 1}}) {
        EXPECT_EQ(rules->GetStarForPoints(one.points), one.stars) << one.points;
        EXPECT_NEAR(rules->GetPercentage(one.points), one.gauge, 1e-5) << one.points;
    }
}

TEST_F(GameRulesTest, MissingRulesFileIsReportedByName)
{
    for (MiniGame& game : FindField(*EnabledGames::Instance(), "m_gamesToPlay").As<std::vector<MiniGame>>())
        game.gameRules = nullptr;
    Join("a");
    Enter();
    EXPECT_TRUE(Logged("this level has no rules: create settings/Rules/Pong"));
}

TEST_F(GameRulesTest, LastRoundDependsOnWinningConditionOfMode)
{
    GameRules::WinningCondition normal{.GameMode = EGameMode::NORMAL, .FixedRoundsCount = false, .RoundCount = 5, .PointsToWin = 3};
    GameRules::WinningCondition others{.RoundCount = 1, .TimeLimitForGame = 60};
    const Ref<GameRules> rules = Rules({others, normal});
    EXPECT_EQ(rules->GetWinningCondition(EGameMode::HARD).TimeLimitForGame, 60);

    EXPECT_EQ(normal.ToString(), "[GameMode: NORMAL] FixedRoundsCount = False, RoundCount = 5, PointsToWin = 3, TimeLimitForGame = 0, "
                                 "TimeLimitForRound: 0");

    const Ref<PlayerData> a = Join("a");
    Enter(); // IsLastRound reads the points of the players in this level
    EXPECT_FALSE(rules->IsLastRound(EGameMode::NORMAL, 2, 0));
    a->SetPointsCount(3);
    EXPECT_TRUE(rules->IsLastRound(EGameMode::NORMAL, 2, 0));
    EXPECT_FALSE(rules->IsLastRound(EGameMode::HARD, 1, 5.1f));
    EXPECT_TRUE(rules->IsLastRound(EGameMode::HARD, 1, 5));
    EXPECT_TRUE(Rules()->IsLastRound(EGameMode::HARD, 1, 60)) << "without winning conditions, there must be only one round";
}

TEST_F(GameRulesTest, LevelSettingsAreRevertedAfterLevel)
{
    Write("settings/test/Moon rules", "GameRules: { GameTimeScale: 1 }");
    Write("settings/test/Ice", "PhysicsMaterial: { friction: 0 }");
    const auto shared = Resources::Load<GameRules>("test/Moon rules");
    for (MiniGame& game : FindField(*EnabledGames::Instance(), "m_gamesToPlay").As<std::vector<MiniGame>>())
        game.gameRules = shared;
    Join("a");
    Enter("Pong", "ServerPlayerManager",
          "LevelSettings: { Gravity: 0 -1.6 0, PhysicsMaterial: test/Ice, RulesOverrider: { m_OverridenClass: test/Moon rules, "
          "PointsPerStarsClass.PointsPer1Star: 2 } }, SpawnInLine: { m_LineLength: 8 }");
    EXPECT_EQ(Physics::gravity.y, -1.6f);
    EXPECT_EQ(shared->GetStarForPoints(2), 1);
    EXPECT_EQ(Player("a").Puppet->PhysicMaterial(), Resources::Load<PhysicsMaterial>("test/Ice"));

    flow->CompleteLevel("Pong", false);
    ASSERT_TRUE(Starts("Wrap"));
    EXPECT_EQ(Physics::gravity.y, -9.81f);
    EXPECT_EQ(shared->GetStarForPoints(2), 0);
}

TEST_F(GameRulesTest, LevelSelectorPicksAnotherLayoutEachTime)
{
    ServerPrefs::Instance().TutorialMode = ETutorialMode::On;
    Join("a");
    const auto play = [&](const char* level, const char* selection) {
        Enter(level, "ServerPlayerManager",
              std::string("SpawnInLine: { m_LineLength: 8 } }\n  /Layouts: { LevelSelector: { ") + selection +
                  " m_LevelSpecificSettings: [{ Level: /Two, Gravity: -5 }] }, /One: { WakeRecorder: { name: 1 } }, "
                  "/Two: { WakeRecorder: { name: 2 } }, /Three: { WakeRecorder: { name: 3 } }");
        std::string awake;
        for (const Ref<WakeRecorder>& recorder : FindAll<WakeRecorder>(true))
            if (recorder->object->IsActive())
                awake += recorder->name;
        EXPECT_EQ(Physics::gravity.y, awake == "2" ? -5 : -9.81f);
        flow->CompleteLevel(level, false);
        EXPECT_TRUE(Starts("Wrap"));
        return awake;
    };
    std::string order;
    for (int i = 0; i < 4; ++i)
        order += play("Pong", "");
    EXPECT_EQ(order, "1231");
    EXPECT_EQ(Heard().find("2 wakes, 3 wakes"), std::string::npos) << "layouts that are not played must never wake";
    EXPECT_EQ(play("TutWobble", ""), "1") << "each level must have its own order";

    std::string last = play("TutWobble", "m_RandomSelection: yes,");
    for (int i = 0; i < 8; ++i) {
        const std::string next = play("TutWobble", "m_RandomSelection: yes,");
        EXPECT_NE(next, last);
        last = next;
    }
    EXPECT_EQ(play("Pong", "m_staticLevel: /Three,"), "3");
}

TEST_F(GameRulesTest, CloseUpShowsBothPlayersWholeAtAnyDistance)
{
    Join("a"), Join("b");
    first = "/View: { tag: MainCamera, ModularCamera: }\n  /Usual: { at: 0 14 -12, turn: 50 0 0, FixedCameraModule: }\n"
            "  /Control: { MinigameCameraBase: { m_Camera: /View, m_StartModule: /Usual } }\n  ";
    Enter();
    for (const float apart : {0.f, 5.f, 10.f, 15.f}) { // metres
        Player("a").transform().SetPosition({-1, 0, -apart / 2});
        Player("b").transform().SetPosition({1, 0, apart / 2});
        Run(2);
        Find<MinigameCameraBase>()->ShowClosely(players->Players(), 0);
        Run(2);
        for (const char* ape : {"a", "b"}) {
            const Vector3 feet = Camera::Main()->WorldToViewport(Player(ape).transform().Position());
            const Vector3 hands = Camera::Main()->WorldToViewport(Player(ape).transform().Position() + Up * 1.4f);
            EXPECT_GT(feet.y, 0) << ape << ", " << apart;
            EXPECT_LT(hands.y, AreaBelowScores::Top) << ape << ", " << apart;
        }
        EXPECT_LE(Camera::Main()->fieldOfView, 60) << "the field of view must not widen, distance " << apart;
    }
}

TEST_F(GameRulesTest, CloseUpShowsOtherPlayersWholeOrNotAtAll)
{
    Join("a"), Join("b");
    first = "/View: { tag: MainCamera, ModularCamera: }\n  /Usual: { at: 0 14 -12, turn: 50 0 0, FixedCameraModule: }\n"
            "  /Control: { MinigameCameraBase: { m_Camera: /View, m_StartModule: /Usual } }\n  ";
    Enter();
    for (const char* ape : {"a", "b"})
        Player(ape).Puppet->PuppetSetup()->PlayerCapsule->kinematic = true; // so that the players stay where the test puts them
    Player("a").transform().SetPosition(Vector3(0));
    int whole = 0, out = 0;
    for (float aside = 0; aside < 5; aside += .25f) // metres
        for (const float nearer : {0.f, 1.f, 2.f}) {
            Player("b").transform().SetPosition({aside, 0, -nearer});
            Run(2);
            Find<MinigameCameraBase>()->ShowClosely({players->Players()[0]}, 0);
            Run(2);
            int seen = 0;
            for (const Vector3& part : {Vector3(-.2f, .9f, 0), Vector3(.2f, .9f, 0), Vector3(0)}) { // ears and feet
                const Vector3 place = Camera::Main()->WorldToViewport(Player("b").transform().Position() + part);
                seen += std::min(place.x, place.y) > 0 && std::max(place.x, place.y) < 1;
            }
            EXPECT_TRUE(seen == 0 || seen == 3) << aside << " m aside, " << nearer << " m nearer";
            ++(seen ? whole : out);
        }
    EXPECT_GT(std::min(whole, out), 0) << "the cases must include players in view and out of view";
}

TEST_F(GameRulesTest, LayoutCameraIsRestoredAfterCloseUp)
{
    Join("a");
    first = "/View: { ModularCamera: }\n  /Usual: { FixedCameraModule: }\n"
            "  /Control: { MinigameCameraBase: { m_Camera: /View, m_StartModule: /Usual } }\n  ";
    Enter(
        "Pong", "ServerPlayerManager",
        "SpawnInLine: { m_LineLength: 8 } }\n  /Layouts: { LevelSelector: { m_LevelSpecificSettings: [{ Level: /One, Camera: /Above }] }, "
        "/One: { /Above: { at: 0 9 -20, FixedCameraModule: } }");
    Run(3);
    const auto height = [] { return Find<ModularCamera>()->transform().Position().y; };
    EXPECT_EQ(height(), 9);
    const auto camera = Find<MinigameCameraBase>();
    camera->ShowClosely(players->Players(), 0); // after a goal
    Run(2);
    EXPECT_NE(height(), 9);
    camera->ShowAllAgain(0);
    Run(2);
    EXPECT_EQ(height(), 9);
    camera->ShowClosely({}, 0);
    Run(2);
    EXPECT_EQ(height(), 9) << "without players, there must be no close-up";

    const Ref<BaseCameraModule> own = Find<ModularCamera>()->CurrentModule();
    camera->ShowClosely(players->Players(), 0);
    Destroy(own->object);
    Run(2);
    camera->ShowClosely(players->Players(), 0); // again, as if the players had moved
    Run(2);
    EXPECT_NE(height(), 0);
    camera->ShowAllAgain(0);
    Run(2);
    EXPECT_EQ(height(), 0) << "the default view must replace a destroyed one";
}
