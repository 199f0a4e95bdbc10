#pragma once
#include "BRMonoBehaviour.h"

// One state of a state machine, with its enter, update and exit handlers. Its timers are 0 in the enter and exit handlers, and include the
// current frame in the update handlers.
class FSMState {
public:
    EnumValue name;
    Delegate<FSMState*> onEnterState;                                // argument: the previous state, or null
    std::vector<Callback<Routine(FSMState*)>> onEnterStateCoroutine; // only the last one's routine is started
    Delegate<> onUpdateState, onFixedUpdateState, onLateUpdateState;
    Delegate<FSMState*> onExitState;            // argument: the next state, or null
    float stateTime = 0, stateTimeUnscaled = 0; // seconds of game and of real time
    RoutineHandle EnterCoroutine;

    explicit FSMState(EnumValue name) : name(name) {}

    int GetStateRawValue() const { return name.Number(); }
    std::string ToString() const { return name ? std::string(name.Name()) : "NULL"; }
    // Compares only numbers, not enumerations: a base class numbers its states from 0, derived classes continue after its HIGHEST.
    bool operator==(EnumValue member) const { return member && name.Number() == member.Number(); }

    void OnEnter(FSMState* from);
    void OnUpdate();
    void OnExit(FSMState* to);
};

// Base of everything that has states: games, players, AI players, user interfaces. Derived classes register their states when they are
// created. The machine is in no state until `ChangeState` is called.
class BRFiniteStateMachine : public BRGameObject {
public:
    using Update = Callback<void()>;
    using Change = Callback<void(FSMState*)>;
    using EnterRoutine = Callback<Routine(FSMState*)>;

    virtual FSMState& CreateState(EnumValue name, Update onUpdate = {}, Change onEnter = {}, Change onExit = {}, Update onFixedUpdate = {},
                                  Update onLateUpdate = {});
    // For states that begin with a timed sequence, the routine `onEnter`. The routine stops when the state is left.
    virtual FSMState& CreateCoroutineState(EnumValue name, Update onUpdate, EnterRoutine onEnter, Change onExit = {},
                                           Update onFixedUpdate = {}, Update onLateUpdate = {});
    void AddState(std::shared_ptr<FSMState> state);

    virtual void ChangeState(EnumValue name); // an unknown name logs an error and leaves the machine without a state
    virtual void ChangeState(FSMState* state);
    bool HasState(EnumValue name) const { return Find(name.Number()) != nullptr; }
    bool HasState(const FSMState* state) const { return state && Find(state->GetStateRawValue()) == state; }
    bool IsInState(EnumValue name) const { return IsInState(name.Number()); }
    bool IsInState(int number) const { return m_CurrentState && m_CurrentState->GetStateRawValue() == number; }

    FSMState* CurrentState() const { return m_CurrentState; }
    FSMState* defaultState() const { return m_DefaultState; } // the first one added with AddState
    float stateTime() const { return m_CurrentState ? m_CurrentState->stateTime : 0; }
    float stateTimeUnscaled() const { return m_CurrentState ? m_CurrentState->stateTimeUnscaled : 0; }

    Delegate<FSMState*> StateChangedEvent; // argument: the requested state

    void OnFrame() override;
    void OnPhysicsStep() override;
    void OnAfterFrame() override;

private:
    FSMState* Find(int number) const;

    std::map<int, std::shared_ptr<FSMState>> m_States; // by number
    FSMState *m_CurrentState = nullptr, *m_DefaultState = nullptr;

    CLASS(BRFiniteStateMachine, BRGameObject)
};
