#include "../Fixture.h"
#include "game/foundation/BRFiniteStateMachine.h"

namespace {
enum class Base { A, B, HIGHEST };
enum class Own { C = static_cast<int>(Base::HIGHEST), D, AlsoB = 1 };

struct Machine : BRFiniteStateMachine {
    std::function<void()> onEnterB, onEnterC;

    void OnCreate() override
    {
        BRFiniteStateMachine::OnCreate();
        using M = Machine;
        CreateState(Base::A, {this, &M::Update}, {this, &M::Enter}, {this, &M::Exit});
        CreateState(Base::B, {}, {this, &M::EnterB}, {this, &M::Exit});
        CreateCoroutineState(Own::C, {}, {this, &M::SequenceCR}, {this, &M::Exit});
        StateChangedEvent.Add(this, &M::Changed);
    }
    static std::string Name(FSMState* state) { return state ? state->ToString() : "-"; }
    void Update() { GameTest::heard += stateTime() > 0 ? 'u' : '0'; }
    void Enter(FSMState* from) { GameTest::heard += "[" + Name(from); }
    void EnterB(FSMState* from)
    {
        Enter(from);
        if (onEnterB)
            onEnterB();
    }
    void Exit(FSMState* to) { GameTest::heard += (stateTime() == 0 ? ">" : "?") + Name(to) + "]"; }
    void Changed(FSMState* state) { GameTest::heard += "!" + Name(state); }
    Routine SequenceCR(FSMState* from)
    {
        GameTest::heard += "(" + Name(from);
        if (onEnterC)
            onEnterC();
        co_await Seconds(1);
        GameTest::heard += ")";
    }
};

struct StateMachine : GameTest {
    Ref<Machine> machine = New<SceneObject>("Machine")->Add<Machine>();
};
}

TEST_F(StateMachine, StateMachineEntersUpdatesAndLeavesStates)
{
    EXPECT_FALSE(machine->IsInState(Base::A));
    machine->ChangeState(Base::A);
    machine->ChangeState(Base::A); // already in this state
    Run();
    machine->ChangeState(Own::C);
    machine->ChangeState(Base::A); // stops the sequence of state C
    RunSeconds(2);
    machine->ChangeState(Own::D); // this state does not exist
    EXPECT_EQ(machine->CurrentState(), nullptr);
    heard.erase(std::remove(heard.begin(), heard.end(), 'u'), heard.end());
    EXPECT_EQ(Heard(), "[-!A>C](A!C>A][C!A>-]");
    EXPECT_EQ(errors.size(), 1u);
    EXPECT_TRUE(Logged("No state named 'D' was found for game object 'Machine'. Changing to null state!"));
}

TEST_F(StateMachine, NestedStateChangeCompletesFirst)
{
    machine->ChangeState(Base::A);
    Heard();
    machine->onEnterB = [&] { machine->ChangeState(Own::C); };
    machine->ChangeState(Base::B);
    // The change to C is complete before the outer change to B continues. The outer one then starts the sequence of C once more.
    EXPECT_EQ(Heard(), ">B][A>C](B!C(A!B");
    EXPECT_TRUE(machine->IsInState(Own::C));
}

TEST_F(StateMachine, StateSequenceEndsWhenItChangesState)
{
    machine->onEnterC = [&] { machine->ChangeState(Base::B); };
    machine->ChangeState(Own::C);
    RunSeconds(2);
    EXPECT_EQ(Heard(), "(->B][C!B!C");
}

TEST_F(StateMachine, DuplicateStateNumberIsRejected)
{
    FSMState& b = machine->CreateState(Own::AlsoB, {machine, &Machine::Update});
    EXPECT_TRUE(b == Base::B);
    EXPECT_TRUE(Logged("Machine does already have a state called 'AlsoB'. Please choose another name"));
    machine->ChangeState(Base::B);
    Heard();
    Run();
    EXPECT_EQ(Heard(), ""); // the second registration's handlers are not added
}

TEST_F(StateMachine, AddedStatesCountGameAndRealTime)
{
    const auto empty = New<SceneObject>("Empty")->Add<BRFiniteStateMachine>();
    const auto first = std::make_shared<FSMState>(Base::A), second = std::make_shared<FSMState>(Base::B);
    empty->AddState(first);
    empty->AddState(second);
    empty->AddState(std::make_shared<FSMState>(Own::AlsoB));
    EXPECT_TRUE(Logged("Empty does already have a state called 'AlsoB'. Cannot add new state with this name."));
    EXPECT_EQ(empty->defaultState(), first.get());
    EXPECT_TRUE(empty->HasState(second.get()));
    EXPECT_FALSE(empty->CurrentState()) << "the owner must choose the first state";

    empty->ChangeState(Base::B);
    Time::scale = .5f;
    RunSeconds(2);
    EXPECT_NEAR(empty->stateTime(), 1, .05f);
    EXPECT_NEAR(empty->stateTimeUnscaled(), 2, .05f);
}
