#include "HoldButtons.h"
#include "ActionButtonEvents.h"
#include "game/session/PlayerData.h"

REGISTER(UIProgressButton)
REGISTER(HoldDownButton)
REGISTER(AutoReleaseButtonUI)
REGISTER(ClientSettingsButton, OnClick, OnToggle)

void UIProgressButton::SetButtonAnimationProgress(float progress)
{
    m_Progress = Clamp01(progress);
    if (m_ButtonAnimator && m_ButtonAnimator->IsActiveAndEnabled())
        m_ButtonAnimator->Play("Highlight", m_Progress);
}

bool UIProgressButton::Move(float by, float end)
{
    if (m_Progress == end)
        return false;
    SetButtonAnimationProgress(MoveTowards(m_Progress, end, m_PressTime > 0 ? Time::delta / m_PressTime * by : 1));
    return m_Progress != end;
}

void UIProgressButton::OnPointerDown(PointerEvent&)
{
    if (!IsInteractable() || m_WasClicked)
        return;
    m_ProgressBackCoro.Stop();
    if (!m_ProgressCoro.IsActive())
        m_ProgressCoro = StartRoutine(ProgressCR());
}

void UIProgressButton::OnPointerUp(PointerEvent&)
{
    m_ProgressCoro.Stop();
    if (!m_ProgressBackCoro.IsActive() && IsActiveAndEnabled())
        m_ProgressBackCoro = StartRoutine(ProgressBackCR());
}

Routine UIProgressButton::ProgressCR()
{
    AudioClipHandle::ReleaseHandle(m_FillHandle);
    m_FillHandle = AudioHelper::PlayAudio(m_FillSound);
    while (Move(1, 1))
        co_await NextFrame();
    m_FillHandle = AudioClipHandle::ReleaseHandle(m_FillHandle);
    m_WasClicked = true;
    OnClick();
}

Routine UIProgressButton::ProgressBackCR()
{
    m_FillHandle = AudioClipHandle::ReleaseHandle(m_FillHandle);
    if (m_WasClicked)
        co_return;
    while (m_Progress < m_MinimumAnimationProgress && Move(1, m_MinimumAnimationProgress))
        co_await NextFrame();
    while (Move(m_RevertSpeed, 0))
        co_await NextFrame();
}

void UIProgressButton::OnDisable()
{
    m_ProgressCoro.Stop();
    m_ProgressBackCoro.Stop();
    m_FillHandle = AudioClipHandle::ReleaseHandle(m_FillHandle);
    SetButtonAnimationProgress(0);
    m_WasClicked = false;
}

void HoldDownButton::Tell(const PointerEvent& event, bool holding) const
{
    if (!UIButton()->IsInteractable())
        return;
    HoldDownButton_OnHoldingButtonEvent news;
    news.sender = object;
    news.pointerEventData = event;
    news.holdingButton = holding;
    BREvents::Raise(news);
}

void AutoReleaseButtonUI::OnCreate()
{
    const Ref<EventTrigger> trigger = object->GetOrAdd<EventTrigger>();
    trigger->Add(EventKind::PointerDown, {this, &AutoReleaseButtonUI::OnButtonDown});
    trigger->Add(EventKind::PointerUp, {this, &AutoReleaseButtonUI::CancelAutoReleaseButton});
}

void AutoReleaseButtonUI::OnButtonDown(ControlEvent& event)
{
    m_Finger = static_cast<PointerEvent&>(event).id;
    CallLater(m_ReleaseTime, {this, &AutoReleaseButtonUI::AutoReleaseButton});
}

void AutoReleaseButtonUI::AutoReleaseButton()
{
    PointerEvent event;
    event.id = m_Finger; // the button ignores releases of all other pointers
    event.pressed = object;
    EventSystem::Send(*object, &PointerUpHandler::OnPointerUp, event);
}

void ClientSettingsButton::SetIsClicked(bool clicked)
{
    m_ButtonAnimator->SetBool("Clicked", clicked);
    const Ref<PlayerData> player = PlayerData::LocalData();
    m_ButtonPanel->color = clicked && player ? player->GetColor() : Color();
}

void ClientSettingsButton::OnClick()
{
    if (!IsClicked())
        OnToggle(true);
}

void ClientSettingsButton::OnToggle(bool on)
{
    SetIsClicked(on);
    OnClicked(this);
}
