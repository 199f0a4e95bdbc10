#include "PressButton.h"
#include "ActionButtonEvents.h"
#include "game/foundation/D.h"
#include "game/platform/Vibration.h"
#include "game/ui/shared/PlayerColored.h"
#include "Notifications.h"

REGISTER(PressButton, ChangeText)

void PressButton::OnCreate() { m_Animator = object->Get<Animator>(); }

void PressButton::OnEnable()
{
    m_PressedPointer.reset();
    TintIfDisabled();
}
void PressButton::OnDisable() { Vibration::Instance()->Cancel(); }

void PressButton::TintIfDisabled()
{
    if (!interactable)
        for (const Ref<Graphic>& graphic : m_GraphicElementsToUpdate)
            graphic->color = m_DisabledColor;
}

void PressButton::Animate(const char* trigger)
{
    if (m_Animator)
        m_Animator->SetTrigger(trigger);
}

void PressButton::OnPointerDown(PointerEvent& event)
{
    if (!IsInteractable() || m_PressedPointer)
        return;
    m_PressedPointer = event.id;
    if (PlaySoundOnTrigger)
        AudioHelper::PlayAudio(m_TriggerSound);
    m_PressedButtonTime = Time::game;
    OnButtonPressedEvent pressed;
    pressed.sender = object;
    pressed.pointerEventData = event;
    pressed.ButtonID = m_ButtonID;
    BREvents::Raise(pressed);

    Animate("Pressed");
    ShowGlow(false);
    if (VibrateOnPress)
        VibrateForPress();
}

void PressButton::VibrateForPress() const
{
    if (VibrateWhilePressing)
        Vibration::Instance()->Vibrate(m_HoldVibrationPattern, 0);
    else
        Vibration::Instance()->Vibrate(EVibrationDurations::BRIEF);
}

void PressButton::OnPointerUp(PointerEvent& event)
{
    if (!IsInteractable() || !m_PressedPointer)
        return;
    if (event.id != *m_PressedPointer)
        return D::UILog("Wrong id, so ignoring up");
    Animate("Button_Big_Release");
    m_PressedPointer.reset();
    Vibration::Instance()->Cancel();
    OnButtonReleasedEvent released;
    released.sender = object;
    released.pointerEventData = event;
    released.ButtonID = m_ButtonID;
    released.HoldedTime = static_cast<float>(Time::game - m_PressedButtonTime);
    BREvents::Raise(released);
}

void PressButton::SetButtonInteractable(bool isInteractable)
{
    if (interactable == isInteractable)
        return;
    if (isInteractable) {
        for (const Ref<Graphic>& graphic : m_GraphicElementsToUpdate)
            if (const Ref<PlayerColoredGraphic> colored = graphic->object->Get<PlayerColoredGraphic>())
                colored->SetPlayer(PlayerData::LocalData());
        Notification_ActivationEvent news;
        news.sender = object;
        BREvents::Raise(news);
    } else {
        Animate("Disabled");
        Vibration::Instance()->Cancel();
    }
    interactable = isInteractable;
    TintIfDisabled();
    m_PressedPointer.reset(); // no release event is needed: the host releases the button itself
}

void PressButton::ShowGlow(bool show)
{
    if (!object->IsActive())
        return;
    if (m_GlowAnim)
        m_GlowAnim->SetBool("Show", show);
    m_HasShownGlow = true;
}

void PressButton::SetTextureForButton(Ref<Texture> texture)
{
    const Ref<Sprite> sprite = New<Sprite>(), old = m_ButtonIcon->picture;
    if (old) {
        sprite->part = old->part;
        sprite->pivot = old->pivot;
        sprite->pixelsPerUnit = old->pixelsPerUnit;
    }
    sprite->texture = texture;
    m_ButtonIcon->picture = sprite;
    Destroy(m_ButtonIcon->object->Get<PlayerDependentImage>()); // it would replace the new image whenever colours are applied
}

void PressButton::ChangeText(const std::string& newText) { m_ButtonText->SetText(newText); }
