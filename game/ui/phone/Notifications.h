#pragma once
#include "engine/animation/StateBehaviour.h"
#include "engine/ui/Controls.h"
#include "game/foundation/BRMonoBehaviour.h"

// Players hold the phone while they watch the television, so it vibrates and flashes when there is something to press.

struct Notification_ActivationEvent : BRBaseEvent {}; // something can be pressed now

// Vibrates the phone when something becomes active, at most once a second.
class NotificationController : public BRGameObject {
public:
    void ReceiveNotification(const Notification_ActivationEvent&);
    void ShowNotification();

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    bool m_HaveReceiveNotification = false;
    float m_Timer = 0; // seconds since the last vibration

    CLASS(NotificationController, BRGameObject)
};

// For objects whose return players should notice. The first appearance is silent.
class NotificationSender : public BRMonoBehaviour {
public:
    void SendNotification();
    void NotifyNextTime() { m_WasPreviouslyDisabled = true; } // notify at the next appearance, even if it is the first

    void OnEnable() override;
    void OnDisable() override { NotifyNextTime(); }

private:
    bool m_WasPreviouslyDisabled = false;

    CLASS(NotificationSender, BRMonoBehaviour)
};

// Tells a button's animator how to call for attention. If it is set several times in one frame, the last call wins.
class ButtonNotificationController : public Component {
public:
    void SetNotificationState(bool interacted, bool vibration, int vibrationDuration, bool sound, bool repeatSound, bool repeatVibration);

    void OnAfterFrame() override;

private:
    struct State {
        bool interacted = false, vibration = false;
        int vibrationDuration = 0; // milliseconds
        bool sound = false, repeatSound = false, repeatVibration = false;
    };
    std::optional<State> m_Wanted; // until it is passed to the animator

    CLASS(ButtonNotificationController, Component)
};

// Attached to the state of a button's animator that calls for attention. When that state is entered, it vibrates the phone and, from the
// eighth time on, also plays a sound. The animator's parameters, set by ButtonNotificationController, enable both.
class ButtonNotification : public StateBehaviour {
public:
    void OnStateEnter(Animator& animator, const StateInfo& state, int layer) override;

private:
    int countdownToSound = 8;

    CLASS(ButtonNotification, StateBehaviour)
};

// Flashes until it is touched.
class ButtonAttentionAnimation : public Component, public PointerDownHandler {
public:
    void ShowFlashing(bool show);

    void OnFirstFrame() override { ShowFlashing(m_StartFlashing); }
    void OnPointerDown(PointerEvent&) override { ShowFlashing(false); }

private:
    bool m_StartFlashing = false;

    CLASS(ButtonAttentionAnimation, Component, m_StartFlashing)
};

class ButtonFillController : public BRGameObject {
public:
    void SetFill(float fill);

private:
    Ref<Image> m_FillImage;

    CLASS(ButtonFillController, BRGameObject, m_FillImage)
};

// Two buttons that call for attention: start the game, or practise first. A press only hides this panel; the host is notified elsewhere.
class UIClientReadyPanel : public BRGameObject {
public:
    void OnPlayerPressReady();
    void OnPlayerPressPractice();

    void OnCreate() override;

private:
    void Prepare(Button& button, const std::string& text, Callback<void()> onClick);

    Ref<Button> m_ReadyButton, m_PracticeButton;
    std::string m_ReadyLocText = "GEN_READY", m_PracticeLocText = "GEN_PRACTICE";

    CLASS(UIClientReadyPanel, BRGameObject, m_ReadyButton, m_PracticeButton, m_ReadyLocText, m_PracticeLocText)
};
