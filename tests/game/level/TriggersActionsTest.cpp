#include "engine/animation/Animator.h"
#include "engine/audio/Audio.h"
#include "engine/physics/Joints.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Surroundings.h"
#include "game/camera/CameraEvents.h"
#include "game/framework/computer/AILevel.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/fx/RididiParticleSystem.h"
#include "game/level/triggers/Conditions.h"
#include "tests/game/framework/PlayersTest.h"
#include "tests/game/Hearing.h"
#include "WrittenTest.h"

// What actions do, and whether they undo it.

namespace {
struct TriggersActionsTest : WrittenTest {
    TriggersActionsTest()
    {
        Write("controllers/signal", "Lamp:\n  Dark:\n  Lit:\n  Red: when Danger\nHand:\n  Points: pulse by Level 0 9");
    }
    // `Trigger` fulfils the condition of the level's bell, and `Unfulfil` ends that.
    void Trigger(const char* who = "Bell") const { The("Bell")->Get<ManualTriggerCondition>()->TriggerManual(The(who)); }
    void Unfulfil(const char* who = "Bell") const { The("Bell")->Get<BaseCondition>()->SetConditionUnfulfilled(The(who)); }
};

struct TriggersActionsInPlay : PlayersTest {};

// Records from where and to where it is teleported.
struct Traveller : Component {
    void PrepareTeleport() { GameTest::heard += "from " + std::to_string(std::lround(transform().Position().x)) + " "; }
    void WasTeleported() { GameTest::heard += "to " + std::to_string(std::lround(transform().Position().x)) + " "; }
    CLASS(Traveller, Component)
};

// An action, the object that it changes, and the measured value before the action, after it, and after it is reverted.
struct ActionCase {
    const char *action, *thing;
    float (*measure)(SceneObject& thing);
    float before, on, off;
};

float IsShown(SceneObject& thing) { return thing.IsActive(); }
template<class T>
float IsOn(SceneObject& thing)
{
    return thing.Get<T>()->IsEnabled();
}
float IsKinematic(SceneObject& thing) { return thing.Get<RigidBody>()->kinematic; }
float VerticalSpeed(SceneObject& thing) { return thing.Get<RigidBody>()->Velocity().y; }
float SpinSpeed(SceneObject& thing) { return thing.Get<RigidBody>()->AngularVelocity().y; }
float Greenness(SceneObject& thing) { return thing.Get<Light>()->color.g; }
float AILevelOf(SceneObject& thing) { return thing.Get<AILevel>()->AILevelValue(); }
float HasJoint(SceneObject& thing) { return static_cast<bool>(thing.Get<Joint>()); }
float IsRed(SceneObject& thing) { return thing.Get<Animator>()->Current().Is("Red"); }
float IsLit(SceneObject& thing) { return thing.Get<Animator>()->Current().Is("Lit"); }
float Level(SceneObject& thing) { return thing.Get<Animator>()->GetFloat("Level"); }
float Sparks(SceneObject& thing) { return std::ranges::count_if(thing.AllInChildren<ParticleSystem>(), &ParticleSystem::IsPlaying); }
float Effects(SceneObject&) { return FindAll<RididiParticleSystem>().size(); }
float TealParts(SceneObject& thing) // one digit for each teal material: 13 if the first and third are teal
{
    const Ref<Renderer> renderer = thing.Get<Renderer>();
    float parts = 0;
    for (size_t i = 0; i < renderer->MaterialCount(); ++i)
        if (renderer->MaterialToDraw(i)->name.starts_with("Teal"))
            parts = parts * 10 + i + 1;
    return parts;
}
}
REGISTER(Traveller, PrepareTeleport, WasTeleported)

TEST_F(TriggersActionsTest, ActionsChangeObjectsAndRevertChanges)
{
    const ActionCase cases[] = {
        {"EnableGameObjectAction: { m_TargetObjects: [/Thing] }", "active: no", IsShown, 0, 1, 0},
        {"EnableGameObjectAction: { m_TargetObjects: [/Thing] }", "", IsShown, 1, 1, 1},
        {"DisableGameObjectAction: { m_TargetObjects: [/Thing] }", "", IsShown, 1, 0, 1},
        {"DisableGameObjectAction: { m_DisableCollided: yes }", "", IsShown, 1, 0, 1},
        {"AnyActionAction: { m_Action: [/Thing.SetActive no], m_RevertAction: [/Thing.SetActive yes] }", "", IsShown, 1, 0, 1},

        {"EnableMonoBehaviourAction: { m_TargetBehaviours: [/Thing.lamp] }", "Light.lamp: { enabled: no }", IsOn<Light>, 0, 1, 0},
        {"EnableMonoBehaviourAction: { m_TargetBehaviours: [/Thing.lamp] }", "Light.lamp:", IsOn<Light>, 1, 1, 1},
        {"EnableMonoBehaviourAction: { m_TargetBehaviours: [/Thing.lamp], m_ForceRevertToDisabled: yes }", "Light.lamp:", IsOn<Light>, 1, 1,
         0},
        {"DisableMonoBehaviourAction: { m_TargetBehaviours: [/Thing.lamp] }", "Light.lamp:", IsOn<Light>, 1, 0, 1},
        {"DisableMonoBehaviourAction: { m_TargetBehaviours: [/Thing.lamp] }", "Light.lamp: { enabled: no }", IsOn<Light>, 0, 0, 0},
        {"DisableMonoBehaviourAction: { m_TargetBehaviours: [/Thing.lamp], m_ForceRevertToEnabled: yes }", "Light.lamp: { enabled: no }",
         IsOn<Light>, 0, 0, 1},
        {"EnableLightAction: { m_TargetLight: /Thing }", "Light: { enabled: no }", IsOn<Light>, 0, 1, 0},
        {"EnableRendererAction: { m_TargetRenderer: /Thing }", "MeshRenderer: { enabled: no }", IsOn<Renderer>, 0, 1, 0},

        {"ChangeLightColorAction: { m_TargetObject: /Thing, m_ChangeToColor: 00ff00 }", "Light: { color: ff0000 }", Greenness, 0, 1, 0},
        {"ChangeMaterialAction: { m_TargetObject: /Thing, m_MaterialIdOnTarget: 1, m_ChangeToMaterial: Teal }", "model: beach/Drum",
         TealParts, 0, 2, 0},
        {"ChangeMaterialAction: { m_TargetObject: /Thing, m_MaterialIdOnTarget: 9, m_ChangeToMaterial: Teal }", "model: beach/Drum",
         TealParts, 0, 0, 0},
        {"PlayParticleSystemAction: { m_Target: /Thing }",
         "ParticleSystem: { playsOnEnable: no, loop: yes }, /Smoke: { ParticleSystem: { playsOnEnable: no, loop: yes } }", Sparks, 0, 2, 0},
        {"PlayNewGubboParticleSystemAction: { m_ParticleSystem: PRT_IMP_WHITEPUFF_LARGE }", "ParticleManager: { m_InitialCountOfEach: 0 }",
         Effects, 0, 1, 0},

        {"RigidbodyKinematicAction: { m_Rigidbodies: [/Thing] }", "RigidBody:", IsKinematic, 0, 1, 0},
        {"RigidbodyKinematicAction: { m_Rigidbodies: [/Thing], m_SetTrue: no }", "RigidBody: { kinematic: yes }", IsKinematic, 1, 0, 1},
        {"RigidbodyForceAction: { m_ApplyToCollidingObject: yes, m_Force: 0 10 0, m_ForceMultiplier: 2, m_ForceMode: Impulse }",
         "RigidBody: { usesGravity: no }", VerticalSpeed, 0, 20, 20},
        {"RigidbodyForceAction: { m_ApplyToCollidingObject: yes, m_Force: 0 10 0, m_ForceMultiplier: 2, m_ForceMode: Impulse, "
         "m_NormalizeForceVector: yes }",
         "RigidBody: { usesGravity: no }", VerticalSpeed, 0, 2, 2},
        {"RigidbodyForceAction: { m_ApplyToCollidingObject: yes, m_Force: 0 2 0, m_ForceDirectionType: OppositeVelocity, "
         "m_MinRandomMultipliers: 0 3 0, m_MaxRandomMultipliers: 0 3 0, m_ForceMode: VelocityChange }",
         "RigidBody: { usesGravity: no }", VerticalSpeed, 0, 6, 6},
        {"RigidbodyTorqueAction: { m_ApplyToCollidingObject: yes, m_Forward: 0 1 0, m_MinTorque: 3, m_MaxTorque: 3, m_ForceMode: "
         "VelocityChange }",
         "RigidBody: { angularDrag: 0 }", SpinSpeed, 0, 3, 3},
        {"BreakJointAction: { m_Joint: /Thing }", "RigidBody: , Joint:", HasJoint, 1, 0, 0},

        {"AnimParamBoolAction: { m_Animator: /Thing, m_BoolParams: [Danger], m_SetValue: yes }", "Animator: { controller: signal }", IsRed,
         0, 1, 0},
        {"AnimParamFloatAction: { m_Animator: /Thing, m_FloatParams: [Level], m_SetValue: 7 }", "Animator: { controller: signal }", Level,
         0, 7, 0},
        {"RandomAnimParamTriggerAction: { animTrigger: /Thing }",
         "Animator: { controller: signal }, RandomAnimationReversibleParamTrigger: { m_AnimationTriggers: [Lit], m_RevertTrigger: Dark }",
         IsLit, 0, 1, 0},

        {"AILevelAction: { m_AILevel: 3 }", "AILevel: { m_AILevelValue: 1 }", AILevelOf, 1, 3, 1},
    };
    for (const ActionCase& one : cases) {
        SCOPED_TRACE(one.action);
        std::string action = one.action;
        action.insert(action.find('{') + 1, " m_RevertOnUnfulfilled: yes,");
        Build("/Thing: { " + std::string(one.thing) + " }\n/Bell: { ManualTriggerCondition: , " + action + " }");
        const auto thing = The("Thing");
        const auto now = [&] {
            Run(2);
            return one.measure(*thing);
        };
        EXPECT_EQ(now(), one.before);
        Trigger("Thing");
        EXPECT_NEAR(now(), one.on, .001f);
        Unfulfil("Thing");
        EXPECT_NEAR(now(), one.off, .001f);
        Destroy(level);
        Run();
    }
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(TriggersActionsTest, OnlyExecuteOnChangedPreventsRepeatedActions)
{
    Build(R"(/Gate:
/Ann:
/Bob:
/Bell: { ManualTriggerCondition: , DisableGameObjectAction: { m_TargetObjects: [/Gate], m_OnlyExecuteOnChanged: yes, m_DisableCollided: yes, m_RevertOnUnfulfilled: yes } })");
    const auto gate = The("Gate");
    Trigger("Ann");
    gate->SetActive(true); // something else has activated the gate
    Trigger("Bob");
    EXPECT_TRUE(gate->IsActive());
    EXPECT_FALSE(The("Bob")->IsActive()) << "m_DisableCollided must apply to each object";
    EXPECT_EQ(The("Bell")->Get<BaseAction>()->TriggeredCount, 1);
    gate->SetActive(false);
    Unfulfil("Ann"), Unfulfil("Bob");
    EXPECT_TRUE(gate->IsActive());
    gate->SetActive(false);
    Unfulfil("Bob");
    EXPECT_FALSE(gate->IsActive()) << "the action was already reverted";
}

TEST_F(TriggersActionsTest, RandomEnablerPicksDifferentObjectEachTime)
{
    Build(R"(/A: { active: no }
/B: { active: no }
/Bell: { ManualTriggerCondition: , RandomGameObjectEnablerAction: { m_TargetObjects: [/A, /B], m_DisableAllFirst: yes, m_DifferentObject: yes, m_RevertOnUnfulfilled: yes } })");
    const auto shown = [&] { return std::string(The("A")->IsActive() ? "A" : "") + (The("B")->IsActive() ? "B" : ""); };
    std::string seen;
    for (int i = 0; i < 8; ++i) {
        Trigger();
        seen += shown();
    }
    EXPECT_TRUE(seen == "ABABABAB" || seen == "BABABABA") << seen;
    Unfulfil();
    EXPECT_EQ(shown(), "");
}

TEST_F(TriggersActionsTest, AnimatorFloatFollowsCurveAndIsRestored)
{
    Build(R"(/Bell:
  Animator: { controller: signal }
  ManualTriggerCondition:
  AnimParamFloatAction: { m_FloatParams: [Level], m_FloatAnimParamMode: ChangeOverTimeWithCurve, m_ValueCurve: [0, 1 in 1 linear], m_CurveValueSpan: 2 8, m_CurveDuration: 1, m_RevertOnUnfulfilled: yes })");
    const auto animator = The("Bell")->Get<Animator>();
    animator->SetFloat("Level", 5);
    Run();
    Trigger();
    EXPECT_NEAR(animator->GetFloat("Level"), 2.1f, .001f) << "the curve must start in the same frame";
    RunSeconds(.5);
    EXPECT_NEAR(animator->GetFloat("Level"), 5.1f, .001f);
    RunSeconds(1);
    EXPECT_NEAR(animator->GetFloat("Level"), 8, .001f);
    Unfulfil();
    EXPECT_EQ(animator->GetFloat("Level"), 5);
    Trigger();
    RunSeconds(.5);
    Unfulfil();
    RunSeconds(.5);
    EXPECT_EQ(animator->GetFloat("Level"), 5) << "an interrupted curve must restore the value, too";
}

TEST_F(TriggersActionsTest, TeleportActionNotifiesObjectAndRevertsToSameTarget)
{
    Build(R"(/Cart: { at: 1 0 0, Traveller: , /Load: { at: 1 0 0, Traveller: } }
/Station: { at: 5 0 0 }
/Flash: { ParticleSystem: { playsOnEnable: no } }
/Bell: { ManualTriggerCondition: , TeleportAction: { m_TeleportObject: /Cart, m_TeleportTarget: /Station, m_ParticleOnTeleport: /Flash, m_RevertOnUnfulfilled: yes } })");
    Trigger();
    EXPECT_EQ(Heard(), "from 1 from 2 to 5 to 6 ");
    EXPECT_EQ(The("Flash")->transform().Position().x, 1) << "the particles must play at the old position";
    EXPECT_TRUE(The("Flash")->Get<ParticleSystem>()->IsPlaying());
    The("Cart")->transform().SetPosition({9, 0, 0});
    The("Station")->transform().SetPosition({7, 0, 0});
    Unfulfil();
    EXPECT_EQ(Heard(), "from 9 from 10 to 5 to 6 ");
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(TriggersActionsTest, ObsoleteSlowMotionEventsOnlyLogErrors)
{
    Build(
        R"(/Old: { GenericSlowMoManager: , StartSlowMoEventWrapper.start: { StarSlowMoEvent: { timeFactor: .1, duration: 9 } }, StopSlowMoEventWrapper.stop: }
/Bell: { ManualTriggerCondition: , RaiseVqEventAction: { EventToRaise: /Old.start, RevertEventToRaise: /Old.stop, m_RevertOnUnfulfilled: yes } })");
    Trigger();
    Run(5);
    EXPECT_EQ(Time::scale, 1);
    Unfulfil();
    EXPECT_EQ(errors, (std::vector<std::string>{"Try to call OBSOLETE start slow motion!!", "Try to call OBSOLETE stop slow motion!!"}));
}

TEST_F(TriggersActionsTest, AnimatorActionsReportMissingParameters)
{
    Build(
        R"(/Bell: { Animator: { controller: signal }, ManualTriggerCondition: , AnimParamBoolAction: , AnimParamFloatAction: , AnimParamTriggerAction: })");
    Trigger();
    for (const char* line : {"Bell: No bool params available", "Bell: No float params available", "Bell: No animation triggers available"})
        EXPECT_TRUE(Logged(line)) << line;
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(TriggersActionsTest, ResultsStopGameplaySoundsForGood)
{
    Audio::Open(Audio::Output::Clock);
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"));
    Build(
        "/Bell: { ManualTriggerCondition: , PlayAudioAction: { m_SoundId: GEN_FREEZERAY, m_Loop: yes, m_ShouldOnlyPlayInGameplay: yes, "
        "m_RevertOnUnfulfilled: yes }, PlayAudioAction.second: { m_SoundId: GEN_GEYSER, m_Loop: yes, m_ShouldOnlyPlayInGameplay: yes } }");
    const auto rings = [&] {
        Trigger();
        RunSeconds(.2);
        return Hearing::Now();
    };
    BREvents::Raise(OnRoundResultsStartedEvent());
    EXPECT_EQ(rings(), "GEN_FreezeRay GEN_Geyser ") << "a sound that was not played in the round must not be blocked";
    Unfulfil();
    RunSeconds(.2);
    EXPECT_EQ(Hearing::Now(), "GEN_Geyser ");
    BREvents::Raise(OnRoundResultsStartedEvent());
    RunSeconds(.2);
    EXPECT_EQ(Hearing::Now(), "");
    EXPECT_EQ(rings(), "");
}

TEST_F(TriggersActionsTest, EventListRaisesEventByIndex)
{
    float shakes = 0;
    const Callback<void(const CameraEvents::CameraShake&)> shaken = [&](const CameraEvents::CameraShake& event) {
        shakes += event.Intensity;
    };
    BREvents::AddListener(shaken);
    Read(R"(/Strong: { CameraShakeEventWrapper: { CameraShakeEvent: { Intensity: 8 } } }
/Weak: { CameraShakeEventWrapper: { CameraShakeEvent: { Intensity: 1 } }, RaiseVqEventFromList: { EventList: [/Strong, .] } }
/Clock: { RandomTimeTrigger: { m_RandomTimeSpan: 1 1, actionToTrigger: [/Weak.Raise 0, /Weak.Raise 1, /Weak.Raise 2] } })");
    RunSeconds(1.5);
    EXPECT_EQ(shakes, 9);
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
    BREvents::RemoveListener(shaken);
}

TEST_F(TriggersActionsTest, LoopingSoundStopsWhenItsObjectIsDestroyed)
{
    Audio::Open(Audio::Output::Clock);
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"));
    const auto level = Read("/Hum: { PlayAudioAction: { m_SoundId: GEN_FREEZERAY, m_Loop: yes } }");
    RunSeconds(.5);
    EXPECT_EQ(Hearing::Now(), "GEN_FreezeRay ");
    Destroy(level);
    RunSeconds(.5);
    EXPECT_EQ(Hearing::Now(), "");
}

TEST_F(TriggersActionsTest, ForceTowardsObjectWeakensWithDistance)
{
    const auto level = Read(R"(/Magnet: { at: 0 0 4 }
/Ball: { SphereCollider: , RigidBody: { usesGravity: no } }
/Pull: { RigidbodyForceAction: { m_TargetRigidbodies: [/Ball], m_ForceDirectionType: InDirectionOfObject, m_DirectionObject: /Magnet, m_ProportionalToDistance: yes, m_MaxProportionalDistance: 10, m_ForceMultiplier: 5, m_ForceMode: VelocityChange } })");
    Run(2);
    EXPECT_NEAR(level->transform().Find("Ball")->object->Get<RigidBody>()->Velocity().z, 3, .01f);
}

TEST_F(TriggersActionsTest, ActionsWorkWithoutTriggeringObject)
{
    const auto level = Read(R"(/Target: { at: 0 7 0 }
/Count: { CounterCondition: { m_TargetCount: 0, m_Comparison: GREATER_THAN },
  DisableGameObjectAction: { m_DisableCollided: yes }, DestroyGameObjectAction: { m_DestroyTriggeringObject: yes },
  RigidbodyForceAction: { m_ApplyToCollidingObject: yes }, ReturnToPoolManagerAction: , AILevelAction: , ScorePointAction: ,
  TeleportAction: { m_TeleportCollidingObject: yes, m_TeleportTarget: /Target },
  InstantiateGameObjectAction: { m_CloneTriggeringObject: yes, m_InstantiateObject: /Target, m_ObjectPositioning: TRIGGERING_OBJECT_POSITION, m_TriggeringObjectPosOffset: 0 2 0 } }
/Ape: { RollingPlayer: , CounterCondition: { m_TargetCount: 0, m_Comparison: GREATER_THAN }, FreezePlayerAction: })");
    level->transform().Find("Count")->SetPosition({3, 0, 0});
    level->transform().Find("Count")->object->Get<CounterCondition>()->IncreaseCount();
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
    EXPECT_EQ(SceneRoots().back()->name, "Target");
    EXPECT_EQ(SceneRoots().back()->transform().Position(), Vector3(3, 2, 0))
        << "the action's own position must replace that of the missing object";
    level->transform().Find("Ape")->object->Get<CounterCondition>()->IncreaseCount();
    EXPECT_EQ(Heard(), "freeze ") << "an action on a player must affect that player";
}

TEST_F(TriggersActionsInPlay, ScoreActionRevertsPointsOfLastPlayerOnly)
{
    first = "/Plate: { at: 0 0 50, BoxCollider: { trigger: yes }, PlayerColliderCondition: , ScorePointAction: { PointsToScore: 3, "
            "m_RevertOnUnfulfilled: yes } }\n  ";
    Write("templates/test/Roller", "from: test/Player\n+SphereCollider: { radius: .2 }");
    rules = "m_PlayerPrefab: test/Roller, m_NPCPrefab: test/Computer, PlayerSpawnManager: /Places";
    const Ref<PlayerData> a = Join("a"), b = Join("b");
    Enter();
    scoring->CanScore = true;
    const auto points = [&](const char* who, float z) {
        Player(who).transform().SetPosition({0, 0, z});
        RunSeconds(.1);
        return std::to_string(a->PointsCount()) + " " + std::to_string(b->PointsCount());
    };
    EXPECT_EQ(points("a", 50), "3 0");
    EXPECT_EQ(points("b", 50.3f), "3 3");
    EXPECT_EQ(points("a", 0), "3 3") << "another player is still in the zone";
    EXPECT_EQ(points("b", 9), "3 0");
}
