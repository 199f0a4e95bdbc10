#include "Notifications.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/D.h"
#include "game/loc/Localizers.h"
#include "game/platform/Vibration.h"

REGISTER(NotificationController)
REGISTER(NotificationSender, SendNotification)
REGISTER(ButtonNotificationController)
REGISTER(ButtonNotification)
REGISTER(ButtonAttentionAnimation, ShowFlashing)
REGISTER(ButtonFillController)
REGISTER(UIClientReadyPanel)

void NotificationController::OnFirstFrame() { BREvents::AddListener(this, &NotificationController::ReceiveNotification); }

void NotificationController::ReceiveNotification(const Notification_ActivationEvent&)
{
    if (!std::exchange(m_HaveReceiveNotification, true))
        ShowNotification();
}

void NotificationController::ShowNotification() { Vibration::Instance()->VibrateDefault(); }

void NotificationController::OnFrame()
{
    if (!m_HaveReceiveNotification)
        return;
    m_Timer += Time::delta;
    if (m_Timer < 1)
        return;
    m_HaveReceiveNotification = false;
    m_Timer = 0;
}

void NotificationSender::SendNotification()
{
    Notification_ActivationEvent news;
    news.sender = object;
    BREvents::Raise(news);
}

void NotificationSender::OnEnable()
{
    if (std::exchange(m_WasPreviouslyDisabled, false))
        SendNotification();
}

void ButtonNotificationController::SetNotificationState(bool interacted, bool vibration, int vibrationDuration, bool sound,
                                                        bool repeatSound, bool repeatVibration)
{
    m_Wanted = {interacted, vibration, vibrationDuration, sound, repeatSound, repeatVibration};
}

void ButtonNotificationController::OnAfterFrame()
{
    const Ref<Animator> animator = object->Get<Animator>();
    const std::optional<State> wanted = std::exchange(m_Wanted, {});
    if (!wanted || !animator)
        return;
    animator->SetBool("Interacted", wanted->interacted);
    animator->SetBool("NotificationVibration", wanted->vibration);
    animator->SetInteger("NotificationVibrationDuration", wanted->vibrationDuration);
    animator->SetBool("NotificationSound", wanted->sound);
    animator->SetBool("RepeatVibration", wanted->repeatVibration);
    animator->SetBool("RepeatSound", wanted->repeatSound);
}

void ButtonNotification::OnStateEnter(Animator& animator, const StateInfo&, int)
{
    if (animator.GetBool("NotificationVibration"))
        Vibration::Instance()->Vibrate(int64_t(animator.GetInteger("NotificationVibrationDuration")));
    if (animator.GetBool("NotificationSound") && --countdownToSound <= 0)
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_NOTIFICATION);
    if (!animator.GetBool("RepeatVibration"))
        animator.SetBool("NotificationVibration", false);
}

void ButtonAttentionAnimation::ShowFlashing(bool show)
{
    if (const Ref<Animator> animator = object->Get<Animator>()) {
        animator->SetBool("Interacted", !show);
        animator->SetTrigger("Normal");
    }
}

void ButtonFillController::SetFill(float fill) { m_FillImage->fill = Clamp01(fill); }

void UIClientReadyPanel::OnCreate()
{
    BRGameObject::OnCreate();
    Prepare(*m_ReadyButton, m_ReadyLocText, {this, &UIClientReadyPanel::OnPlayerPressReady});
    Prepare(*m_PracticeButton, m_PracticeLocText, {this, &UIClientReadyPanel::OnPlayerPressPractice});
}

void UIClientReadyPanel::Prepare(Button& button, const std::string& text, Callback<void()> onClick)
{
    static constexpr int shake = 500; // milliseconds
    button.object->InChildren<BriLocTextLocalizer>(true)->SetText(text);
    button.onClick.Add(onClick);
    button.object->Get<ButtonNotificationController>()->SetNotificationState(false, true, shake, true, false, true);
}

void UIClientReadyPanel::OnPlayerPressReady()
{
    const Ref<Image> image = m_ReadyButton->Target().As<Image>();
    D::UILog("Ready button image is :" + (image ? image->object->name : ""));
    OnPlayerPressPractice();
}

void UIClientReadyPanel::OnPlayerPressPractice()
{
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_BUTTON_PRESS);
    object->SetActive(false);
}
