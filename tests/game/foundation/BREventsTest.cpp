#include "../Fixture.h"
#include "game/foundation/BRMonoBehaviour.h"

namespace {
struct Bell : BRBaseEvent {
    int strokes = 1;
};
struct LoudBell : Bell {};

struct Ear : BRGameObject {
    std::string name;
    std::function<void()> onHear;
    void OnCreate() override
    {
        BRGameObject::OnCreate();
        BREvents::AddListener(this, &Ear::OnBell);
    }
    void OnBell(const Bell& bell)
    {
        GameTest::heard += name + std::to_string(bell.strokes);
        if (onHear)
            std::exchange(onHear, nullptr)(); // once
    }
};

struct BREventsTest : GameTest {
    Ref<Ear> Listen(const std::string& name)
    {
        auto ear = New<SceneObject>(name)->Add<Ear>();
        ear->name = name;
        return ear;
    }
};
}

TEST_F(BREventsTest, EventCallsOnlyItsOwnListenersInOrder)
{
    auto a = Listen("a");
    Listen("b");
    BREvents::AddListener(a.Get(), &Ear::OnBell); // a second time changes nothing
    Bell bell;
    bell.strokes = 3;
    BREvents::Raise(bell);
    BREvents::Raise(LoudBell());
    EXPECT_EQ(Heard(), "a3b3");
    BREvents::RemoveListener(a.Get(), &Ear::OnBell);
    BREvents::AddListener(a.Get(), &Ear::OnBell); // moves to the end of the order
    BREvents::Raise(Bell());
    EXPECT_EQ(Heard(), "b1a1");
}

TEST_F(BREventsTest, EventCallsListenersThatExistedWhenItWasRaised)
{
    auto a = Listen("a"), b = Listen("b");
    Listen("c");
    a->onHear = [&] {
        BREvents::RemoveListener(b.Get(), &Ear::OnBell);
        Listen("n");
        BREvents::Raise(Bell()); // the nested event completes first
        heard += '|';
    };
    BREvents::Raise(Bell());
    EXPECT_EQ(Heard(), "a1a1c1n1|b1c1");
}

TEST_F(BREventsTest, DestroyedListenersAreSkippedAndErrorsReachRaiser)
{
    auto a = Listen("a"), b = Listen("b");
    Destroy(a->object);
    Run();
    BREvents::Raise(Bell());
    EXPECT_EQ(Heard(), "b1");
    b->onHear = [] { throw Error("too loud"); };
    Listen("c");
    EXPECT_THROW(BREvents::Raise(Bell()), Error);
    EXPECT_EQ(Heard(), "b1");

    const Callback<void(const Bell&)> lambda = [](const Bell&) { heard += 'l'; };
    BREvents::AddListener<Bell>(lambda);
    BREvents::Raise(Bell());
    BREvents::RemoveListener<Bell>(lambda);
    BREvents::Raise(Bell());
    EXPECT_EQ(Heard(), "b1c1lb1c1");
}
