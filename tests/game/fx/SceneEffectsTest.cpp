#include "game/fx/SceneEffects.h"
#include "engine/render/MaterialText.h"
#include "game/fx/Decoration.h"
#include "game/fx/TransitionEffect.h"
#include "tests/game/framework/PlayersTest.h"
#include "tests/game/level/WrittenTest.h"

using SceneEffectsTest = WrittenTest;

TEST_F(SceneEffectsTest, AVaseBreaksBitByBit)
{
    const auto vase = Read(R"(/Whole:
/Cracked:
BoxCollider: { trigger: yes }
DestructibleEnvironmentObject: { m_Phases: [/Whole, /Cracked], m_LayerFilter: all, m_HitBlockTime: 1 })");
    const auto shown = [&] {
        std::string names;
        for (const Ref<Transform>& phase : vase->transform().Children())
            if (phase->object->IsActive())
                names += phase->object->name;
        return names;
    };
    const auto hit = [&] {
        const Ref<SceneObject> ball = New<SceneObject>("Ball");
        ball->Add<SphereCollider>();
        ball->Add<RigidBody>()->usesGravity = false;
        RunSeconds(.5);
        Destroy(ball);
        Run();
        return shown();
    };
    EXPECT_EQ(shown(), "Whole");
    EXPECT_EQ(hit(), "Cracked");
    EXPECT_EQ(hit(), "Cracked") << "too soon";
    EXPECT_EQ(hit(), "");
    EXPECT_FALSE(vase->Get<Collider>()->IsEnabled());
}

TEST_F(SceneEffectsTest, ThingsAreShownOneAfterTheOther)
{
    const auto loop = Read(R"(/A:
/B:
ObjectActivationLoop: { m_ObjectsLoop: [
  { ObjectToControll: /A, VisibleDuration: 3, ShowAnimationDuration: .5, HideAnimationDuration: .5 },
  { ObjectToControll: /B, VisibleDuration: 3, ShowAnimationDuration: .5, HideAnimationDuration: .5 }] })");
    std::string seen;
    for (int i = 0; i < 15; ++i) {
        RunSeconds(.5);
        const auto isShown = [&](int child) { return loop->transform().Child(child)->object->IsActive(); };
        seen += isShown(0) ? "A" : isShown(1) ? "B" : ".";
    }
    EXPECT_EQ(seen.substr(1, 13), "AAAAAA.BBBBBB") << seen;
}

TEST(SceneEffectsTransition, BandsWaitSwingAndLeave)
{
    const TransitionEffect::Settings late{.2f, 0, 1}, never{1, 0, 1}, swinging{0, 1, 1};
    const auto x = [](float amount, const TransitionEffect::Settings& band) {
        return TransitionEffect::Settings::CalcXValue(amount, band, band, 0, 1 - band.m_Delay);
    };
    EXPECT_EQ(x(.2f, late), 0);
    EXPECT_NEAR(x(.6f, late), .5f, 1e-5);
    EXPECT_NEAR(x(1, late), 1, 1e-5);
    EXPECT_NEAR(x(-1, late), -1, 1e-5);
    EXPECT_EQ(x(1, never), 0);
    EXPECT_NEAR(x(.5f, swinging), -.5f, 1e-5) << "on the other side";
    EXPECT_NEAR(x(-.5f, swinging), .5f, 1e-5);
    EXPECT_TRUE(std::isfinite(x(1.1f, never)));
}

TEST_F(SceneEffectsTest, SwingsAddToOtherMovements)
{
    const auto buoy = Read("OscillateOnAxis: { m_Period: .5, m_Axis: 0 2 0, b_Additive: yes, m_StartWithRandomAngle: no }");
    for (int i = 0; i < 30; ++i) {
        buoy->transform().SetPosition(buoy->transform().Position() + Vector3(.1f, 0, 0));
        Run();
    }
    EXPECT_NEAR(buoy->transform().Position().x, 3, .001f);
    EXPECT_NEAR(buoy->transform().Position().y, 1, .01f) << "a quarter of the way";
}

TEST_F(SceneEffectsTest, AWheelTurnsOverAndOver)
{
    const auto wheel = Read("RigidBody: { kinematic: yes }\nturn: 30 60 90\nRotateWithPhysics: { m_RotationSpeedEuler: 3 0 0 }");
    Run(100);
    EXPECT_LT(Angle(wheel->transform().Rotation(), Euler({330, 60, 90})), .2f);
}

TEST_F(SceneEffectsTest, ACamerasPictureGoesThroughAMaterial)
{
    const auto step = Read("Camera:\nCustomPost:")->Get<CustomPost>();
    const Ref<Material> material = New<Material>();
    ReadMaterialWords("ffffff shader copy", *material, [](std::string wrong) { FAIL() << wrong; });
    FindField(*step, "customPost").As<Ref<Material>>() = material;
    const Ref<RenderTexture> from = New<RenderTexture>(4, 4), to = New<RenderTexture>(4, 4);
    from->Clear({1, 0, 1});
    step->OnImage(from, to);
    EXPECT_EQ(to->Read().Pixel(1, 1), Color(1, 0, 1));
}

TEST_F(SceneEffectsTest, FlatPicturesFadeAndChangeColourToo)
{
    const auto fades = Read("SpriteRenderer:\nAnimateAlpha: { AlphaSpan: .3 .3 }")->Get<SpriteRenderer>();
    const auto changes = Read("SpriteRenderer: { color: ff0000 }\nHueColorCycle: { m_CycleRate: 1 }")->Get<SpriteRenderer>();
    RunSeconds(1 / 3.);
    EXPECT_EQ(fades->color.a, .3f);
    EXPECT_NEAR(changes->color.g, 1, .01f);
    EXPECT_NEAR(changes->color.r, 0, .01f);
}

namespace {
struct SceneEffectsOfTeams : PlayersTest {};
}

// A drum has three materials, a ball one.
TEST_F(SceneEffectsOfTeams, BannersHaveTheColoursOfTheirTeam)
{
    first = R"(/One: { model: beach/Drum, TeamBanner: { m_Team: One } }
  /Two: { model: beach/Drum, TeamBanner: { m_Team: Two } }
  /Torn: { model: beach/Beach ball, TeamBanner: }
  )";
    for (const char* guid : {"a", "b", "c", "d"})
        Join(guid)->Team = guid[0] == 'a' || guid[0] == 'd' ? EPlayerTeam::Two : EPlayerTeam::One;
    Enter("Pong", "ServerTeamPlayerManager", "SpawnToFreeChildPoint: {}, /A: , /B: ");
    EXPECT_TRUE(Logged("Invalid team banner setup!"));
    const auto colors = [](const char* banner) {
        std::vector<std::string> colors;
        for (const Ref<Material>& material : Find<TestContext>()->transform().Find(banner)->object->Get<Renderer>()->materials())
            colors.push_back(material->color.ToHex());
        return colors;
    };
    const auto of = [this](const char* guid) { return Player(guid).avatarInfo->UIColor().ToHex(); };
    const std::string own = Resources::Load<Material>("Coral stripes")->color.ToHex();
    EXPECT_EQ(colors("One"), (std::vector{own, of("b"), of("c")}));
    EXPECT_EQ(colors("Two"), (std::vector{own, of("a"), of("d")}));
}
