#pragma once
#include "BRMonoBehaviour.h"

// One state of a machine: what happens when it is entered, while it lasts and when it is left. Its timers are 0 when its own enter and exit
// handlers run, and include the current frame in its update handlers.
class FSMState {
public:
    EnumValue name;
    Delegate<FSMState*> onEnterState;                                // with the state that was left, or none
    std::vector<Callback<Routine(FSMState*)>> onEnterStateCoroutine; // only the last one's routine is started
    Delegate<> onUpdateState, onFixedUpdateState, onLateUpdateState;
    Delegate<FSMState*> onExitState;            // with the state that comes, or none
    float stateTime = 0, stateTimeUnscaled = 0; // seconds of game and of real time
    RoutineHandle EnterCoroutine;

    explicit FSMState(EnumValue name) : name(name) {}

    int GetStateRawValue() const { return name.Number(); }
    std::string ToString() const { return name ? std::string(name.Name()) : "NULL"; }
    // The number counts, whatever the enumeration: bases number from 0, and those made from them go on after their HIGHEST.
    bool operator==(EnumValue member) const { return member && name.Number() == member.Number(); }

    void OnEnter(FSMState* from);
    void OnUpdate();
    void OnExit(FSMState* to);
};

// Base of everything that has states: games, players, computer players, interfaces. States are registered when it is created; the first
// change is made by whoever owns it.
class BRFiniteStateMachine : public BRGameObject {
public:
    using Update = Callback<void()>;
    using Change = Callback<void(FSMState*)>;
    using EnterRoutine = Callback<Routine(FSMState*)>;

    virtual FSMState& CreateState(EnumValue name, Update onUpdate = {}, Change onEnter = {}, Change onExit = {}, Update onFixedUpdate = {},
                                  Update onLateUpdate = {});
    // For states whose entering is a timed sequence. It stops when the state is left.
    virtual FSMState& CreateCoroutineState(EnumValue name, Update onUpdate, EnterRoutine onEnter, Change onExit = {},
                                           Update onFixedUpdate = {}, Update onLateUpdate = {});
    void AddState(std::shared_ptr<FSMState> state);

    virtual void ChangeState(EnumValue name); // an unknown one leads to no state, with an error
    virtual void ChangeState(FSMState* state);
    bool HasState(EnumValue name) const { return Find(name.Number()) != nullptr; }
    bool HasState(const FSMState* state) const { return state && Find(state->GetStateRawValue()) == state; }
    bool IsInState(EnumValue name) const { return IsInState(name.Number()); }
    bool IsInState(int number) const { return m_CurrentState && m_CurrentState->GetStateRawValue() == number; }

    FSMState* CurrentState() const { return m_CurrentState; }
    FSMState* defaultState() const { return m_DefaultState; } // the first one that came by AddState
    float stateTime() const { return m_CurrentState ? m_CurrentState->stateTime : 0; }
    float stateTimeUnscaled() const { return m_CurrentState ? m_CurrentState->stateTimeUnscaled : 0; }

    Delegate<FSMState*> StateChangedEvent; // with the state that was asked for

    void OnFrame() override;
    void OnPhysicsStep() override;
    void OnAfterFrame() override;

private:
    FSMState* Find(int number) const;

    std::map<int, std::shared_ptr<FSMState>> m_States; // by number
    FSMState *m_CurrentState = nullptr, *m_DefaultState = nullptr;

    CLASS(BRFiniteStateMachine, BRGameObject)
};
