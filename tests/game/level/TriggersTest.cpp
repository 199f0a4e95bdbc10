#include "engine/audio/Audio.h"
#include "engine/audio/AudioSource.h"
#include "game/level/triggers/ColliderConditions.h"
#include "game/level/triggers/Conditions.h"
#include "game/level/triggers/GameActions.h"
#include "tests/game/framework/PlayersTest.h"
#include "WrittenTest.h"

namespace {
// Writes down by whom it was caused.
struct NoteAction : BaseAction {
    void PerformAction(Ref<SceneObject> who) override
    {
        BaseAction::PerformAction(who);
        GameTest::heard += (who ? who->name : "nobody") + " ";
    }
    void Revert(Ref<SceneObject> who) override
    {
        BaseAction::Revert(who);
        GameTest::heard += "back ";
    }
    CLASS(NoteAction, BaseAction)
};
}
REGISTER(NoteAction)

using TriggersTest = WrittenTest;
struct TriggersInPlay : PlayersTest {};

TEST_F(TriggersInPlay, NeedNothingButTheLevelsFile)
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
    const auto sounds = [] {
        std::string playing;
        for (const Ref<AudioSource>& source : FindAll<AudioSource>())
            if (source->IsPlaying())
                playing += source->clip->name + " ";
        return playing;
    };

    Player("a").transform().SetPosition({-20, 0, 0});
    RunSeconds(.2);
    EXPECT_EQ(a->PointsCount(), 3);
    EXPECT_TRUE(gate->IsActive()) << "one alone is too weak";
    EXPECT_EQ(sounds().find("GEN_GO"), std::string::npos);
    Player("b").transform().SetPosition({20, 0, 0});
    RunSeconds(.2);
    EXPECT_FALSE(gate->IsActive());
    EXPECT_NEAR(ball->Get<RigidBody>()->Velocity().z, 6, .1f);
    EXPECT_EQ(shakes, .2f);
    EXPECT_NE(sounds().find("GEN_GO"), std::string::npos) << sounds();

    Player("b").object->SetActive(false); // nobody sees it leave
    RunSeconds(.2);
    EXPECT_TRUE(gate->IsActive());
    EXPECT_EQ(shakes, .2f);
    BREvents::RemoveListener(shaken);
}

// When an action is done

TEST_F(TriggersTest, ActionsWaitForAllOrAnyOfTheirConditions)
{
    const auto level = Read(R"(/Day: { ToggleCondition: }
/Bell: { ManualTriggerCondition: { triggerString: ding } }
/Both: { NoteAction: { m_UseAllConditions: no, m_Conditions: [/Day, /Bell], m_RevertOnUnfulfilled: yes } }
/Any: { NoteAction: { m_UseAllConditions: no, m_Conditions: [/Day, /Bell], m_ConditionCombination: OR, m_TriggerOnlyOnce: yes } }
/Free: { NoteAction: })");
    Run();
    EXPECT_EQ(Heard(), "Free ") << "without any it is done at the start";
    const auto day = level->transform().Find("Day")->object->Get<ToggleCondition>();
    const auto bell = level->transform().Find("Bell")->object->Get<ManualTriggerCondition>();
    day->Toggle();
    EXPECT_EQ(Heard(), "Day ");
    bell->TriggerManual("dong");
    EXPECT_EQ(Heard(), "");
    bell->TriggerManual("ding");
    EXPECT_EQ(Heard(), "Bell ");
    day->Toggle();
    EXPECT_EQ(Heard(), "back ");
}

TEST_F(TriggersTest, ActionsWaitAndRecover)
{
    const auto level = Read(R"(/Late: { ManualTriggerCondition: , NoteAction: { m_Delay: 2 } }
/Weary: { ManualTriggerCondition: , NoteAction: { m_ReactivateTime: 2 } }
/Busy: { ToggleCondition: , NoteAction: { m_TriggerContinously: yes } })");
    const auto trigger = [&](const char* name) { level->transform().Find(name)->object->Get<ManualTriggerCondition>()->TriggerManual(); };
    trigger("Late");
    trigger("Weary");
    RunSeconds(1);
    trigger("Late"); // in place of the first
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

TEST_F(TriggersTest, ActionsAreMadeReadyAgainOrDoneWhateverHolds)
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
    EXPECT_EQ(all(), "Tired ") << "once is once";
}

// What conditions see

TEST_F(TriggersTest, AZoneIsOccupiedWhileSomethingIsThere)
{
    const auto level = Read(
        R"(/Zone: { BoxCollider: { trigger: yes, size: 4 4 4 }, ColliderCondition: { m_ColliderFilter: LAYER, m_ColliderLayer: all, m_ConditionType: INSIDE }, NoteAction: { m_RevertOnUnfulfilled: yes, m_TriggerContinously: no } }
/First: { at: 0 0 9, SphereCollider: , RigidBody: { usesGravity: no } }
/Second: { at: 0 0 -9, SphereCollider: , RigidBody: { usesGravity: no } })");
    const auto find = [&](const char* name) { return level->transform().Find(name)->object; };
    const auto move = [&](const char* name, Vector3 to) {
        find(name)->transform().SetPosition(to);
        Run(5);
        return Heard();
    };
    const auto zone = find("Zone")->Get<ColliderCondition>();
    EXPECT_EQ(move("First", {-1, 0, 0}), "First ");
    EXPECT_EQ(move("Second", {1, 0, 0}), "");
    EXPECT_EQ(move("First", {0, 0, 9}), "");
    EXPECT_TRUE(zone->Fulfilled());
    Destroy(find("Second"));
    Run(3);
    EXPECT_EQ(Heard(), "back ");
    EXPECT_FALSE(zone->Fulfilled());
    EXPECT_EQ(move("First", {0, 0, 0}), "First ");
    find("Zone")->Get<Collider>()->SetEnabled(false);
    Run(3);
    EXPECT_EQ(Heard(), "back ");

    find("Zone")->Get<Collider>()->SetEnabled(true);
    Run(3);
    EXPECT_TRUE(zone->Fulfilled());
    find("Zone")->SetActive(false);
    move("First", {0, 0, 9});
    find("Zone")->SetActive(true);
    Run(3);
    EXPECT_FALSE(zone->Fulfilled()) << "it left unnoticed";
}

TEST_F(TriggersTest, AZoneOfTwoPartsIsLeftWithTheSecond)
{
    const auto level = Read(
        R"(/Zone: { BoxCollider.low: { size: 2 1 2 }, BoxCollider.high: { trigger: yes, center: 0 1.5 0, size: 2 3 2 }, CollisionEventSender: , PlayerColliderCondition: , NoteAction: { m_RevertOnUnfulfilled: yes } }
/Far off: { VorkaleeColliderCondition: { m_ColliderFilter: LAYER, m_ColliderLayer: all, m_ConditionType: INSIDE, TriggerSender: /Zone }, NoteAction: { m_RevertOnUnfulfilled: yes } }
/Ball: { at: 0 9 0, SphereCollider: , RigidBody: , RollingPlayer: })");
    const auto zone = level->transform().Find("Zone")->object, ball = level->transform().Find("Ball")->object;
    const auto comes = [&] {
        ball->transform().SetPosition({0, 1.1f, 0});
        RunSeconds(.5);
        EXPECT_EQ(Heard(), "Ball Ball ");
    };
    const auto goes = [&] {
        ball->transform().SetPosition({0, 9, 0});
        Run(5);
        EXPECT_EQ(Heard(), "back back ");
    };
    comes();
    ball->Get<RigidBody>()->SetVelocity({0, 4, 0}); // it hops, and is still above the plate
    RunSeconds(.3);
    EXPECT_GT(ball->transform().Position().y, 1.3f);
    EXPECT_EQ(Heard(), "");
    RunSeconds(1);
    goes();

    comes();
    zone->GetAll<Collider>()[1]->SetEnabled(false); // and tells of nobody any more
    goes();

    comes();
    zone->SetActive(false);
    Run(2);
    EXPECT_FALSE(level->transform().Find("Far off")->object->Get<BaseCondition>()->Fulfilled()) << "nobody would tell that it leaves";
}

TEST_F(TriggersTest, WhoeverIsInAZoneIsInAPartThatIsOn)
{
    const auto level = Read(
        R"(/Zone: { BoxCollider.a: { trigger: yes }, BoxCollider.b: { trigger: yes }, BoxCollider.beside: { trigger: yes, center: 5 0 0 }, ColliderCondition: { m_ColliderFilter: LAYER, m_ColliderLayer: all, m_ConditionType: INSIDE }, NoteAction: { m_RevertOnUnfulfilled: yes } }
/Ape: { RigidBody: { usesGravity: no }, SphereCollider: })");
    const auto parts = level->transform().Find("Zone")->object->GetAll<Collider>();
    const auto switchTo = [&](int part, bool on) {
        parts[part]->SetEnabled(on);
        Run(5);
        return Heard();
    };
    Run(5);
    EXPECT_EQ(Heard(), "Ape ");
    EXPECT_EQ(switchTo(0, false), "");
    EXPECT_EQ(switchTo(1, false), "back ");
    EXPECT_EQ(switchTo(1, true), "Ape ");
    EXPECT_EQ(switchTo(0, true), "");
    EXPECT_EQ(switchTo(0, false), "");
    level->transform().Find("Ape")->SetPosition({0, 0, 9});
    Run(5);
    EXPECT_EQ(Heard(), "back ");
}

TEST_F(TriggersTest, NobodyIsInAZoneThatIsOffWhateverElseStandsBelowIt)
{
    const auto level = Read(
        R"(/Plate: { BoxCollider: { trigger: yes }, PlayerColliderCondition: , NoteAction: { m_RevertOnUnfulfilled: yes }, /Look: { at: 0 -9 0, BoxCollider: } }
/Zone: { BoxCollider: { trigger: yes }, ColliderCondition: { m_ColliderFilter: LAYER, m_ColliderLayer: all, m_ConditionType: INSIDE }, NoteAction: { m_RevertOnUnfulfilled: yes }, /Look: { at: 0 -9 0, BoxCollider: } }
/Ape: { RigidBody: { usesGravity: no }, RollingPlayer: , /Left: { at: -.4 0 0, SphereCollider: { radius: .3 } }, /Right: { at: .4 0 0, SphereCollider: { radius: .3 } } })");
    const auto switchTo = [&](bool on) {
        for (const char* name : {"Plate", "Zone"})
            level->transform().Find(name)->object->Get<Collider>()->SetEnabled(on);
        Run(5);
        return Heard();
    };
    Run(5);
    EXPECT_EQ(Heard(), "Left Left ");
    EXPECT_EQ(switchTo(false), "back back ");
    level->transform().Find("Ape")->SetPosition({0, 0, 9});
    EXPECT_EQ(switchTo(true), "");
    level->transform().Find("Ape")->SetPosition({});
    Run(5);
    EXPECT_EQ(Heard(), "Left Left ");
}

TEST_F(TriggersTest, AZoneIsEmptyWhileItIsOffInWhateverOrderItIsWritten)
{
    const auto level = Read(
        R"(/Zone: { ColliderCondition: { m_ColliderFilter: LAYER, m_ColliderLayer: all, m_ConditionType: INSIDE }, NoteAction: { m_RevertOnUnfulfilled: yes }, RigidBody: { kinematic: yes }, /Part: { BoxCollider: { trigger: yes } } }
/Ape: { RigidBody: { usesGravity: no }, SphereCollider: })");
    const auto zone = level->transform().Find("Zone")->object;
    Run(5);
    EXPECT_EQ(Heard(), "Ape ");
    zone->SetActive(false);
    level->transform().Find("Ape")->SetPosition({0, 0, 9});
    Run(5);
    zone->SetActive(true);
    Run(5);
    EXPECT_FALSE(zone->Get<BaseCondition>()->Fulfilled());
}

TEST_F(TriggersTest, APlateThatWasOffIsLeftAlsoByWhoeverComesWithAnotherLimb)
{
    const auto level = Read(R"(/Plate: { BoxCollider: { trigger: yes }, PlayerColliderCondition: }
/Ape: { at: 1 0 0, RigidBody: { usesGravity: no }, RollingPlayer: , /Left: { at: -1 0 0, SphereCollider: { radius: .3 } }, /Right: { at: 1 0 0, SphereCollider: { radius: .3 } } })");
    const auto plate = level->transform().Find("Plate")->object;
    const Ref<Transform> ape = level->transform().Find("Ape");
    Run(5);
    EXPECT_TRUE(plate->Get<BaseCondition>()->Fulfilled());
    plate->SetActive(false);
    ape->SetPosition({-1, 0, 0});
    Run(5);
    plate->SetActive(true);
    Run(5);
    ape->SetPosition({-9, 0, 0});
    Run(5);
    EXPECT_FALSE(plate->Get<BaseCondition>()->Fulfilled());
}

TEST_F(TriggersTest, WhoeverComesWithOneLimbAndGoesWithAnotherIsGone)
{
    const auto level = Read(R"(/Zone: { BoxCollider: { trigger: yes }, PlayerColliderCondition: { ColliderActionType: Both }, NoteAction: }
/Ape: { at: -3 0 0, RigidBody: { usesGravity: no }, RollingPlayer: , /Left: { at: -1 0 0, SphereCollider: { radius: .3 } }, /Right: { at: 1 0 0, SphereCollider: { radius: .3 } } })");
    const auto passes = [&](float x) {
        level->transform().Find("Ape")->SetPosition({x, 0, 0});
        Run(5);
        return Heard();
    };
    EXPECT_EQ(passes(-1), "Right ");
    EXPECT_EQ(passes(1), "");
    EXPECT_EQ(passes(3), "Left ");
    EXPECT_FALSE(level->transform().Find("Zone")->object->Get<BaseCondition>()->Fulfilled());
}

TEST_F(TriggersTest, WhatGoesOnWhileAZoneIsOccupiedGoesOnWithWhoeverIsLeft)
{
    const auto level = Read(
        R"(/Zone: { BoxCollider: { trigger: yes, size: 4 4 4 }, ColliderCondition: { m_ColliderFilter: LAYER, m_ColliderLayer: all, m_ConditionType: INSIDE }, NoteAction: { m_TriggerContinously: yes } }
/First: { at: -1 0 0, SphereCollider: , RigidBody: { usesGravity: no } }
/Second: { at: 1 0 0, SphereCollider: , RigidBody: { usesGravity: no } })");
    Run(5);
    level->transform().Find("First")->SetPosition({0, 0, 9});
    Run(5);
    Heard();
    Run(2);
    EXPECT_EQ(Heard(), "Second Second ");
}

TEST_F(TriggersTest, WhoeverLeavesIsNoticedHoweverSlowlyTheyCame)
{
    const auto level = Read(
        R"(/Zone: { BoxCollider.small: { trigger: yes }, BoxCollider.large: { trigger: yes, size: 4 4 4 }, ColliderCondition: { m_ColliderFilter: LAYER, m_ColliderLayer: all, m_ConditionType: EXIT, m_CheckSpeed: yes, m_ShouldBeAboveThreshold: yes, m_SpeedThreshold: 5 }, NoteAction: }
/Snail: { at: 0 0 9, SphereCollider: , RigidBody: { usesGravity: no } })");
    const Ref<Transform> snail = level->transform().Find("Snail");
    snail->SetPosition({0, 0, 0});
    Run(5);
    EXPECT_EQ(Heard(), "");
    snail->SetPosition({0, 0, 1.5f}); // out of a part
    Run(5);
    EXPECT_EQ(Heard(), "");
    snail->SetPosition({0, 0, 9});
    Run(5);
    EXPECT_EQ(Heard(), "Snail ");
}

TEST_F(TriggersTest, ATouchIsTheWholeBodysWhicheverPartTouches)
{
    Read(R"(/Plate: { BoxCollider: , ColliderContactCondition: { m_ColliderTag: Ball }, NoteAction: }
/Ball: { tag: Ball, at: 0 1.2 0, RigidBody: , /Rind: { SphereCollider: } })");
    RunSeconds(1);
    EXPECT_EQ(Heard(), "ContactGo0 ");
}

TEST_F(TriggersTest, WhatGoesTellsItsOwnActions)
{
    const auto level = Read("/Crate: { DestroyCondition: , NoteAction: }\n/Door: { DestroyCondition: , NoteAction: }");
    Run();
    Destroy(level->transform().Find("Crate")->object);
    Run();
    EXPECT_EQ(Heard(), "Crate ");
    level->transform().Find("Door")->object->SetActive(false);
    EXPECT_EQ(Heard(), "Door ");
}

TEST_F(TriggersTest, CountersFollowWhatWasDone)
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
