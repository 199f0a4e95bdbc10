#include "Fixture.h"

using namespace engine;

namespace {
struct Base : Component {
    virtual void Speak() { CoreTest::heard += 'b'; }
    void One() { CoreTest::heard += '.'; }
    void Two() { CoreTest::heard += '.'; } // same body as One, but another method
};
struct Derived : Base {
    void Speak() override { CoreTest::heard += 'd'; }
};
using Call = Callback<void()>;

struct Callbacks : CoreTest {
    Ref<SceneObject> object = New<SceneObject>("Receiver");
    Ref<Derived> receiver = object->Add<Derived>(), other = object->Add<Derived>();
};
}

TEST_F(Callbacks, CallbacksWithSameReceiverAndMethodAreEqual)
{
    EXPECT_EQ(Call(receiver, &Derived::Speak), Call(Ref<Base>(receiver), &Base::Speak));
    EXPECT_FALSE(Call(receiver, &Derived::Speak) == Call(other, &Derived::Speak));
    EXPECT_FALSE(Call(receiver, &Derived::One) == Call(receiver, &Derived::Two));
    const Call lambda = [] {}, copy = lambda, twin = [] {};
    EXPECT_TRUE(lambda == copy);
    EXPECT_FALSE(lambda == twin);
}

TEST_F(Callbacks, ChangesToDelegateTakeEffectAtNextCall)
{
    Delegate<> delegate;
    delegate.Add(receiver, &Derived::Speak);
    Call remover;
    remover = [&] {
        heard += 'r';
        delegate.Remove({receiver, &Base::Speak});
        delegate.Add([] { heard += 'n'; });
    };
    delegate.Add(remover);
    delegate.Add(receiver, &Derived::Speak);
    delegate();
    EXPECT_EQ(Heard(), "drd");
    delegate.Remove(remover);
    delegate();
    EXPECT_EQ(Heard(), "dn"); // of two equal callbacks, the last one was removed
    Destroy(object);
    Run();
    delegate();
    EXPECT_EQ(Heard(), "n"); // destroyed receivers are skipped
}

TEST_F(Callbacks, DelegateThatCallsItselfThrows)
{
    Delegate<> circle;
    circle.Add([&] { circle(); });
    EXPECT_THROW(circle(), Error);
    Delegate<> fine;
    fine.Add([] { heard += 'f'; });
    fine();
    EXPECT_EQ(Heard(), "f");
}
