#include "game/level/triggers/ColliderConditions.h"
#include "game/level/triggers/Conditions.h"
#include "WrittenTest.h"

// Which objects are in a zone, no matter how many of their limbs or parts touch it.

using TriggersZonesTest = WrittenTest;

TEST_F(TriggersZonesTest, ZoneIsOccupiedWhileAnyObjectIsInside)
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
    EXPECT_EQ(Heard(), "reverted ");
    EXPECT_FALSE(zone->Fulfilled());
    EXPECT_EQ(move("First", {0, 0, 0}), "First ");
    find("Zone")->Get<Collider>()->SetEnabled(false);
    Run(3);
    EXPECT_EQ(Heard(), "reverted ");

    find("Zone")->Get<Collider>()->SetEnabled(true);
    Run(3);
    EXPECT_TRUE(zone->Fulfilled());
    find("Zone")->SetActive(false);
    move("First", {0, 0, 9});
    find("Zone")->SetActive(true);
    Run(3);
    EXPECT_FALSE(zone->Fulfilled()) << "the object left while the zone was inactive";
}

TEST_F(TriggersZonesTest, PlayerLeavesZoneOnlyWhenOutsideAllItsColliders)
{
    const auto level = Read(
        R"(/Zone: { BoxCollider.low: { size: 2 1 2 }, BoxCollider.high: { trigger: yes, center: 0 1.5 0, size: 2 3 2 }, CollisionEventSender: , PlayerColliderCondition: , NoteAction: { m_RevertOnUnfulfilled: yes } }
/Far off: { VorkaleeColliderCondition: { m_ColliderFilter: LAYER, m_ColliderLayer: all, m_ConditionType: INSIDE, TriggerSender: /Zone }, NoteAction: { m_RevertOnUnfulfilled: yes } }
/Ball: { at: 0 9 0, SphereCollider: , RigidBody: , RollingPlayer: })");
    const auto zone = level->transform().Find("Zone")->object, ball = level->transform().Find("Ball")->object;
    const auto enter = [&] {
        ball->transform().SetPosition({0, 1.1f, 0});
        RunSeconds(.5);
        EXPECT_EQ(Heard(), "Ball Ball ");
    };
    const auto leave = [&] {
        ball->transform().SetPosition({0, 9, 0});
        Run(5);
        EXPECT_EQ(Heard(), "reverted reverted ");
    };
    enter();
    ball->Get<RigidBody>()->SetVelocity({0, 4, 0}); // it hops, and is still above the plate
    RunSeconds(.3);
    EXPECT_GT(ball->transform().Position().y, 1.3f);
    EXPECT_EQ(Heard(), "");
    RunSeconds(1);
    leave();

    enter();
    zone->GetAll<Collider>()[1]->SetEnabled(false); // a disabled collider does not report objects that leave it
    leave();

    enter();
    zone->SetActive(false);
    Run(2);
    EXPECT_FALSE(level->transform().Find("Far off")->object->Get<BaseCondition>()->Fulfilled()) << "an inactive zone cannot report an exit";
}

TEST_F(TriggersZonesTest, ZoneIgnoresDisabledColliders)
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
    EXPECT_EQ(switchTo(1, false), "reverted ");
    EXPECT_EQ(switchTo(1, true), "Ape ");
    EXPECT_EQ(switchTo(0, true), "");
    EXPECT_EQ(switchTo(0, false), "");
    level->transform().Find("Ape")->SetPosition({0, 0, 9});
    Run(5);
    EXPECT_EQ(Heard(), "reverted ");
}

TEST_F(TriggersZonesTest, DisabledZoneIsEmptyDespiteChildColliders)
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
    EXPECT_EQ(switchTo(false), "reverted reverted ");
    level->transform().Find("Ape")->SetPosition({0, 0, 9});
    EXPECT_EQ(switchTo(true), "");
    level->transform().Find("Ape")->SetPosition({});
    Run(5);
    EXPECT_EQ(Heard(), "Left Left ");
}

TEST_F(TriggersZonesTest, InactiveZoneWithChildColliderForgetsObjects)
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

TEST_F(TriggersZonesTest, PlayerLeavesReactivatedZoneWithAnotherLimb)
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

TEST_F(TriggersZonesTest, ZoneIsEmptyAfterPlayerLeavesWithAnotherLimb)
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

TEST_F(TriggersZonesTest, ContinuousActionContinuesWithRemainingObject)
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

TEST_F(TriggersZonesTest, ExitConditionIgnoresEntrySpeed)
{
    const auto level = Read(
        R"(/Zone: { BoxCollider.small: { trigger: yes }, BoxCollider.large: { trigger: yes, size: 4 4 4 }, ColliderCondition: { m_ColliderFilter: LAYER, m_ColliderLayer: all, m_ConditionType: EXIT, m_CheckSpeed: yes, m_ShouldBeAboveThreshold: yes, m_SpeedThreshold: 5 }, NoteAction: }
/Snail: { at: 0 0 9, SphereCollider: , RigidBody: { usesGravity: no } })");
    const Ref<Transform> snail = level->transform().Find("Snail");
    snail->SetPosition({0, 0, 0});
    Run(5);
    EXPECT_EQ(Heard(), "");
    snail->SetPosition({0, 0, 1.5f}); // leaves one part of the zone
    Run(5);
    EXPECT_EQ(Heard(), "");
    snail->SetPosition({0, 0, 9});
    Run(5);
    EXPECT_EQ(Heard(), "Snail ");
}

TEST_F(TriggersZonesTest, ContactConditionUsesTagOfWholeBody)
{
    Read(R"(/Plate: { BoxCollider: , ColliderContactCondition: { m_ColliderTag: Ball }, NoteAction: }
/Ball: { tag: Ball, at: 0 1.2 0, RigidBody: , /Rind: { SphereCollider: } })");
    RunSeconds(1);
    EXPECT_EQ(Heard(), "ContactGo0 ");
}

TEST_F(TriggersZonesTest, ToggleConditionFiresOncePerPlayer)
{
    const auto level =
        Read(R"(/Gate: { BoxCollider: { trigger: yes }, PlayerColliderToggleCondition: , NoteAction: { m_RevertOnUnfulfilled: yes } }
/Ann: { at: -9 0 0, RigidBody: { usesGravity: no }, RollingPlayer: , /Left: { SphereCollider: }, /Right: { at: .2 0 0, SphereCollider: } }
/Bob: { at: 9 0 0, RigidBody: { usesGravity: no }, RollingPlayer: , SphereCollider: }
/Ball: { at: 0 9 0, RigidBody: { usesGravity: no }, SphereCollider: })");
    const auto passes = [&](const char* name) {
        for (const float x : {0, 20}) {
            level->transform().Find(name)->SetPosition({x, 0, 0});
            Run(5);
        }
        return Heard();
    };
    EXPECT_EQ(passes("Ball"), "");
    EXPECT_EQ(passes("Ann"), "Left ");
    EXPECT_EQ(passes("Ann"), "");
    EXPECT_EQ(passes("Bob"), "Bob ");
    EXPECT_TRUE(level->transform().Find("Gate")->object->Get<BaseCondition>()->Fulfilled());
}
