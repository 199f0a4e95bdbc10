#pragma once
#include "engine/animation/StateBehaviour.h"
#include "engine/ui/Controls.h"
#include "game/foundation/BRMonoBehaviour.h"

// The phone lies in a hand while its player watches the television: it shakes and flashes when there is something to press.

struct Notification_ActivationEvent : BRBaseEvent {}; // something can be pressed now

// Shakes the phone when something becomes active, at most once a second.
class NotificationController : public BRGameObject {
public:
    void ReceiveNotification(const Notification_ActivationEvent&);
    void ShowNotification();

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    bool m_HaveReceiveNotification = false;
    float m_Timer = 0; // seconds since then

    CLASS(NotificationController, BRGameObject)
};

// On whatever should be noticed when it comes back. Its first appearance is silent.
class NotificationSender : public BRMonoBehaviour {
public:
    void SendNotification();
    void Await() { m_WasPreviouslyDisabled = true; } // even its first appearance is news

    void OnEnable() override;
    void OnDisable() override { Await(); }

private:
    bool m_WasPreviouslyDisabled = false;

    CLASS(NotificationSender, BRMonoBehaviour)
};

// Tells a button's animator how to call for attention. Of several wishes in one frame the last one counts.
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
    std::optional<State> m_Wanted; // until it is written

    CLASS(ButtonNotificationController, Component)
};

// In a button's animator, beside the state that calls for attention: shakes the phone, and rings when nobody has come for a while.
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

// Two buttons that call for attention: play for real, or practise first. It only hides itself; the host hears of presses by other ways.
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
