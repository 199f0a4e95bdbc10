#pragma once
#include "FloaterGorilla.h"
#include "game/level/triggers/BaseAction.h"

// Levels that react to the guard, and wake him.

class GorillaStateCondition : public BaseCondition { // he is in this state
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
