#include "Fixture.h"

using namespace engine;

namespace {
void Say(char letter) { CoreTest::heard += letter; }

struct Guarded { // restores what an interrupted routine changed
    ~Guarded() { Say('~'); }
};

struct Helper : Component {
    Routine Inner(int frames)
    {
        Say('(');
        for (int i = 0; i < frames; ++i)
            co_await NextFrame();
        Say(')');
    }
    Routine Fail()
    {
        co_await NextFrame();
        throw Error("inner failed");
    }
};

struct Player : Component {
    RoutineHandle own;
    Ref<Helper> helper;

    Routine WithoutWait()
    {
        Say('r');
        co_return;
    }
    Routine SelfStop()
    {
        Guarded guarded;
        co_await NextFrame();
        StopRoutines();
        Say('a');
        co_await WithoutWait();
        Say('b');
        co_await Seconds(0);
        Say('!');
    }
    Routine HideInner()
    {
        object->SetActive(false);
        Say('h');
        co_return;
    }
    Routine HideOwnObject()
    {
        Guarded guarded;
        co_await HideInner();
        Say('a');
        co_await NextFrame();
        Say('!');
    }
    Routine AwaitDestroyedHelper()
    {
        try {
            co_await helper->Inner(5);
        } catch (const Error&) {
            Say('g');
        }
        co_await NextFrame();
        Say('.');
    }
    Routine ErrorInInner()
    {
        try {
            co_await helper->Fail();
        } catch (const Error& error) {
            Say('c');
        }
        throw Error("top failed");
    }
    Routine WaitFor(RoutineHandle other, char letter)
    {
        co_await other;
        Say(letter);
    }
    Routine Waits()
    {
        co_await Seconds(-1);
        Say('0');
        co_await RealSeconds(0);
        Say('1');
        co_await EndOfFrame();
        co_await EndOfFrame();
        Say('2');
    }
    Routine Deep()
    {
        for (int i = 0; i < 200000; ++i)
            co_await Nothing();
        Say('k');
    }
    Routine Nothing() { co_return; }
    Routine Chain(int depth)
    {
        if (depth > 0)
            co_await Chain(depth - 1);
    }
};

struct Routines : CoreTest {
    Ref<SceneObject> object = New<SceneObject>("Player");
    Ref<Player> player = object->Add<Player>();
    Ref<SceneObject> other = New<SceneObject>("Helper");
    Routines() { player->helper = other->Add<Helper>(); }
};
}

TEST_F(Routines, RoutineThatStopsItselfEndsAtNextWait)
{
    auto handle = player->StartRoutine(player->SelfStop());
    Run();
    EXPECT_EQ(Heard(), "arb~");
    EXPECT_FALSE(handle.IsActive());
}

TEST_F(Routines, RoutineThatDeactivatesItsObjectEndsAtNextWait)
{
    player->StartRoutine(player->HideOwnObject());
    EXPECT_EQ(Heard(), "ha~");
    EXPECT_FALSE(player->StartRoutine(player->WithoutWait()).IsActive()); // routines do not start on inactive objects
    EXPECT_EQ(Heard(), "");
}

TEST_F(Routines, AwaitThrowsWhenOwnerOfInnerRoutineIsDestroyed)
{
    player->StartRoutine(player->AwaitDestroyedHelper());
    Destroy(other);
    Run(3);
    EXPECT_EQ(Heard(), "(g.");
    EXPECT_TRUE(errors.empty());
}

TEST_F(Routines, ErrorReachesCallerAndUncaughtOneIsLogged)
{
    player->StartRoutine(player->ErrorInInner());
    Run(2);
    EXPECT_EQ(Heard(), "c");
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_EQ(errors[0], "Player.Routine on 'Player': top failed");
}

TEST_F(Routines, RoutineContinuesInFrameInWhichAwaitedOneEnds)
{
    player->StartRoutine(player->WaitFor(player->StartRoutine(player->helper->Inner(2)), 'w'));
    Run();
    EXPECT_EQ(Heard(), "(");
    Run();
    EXPECT_EQ(Heard(), ")w");
    auto stopped = player->StartRoutine(player->helper->Inner(9));
    player->StartRoutine(player->WaitFor(stopped, 's'));
    stopped.Stop();
    Run();
    EXPECT_EQ(Heard(), "(s");
    player->StartRoutine(player->WaitFor(stopped, 'n')); // waiting for a finished routine takes no frame
    EXPECT_EQ(Heard(), "n");
}

TEST_F(Routines, ZeroLengthWaitsAndRepeatedEndOfFrameTakeOneFrame)
{
    player->StartRoutine(player->Waits());
    Run();
    EXPECT_EQ(Heard(), "0");
    Run();
    EXPECT_EQ(Heard(), "1");
    Run();
    EXPECT_EQ(Heard(), "2");
}

TEST_F(Routines, InnerRoutinesWithoutWaitsDoNotOverflowStack)
{
    player->StartRoutine(player->Deep());
    EXPECT_EQ(Heard(), "k");
    player->StartRoutine(player->Chain(100000));
    EXPECT_TRUE(errors.empty());
}
