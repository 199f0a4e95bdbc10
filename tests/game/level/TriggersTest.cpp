#include "engine/audio/Audio.h"
#include "game/level/triggers/Conditions.h"
#include "game/level/triggers/GameActions.h"
#include "game/level/triggers/ScoreConditions.h"
#include "tests/game/framework/PlayersTest.h"
#include "tests/game/Hearing.h"
#include "WrittenTest.h"

namespace {
// Records the object that triggered it.
struct NoteAction : BaseAction {
    void PerformAction(Ref<SceneObject> who) override
    {
        BaseAction::PerformAction(who);
        GameTest::heard += (who ? who->name : "nobody") + " ";
    }
    void Revert(Ref<SceneObject> who) override
    {
        BaseAction::Revert(who);
        GameTest::heard += "reverted ";
    }
    CLASS(NoteAction, BaseAction)
};
}
REGISTER(NoteAction)

using TriggersTest = WrittenTest;
struct TriggersInPlay : PlayersTest {};

TEST_F(TriggersInPlay, ActionsRunWhenBothZonesHavePlayers)
{
    Audio::Open(Audio::Output::Clock);
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"))->SurviveScenes();
    Write("templates/test/Roller", "from: test/Player\n+SphereCollider: { radius: .4 }");
    rules = "m_PlayerPrefab: test/Roller, m_NPCPrefab: test/Computer, PlayerSpawnManager: /Places";
    first = R"(/Gate: { at: 0 9 0, BoxCollider: }
  /Ball: { at: 0 5 0, SphereCollider: , RigidBody: { usesGravity: no } }
  /Left: { at: -20 0 0, BoxCollider: { trigger: yes }, PlayerColliderCondition: , ScorePointAction: { PointsToScore: 3 } }
  /Right: { at: 20 0 0, BoxCollider: { trigger: yes }, PlayerColliderCondition: }
  /Opener: { DisableGameObjectAction: { m_UseAllConditions: no, m_Conditions: [/Left, /Right], m_TargetObjects: [/Gate], m_RevertOnUnfulfilled: yes } }
  /Thrower: { RigidbodyForceAction: { m_UseAllConditions: no, m_Conditions: [/Left, /Right], m_TargetRigidbodies: [/Ball], m_Force: 0 0 6, m_ForceMode: VelocityChange } }
  /Shaker: { CameraShakeEventWrapper: { CameraShakeEvent: { Intensity: .2, Duration: .5 } }, RaiseVqEventAction: { m_UseAllConditions: no, m_Conditions: [/Left, /Right], EventToRaise: . } }
  /Horn: { PlayAudioAction: { m_UseAllConditions: no, m_Conditions: [/Left, /Right], m_SoundId: GEN_GO } }
  )";
    const Ref<PlayerData> a = Join("a");
    Join("b");
    float shakes = 0;
    const Callback<void(const CameraEvents::CameraShake&)> shaken = [&](const CameraEvents::CameraShake& event) {
        shakes += event.Intensity;
    };
    BREvents::AddListener(shaken);
    Enter();
    scoring->CanScore = true;
    const auto find = [](const char* name) { return Find<TestContext>()->transform().Find(name)->object; };
    const auto gate = find("Gate"), ball = find("Ball");

    Player("a").transform().SetPosition({-20, 0, 0});
    RunSeconds(.2);
    EXPECT_EQ(a->PointsCount(), 3);
    EXPECT_TRUE(gate->IsActive()) << "one occupied zone must not open the gate";
    EXPECT_EQ(Hearing::Now("GEN_GO"), "");
    Player("b").transform().SetPosition({20, 0, 0});
    RunSeconds(.2);
    EXPECT_FALSE(gate->IsActive());
    EXPECT_NEAR(ball->Get<RigidBody>()->Velocity().z, 6, .1f);
    EXPECT_EQ(shakes, .2f);
    EXPECT_EQ(Hearing::Now("GEN_GO"), "GEN_GO ");

    Player("b").object->SetActive(false); // without leaving the zone
    RunSeconds(.2);
    EXPECT_TRUE(gate->IsActive());
    EXPECT_EQ(shakes, .2f);
    BREvents::RemoveListener(shaken);
}

// When actions run

TEST_F(TriggersTest, ActionsWaitForAllOrAnyOfTheirConditions)
{
    const auto level = Read(R"(/Day: { ToggleCondition: }
/Bell: { ManualTriggerCondition: { triggerString: ding } }
/Both: { NoteAction: { m_UseAllConditions: no, m_Conditions: [/Day, /Bell], m_RevertOnUnfulfilled: yes } }
/Any: { NoteAction: { m_UseAllConditions: no, m_Conditions: [/Day, /Bell], m_ConditionCombination: OR, m_TriggerOnlyOnce: yes } }
/Free: { NoteAction: })");
    Run();
    EXPECT_EQ(Heard(), "Free ") << "an action without conditions must run at the start";
    const auto day = level->transform().Find("Day")->object->Get<ToggleCondition>();
    const auto bell = level->transform().Find("Bell")->object->Get<ManualTriggerCondition>();
    day->Toggle();
    EXPECT_EQ(Heard(), "Day ");
    bell->TriggerManual("dong");
    EXPECT_EQ(Heard(), "");
    bell->TriggerManual("ding");
    EXPECT_EQ(Heard(), "Bell ");
    day->Toggle();
    EXPECT_EQ(Heard(), "reverted ");
}

TEST_F(TriggersTest, ActionsRespectDelayAndReactivateTime)
{
    const auto level = Read(R"(/Late: { ManualTriggerCondition: , NoteAction: { m_Delay: 2 } }
/Weary: { ManualTriggerCondition: , NoteAction: { m_ReactivateTime: 2 } }
/Busy: { ToggleCondition: , NoteAction: { m_TriggerContinously: yes } })");
    const auto trigger = [&](const char* name) { level->transform().Find(name)->object->Get<ManualTriggerCondition>()->TriggerManual(); };
    trigger("Late");
    trigger("Weary");
    RunSeconds(1);
    trigger("Late"); // replaces the first one
    trigger("Weary");
    EXPECT_EQ(Heard(), "Weary ");
    RunSeconds(1.5);
    EXPECT_EQ(Heard(), "");
    trigger("Weary");
    RunSeconds(.6);
    EXPECT_EQ(Heard(), "Weary Late ");

    const auto busy = level->transform().Find("Busy")->object->Get<ToggleCondition>();
    busy->Toggle();
    Run(2);
    EXPECT_EQ(Heard(), "Busy Busy Busy ");
    busy->Toggle();
    Run(2);
    EXPECT_EQ(Heard(), "");
}

TEST_F(TriggersTest, ActionSettingsDecideWhenActionRuns)
{
    const struct {
        const char *settings, *atOnce, *soon, *off, *again; // actions that run when the switch turns on, two frames later, …
    } table[] = {
        {"m_RevertOnUnfulfilled: no", "Lamp ", "", "", "Lamp "},
        {"m_RevertOnUnfulfilled: yes", "Lamp ", "", "reverted ", "Lamp "},
        {"m_TriggerOnlyOnce: yes, m_RevertOnUnfulfilled: yes", "Lamp ", "", "reverted ", ""},
        {"m_TriggerContinously: yes", "Lamp ", "Lamp Lamp ", "", "Lamp "},
        {"m_TriggerContinouslyWithPhysics: yes", "Lamp ", "Lamp Lamp ", "", "Lamp "},
        {"m_TriggerContinously: yes, m_TriggerOnlyOnce: yes", "Lamp ", "", "", ""},
        {"m_TriggerContinously: yes, m_ReactivateTime: 9", "Lamp ", "", "", ""},
        {"m_RerformLast: yes", "", "Lamp ", "", ""},
        {"m_Delay: .01", "", "Lamp ", "", ""},
        {"m_Delay: -1", "Lamp ", "", "", "Lamp "},
    };
    for (const auto& [settings, atOnce, soon, off, again] : table) {
        SCOPED_TRACE(settings);
        const auto lamp = Read("/Lamp: { ToggleCondition: , NoteAction: { " + std::string(settings) + " } }")->transform().Child(0)->object;
        const auto toggle = [&] {
            lamp->Get<ToggleCondition>()->Toggle();
            return Heard();
        };
        Run(2);
        EXPECT_EQ(Heard(), "");
        EXPECT_EQ(toggle(), atOnce);
        Run(2);
        EXPECT_EQ(Heard(), soon);
        EXPECT_EQ(toggle(), off);
        EXPECT_EQ(toggle(), again);
        Destroy(lamp);
        Run();
        Heard();
    }
}

TEST_F(TriggersTest, MomentaryConditionCombinesOnlyWithFulfilledOnes)
{
    const auto level = Read(R"(/Day: { ToggleCondition: }
/End: { RoundResultEnteredCondition: }
/Both: { NoteAction: { m_UseAllConditions: no, m_Conditions: [/Day, /End] } }
/Late: { active: no, NoteAction: { m_UseAllConditions: no, m_Conditions: [/Day], m_CheckConditionsOnEnable: yes } })");
    Run();
    BREvents::Raise(RoundResultEnter());
    level->transform().Find("Day")->object->Get<ToggleCondition>()->Toggle();
    EXPECT_EQ(Heard(), "") << "the event was over before the other condition was fulfilled";
    BREvents::Raise(RoundResultEnter());
    EXPECT_EQ(Heard(), "End ");
    level->transform().Find("Late")->object->SetActive(true);
    EXPECT_EQ(Heard(), "Late ") << "the condition is already fulfilled";
}

TEST_F(TriggersTest, ActionsCanBeResetOrForced)
{
    const auto level = Read(R"(/Tired: { ManualTriggerCondition: , NoteAction: { m_ReactivateTime: 99 } }
/Once: { ManualTriggerCondition: , NoteAction: { m_TriggerOnlyOnce: yes } }
/Slow: { ManualTriggerCondition: , NoteAction: { m_Delay: 99 } }
/Whistle: { ManualTriggerCondition: , ResetActionsAction: { m_ActionList: [/Tired, /Once] }, AnyActionAction: { m_Action: [/Slow.ForcePerformAction] }, DebugAction: { m_LogMessage: Wake up! } })");
    const auto trigger = [&](const char* name) { level->transform().Find(name)->object->Get<ManualTriggerCondition>()->TriggerManual(); };
    const auto all = [&] {
        for (const char* name : {"Tired", "Once", "Slow"})
            trigger(name);
        return Heard();
    };
    EXPECT_EQ(all(), "Tired Once ");
    EXPECT_EQ(all(), "");
    trigger("Whistle");
    EXPECT_EQ(Heard(), "Slow ");
    EXPECT_TRUE(Logged("Wake up!"));
    EXPECT_EQ(all(), "Tired ") << "m_TriggerOnlyOnce must survive a reset";
}
