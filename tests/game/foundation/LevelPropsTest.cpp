#include "game/foundation/EventWrappers.h"
#include "game/foundation/Props.h"
#include "game/fx/RididiParticleSystem.h"
#include "tests/game/level/WrittenTest.h"

// What happens to the props in levels.

namespace {
struct LevelPropsTest : WrittenTest {
    // Throws a ball through the middle of the level, or against the object there.
    void Throw(const std::string& ball)
    {
        const auto thrown = Read("at: 0 0 -2\nSphereCollider:\nRigidBody: { usesGravity: no }\n" + ball);
        thrown->Get<RigidBody>()->SetVelocity({0, 0, 20});
        RunSeconds(.2);
        Destroy(thrown);
        Run();
    }
};
}

TEST_F(LevelPropsTest, PropsBreakAfterEnoughMatchingHits)
{
    const struct {
        const char *breaks, *ball;
        int hits; // that break the prop; 0: it never breaks
    } table[] = {
        {"GenericDestroyOnImpact:", "", 1},
        {"GenericDestroyOnImpact: { m_Tag: Stone }", "tag: Stone", 1},
        {"GenericDestroyOnImpact: { m_Tag: Stone }", "tag: Ball", 0},
        {"GenericDestroyOnImpact: { m_Mode: Layer, m_DetectionLayer: GamePlayer }", "layer: GamePlayer", 1},
        {"GenericDestroyOnImpact: { m_Mode: Layer, m_DetectionLayer: GamePlayer }", "tag: Ball", 0},
        {"GenericDestroyOnImpactWithHealth: { m_HealthPoints: 3 }", "", 3},
        {"GenericDestroyOnImpactWithHealth: { m_HealthPoints: 3, m_Tag: Stone }", "tag: Ball", 0},
    };
    for (const auto& [breaks, ball, hits] : table)
        for (const char* trigger : {"yes", "no"}) {
            SCOPED_TRACE(std::string(breaks) + " " + ball + ", trigger: " + trigger);
            Build("/Pot: { BoxCollider: { trigger: " + std::string(trigger) + " }, " + breaks + " }");
            for (int hit = 1; hit <= 4; ++hit) {
                EXPECT_EQ(static_cast<bool>(The("Pot")), hits == 0 || hit <= hits) << "before hit " << hit;
                Throw(ball);
            }
            Destroy(level);
            Run();
        }
}

TEST_F(LevelPropsTest, DisablerSwitchesConfiguredPartsOffAndOn)
{
    const struct {
        const char *parts, *off, *on; // configured parts; parts that are active after `Disable`, and after `Enable`
    } table[] = {
        {"disableChildren: yes", "picture shape weight lamp ", "child picture shape weight lamp "},
        {"disableRenderer: yes", "child shape weight lamp ", "child picture shape weight lamp "},
        {"disableCollision: yes", "child picture weight lamp ", "child picture shape weight lamp "},
        {"disableRigidBody: yes", "child picture shape lamp ", "child picture shape weight lamp "},
        {"disableBehaviors: [.lamp]", "child picture shape weight ", "child picture shape weight lamp "},
        {"deleteRigidBody: yes, disableChildren: yes", "picture shape lamp ", "child picture shape lamp "},
    };
    for (const auto& [parts, off, on] : table) {
        SCOPED_TRACE(parts);
        Build("/Pot: { Disabler: { " + std::string(parts) +
              " }, MeshRenderer: , BoxCollider: , RigidBody: { usesGravity: no }, DetachFromParentOrganizer.lamp: , /Child: }");
        const auto after = [&](const char* call) {
            const SceneObject& pot = *The("Pot");
            Call(*The("Pot"), call);
            Run();
            const Ref<RigidBody> body = pot.Get<RigidBody>();
            return std::string(pot.Children()[0]->IsActive() ? "child " : "") + (pot.Get<Renderer>()->IsEnabled() ? "picture " : "") +
                   (pot.Get<Collider>()->IsEnabled() ? "shape " : "") + (body && !body->kinematic ? "weight " : "") +
                   (pot.Get<DetachFromParentOrganizer>()->IsEnabled() ? "lamp " : "");
        };
        EXPECT_EQ(after("Disable"), off);
        EXPECT_EQ(after("Enable"), on);
    }
    EXPECT_TRUE(Logged("Cannot un-delete RigidBody that's been destroyed"));

    Build("/Pot: { Disabler: { destroyObject: yes, disableChildren: yes }, /Child: }");
    Call(*The("Pot"), "Disable");
    Run();
    EXPECT_FALSE(The("Pot"));
}

TEST_F(LevelPropsTest, PropReturnsWhenTooFarAway)
{
    Build("/Ball: { at: 1 2 3, turn: 0 90 0, RigidBody: { usesGravity: no }, RecoverableGameObject: }");
    const auto ball = The("Ball");
    const auto flies = [&](float x) {
        ball->transform().SetPosition({x, 0, 0});
        ball->transform().SetEulerAngles({0, 0, 0});
        ball->Get<RigidBody>()->SetVelocity({0, .001f, 0});
        Run();
        return ball->transform().Position();
    };
    Call(*ball, "CacheRecoverPosition");
    EXPECT_EQ(flies(50).x, 50);
    EXPECT_EQ(flies(50.1f), Vector3(1, 2, 3));
    EXPECT_NEAR(ball->transform().Forward().x, 1, .001f);
    EXPECT_EQ(ball->Get<RigidBody>()->Velocity(), Vector3(0));
    EXPECT_TRUE(Logged("Object is out of bounds! Resetting: Ball"));
}

TEST_F(LevelPropsTest, DetachedPropsKeepTheirPosition)
{
    Build(R"(/Cart: { TranslateOnAxis: , DetachFromParentOrganizer: , /Barrel: { DetachFromParent: { WaitTime: 1 } } }
/Sledge: { TranslateOnAxis: , /Crate: { DetachFromParent: { WaitTime: 1 } } })");
    const auto cart = The("Cart"), barrel = The("Cart/Barrel"), sledge = The("Sledge"), crate = The("Sledge/Crate");
    RunSeconds(.5);
    sledge->SetActive(false);
    sledge->SetActive(true); // restarts the crate's WaitTime
    RunSeconds(2);
    EXPECT_NEAR(cart->transform().Position().z, 2.5f, .1f);
    EXPECT_NEAR(barrel->transform().Position().z, 1, .1f);
    EXPECT_NEAR(crate->transform().Position().z, 1.5f, .1f);

    cart->SetActive(false);
    EXPECT_FALSE(barrel->IsActive()) << "a prop with an organizer must follow the state of its old parent";
    cart->SetActive(true);
    EXPECT_TRUE(barrel->IsActive());
    Destroy(level);
    Run();
    EXPECT_FALSE(barrel);
    EXPECT_TRUE(crate);
}

TEST_F(LevelPropsTest, PropsStayInAirUntilTouched)
{
    Build(
        R"(/Crane: { TranslateOnAxis: { m_Axis: 1 0 0 }, /Load: { at: -1 0 0, SphereCollider: , RigidBody: , DetachFromParentOnCollision: } }
/Behind: { at: 0 0 1.5, SphereCollider: , RigidBody: , RigidbodySleepOnAwake: })");
    const Transform &load = Find<DetachFromParentOnCollision>()->transform(), &behind = The("Behind")->transform();
    RunSeconds(1);
    EXPECT_LT(glm::length(load.Position()), .1f) << "the load must move with the crane";
    EXPECT_EQ(behind.Position(), Vector3(0, 0, 1.5f));
    Throw("");
    RunSeconds(.5);
    EXPECT_LT(load.Position().y, -1);
    EXPECT_LT(behind.Position().y, -1);
}

TEST_F(LevelPropsTest, CollisionHidesObjectWithEffect)
{
    Build(R"(/Effects: { ParticleManager: }
/Eye: { tag: MainCamera, at: 0 9 0, Camera: }
/Sign:
/Post: { BoxCollider: , DeactivateOnLayerCollision: { m_LayerToCollide: GamePlayer, m_ToDeactivate: /Sign } })");
    Throw("layer: Default");
    EXPECT_TRUE(The("Sign")->IsActive());
    Throw("layer: GamePlayer");
    EXPECT_FALSE(The("Sign")->IsActive());
    const auto puff = Find<RididiParticleSystem>();
    ASSERT_TRUE(puff);
    EXPECT_GT(puff->transform().Forward().y, .9f) << "the effect must face the camera";
}

TEST_F(LevelPropsTest, TriggerDelegateReportsEnterStayAndExit)
{
    Build("/Zone: { BoxCollider: { trigger: yes, size: 1 1 2 }, TriggerEventDelegate: }");
    const auto zone = The("Zone")->Get<TriggerEventDelegate>();
    Throw(""); // there are no listeners yet
    std::string told;
    zone->OnTriggerEntered.Add([&](Collider&) { told += "in "; });
    zone->OnTriggerStays.Add([&](Collider&) { told += told.ends_with("there ") ? "" : "there "; });
    zone->OnTriggerExited.Add([&](Collider&) { told += "out "; });
    Throw("");
    EXPECT_EQ(told, "in there out ");
}

TEST_F(LevelPropsTest, RoundResultsReappearAfterDelay)
{
    Build("/Results: { GenericRoundResults: }");
    Call(*The("Results"), "DelayActivation", 1.f);
    RunSeconds(.9);
    EXPECT_FALSE(The("Results")->IsActive());
    RunSeconds(.2);
    EXPECT_TRUE(The("Results")->IsActive());
}
