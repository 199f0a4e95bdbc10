#include "engine/data/Resources.h"
#include "game/foundation/ObjectPool.h"
#include "game/minigames/jump/treadmill/TreadmillObstacles.h"
#include "game/minigames/jump/treadmill/TreadmillThings.h"
#include "game/minigames/jump/treadmill/TreadmillTrack.h"
#include "tests/game/framework/PlayersTest.h"

// Every lane gets the same, or the game would be won by the order of joining.
TEST(TreadmillStretches, AreFairToAllLanes)
{
    constexpr int floors = 4, umbrellas = 17;
    for (const char* name : {"Easy one", "Easy two", "Middle one", "Middle two", "Hard one", "Hard two"}) {
        const Ref<SceneObject> stretch = Resources::Load<SceneObject>(std::string("treadmill/") + name);
        std::map<std::string, std::array<int, 4>> things;
        for (const auto& spawn : stretch->Get<GenericLevelSegment>()->Spawns) {
            EXPECT_LT(spawn.Time, stretch->Get<GenericLevelSegment>()->Duration) << "it would never come";
            const int floor = spawn.LaneIdx < umbrellas ? (spawn.LaneIdx - 1) % floors : 0;
            const int lane = spawn.LaneIdx < umbrellas ? (spawn.LaneIdx - 1) / floors : spawn.LaneIdx - umbrellas;
            ++things[spawn.Prefab->name + " on " + std::to_string(floor)][lane];
        }
        for (const auto& [thing, lanes] : things)
            EXPECT_EQ(lanes, (std::array{lanes[0], lanes[0], lanes[0], lanes[0]})) << thing << " in " << name;
    }
}

// The real belt, with phones and nothing on it.
struct TreadmillTest : PlayersTest {
    Ref<Transform> level;

    TreadmillTest()
    {
        EnabledGames::ReloadInstance();
        for (const char* guid : {"a", "b"})
            Join(guid);
        const auto config = Level("Treadmill", ETheme::JUNGLE);
        config->InstructionWithoutReady = true;
        flow->StartMode({FlowManager::EPlayMode::GAMEPACK, EDifficultyMode::NONE, Pack({config}), false});
        EXPECT_TRUE(Starts("Treadmill")) << testing::PrintToString(errors);
        players = Find<ServerPlayerManager>();
        level = Find<TreadmillServerSceneContext>()->transform();
        EXPECT_TRUE(Until([] { return Find<GameStateBase>()->IsInState(GameStateBase::GAMEPLAY); }));
        Destroy(Find<GenericLevelController>());
        EXPECT_TRUE(Until([this] { return Runner("a").IsInState(HoldJumpPlayer::RUN); }));
    }
    TreadmillPlayer& Runner(const std::string& guid) { return *players->GetPlayerFromGuid<TreadmillPlayer>(guid); }
    Vector3 Place(const std::string& guid) { return Runner(guid).MovableRoot()->Position(); }
    Ref<SceneObject> Put(const std::string& thing, const std::string& before, float distance, float height = 0)
    {
        return Instantiate(Resources::Load<SceneObject>("treadmill/" + thing), Place(before) + Vector3(0, height, distance),
                           Quaternion(1, 0, 0, 0), level);
    }
    int Points(const std::string& guid) { return manager->GetPlayerData(guid, true)->PointsCount(); }
};

TEST_F(TreadmillTest, WhoeverIsHitIsBackInItsLaneWithinTwoSecondsAndScoresNothingMeanwhile)
{
    const Vector3 start = Place("a");
    const Ref<SceneObject> log = Put("Log", "a", 3), second = Put("Log", "a", 6);
    Put("Banana", "a", 7);
    ASSERT_TRUE(Until([&] { return Runner("a").IsDown(); }));
    float furthest = 0;
    const double hit = Time::game;
    while (Runner("a").IsDown()) {
        ASSERT_LT(Time::game - hit, 2);
        furthest = std::max(furthest, glm::distance(Place("a"), start));
        Run();
    }
    EXPECT_LT(furthest, 2.5) << "never out of the picture, also with a second log";
    EXPECT_FALSE(log || second) << "they do not push on";
    RunSeconds(.1);
    EXPECT_LT(glm::distance(Place("a"), start), .1);
    EXPECT_EQ(Points("a"), 0);
    Put("Banana", "a", 2);
    RunSeconds(.5);
    EXPECT_EQ(Points("a"), 1);
    EXPECT_FALSE(Runner("b").IsDown());
}

TEST_F(TreadmillTest, AnUmbrellaCarriesWhoeverJumpsIntoItUntilTheyLetGo)
{
    Put("Umbrella", "a", 0, 3.55f);
    Press("a");
    ASSERT_TRUE(Until([&] { return Runner("a").IsInState(HoldJumpPlayer::IN_MODIFIER); }));
    Press("a");
    EXPECT_TRUE(Runner("a").IsInState(HoldJumpPlayer::IN_MODIFIER)) << "not at once";
    RunSeconds(1);
    EXPECT_GT(Place("a").y, Place("b").y + .85) << "above all logs";
    Press("a");
    EXPECT_TRUE(Runner("a").IsInState(HoldJumpPlayer::FALLING));
    Put("Umbrella", "b", 0, 3.55f);
    Press("b");
    RunSeconds(4);
    EXPECT_TRUE(Runner("b").IsInState(HoldJumpPlayer::RUN)) << "it does not last";
}
