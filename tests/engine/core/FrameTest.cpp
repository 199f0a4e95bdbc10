#include "Fixture.h"

using namespace engine;

namespace {
struct Speaker : Component {
    void OnCreate() override { CoreTest::heard += 'c'; }
    void OnEnable() override { CoreTest::heard += 'e'; }
    void OnFirstFrame() override { CoreTest::heard += '1'; }
    void OnPhysicsStep() override { CoreTest::heard += 's'; }
    void OnFrame() override { CoreTest::heard += 'f'; }
    void OnAfterFrame() override { CoreTest::heard += 'a'; }
    void OnDisable() override { CoreTest::heard += 'd'; }
    void OnDestroy() override { CoreTest::heard += 'x'; }
    void Late() { CoreTest::heard += 'l'; }
    Routine Say()
    {
        CoreTest::heard += '<';
        co_await NextFrame();
        CoreTest::heard += 'r';
        co_await EndOfFrame();
        CoreTest::heard += '>';
    }
};

// Records its object's name, a letter, twice per frame. Components run by class order first, then by age.
template<int Order>
struct Ordered : Component {
    static constexpr int order = Order;
    void OnFrame() override { CoreTest::heard += object->name; }
    void OnAfterFrame() override { CoreTest::heard += object->name; }
};
}

using FrameOrder = CoreTest;

TEST_F(FrameOrder, FrameCallsHooksInFixedOrder)
{
    auto object = New<SceneObject>("Speaker");
    auto speaker = object->Add<Speaker>();
    speaker->StartRoutine(speaker->Say());
    speaker->CallLater(0, {speaker, &Speaker::Late});
    Frame::Post([] { CoreTest::heard += 'p'; });
    EXPECT_EQ(Heard(), "ce<");
    Run();
    EXPECT_EQ(Heard(), "p1sflra>");
    Destroy(object);
    EXPECT_TRUE(object && object->IsDestroyed());
    Run();
    EXPECT_EQ(Heard(), "sfadx"); // a destroyed object keeps running until the frame ends
    EXPECT_FALSE(object);
}

TEST_F(FrameOrder, ComponentsRunByClassOrderThenByAge)
{
    New<SceneObject>("c")->Add<Ordered<100>>();
    New<SceneObject>("b")->Add<Ordered<0>>();
    auto old = New<SceneObject>("o")->Add<Ordered<0>>();
    New<SceneObject>("a")->Add<Ordered<-100>>();
    old->SetEnabled(false);
    New<SceneObject>("y")->Add<Ordered<0>>();
    old->SetEnabled(true); // keeps its place in the order
    Run();
    EXPECT_EQ(Heard(), "aboycaboyc");
}

TEST_F(FrameOrder, OldSceneIsDestroyedBeforeNewOneWakes)
{
    New<SceneObject>("old")->Add<Speaker>();
    auto kept = New<SceneObject>("kept");
    kept->SurviveScenes();
    SceneObject& scene = SceneObject::MakeDormant("new");
    scene.Add<Speaker>();
    Run();
    EXPECT_EQ(Heard(), "ce1sfa"); // no calls from the dormant tree
    SwitchScene({&scene});
    Run();
    EXPECT_EQ(Heard(), "sfadxce");
    Run();
    EXPECT_EQ(Heard(), "1sfa");
    EXPECT_TRUE(kept);
    EXPECT_EQ(SceneRoots().size(), 2u);
}

TEST_F(FrameOrder, GameTimeAdvancesAtMostTenthOfSecondPerFrame)
{
    const double before = Time::game;
    Run(1, 5);
    EXPECT_NEAR(Time::game - before, .1, 1e-9);
    Time::scale = 0;
    Run(3);
    EXPECT_NEAR(Time::game - before, .1, 1e-9);
    EXPECT_NEAR(Time::realDelta, 1 / 60., 1e-6);
}
