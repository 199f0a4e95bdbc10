#include "game/fx/SceneEffects.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/fx/AnimationOverrides.h"
#include "game/fx/Decoration.h"
#include "game/fx/TransitionEffect.h"
#include "game/fx/WobblyEffect.h"
#include "tests/engine/render/Pictures.h"
#include "tests/game/framework/PlayersTest.h"
#include "tests/game/level/WrittenTest.h"

struct SceneEffectsTest : WrittenTest {
    static std::string State(const SceneObject& of, int layer = 0) { return std::string(of.Get<Animator>()->Current(layer).name); }
};

TEST_F(SceneEffectsTest, DestructibleObjectBreaksOnePhasePerHit)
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
    EXPECT_EQ(hit(), "Cracked") << "a hit during the block time must not count";
    EXPECT_EQ(hit(), "");
    EXPECT_FALSE(vase->Get<Collider>()->IsEnabled());
}

TEST_F(SceneEffectsTest, ActivationLoopShowsObjectsInTurn)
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

TEST(SceneEffectsTransition, TransitionBandsWaitForDelayAndSwing)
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
    EXPECT_NEAR(x(.5f, swinging), -.5f, 1e-5) << "the band must swing to the other side";
    EXPECT_NEAR(x(-.5f, swinging), .5f, 1e-5);
    EXPECT_TRUE(std::isfinite(x(1.1f, never)));
}

TEST_F(SceneEffectsTest, OscillationAddsToOtherMovement)
{
    const auto buoy = Read("OscillateOnAxis: { m_Period: .5, m_Axis: 0 2 0, b_Additive: yes, m_StartWithRandomAngle: no }");
    for (int i = 0; i < 30; ++i) {
        buoy->transform().SetPosition(buoy->transform().Position() + Vector3(.1f, 0, 0));
        Run();
    }
    EXPECT_NEAR(buoy->transform().Position().x, 3, .001f);
    EXPECT_NEAR(buoy->transform().Position().y, 1, .01f) << "the swing must be at a quarter of its range";
}

TEST_F(SceneEffectsTest, PhysicsRotationContinuesBeyondNinetyDegrees)
{
    const auto wheel = Read("RigidBody: { kinematic: yes }\nturn: 30 60 90\nRotateWithPhysics: { m_RotationSpeedEuler: 3 0 0 }");
    Run(100);
    EXPECT_LT(Angle(wheel->transform().Rotation(), Euler({330, 60, 90})), .2f);
}

TEST_F(SceneEffectsTest, CustomPostAppliesMaterialToCameraImage)
{
    const auto step = Read("Camera:\nCustomPost:")->Get<CustomPost>();
    FindField(*step, "customPost").As<Ref<Material>>() =
        New<Material>(New<Shader>("Inverts", "#version 300 es\n#include \"fullscreen\"\n#ifdef FRAGMENT\n"
                                             "void main() { result = vec4(1.0 - texture(_MainTex, uv).rgb, 1.0); }\n#endif\n"));
    const Ref<RenderTexture> from = New<RenderTexture>(4, 4), to = New<RenderTexture>(4, 4);
    from->Clear({1, 0, 1});
    step->OnImage(from, to);
    EXPECT_EQ(to->Read().Pixel(1, 1), Color(0, 1, 0));
}

TEST_F(SceneEffectsTest, SpritesShowAnimatedAlphaAndHue)
{
    const auto fades = Read("SpriteRenderer:\nAnimateAlpha: { AlphaSpan: .3 .3 }")->Get<SpriteRenderer>();
    const auto changes = Read("SpriteRenderer: { color: ff0000 }\nHueColorCycle: { m_CycleRate: 1 }")->Get<SpriteRenderer>();
    RunSeconds(1 / 3.);
    EXPECT_EQ(fades->color.a, .3f);
    EXPECT_NEAR(changes->color.g, 1, .01f);
    EXPECT_NEAR(changes->color.r, 0, .01f);
}

struct SceneEffectsPictureTest : PictureTest {};

TEST_F(SceneEffectsPictureTest, TransitionBandsUncoverBackground)
{
    Put("box 14 14 .1 .01", {0, 0, 5}, red);
    Put("box 40 40 .1 .01", {0, 0, 9}, green)->object->layer = Layer("SceneBackground");
    const Ref<SceneObject> eye = New<SceneObject>("Eye");
    eye->Add<Camera>();
    const Ref<TransitionEffect> effect = eye->Add<TransitionEffect>();
    FindField(*effect, "m_bottomSettings.m_dampingPower").As<float>() = FindField(*effect, "m_topSettings.m_dampingPower").As<float>() = 1;
    FindField(*effect, "m_topSettings.m_Delay").As<float>() = .5f;
    for (const auto& [amount, seen] : {std::pair{0.f, "rr rr"}, {.25f, "rr gr"}, {-.25f, "rr rg"}, {.5f, "rr gg"}, {-1.f, "gg gg"}}) {
        effect->m_transitionAmount = amount;
        Frame::Run();
        const Bitmap picture = Display::Screenshot();
        std::string colors;
        for (const Vector2& at : {Vector2(.2f, .03f), {.8f, .03f}, {.2f, .97f}, {.8f, .97f}}) {
            const Color color = picture.Pixel(at.x * picture.width, at.y * picture.height);
            colors += (colors.size() == 2 ? " " : "") + std::string(IsNear(color, red, .2f) ? "r" : IsNear(color, green, .2f) ? "g" : "?");
        }
        EXPECT_EQ(colors, seen) << amount;
    }
}

TEST_F(SceneEffectsTest, RandomStateBehavioursReachEveryBranch)
{
    Write("clips/Moment", "clip moment: { Hat.shift: [0 0 0, 0 1 0 in .02] }");
    Write("controllers/Drawer", R"(
Some:    { Draw: { play: moment then A if RandomAnimation<.5 B if RandomAnimation<1.5 C, RandomAnimation: { AnimationCount: 2 } }, A: , B: , C: }
Parts:   { Draw: { play: moment then A if Lean<.5 B if Lean<1 C, RandomOffset: { OffsetParameterName: Lean } }, A: , B: , C: }
Several: { Draw: { play: moment then A if Nod<.5 B if Nod<1 C, ParameterRandomizer: { ParameterNames: [Shake, Nod] } }, A: , B: , C: }
Ways:    { Draw: { play: moment then A if RandomIdx=0 B if RandomIdx=1 C, RandomTransition: { transitionCount: 2 } }, A: , B: , C: }
Whole:   { Draw: { play: moment then A if Day=0 B if Day=1 C, RandomTransition: { transitionCount: 2, isStateMachine: yes, RandomParameterName: Day } }, A: , B: , C: })");
    const Ref<SceneObject> ape = Read("Animator: { controller: Drawer }\n/Hat:");
    const auto seen = [&](const std::function<void()>& begin) {
        std::array<std::set<std::string>, 5> all;
        for (int i = 0; i < 30; ++i) {
            begin();
            Run(4);
            for (int layer = 0; layer < 5; ++layer)
                all[layer].insert(State(*ape, layer));
        }
        return all;
    };
    const std::set<std::string> both{"A", "B"};
    const auto drawn = seen([&] { ape->Get<Animator>()->SetTrigger("Draw"); });
    for (int layer = 0; layer < 4; ++layer)
        EXPECT_EQ(drawn[layer], both) << layer;
    EXPECT_EQ(drawn[4].size(), 1u) << "a whole state machine must choose only when the animator starts";
    EXPECT_EQ(seen([&] { ape->SetActive(false), ape->SetActive(true); })[4], both);
}

TEST_F(SceneEffectsTest, RandomTriggerGroupEventuallyPlaysEachAnimation)
{
    Write("controllers/Actor", "Body: { Rest: , Hop: , Wave: }");
    const auto all = Read(
        R"(/Ape: { Animator: { controller: Actor }, RandomAnimationReversibleParamTrigger: { m_AnimationTriggers: [Hop, Wave], m_RevertTrigger: Rest } }
/Bird: { Animator: { controller: Actor }, RandomAnimationParamTrigger: { m_FetchAllTriggers: yes } }
/Stone: { RandomAnimationParamTrigger: }
RandomAnimParamTriggerGroup: { m_CollectChildrenTriggers: yes })");
    SceneObject &ape = *all->Children()[0], &bird = *all->Children()[1];
    std::set<std::string> apes, birds;
    for (int i = 0; i < 60; ++i) {
        Call(*all, "TriggerRandomAnim");
        Run();
        apes.insert(State(ape));
        birds.insert(State(bird));
        if (i % 10 == 9) {
            Call(ape, "RevertTrigger");
            Run();
            EXPECT_EQ(State(ape), "Rest");
        }
    }
    const std::set<std::string> everything{"Rest", "Hop", "Wave"};
    EXPECT_EQ(apes, everything);
    EXPECT_EQ(birds, everything);
    EXPECT_TRUE(Logged("Stone: No animation triggers available, not triggering anything."));
}

TEST_F(SceneEffectsTest, AnimatorStateSetsParametersOnEnterAndExit)
{
    Write("controllers/Swimmer", R"(
Body:  { Swims: { ParameterChanges: { OnEnterParameter: Wet, OnExitParameter: Shivers } }, Stands: }
Towel: { Hangs: , Dries: { play: when Wet } }
Teeth: { Still: , Chatter: { play: also Shivers } })");
    const Ref<SceneObject> ape = Read("Animator: { controller: Swimmer }");
    Run(2);
    EXPECT_EQ(State(*ape, 1) + State(*ape, 2), "DriesStill");
    ape->Get<Animator>()->SetTrigger("Stands");
    Run(2);
    EXPECT_EQ(State(*ape, 2), "Chatter");
}

// Both signs have the same animation, but only `Sign` can override it.
TEST_F(SceneEffectsTest, TransformOverrideBlendsWithAnimation)
{
    Write("clips/Bobs", "clip bobs loop: { Sign.shift: [0 0 0, 0 1 0 in .7, 0 0 0 in .7], Free.shift: [0 0 0, 0 1 0 in .7, 0 0 0 in .7] }");
    Write("controllers/Buoy", "Water: { Bobs: bobs }");
    const auto buoy = Read(R"(Animator: { controller: Buoy }
/Sign: { at: 1 0 0, OverrideAnimationTransform: { overrideTransformType: Local, m_PositionOverride: 5 0 0, m_OverrideRotEuler: 0 90 0 } }
/Free: { at: 1 0 0 })");
    buoy->transform().SetPosition({0, 0, 20});
    Transform &sign = *buoy->transform().Find("Sign"), &free = *buoy->transform().Find("Free");
    const auto hand = sign.object->Get<OverrideAnimationTransform>();
    const auto turned = [&] { return Angle(sign.Forward(), Forward); };
    RunSeconds(.3);
    EXPECT_EQ(sign.LocalPosition(), free.LocalPosition()) << "without an override the animation must apply";

    const Vector3 start = sign.LocalPosition(), held(5, 0, 0);
    hand->m_OverridePosition = hand->m_OverrideRotation = true;
    hand->LerpIntoOverride(.5f);
    RunSeconds(.1);
    EXPECT_LT(glm::distance(sign.LocalPosition(), Lerp(start, held, .2f)), .01f);
    EXPECT_NEAR(turned(), 18, .5f);
    RunSeconds(1);
    EXPECT_EQ(sign.LocalPosition(), held);
    EXPECT_NEAR(turned(), 90, .1f);

    hand->LerpIntoBase(.5f);
    RunSeconds(.1);
    EXPECT_LT(glm::distance(sign.LocalPosition(), Lerp(held, start, .2f)), .01f)
        << "the blend must return to the position at the start of the override";
    RunSeconds(.5);
    EXPECT_EQ(sign.LocalPosition(), free.LocalPosition());
}

TEST_F(SceneEffectsTest, EndOfAnimationRunsConfiguredCalls)
{
    Write("clips/Sinks", "clip sinks: { Buoy.shift: 0 -5 0 in .5, end: EndOfAnimation }");
    Write("controllers/Harbour", "Water: { Floats: , Sinks: sinks }");
    const auto harbour = Read(R"(Animator: { controller: Harbour }
AnimationCallback: { OnEndOfAnimationEvent: [/Lamp.SetActive no] }
/Buoy:
/Lamp:)");
    const SceneObject& lamp = *harbour->transform().Find("Lamp")->object;
    harbour->Get<Animator>()->SetTrigger("Sinks");
    RunSeconds(.4);
    EXPECT_TRUE(lamp.IsActive()) << "the animation has not ended yet";
    RunSeconds(.2);
    EXPECT_FALSE(lamp.IsActive());
}

TEST_F(SceneEffectsTest, ExplosionSpawnerThrowsObjectsOutwards)
{
    Write("templates/Splinter", "SphereCollider: { radius: .01 }\nRigidBody: { usesGravity: no }");
    const auto chest = Read("ExplosionObjectSpawner: { m_ObjectPrefabs: [Splinter], m_NumObjectsToSpawn: 8, b_PlayOnEnable: yes }");
    const std::vector<Ref<RigidBody>> splinters = FindAll<RigidBody>();
    ASSERT_EQ(splinters.size(), 8u);
    for (const Ref<RigidBody>& splinter : splinters) {
        const Vector3 before = splinter->transform().Position();
        EXPECT_NEAR(glm::length(before), 1, .01f);
        EXPECT_GE(before.y, 0);
    }
    RunSeconds(1);
    for (const Ref<RigidBody>& splinter : splinters) {
        EXPECT_NEAR(glm::length(splinter->transform().Position()), 3.5f, .2f) << "a metre away, half of the force must be left";
        EXPECT_GT(glm::length(splinter->AngularVelocity()), 1);
    }
    Call(*chest, "Play");
    EXPECT_EQ(FindAll<RigidBody>().size(), 16u) << "earlier pieces must stay";
}

TEST_F(SceneEffectsTest, BlinkFadeAndGleamFollowTheirTiming)
{
    const auto ball = Read("model: beach/Beach ball\nBlinkEffect: { Material: Teal }");
    const auto effect = ball->Get<BlinkEffect>();
    std::string flashes;
    const auto watch = [&](double seconds) {
        RunSeconds(seconds);
        flashes += ball->Get<MeshRenderer>()->MaterialToDraw(0)->name == "Teal" ? "!" : ".";
    };
    effect->StartBlinking(4, 1);
    watch(.13);
    for (int i = 0; i < 5; ++i)
        watch(.25);
    effect->StartBlinking(4, 9);
    watch(.4);
    effect->StopBlinking();
    watch(0);
    EXPECT_EQ(flashes, ".!.!..!.");

    const auto ghost = Read("model: beach/Beach ball\nAnimateAlpha: { AlphaSpan: .2 1, AnimationSpeed: 2 }")->Get<MeshRenderer>();
    float least = 1, most = 0;
    int turns = 0;
    bool rises = true;
    for (int i = 0; i < 96; ++i) { // there and back takes .8 s
        const float before = ghost->material()->color.a;
        Run();
        const float alpha = ghost->material()->color.a;
        least = std::min(least, alpha), most = std::max(most, alpha);
        if (i > 0 && (alpha > before) != rises)
            rises = !rises, ++turns;
    }
    EXPECT_NEAR(least, .2f, .04f);
    EXPECT_NEAR(most, 1, .04f);
    EXPECT_NEAR(turns, 4, 1);

    const auto banana = Read("model: beach/Beach ball\npickup_zing: { m_ZingInterval: 1 2, m_ZingDuration: .5 }")->Get<MeshRenderer>();
    const auto gleams = [&] { return glm::length(Vector3(banana->propertyBlock.Get<Vector4>("_GleamPlane"))) > 0; };
    std::vector<float> dull{0}; // seconds between two gleams
    for (int i = 0; i < 1200; ++i) {
        Run();
        if (!gleams())
            dull.back() += 1 / 60.f;
        else if (dull.back() > 0)
            dull.push_back(0);
    }
    ASSERT_GT(dull.size(), 7u);
    for (size_t i = 1; i + 1 < dull.size(); ++i) {
        EXPECT_GT(dull[i], .95f);
        EXPECT_LT(dull[i], 2.05f);
    }
}

TEST_F(SceneEffectsTest, WobbleMaterialReceivesHitPosition)
{
    const auto jelly = Read("at: 5 0 0\nturn: 0 0 90\n/Skin: { model: beach/Beach ball, MeshRenderer: { sharedMaterials: [Pong jelly] } }");
    const auto stone = Read("model: beach/Beach ball\nMeshRenderer: { sharedMaterials: [Teal] }");
    RunSeconds(.5);
    for (const Ref<SceneObject>& hit : {jelly, stone})
        WobblyEffect::MakeItWobble(*hit, {5, 1, 0});
    const Ref<Material> skin = jelly->InChildren<MeshRenderer>()->material();
    EXPECT_LT(glm::distance(skin->Get<Vector4>("_hitPosition"), Vector4(1, 0, 0, 0)), 1e-4f);
    EXPECT_EQ(skin->Get<float>("_hitTime"), static_cast<float>(Time::sinceSceneStart));
    EXPECT_EQ(skin->Get<float>("_hitForce"), .75f);
    EXPECT_EQ(stone->Get<MeshRenderer>()->material()->Get<float>("_hitForce"), 0);
}

TEST_F(SceneEffectsTest, ChanceToDisableObjectFollowsItsChance)
{
    const auto garden = Read(R"(/Gnome:
/Flamingo:
ChanceToDisableObject.gnome: { m_ObjectToDisable: /Gnome, m_DisableChance: 1 }
ChanceToDisableObject.flamingo: { m_ObjectToDisable: /Flamingo }
ChanceToDisableObject.nobody: { m_DisableChance: 1 })");
    Run();
    EXPECT_FALSE(garden->Children()[0]->IsActive());
    EXPECT_TRUE(garden->Children()[1]->IsActive());
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(SceneEffectsTest, OrangutanDancesUntilLastBonusModeEnds)
{
    Write("controllers/Host", "Body: { Idle: , Dancing: }");
    const auto host = Read(R"(OranController: { m_ItemsToAttach: [/Cake] }
/Body: { skeleton: ape, Animator: { controller: Host } }
/Cake: { AvatarItemAttacher: { AttachConfig: { BoneName: Gubbo_head_Joint } } })");
    EXPECT_EQ(Find<AvatarItemAttacher>()->object->Parent()->name, "Gubbo_head_Joint");
    for (const auto& [who, begins, state] :
         {std::tuple{"a", true, "Dancing"}, {"b", true, "Dancing"}, {"a", false, "Dancing"}, {"b", false, "Idle"}}) {
        OnBonusModeChanged bonus;
        bonus.PlayerGuid = who;
        bonus.Enabled = begins;
        BREvents::Raise(bonus);
        Run();
        EXPECT_EQ(State(*host->transform().Find("Body")->object), state) << who << begins;
    }
}

TEST_F(SceneEffectsTest, TextureScrollsAndMeteorGlowFollowsSpeed)
{
    const auto river = Read("model: beach/Beach ball\nScrollUV: { scrollRate: .5 -.25 }\nPRT_Dir_MeteorCorona: { m_Renderer: . }");
    const Ref<Material> material = river->Get<MeshRenderer>()->material();
    RunSeconds(2);
    EXPECT_LT(glm::distance(material->mainTextureOffset, Vector2(1, -.5f)), .01f);
    for (const auto& [speed, glow] : {std::pair{.25f, .5f}, {7.f, 2.f}, {-1.f, 0.f}}) {
        Call(*river, "SetSpeed", speed);
        EXPECT_EQ(material->Get<float>("_Speed"), glow);
    }
    Read("ScrollUV:");
    RunSeconds(1);
    EXPECT_TRUE(Logged("No material found for scroll UV."));
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(SceneEffectsTest, CharacterMapperStoresVertexHeights)
{
    Write("models/Totem", "model Foot:\n  Wood: box .2 1 .2\nmodel Head:\n  Wood: box .2 1 .2");
    const auto totem = Read("CharacterMapper:\n/Foot: { at: 0 .5 0, model: Totem/Foot }\n/Head: { at: 0 1.5 0, model: Totem/Head }");
    Run();
    for (const auto& [name, least, most] : {std::tuple{"Foot", 0.f, .5f}, {"Head", .5f, 1.f}}) {
        const Mesh& mesh = *totem->transform().Find(name)->object->Get<MeshRenderer>()->mesh;
        ASSERT_FALSE(mesh.vertices.empty());
        ASSERT_EQ(mesh.colors.size(), mesh.vertices.size()) << name;
        for (size_t i = 0; i < mesh.vertices.size(); ++i) {
            const float height = mesh.vertices[i].y > 0 ? most : least;
            EXPECT_NEAR(mesh.colors[i].g, height, .01f);
            EXPECT_NEAR(mesh.uv[2][i].x, height, .01f);
        }
    }
}

using SceneEffectsOfTeams = PlayersTest;

TEST_F(SceneEffectsOfTeams, TeamBannersShowColorsOfTheirPlayers)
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
