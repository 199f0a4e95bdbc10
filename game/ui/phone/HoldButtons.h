#pragma once
#include "engine/animation/Animator.h"
#include "engine/ui/Controls.h"
#include "game/audio/AudioHelper.h"

// A button that fills while it is held and takes effect when full, so that nobody confirms by mistake.
class UIProgressButton : public Selectable, public PointerDownHandler, public PointerUpHandler {
public:
    Delegate<> OnClick;

    void SetButtonAnimationProgress(float progress); // 0 … 1

    void OnPointerDown(PointerEvent&) override;
    void OnPointerUp(PointerEvent&) override;
    void OnDisable() override;

private:
    Routine ProgressCR();
    Routine ProgressBackCR();
    bool Move(float by, float end); // false once m_Progress has reached `end`

    Ref<Animator> m_ButtonAnimator;         // shows the fill in its state "Highlight"
    float m_PressTime = 1;                  // seconds from empty to full
    float m_RevertSpeed = 1;                // speed of emptying, relative to the speed of filling
    float m_MinimumAnimationProgress = .5f; // even a short press fills the button up to here, to show what holding does
    AudioList::Sounds m_FillSound = AudioList::Sounds::GEN_CLIENT_READY_FILL;

    float m_Progress = 0;
    bool m_WasClicked = false; // the button then stays full until it is disabled
    RoutineHandle m_ProgressCoro, m_ProgressBackCoro;
    AudioClipHandle m_FillHandle;

    CLASS(UIProgressButton, Selectable, m_ButtonAnimator, m_PressTime, m_RevertSpeed, m_MinimumAnimationProgress, m_FillSound)
};

// Raises an event when the button on its object is pressed or released.
class HoldDownButton : public Component, public PointerDownHandler, public PointerUpHandler {
public:
    Ref<Button> UIButton() const { return object->Get<Button>(); }

    void OnPointerDown(PointerEvent& event) override { Tell(event, true); }
    void OnPointerUp(PointerEvent& event) override { Tell(event, false); }

private:
    void Tell(const PointerEvent& event, bool holding) const;

    CLASS(HoldDownButton, Component)
};

// Releases the button on its object automatically when it is held too long.
class AutoReleaseButtonUI : public Component {
public:
    void OnButtonDown(ControlEvent&);
    void CancelAutoReleaseButton(ControlEvent&) { CancelCalls(); }
    void AutoReleaseButton();

    void OnCreate() override;

private:
    float m_ReleaseTime = 1; // seconds
    int m_Finger = 0;

    CLASS(AutoReleaseButtonUI, Component, m_ReleaseTime)
};

// A setting that is on or off.
class ClientSettingsButton : public Component {
public:
    enum class SettingType { FLIP_GYRO_Y, DISCONNECT, LANDSCAPE_MODE };
    Delegate<Ref<ClientSettingsButton>> OnClicked;

    SettingType Type() const { return m_Type; }
    bool IsClicked() const { return m_ButtonAnimator->GetBool("Clicked"); }
    void SetIsClicked(bool clicked);
    void OnClick();
    void OnToggle(bool on);

private:
    Ref<Animator> m_ButtonAnimator;
    Ref<Image> m_ButtonPanel; // in the player's colour while the setting is on
    SettingType m_Type = SettingType::FLIP_GYRO_Y;

    CLASS(ClientSettingsButton, Component, m_ButtonAnimator, m_ButtonPanel, m_Type)
};
