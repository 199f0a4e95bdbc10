#pragma once
#include "FloaterGorilla.h"
#include "game/level/triggers/BaseAction.h"

// A condition and an action with which levels react to the guard's state and change it.

class GorillaStateCondition : public BaseCondition { // fulfilled while the guard is in `state`
public:
    void OnCreate() override;

private:
    void OnGorillaStateChanged(FSMState* newState);

    FloaterGorilla::EState state = FloaterGorilla::EState::FALLING_ASLEEP;
    CLASS(GorillaStateCondition, BaseCondition, state)
};

class GorillaStateChangeAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject>) override { Send(state); }
    void Revert(Ref<SceneObject>) override { Send(revertState); }
    void OnCreate() override;

private:
    void Send(FloaterGorilla::EState to) const;

    FloaterGorilla::EState state = FloaterGorilla::EState::FALLING_ASLEEP, revertState = FloaterGorilla::EState::FALLING_ASLEEP;

    Ref<FloaterGorilla> m_Gorilla;

    CLASS(GorillaStateChangeAction, BaseAction, state, revertState)
};
