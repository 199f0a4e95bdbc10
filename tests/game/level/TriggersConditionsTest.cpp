#include "game/level/triggers/Conditions.h"
#include "game/level/triggers/PlayerConditions.h"
#include "game/level/triggers/ScoreConditions.h"
#include "tests/game/framework/PlayersTest.h"
#include "WrittenTest.h"

// What fulfils conditions, and whether they stay fulfilled.

namespace {
using TriggersConditionsTest = WrittenTest;
struct TriggersConditionsInPlay : PlayersTest {};

template<class Event>
std::function<void()> Raises(Event event)
{
    return [event] { BREvents::Raise(event); };
}

struct EventCase {
    const char* condition;
    std::function<void()> happens;
    const char* told; // the object that the condition passes to its action
    bool holds;
};
}

TEST_F(TriggersConditionsTest, ConditionsReactOnlyToMatchingEvents)
{
    const auto scores = [](EPlayerTeam team) { return Raises(OnTeamScoredEvent{.Team = team}); };
    const auto wins = [](EPlayerTeam team) { return Raises(OnTeamWonEvent{.Winner = team}); };
    const auto leaps = Raises(PlayerActionEvent{.PlayerGuid = "a"});
    const auto calls = [](const char* id) { return Raises(TriggerSystemEvent{.ID = id}); };
    const EventCase cases[] = {
        {"TeamScoreCondition: { team: Two }", scores(EPlayerTeam::One), "", false},
        {"TeamScoreCondition: { team: Two }", scores(EPlayerTeam::Two), "Ear ", true},
        {"TeamHasWonCondition:", wins(EPlayerTeam::None), "", false},
        {"TeamHasWonCondition:", wins(EPlayerTeam::One), "Ear ", true},
        {"PlayerScoredCondition:", Raises(OnPlayerGainedPointsEvent{.Addition = -2}), "nobody ", true},
        {"RoundResultEnteredCondition:", Raises(RoundResultEnter()), "Ear ", false},
        {"TriggerEventCondition: { m_EventId: flood }", calls("Flood"), "", false},
        {"TriggerEventCondition: { m_EventId: flood }", calls("flood"), "Ear ", true},
        {"PlayerActionCondition: { m_OnlyForAttachedPlayer: no }", leaps, "nobody ", true},
        {"PlayerActionCondition:", leaps, "", false},
    };
    for (const EventCase& one : cases) {
        SCOPED_TRACE(one.condition);
        const auto ear = Read("/Ear:\n  " + std::string(one.condition) + "\n  NoteAction:")->transform().Child(0)->object;
        Run();
        one.happens();
        EXPECT_EQ(Heard(), one.told);
        EXPECT_EQ(ear->Get<BaseCondition>()->Fulfilled(), one.holds);
        Destroy(ear);
        Run();
    }
    EXPECT_TRUE(Logged("Player for the condition not found!"));
}

TEST_F(TriggersConditionsTest, CounterConditionComparesOnlyAfterChange)
{
    const std::pair<const char*, const char*> table[] = {
        {"LESS_THAN", "...#"},
        {"EQUAL", "#.#."},
        {"GREATER_THAN", ".#.."},
    };
    for (const auto& [comparison, expected] : table) {
        const auto top = Read("/Count: { CounterCondition: { m_TargetCount: 1, m_Comparison: " + std::string(comparison) + " } }");
        const auto count = top->transform().Find("Count")->object->Get<CounterCondition>();
        EXPECT_FALSE(count->Fulfilled()) << "the condition must not compare before a change";
        std::string holds;
        for (const char* step : {"IncreaseCount", "IncreaseCount", "DecreaseCount", "DecreaseCount"}) { // 1, 2, 1, 0
            Call(*count->object, step);
            holds += count->Fulfilled() ? '#' : '.';
        }
        EXPECT_EQ(holds, expected) << comparison;
    }
}

TEST_F(TriggersConditionsTest, ConditionsCanBeTriggeredByTextNumberOrForce)
{
    const auto level =
        Read(R"(/Door: { ManualTriggerCondition: { triggerString: open, triggerInt: 3 }, NoteAction: { m_RevertOnUnfulfilled: yes } }
/Lamp: { ToggleCondition: { m_Toggled: yes }, NoteAction: { m_RevertOnUnfulfilled: yes } }
/Switch: { ManualTriggerCondition: , ToggleAction: { m_ToggleCondition: /Lamp, m_RevertOnUnfulfilled: yes } }
/Knocks: { ConditionCounterCondition: { m_Condition: /Door, m_TargetCount: 1, m_Comparison: GREATER_THAN }, NoteAction: })");
    const auto call = [&](const char* whom, const char* what, Argument with = {}) {
        Call(*level->transform().Find(whom)->object, what, with);
        return Heard();
    };
    Run();
    EXPECT_EQ(Heard(), "Lamp ") << "m_Toggled must apply at the start";
    EXPECT_EQ(call("Switch", "TriggerManual"), "reverted ");
    EXPECT_EQ(call("Switch", "ForceUnfulfil"), "Lamp ");

    EXPECT_EQ(call("Door", "TriggerManual", "shut"), "");
    EXPECT_EQ(call("Door", "TriggerManual", 4), "");
    EXPECT_EQ(call("Door", "TriggerManual", "open"), "Door ");
    EXPECT_EQ(call("Door", "ForceUnfulfil"), "reverted ");
    EXPECT_EQ(call("Door", "TriggerManual", 3), "Door ");
    Run(2);
    EXPECT_EQ(Heard(), "nobody ") << "the counter must react to the second trigger";
    EXPECT_EQ(call("Door", "ForceFulfil", true), "Door ");
}

TEST_F(TriggersConditionsTest, RandomTimeConditionRepeatsAndFiresOnReset)
{
    const auto level = Read(R"(/Clock: { RandomTimeCondition: { m_RandomTimeSpan: 2 2 }, NoteAction: }
/Hand: { ManualTriggerCondition: , ResetConditionAction: { m_ConditionToReset: /Clock } })");
    RunSeconds(1.9);
    EXPECT_EQ(Heard(), "");
    RunSeconds(3);
    EXPECT_EQ(Heard(), "Clock Clock ");
    level->transform().Find("Hand")->object->Get<ManualTriggerCondition>()->TriggerManual();
    Run();
    EXPECT_EQ(Heard(), "Clock ");
}

TEST_F(TriggersConditionsTest, DestroyConditionFiresOnDestroyAndDeactivation)
{
    const auto level = Read("/Crate: { DestroyCondition: , NoteAction: }\n/Door: { DestroyCondition: , NoteAction: }");
    Run();
    Destroy(level->transform().Find("Crate")->object);
    Run();
    EXPECT_EQ(Heard(), "Crate ");
    level->transform().Find("Door")->object->SetActive(false);
    EXPECT_EQ(Heard(), "Door ");
}

TEST_F(TriggersConditionsTest, ActionCounterCountsPerformedActions)
{
    const auto level = Read(R"(/Knock: { ManualTriggerCondition: , NoteAction: }
/Third: { ActionCounterCondition: { m_Action: /Knock, m_TargetCount: 2, m_Comparison: GREATER_THAN }, NoteAction: })");
    const auto knock = level->transform().Find("Knock")->object->Get<ManualTriggerCondition>();
    for (int i = 0; i < 3; ++i)
        knock->TriggerManual();
    Run(2);
    EXPECT_EQ(Heard(), "Knock Knock Knock ");
    Run();
    EXPECT_EQ(Heard(), "nobody ");
}

TEST_F(TriggersConditionsInPlay, ScoreDifferenceConditionDetectsLeadingTeam)
{
    first = R"(/One by 3: { TeamScoreDifferenceCondition: { scoreDifference: 3 } }
  /Two by 3: { TeamScoreDifferenceCondition: { scoreDifference: 3, leadingTeam: Two } }
  /One: { TeamScoreDifferenceCondition: }
  /Two: { TeamScoreDifferenceCondition: { leadingTeam: Two } }
  /Any by 2: { TeamScoreDifferenceCondition: { scoreDifference: 2, leadingTeam: None } }
  )";
    Join("a");
    Join("b");
    Enter();
    scoring->CanScore = true;
    const auto has = [](const char* guid, EPlayerTeam team, int points) {
        BREvents::Raise(OnPlayerGainedPointsEvent{.PlayerGuid = guid, .Addition = points, .OverridePoints = true, .Team = team});
    };
    struct {
        int one, two;
        const char* holds;
    } const table[] = {
        {1, 0, "One, "},
        {3, 3, "One, Any by 2, "}, // the score was 3 to 0 in between, and `Any by 2` stays fulfilled
        {5, 2, "One by 3, One, Any by 2, "},
        {5, 3, "One, Any by 2, "},
        {1, 5, "Two by 3, Two, Any by 2, "},
        {4, 4, "One, Any by 2, "},
    };
    const auto holding = [] {
        std::string names;
        for (const Ref<BaseCondition>& condition : FindAll<BaseCondition>())
            if (condition->Fulfilled())
                names += condition->object->name + ", ";
        return names;
    };
    for (const auto& [one, two, holds] : table) {
        has("a", EPlayerTeam::One, one);
        has("b", EPlayerTeam::Two, two);
        EXPECT_EQ(holding(), holds) << one << " to " << two;
    }
    scoring->teamScores = {{EPlayerTeam::One, -9}, {EPlayerTeam::Two, -2}};
    BREvents::Raise(OnPlayerGainedPointsEvent{.PlayerGuid = "a"});
    EXPECT_EQ(holding(), "One, Any by 2, ") << "a team with negative points must not lead";
}

TEST_F(TriggersConditionsInPlay, PlayerActionConditionIgnoresOtherPlayers)
{
    Write("templates/test/Leaper", "from: test/Player\n+PlayerActionCondition:");
    rules = "m_PlayerPrefab: test/Leaper, m_NPCPrefab: test/Computer, PlayerSpawnManager: /Places";
    Join("a");
    Join("b");
    Enter();
    BREvents::Raise(PlayerActionEvent{.PlayerGuid = "b"});
    EXPECT_FALSE(Player("a").object->Get<BaseCondition>()->Fulfilled());
    EXPECT_TRUE(Player("b").object->Get<BaseCondition>()->Fulfilled());
}
