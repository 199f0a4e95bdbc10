#include "engine/render/Camera.h"
#include "game/framework/computer/AISpeechUI.h"
#include "game/framework/computer/AISteering.h"
#include "game/framework/players/PlayerMovement.h"
#include "tests/game/level/WrittenTest.h"

namespace {
struct MovementTest : WrittenTest {
    const Ref<SceneObject> ape = New<SceneObject>("Ape");
    const Ref<RigidBody> body = ape->Add<RigidBody>();

    MovementTest() { body->usesGravity = false, body->drag = 0; }
    void Step() { Run(); }
};
}

TEST_F(MovementTest, ForwardMovementKeepsMaxSpeedAndBrakes)
{
    const auto movement = ape->Add<ForwardMovement>();
    movement->Acceleration = 60;
    movement->MaxSpeed = 3;
    movement->ConstantAcceleration = true;
    Step(), Step();
    EXPECT_NEAR(body->Velocity().z, 2, .001f);
    Run(10);
    EXPECT_NEAR(body->Velocity().z, 3, .001f);

    movement->ConstantAcceleration = false;
    movement->MaxSpeed = 100;
    body->SetVelocity({10, -4, 0});
    Step();
    EXPECT_NEAR(body->Velocity().x, 10 * (1 - .5f / 60), .001f);
    EXPECT_NEAR(body->Velocity().y, -4, .001f) << "braking must not slow down a fall";
    movement->SetEnabled(false);
    EXPECT_EQ(body->Velocity(), Vector3(0));
}

TEST_F(MovementTest, MovementInputIsRelativeToCamera)
{
    const auto movement = ape->Add<PlayerMovementController>();
    movement->Input = {0, 1};
    movement->Friction = 0;
    movement->Acceleration = 60;
    movement->SetActive(true);
    Run(3);
    EXPECT_EQ(body->Velocity(), Vector3(0)) << "without a camera, there must be no movement";

    const Ref<SceneObject> view = New<SceneObject>("View");
    view->tag = "MainCamera";
    view->Add<Camera>();
    view->transform().SetEulerAngles({40, 90, 0});
    Step();
    EXPECT_NEAR(body->Velocity().x, 1, .001f);
    EXPECT_NEAR(body->Velocity().y, 0, .001f);
    RunSeconds(1);
    EXPECT_NEAR(ape->transform().Forward().x, 1, .01f);

    movement->ToggleInvert();
    movement->UseMaxVelocity = true;
    movement->MaxVelocity = {2, 2, 2};
    RunSeconds(2);
    EXPECT_NEAR(body->Velocity().x, -2, .001f);
    movement->SetActive(false);
    EXPECT_EQ(body->Velocity(), Vector3(0));
}

TEST_F(MovementTest, MovementSettingsConvertTiltToSpeed)
{
    New<SceneObject>("View")->Add<Camera>()->object->tag = "MainCamera";
    struct Case {
        std::string settings;
        Vector2 tilt, speed;
    };
    for (const Case& one : {
             Case{"", {.3f, .4f}, {.3f, .4f}},
             Case{"", {3, 4}, {.6f, .8f}},
             Case{"m_GyroAxisPartitions: 2 2, m_PartitioningDeadzone: -1 -1", {.3f, .2f}, {.5f, 0}},
             Case{"m_GyroAxisPartitions: 2 2, m_PartitioningDeadzone: .7 .7", {.3f, -.4f}, {0, -.5f}},
             Case{"B_NormalizeInput: yes, m_DeadzoneWhenNormalized: .2 .2", {.1f, -.1f}, {0, 0}},
             Case{"B_NormalizeInput: yes, m_DeadzoneWhenNormalized: .2 .2", {.3f, -.4f}, {.6f, -.8f}},
             Case{"B_NormalizeInput: yes, b_ScaleVelocityToInputMagnitude: yes", {.3f, -.4f}, {.3f, -.4f}},
             Case{"b_UseTwoAxisMovement: yes", {1, 0}, {0, 0}},
             Case{"UseMaxVelocityForInput: yes, MaxVelocityForInput: 1 1 .25", {.3f, -.4f}, {.3f, -.25f}},
             Case{"ConstantAcceleration: yes, UseMaxVelocityForInput: yes", {.3f, 0}, {0, 1}},
             Case{"Accelerate: no", {1, 0}, {0, 0}},
             Case{"FrictionOnly: yes", {1, 0}, {0, 0}},
         }) {
        const Ref<SceneObject> tilted = Read("RigidBody: { usesGravity: no }\nPlayerMovementController: { m_UseCameraAsReference: no, "
                                             "B_RotateTowardsAccelDirection: no, Friction: 0, Acceleration: 60" +
                                             (one.settings.empty() ? "" : ", " + one.settings) + " }");
        const auto movement = tilted->Get<PlayerMovementController>();
        movement->Input = one.tilt;
        movement->SetActive(true);
        Step();
        const Vector3 speed = tilted->Get<RigidBody>()->Velocity();
        EXPECT_NEAR(speed.x, one.speed.x, .001f) << one.settings << ", " << one.tilt.x;
        EXPECT_NEAR(speed.z, one.speed.y, .001f) << one.settings << ", " << one.tilt.x;
        movement->StopAllMovement();
        EXPECT_EQ(tilted->Get<RigidBody>()->Velocity(), Vector3(0));
        Step();
        EXPECT_EQ(tilted->Get<RigidBody>()->Velocity(), Vector3(0)) << "disabled movement must not accelerate";
    }
}

TEST_F(MovementTest, SpeechBubbleIgnoresNewEmotionWhileShown)
{
    const Ref<SceneObject> bubble = New<SceneObject>("Bubble", ape->transform());
    const auto speech = ape->Add<AISpeechUI>();
    const auto icon = ape->Add<Image>();
    FindField(*speech, "m_SpeechBubble").As<Ref<SceneObject>>() = bubble;
    FindField(*speech, "m_Icon").As<Ref<Image>>() = icon;
    const Ref<Sprite> banana = New<Sprite>();
    FindField(*speech, "m_Emoticons").As<std::vector<IconType>>() = {{Emotions::Banana, {banana}}, {Emotions::Mad, {}}};
    Run();
    EXPECT_FALSE(bubble->IsActive());
    speech->Show(Emotions::Mad, 5);
    EXPECT_FALSE(bubble->IsActive()) << "an emotion without an icon must not be shown";
    speech->Show(Emotions::Banana, 1);
    EXPECT_EQ(icon->picture, banana);
    RunSeconds(.5);
    speech->Show(Emotions::Banana, 5);
    RunSeconds(.6);
    EXPECT_FALSE(bubble->IsActive());
}

TEST_F(MovementTest, SpeechBubbleFollowsItsSpeaker)
{
    const Ref<SceneObject> bubble = Read("Follow: { Offset: 0 2 0, m_Stabilize: no }\nAISpeechUI: { m_SpeechBubble: /Cloud }\n/Cloud:");
    bubble->Get<AISpeechUI>()->Follow(ape->transform());
    ape->transform().SetPosition({5, 1, 0});
    Run(2);
    EXPECT_EQ(bubble->transform().Position(), Vector3(5, 3, 0));
}

TEST_F(MovementTest, EvasionUpdatesTargetPositionPeriodically)
{
    const Ref<SceneObject> ghost = New<SceneObject>("Ghost");
    const auto evasion = ape->Add<AISteerToEvasion>();
    evasion->Target = ghost->transform();
    evasion->TimeToNextPosition = 1;
    ghost->transform().SetPosition({1, 0, 0});
    EXPECT_EQ(evasion->Force(), Vector3(1, 0, 0));
    ghost->transform().SetPosition({0, 0, 2});
    EXPECT_EQ(evasion->Force(), Vector3(1, 0, 0)) << "the known target position must be used";
    for (int frame = 0; frame < 60; ++frame) {
        Run();
        evasion->Force(); // TimeToNextPosition passes only while this is called
    }
    EXPECT_EQ(evasion->Force(), Vector3(0, 0, 2)) << "after TimeToNextPosition, the new position must be known";
    ghost->transform().SetPosition({0, 0, 2.1f});
    EXPECT_EQ(evasion->Force(), Vector3(0)) << "a distant target needs no evasion";
}
