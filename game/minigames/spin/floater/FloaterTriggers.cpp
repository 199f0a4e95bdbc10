#include "FloaterTriggers.h"

REGISTER(GorillaStateCondition)
REGISTER(GorillaStateChangeAction)

static Ref<FloaterGorilla> FindGorilla()
{
    const Ref<FloaterGorilla> gorilla = Find<FloaterGorilla>();
    if (!gorilla)
        D::CoreError("Gorilla not found. Condition will not be active.");
    return gorilla;
}

void GorillaStateCondition::OnCreate()
{
    BaseCondition::OnCreate();
    if (const Ref<FloaterGorilla> gorilla = FindGorilla())
        gorilla->StateChangedEvent.Add(this, &GorillaStateCondition::OnGorillaStateChanged);
}

void GorillaStateCondition::OnGorillaStateChanged(FSMState* newState)
{
    if (*newState == state)
        SetConditionFulfilled(true, nullptr);
    else if (Fulfilled())
        SetConditionUnfulfilled(nullptr);
}

void GorillaStateChangeAction::OnCreate()
{
    BaseAction::OnCreate();
    m_Gorilla = FindGorilla();
}

void GorillaStateChangeAction::Send(FloaterGorilla::EState to) const
{
    if (m_Gorilla && m_Gorilla->IsEnabled())
        m_Gorilla->ChangeState(to);
}
