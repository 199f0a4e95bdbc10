#include "BRFiniteStateMachine.h"

REGISTER(BRFiniteStateMachine)

void FSMState::OnEnter(FSMState* from)
{
    stateTime = stateTimeUnscaled = 0;
    onEnterState(from);
}

void FSMState::OnUpdate()
{
    stateTime += Time::delta;
    stateTimeUnscaled += Time::realDelta;
    onUpdateState();
}

void FSMState::OnExit(FSMState* to)
{
    stateTime = stateTimeUnscaled = 0;
    onExitState(to);
}

FSMState* BRFiniteStateMachine::Find(int number) const
{
    const auto found = m_States.find(number);
    return found != m_States.end() ? found->second.get() : nullptr;
}

FSMState& BRFiniteStateMachine::CreateState(EnumValue name, Update onUpdate, Change onEnter, Change onExit, Update onFixedUpdate,
                                            Update onLateUpdate)
{
    FSMState* state = Find(name.Number());
    if (state)
        Log::Write(LogKind::Warning,
                   object->name + " does already have a state called '" + std::string(name.Name()) + "'. Please choose another name",
                   object);
    else {
        state = (m_States[name.Number()] = std::make_shared<FSMState>(name)).get();
        state->onUpdateState.Add(std::move(onUpdate));
        state->onEnterState.Add(std::move(onEnter));
        state->onExitState.Add(std::move(onExit));
    }
    state->onFixedUpdateState.Add(std::move(onFixedUpdate));
    state->onLateUpdateState.Add(std::move(onLateUpdate));
    return *state;
}

FSMState& BRFiniteStateMachine::CreateCoroutineState(EnumValue name, Update onUpdate, EnterRoutine onEnter, Change onExit,
                                                     Update onFixedUpdate, Update onLateUpdate)
{
    FSMState& state = CreateState(name, std::move(onUpdate), {}, std::move(onExit), std::move(onFixedUpdate), std::move(onLateUpdate));
    if (onEnter)
        state.onEnterStateCoroutine.push_back(std::move(onEnter));
    return state;
}

void BRFiniteStateMachine::AddState(std::shared_ptr<FSMState> state)
{
    if (Find(state->GetStateRawValue())) {
        Log::Write(LogKind::Warning,
                   object->name + " does already have a state called '" + state->ToString() + "'. Cannot add new state with this name.",
                   object);
        return;
    }
    if (m_States.empty())
        m_DefaultState = state.get();
    const int number = state->GetStateRawValue();
    m_States.emplace(number, std::move(state));
}

void BRFiniteStateMachine::ChangeState(EnumValue name)
{
    if (FSMState* state = Find(name.Number()))
        return ChangeState(state);
    Log::Write(LogKind::Error,
               "No state named '" + std::string(name.Name()) + "' was found for game object '" + object->name +
                   "'. Changing to null state!",
               object);
    if (m_CurrentState) {
        m_CurrentState->OnExit(nullptr);
        if (m_CurrentState)
            m_CurrentState->EnterCoroutine.Stop();
    }
    m_CurrentState = nullptr;
}

// Each step reads the current state again, because handlers may change it.
void BRFiniteStateMachine::ChangeState(FSMState* state)
{
    if (state == m_CurrentState)
        return;
    if (m_CurrentState) {
        m_CurrentState->OnExit(state);
        if (m_CurrentState)
            m_CurrentState->EnterCoroutine.Stop();
    }
    if (!state) {
        m_CurrentState = nullptr;
        return;
    }
    if (Find(state->GetStateRawValue()) != state)
        Log::Write(LogKind::Warning, "Changing to a state that is not registered in the state list! This might not be what you want to do.",
                   object);

    FSMState* const previous = m_CurrentState;
    m_CurrentState = state;
    m_CurrentState->OnEnter(previous);
    if (FSMState* current = m_CurrentState; current && !current->onEnterStateCoroutine.empty()) {
        Routine routine;
        for (const auto& enter : std::vector(current->onEnterStateCoroutine))
            routine = enter(previous);
        current->EnterCoroutine = StartRoutine(std::move(routine));
        if (m_CurrentState != current) // the routine has changed the state before its first wait
            current->EnterCoroutine.Stop();
    }
    StateChangedEvent(state);
}

void BRFiniteStateMachine::OnFrame()
{
    if (m_CurrentState)
        m_CurrentState->OnUpdate();
}
void BRFiniteStateMachine::OnPhysicsStep()
{
    if (m_CurrentState)
        m_CurrentState->onFixedUpdateState();
}
void BRFiniteStateMachine::OnAfterFrame()
{
    if (m_CurrentState)
        m_CurrentState->onLateUpdateState();
}
