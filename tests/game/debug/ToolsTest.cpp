#include "engine/data/Resources.h"
#include "engine/render/Graphics.h"
#include "game/debug/Animatic.h"
#include "game/debug/DebugMenu.h"
#include "game/debug/DebugTools.h"
#include "game/debug/DrawArrow.h"
#include "game/debug/ImageOverlayUtility.h"
#include "game/debug/WobblyBehaviour.h"
#include "game/fx/PaintReceiver.h"
#include "game/session/TarvoxenSettings.h"
#include "tests/game/level/WrittenTest.h"
#include "tests/game/net/Role.h"
#include <SDL.h>

namespace {
// A developer at the keyboard.
struct ToolsTest : WrittenTest {
    ToolsTest()
    {
        Display::Open({.isHidden = true});
        Run();
    }
    ~ToolsTest() override { EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors); }
    static void Key(SDL_Keycode key, bool isDown)
    {
        SDL_Event event{};
        event.key.type = isDown ? SDL_KEYDOWN : SDL_KEYUP;
        event.key.keysym.sym = key;
        SDL_PushEvent(&event);
    }
    void Press(SDL_Keycode key, double seconds = 1 / 60.)
    {
        Key(key, true);
        RunSeconds(seconds);
        Key(key, false);
        Run();
    }
};
}

struct Jukebox : Component {
    enum class Mood { Calm, Wild, Sad };
    float m_Volume = 1;
    int m_Records = 1;
    bool m_IsOpen = false;
    Mood m_Mood = Mood::Calm;
    std::string m_Name;
    CLASS(Jukebox, Component, m_Volume, m_Records, m_IsOpen, m_Mood, m_Name)
};
REGISTER(Jukebox)

TEST_F(ToolsTest, TweakMenuChangesObjectFields)
{
    Instantiate(Resources::Load<SceneObject>("persistent/Events"));
    const Ref<SceneObject> menu = Instantiate(Resources::Load<SceneObject>("debug/Tweak menu"));
    const auto box = New<SceneObject>("Box")->Add<Jukebox>();
    Press(SDLK_F12);
    Press(SDLK_RIGHT); // nothing is chosen yet
    DebugMenu::Instance()->TweakObject(box, {{"m_Records", {0, 3.9f}}});
    EXPECT_TRUE(menu->transform().Find("Panel")->object->IsActive());

    Press(SDLK_DOWN), Press(SDLK_UP); // by name: m_IsOpen, m_Mood, m_Records, m_Volume
    Press(SDLK_RIGHT);
    EXPECT_TRUE(box->m_IsOpen);
    Press(SDLK_DOWN), Press(SDLK_LEFT);
    EXPECT_EQ(box->m_Mood, Jukebox::Mood::Sad) << "the selection must wrap to the last value";
    Press(SDLK_DOWN), Press(SDLK_LEFT);
    EXPECT_EQ(box->m_Records, 0);
    Press(SDLK_RIGHT, 3);
    EXPECT_EQ(box->m_Records, 3);
    Press(SDLK_DOWN), Press(SDLK_RIGHT, .9);
    EXPECT_NEAR(box->m_Volume, 1.5, .001) << "steps: immediately, after half a second, then ten per second";
    EXPECT_TRUE(Logged("Tweaked field: m_Volume Value: 1.50"));
    Press(SDLK_RIGHT, 6);
    EXPECT_GT(box->m_Volume, 20) << "the steps must grow while the key is held";
    Press(SDLK_DOWN);
    EXPECT_TRUE(Logged("Tweaking field: m_IsOpen")) << "text fields must be skipped, so the first field follows";
    Press(SDLK_F12);
    EXPECT_FALSE(menu->transform().Find("Panel")->object->IsActive());
}

TEST_F(ToolsTest, RecordedFramesAreWrittenAtFixedRate)
{
    const int start = Time::frame;
    const Ref<SceneObject> scene = Read(Format(R"(/Guide: {{ at: 0 33 0 }}
/Camera:
  at: 0 0 -5
  Camera:
  FOVController: {{ FOVInfo: /Guide }}
  RealTimeRender: {{ ResWidth: 64, ResHeight: 36, AmountOfFrames: 3, SavePath: "{0}" }}
/Ball:
  model: props/Football
  AnimaticPropController: {{ propSequence: [{{ Frame: {2}, State: show }}, {{ Frame: {1}, State: hide }}] }}
/Sparks:
  ParticleSystem:
  ParticleController: {{ propSequence: [{{ Frame: {1}, State: Play }}, {{ Frame: {1}, State: Stop }}, {{ Frame: {2}, State: Stop }}] }}
)",
                                               folder, start + 4, start + 6));
    Display::draws = true;
    const auto film = scene->InChildren<Animatic::RealTimeRender>();
    const auto ball = scene->transform().Find("Ball")->object->InChildren<Renderer>();
    const auto sparks = scene->InChildren<ParticleSystem>();
    Run(2);
    const double before = Time::game;
    Press(SDLK_F11); // runs two frames
    EXPECT_TRUE(film->IsRendering);
    EXPECT_FALSE(ball->IsEnabled());
    Run(2);
    EXPECT_NEAR(Time::game - before, 4 / 30., .001) << "game time must not depend on how long an image takes";
    EXPECT_TRUE(ball->IsEnabled());
    EXPECT_TRUE(sparks->IsPlaying()) << "only one entry is checked per frame, so the second one blocks the third";
    EXPECT_FALSE(film->IsRendering);
    EXPECT_TRUE(Logged("Fram 3 out of 3") && Logged("The Render of 3 Frames took:  :00:0"));
    EXPECT_EQ(scene->InChildren<Camera>()->fieldOfView, 33);
    EXPECT_EQ(film->RealRenderName(), folder + "/New Render_1");
    std::ifstream file(film->RealRenderName() + "/Shot_0003.png", std::ios::binary);
    const std::vector<uint8_t> png{std::istreambuf_iterator<char>(file), {}};
    const auto picture = Bitmap::Decode(png);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->width, 64);

    std::filesystem::create_directories(folder + "/New Render_2");
    film->ToggleRendering(true);
    Run();
    EXPECT_TRUE(std::filesystem::exists(folder + "/New Render_3/Shot_0001.png"));
    Display::draws = false;
}

TEST_F(ToolsTest, RigidbodyToolAppliesForcesAndVelocities)
{
    const Ref<SceneObject> top = Read(R"(RigidBody: { usesGravity: no }
RigidbodyToolDebug: { SetVelocity: 1 0 0, SetAngularVelocity: 0 2 0, force: 0 0 3, forceMode: VelocityChange, forceInLocalSpace: yes }
/Part: { RigidBody: { usesGravity: no } })");
    const auto own = top->Get<RigidBody>(), part = top->transform().Find("Part")->object->Get<RigidBody>();
    top->transform().SetRotation(AngleAxis(90, Up));
    Call(*top, "ApplyForceMethod");
    Run(2);
    EXPECT_NEAR(own->Velocity().x, 3, .1) << "the force must be in local space";
    EXPECT_EQ(part->Velocity(), Vector3(0));
    Call(*top, "FetchAllChildRigibodies");
    Call(*top, "SetAll");
    EXPECT_EQ(part->Velocity(), Vector3(1, 0, 0));
    EXPECT_EQ(own->AngularVelocity(), Vector3(0, 2, 0));
    Call(*top, "OutputVelocity");
    EXPECT_TRUE(Logged("angular velocity is (0.00, 2.00, 0.00)"));

    const Ref<SceneObject> bare = Read("RigidbodyToolDebug:");
    lines.clear();
    for (const char* method : {"FetchAllChildRigibodies", "ApplyForceMethod", "SetAll", "OutputVelocity"})
        Call(*bare, method);
    EXPECT_FALSE(Logged("velocity"));
}

TEST_F(ToolsTest, RotatingTriggerLogsContacts)
{
    Read(R"(/Door:
  RigidBody: { kinematic: yes }
  TestPhysicsRotate: { rotateSpeed: 3 }
  /Leaf: { BoxCollider: { size: 4 1 .2, center: 2 0 0, trigger: yes }, ColliderCallbackTest: }
/Visitor: { at: 0 0 -3, BoxCollider: })");
    Run(20);
    EXPECT_FALSE(Logged("object entered: Visitor"));
    Run(10); // by now, the leaf has rotated by 90 degrees
    EXPECT_TRUE(Logged("object entered: Visitor"));
    EXPECT_FALSE(Logged("object exited: Visitor"));
    Run(30);
    EXPECT_TRUE(Logged("object exited: Visitor"));
}

TEST_F(ToolsTest, DebugObjectsAreHiddenWithoutDebugText)
{
    const auto config = TarvoxenSettings::DebugConfig();
    for (const bool isShown : {false, true}) {
        config->ShowDebugText = isShown;
        const Ref<SceneObject> sign = Read("AppealFlowDisabler:");
        Run();
        EXPECT_EQ(sign->IsActive(), isShown);
    }
    config->ShowDebugText = false;
}

TEST_F(ToolsTest, PaintDebugFindsUnpaintedSpot)
{
    const Ref<SceneObject> scene = Read(R"(/Floor:
  model: painter/Floor
  MeshCollider: { mesh: painter/Floor }
  PaintReceiver:
  paintDebug: { m_TestColor: ff0000, m_TestRadius: 60, m_TestBrush: /Brush, m_TestObject: /Found }
/Brush: { at: 0 1 0 }
/Found: { at: 0 50 0 })");
    const auto test = scene->InChildren<paintDebug>();
    const Ref<SceneObject> found = scene->transform().Find("Found")->object;
    const Ref<Texture> brush = New<Texture>(Bitmap(64, 64, {1, 1, 1, 1}));
    scene->InChildren<PaintReceiver>()->SubmitPaintAction({.5f, .5f}, brush, {1, 1}, 0, {1, 0, 0}, false);
    Run();
    EXPECT_EQ(found->transform().Position().y, 50);
    test->m_Test = true;
    Run();
    EXPECT_FALSE(test->m_Test);
    const Vector3 spot = found->transform().Position();
    EXPECT_LT(spot.y, 1);
    EXPECT_GT(glm::length(Vector2(spot.x, spot.z)), .3f) << "the spot must be beside the paint";
    scene->transform().Find("Brush")->SetPosition({0, -9, 0}); // there is no floor below
    test->m_Test = true;
    Run();
    EXPECT_TRUE(Logged("PaintDebug: Couldn't find position inside radius"));
}

TEST_F(ToolsTest, ImageOverlayIsDrawnOnlyForDevelopers)
{
    const Role developer(Role::Host);
    const Ref<SceneObject> scene = Read("/Eye: { Camera: { background: Transparent }, ImageOverlayUtility: { intensity: 1 } }");
    const auto overlay = scene->InChildren<ImageOverlayUtility>();
    Bitmap sketch(8, 8, {1, 1, 0});
    for (int y = 0; y < 8; ++y)
        *sketch.At(7, y) = 0; // green at the right edge
    FindField(*overlay, "overlayTexture").As<Ref<Texture>>() = New<Texture>(sketch);
    const auto camera = scene->InChildren<Camera>();
    camera->target = New<RenderTexture>(64, 64);
    Display::draws = true;
    using enum ImageOverlayUtility::OverlayWindowModes;
    const auto seen = [&](ImageOverlayUtility::OverlayWindowModes mode, int x) {
        FindField(*overlay, "overlayWindowMode").As<ImageOverlayUtility::OverlayWindowModes>() = mode;
        camera->Render();
        return camera->target->Read().Pixel(x, 32).ToHex();
    };
    const std::string plain = "000000";
    EXPECT_EQ(seen(Transparent, 8), "FFFF00");
    EXPECT_EQ(seen(HighContrast, 8), "FFFFFF");
    EXPECT_EQ(seen(HighContrastInverse, 8), "000000");
    EXPECT_EQ(seen(Difference, 8), "FFFF00");
    EXPECT_EQ(seen(Edges, 8), plain);
    EXPECT_EQ(seen(Edges, 56), "00FF00");
    const Role player(R"({"IS_CLIENT":false,"IS_DEVELOPMENT":false})");
    EXPECT_EQ(seen(Transparent, 8), plain);
    EXPECT_FALSE(overlay->IsEnabled());
    Display::draws = false;
}

TEST_F(ToolsTest, GizmoArrowIsDrawnWithHead)
{
    const auto camera = Read("/Eye: { at: 0 0 -5, Camera: { background: Transparent, fieldOfView: 30 } }")->InChildren<Camera>();
    camera->target = New<RenderTexture>(600, 600);
    Display::draws = true;
    DrawArrow::ForGizmo({-1, 0, 0}, {2, 0, 0}, 1, 30, {1, 0, 0});
    camera->Render();
    const Bitmap picture = camera->target->Read();
    const auto isRed = [&](Vector3 at) {
        const Vector3 pixel = camera->WorldToViewport(at) * 600.f;
        float red = 0;
        for (int y = -1; y <= 1; ++y)
            red = std::max(red, picture.Pixel(static_cast<int>(pixel.x), 599 - static_cast<int>(pixel.y) + y).r);
        return red > .3f;
    };
    EXPECT_TRUE(isRed({0, 0, 0}));
    EXPECT_TRUE(isRed({.5f, .289f, 0}) && isRed({.5f, -.289f, 0})) << "the head must be drawn";
    EXPECT_FALSE(isRed({1.1f, 0, 0}));
    Display::draws = false;
}

TEST_F(ToolsTest, WobblingBodyRightsItselfAndJumps)
{
    const Ref<SceneObject> scene = Read(R"(/Ground: { at: 0 -.5 0, BoxCollider: { size: 40 1 40 } }
/Hinge: { active: no, HingeJoint: { connectedBody: /Stick, axis: 0 0 1, spring: { strength: 300, damper: 5 }, limited: yes, limits: { min: -60, max: 60 } } }
/Stick:
  at: 0 2 0
  turn: 0 0 20
  RigidBody: { mass: 5, constraints: AlongZ AboutX AboutY }
  BoxCollider: { size: .2 1 .2, center: 0 .5 0 }
  WobbleSimple: { jumpForce: 40, hingeJointAttached: /Hinge })");
    const auto stick = scene->InChildren<WobbleSimple>();
    const auto body = stick->object->Get<RigidBody>();
    RunSeconds(3);
    EXPECT_TRUE(stick->IsOnGround());
    EXPECT_TRUE(Logged("landing angle: "));
    EXPECT_LT(Angle(body->Rotation() * Up, Up), 5) << "the hinge must pull the body upright";
    Press(SDLK_SPACE);
    EXPECT_FALSE(stick->IsOnGround());
    EXPECT_GT(body->Velocity().y, 5);
    const float speed = body->Velocity().y;
    Press(SDLK_SPACE);
    EXPECT_LT(body->Velocity().y, speed) << "a second jump in the air must be ignored";
    RunSeconds(3);
    EXPECT_TRUE(stick->IsOnGround());
}

TEST_F(ToolsTest, WobblyApeJumpsOnKeyPress)
{
    const Ref<SceneObject> scene = Read(R"(/Ground: { at: 0 -.5 0, layer: GameplayGround, BoxCollider: { size: 40 1 40 } }
/Ape:
  from: avatars/Green
  at: 0 1 0
  +WobblyBehaviour: { m_Puppet: /Ape/Ragdoll, m_HingeJoint: /Ape/Hinge, m_WobblyRigidBody: /Ape/Body, m_JumpForce: 90, m_GroundLayer: GameplayGround, m_GroundCheckTransform: /Ape/Body/Feet }
  +WobblyJumpTest: { HingeJoint: /Ape/Hinge, WobblyRigidBody: /Ape/Body, m_JumpForce: 90, groundLayer: GameplayGround, groundCheckTransform: /Ape/Body/Feet })");
    const auto driver = scene->InChildren<WobblyJumpTest>();
    const auto ape = scene->InChildren<WobblyBehaviour>();
    const auto body = scene->transform().Find("Ape/Body")->object->Get<RigidBody>();
    RunSeconds(2);
    EXPECT_TRUE(driver->IsOnGround());
    EXPECT_LT(Angle(body->Rotation() * Up, Up), 5);
    Press(SDLK_SPACE);
    EXPECT_FALSE(driver->IsOnGround());
    RunSeconds(.3);
    const float speed = body->Velocity().y;
    Press(SDLK_SPACE);
    EXPECT_GT(body->Velocity().y, speed + 3) << "a jump in the air must be possible";
    RunSeconds(3);
    EXPECT_TRUE(driver->IsOnGround());

    driver->SetEnabled(false);
    ape->ShootPlayer();
    for (int i = 0; i < 4; ++i, Run())
        EXPECT_TRUE(ape->IsInState(WobblyBehaviour::EWobblyState::InTheAir)) << "the ape must not land directly after its jump";
    RunSeconds(3);
    EXPECT_TRUE(ape->IsInState(WobblyBehaviour::EWobblyState::OnTheGround));
}
