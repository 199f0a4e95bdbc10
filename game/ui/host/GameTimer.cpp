#include "GameTimer.h"
#include "game/audio/AudioHelper.h"
#include "game/camera/CameraControllers.h"
#include "game/foundation/Extensions.h"
#include "game/framework/level/GameRules.h"
#include "game/framework/level/GameStateBase.h"
#include "MinigameHints.h"

REGISTER(GameTitle)
REGISTER(UIServerGameTimer, MoveToCenter, MoveBack, OnMovedToCenter)
REGISTER(CountdownUI, EndOfCountdownAnimationLoop)

using Sounds = AudioList::Sounds;

// Remaining game time

void UIServerGameTimer::OnCreate()
{
    m_Group = object->Get<WidgetGroup>();
    m_Animator = object->Get<Animator>();
    m_WarningTimerTextAnim = m_WarningTimerText->object->Get<Animator>();
}

void UIServerGameTimer::OnFirstFrame()
{
    Inject(sceneContext, *object);
    ShowLastBall(false, "GEN_LAST_BALL");
    m_RoundStart->SetActive(false);
}

void UIServerGameTimer::ShowGameTimer(bool show)
{
    m_IsShowing = show;
    if (show)
        ShowSeconds(sceneContext->GameState()->GameTimeLeft());
    else
        for (const Ref<Label>& text : {m_NormalTimerText, m_WarningTimerText})
            text->object->SetActive(false);
}

void UIServerGameTimer::OnFrame()
{
    if (!m_IsShowing)
        return;
    const int seconds = sceneContext->GameState()->GameTimeLeft();
    if (seconds != m_LastSeconds)
        ShowSeconds(seconds);
}

void UIServerGameTimer::ShowSeconds(int seconds)
{
    m_LastSeconds = seconds;
    seconds = std::max(seconds, 0);
    const bool isLate = seconds <= LastSeconds;
    m_NormalTimerText->object->SetActive(!isLate);
    m_WarningTimerText->object->SetActive(isLate);
    m_NormalTimerText->SetText(Format("{0:D1}:{1:D2}", seconds / 60, seconds % 60));
    m_WarningTimerText->SetText(std::to_string(seconds));
    if (!isLate || !m_WarningTimerTextAnim)
        return;
    m_WarningTimerTextAnim->Play("Bounce");
    AudioHelper::PlayAudio(seconds > 3 ? Sounds::GEN_TIMER_WARN : seconds > 0 ? Sounds::GEN_TIMER_WARN_SEC : Sounds::GEN_TIMER_TIME_UP);
}

void UIServerGameTimer::ShowLastBall(bool show, const std::string& textKey)
{
    ShowGameTimer(false);
    m_LastBall->SetActive(show);
    if (!show)
        return;
    AudioHelper::PlayAudio(Sounds::GEN_BONUSMODE);
    m_LastBall->InChildren<BriLocTextLocalizer>(true)->SetText(textKey);
}

float UIServerGameTimer::RoundStartDuration() const
{
    return sceneContext->Config()->Minigame().IsTeamGame ? m_TeamRoundStartDuration : m_RoundStartDuration;
}

Routine UIServerGameTimer::ShowRoundStart()
{
    ShowGameTimer(false);
    const std::vector<int32_t>& points = sceneContext->GameRules()->PointsPerStarsClass.GetList();
    const std::array labels{m_Star1ValueText, m_Star2ValueText, m_Star3ValueText};
    for (size_t i = 0; i < labels.size(); ++i)
        labels[i]->SetText(std::to_string(points.at(i)));
    constexpr float goes = .2f; // seconds, the length of the clip "roundStartOut"
    m_Animator->SetTrigger("RoundStart");
    co_await Seconds(RoundStartDuration() - goes);
    m_Animator->SetTrigger("RoundStartOut");
    co_await Seconds(goes);
}

// Practice games earn no stars, so the panel with the points for each star stays hidden.
void UIServerGameTimer::OnAfterFrame()
{
    if (m_RoundStart && m_RoundStart->OwnActive() && sceneContext && sceneContext->Config() && sceneContext->Config()->IsPractice())
        m_RoundStart->SetActive(false);
}

void UIServerGameTimer::HideAllParts()
{
    m_Group->alpha = 0;
    m_Group->interactable = m_Group->blocksPointer = false;
    m_IsShowing = false;
}

void UIServerGameTimer::MoveToCenter()
{
    AudioHelper::PlayAudio(Sounds::GEN_TIMER_MOVETOCENTER);
    m_Animator->Play("MoveToCenter");
}

void UIServerGameTimer::MoveBack()
{
    AudioHelper::PlayAudio(Sounds::GEN_TIMER_MOVETOBACK);
    m_Animator->Play("MoveToCorner");
}

void UIServerGameTimer::OnMovedToCenter() { AudioHelper::PlayAudio(Sounds::GEN_TIMER_CENTERED); }

void GameTitle::OnCreate()
{
    BRGameObject::OnCreate();
    Inject(sceneContext, *object);
    if (const Shared<MinigameConfig> level = sceneContext ? sceneContext->Config() : nullptr) {
        m_Name->SetText(level->Minigame().GetThemedName(level->Theme));
        m_Goal->SetText(level->Minigame().GoalKey());
    }
}

// Countdown

void CountdownUI::OnCreate()
{
    m_Animator = object->Get<Animator>();
    BREvents::AddListener(this, &CountdownUI::OnHideCountdown);
}

void CountdownUI::ShowCountdownWithSeconds(int seconds, CountdownStyle style, const std::string& title, bool shake,
                                           Callback<void()> onFinished)
{
    object->SetActive(true);
    m_OnFinishedCountdown.Clear();
    if (onFinished)
        m_OnFinishedCountdown.Add(onFinished);
    m_TitleText = title;
    CameraShake = shake;
    m_SecondsBack = seconds;
    m_Style = style;
    m_ClockStyleCountdown->transform().SetLocalScale(Vector3(ScaleFactor));
    m_ClockStyleCountdown->SetActive(style == CountdownStyle::CLOCK);
    ShowTitle(title);
    if (style == CountdownStyle::CLOCK)
        StartDial();
    else
        ShowNumber();
}

void CountdownUI::StartDial()
{
    constexpr float grace = .5f, clip = 10; // seconds: wait after the dial has run out; length of the dial's clip
    transform().SetLocalScale(Vector3(1));
    m_GoPanel->SetActive(false);
    m_ClockAnimator->speed = clip / static_cast<float>(m_SecondsBack);
    StartTimer(static_cast<float>(m_SecondsBack) + grace);
    m_Animator->SetTrigger("Show");
    m_ClockAnimator->SetTrigger("countdown_in");
}

void CountdownUI::ShowNumber()
{
    const bool isReadyGo = m_Style == CountdownStyle::READY_GO;
    transform().SetLocalScale(Vector3(0)); // its animation clip scales it up
    m_GoPanel->SetActive(isReadyGo || m_SecondsBack > 1 || m_TimerActive);
    ShowText(isReadyGo ? BriLocalized("GEN_COUNTDOWN_READY") : std::to_string(m_SecondsBack), "StartCountdown");
    ColorByGame(*m_GoFrame);
    StartTimer(static_cast<float>(m_SecondsBack));
}

void CountdownUI::ShowTitle(const std::string& title)
{
    m_Header->SetActive(!title.empty());
    if (title.empty())
        return;
    m_HeaderText->SetText(HTMLTitle(title));
    ColorByGame(*m_HeaderFrame);
}

void CountdownUI::ShowText(const std::string& text, const std::string& clip)
{
    m_GoText->SetText(text);
    m_Animator->SetTrigger(clip);
}

void CountdownUI::StartTimer(float duration)
{
    if (!m_TimerActive)
        m_LastIntVal = static_cast<int>(duration + 1);
    m_TimerActive = true;
    m_Timer = 0;
    m_TimerDuration = duration;
}

void CountdownUI::OnFrame()
{
    if (!m_TimerActive)
        return;
    m_Timer += Time::delta;
    const bool isOver = m_Timer >= m_TimerDuration;
    if (isOver) {
        m_TimerActive = false;
        m_ClockStyleCountdown->SetActive(false);
    }
    if (m_Style != CountdownStyle::READY_GO) // last, because the callback may start another countdown
        CameraShakeAndPlaySound(isOver ? 0 : static_cast<int>(std::ceil(m_TimerDuration - m_Timer)));
}

void CountdownUI::CameraShakeAndPlaySound(int value)
{
    if (value == m_LastIntVal)
        return;
    m_LastIntVal = value;
    if (CameraShake)
        BREvents::Raise(BaseModularCameraController::ShakeCamera{.intensity = .1f, .duration = .5f});
    if (PlayCountdownSound && value <= 3)
        AudioHelper::PlayAudio(value > 0 ? Sounds::GEN_COUNTDOWN : Sounds::GEN_GO);
    if (value > 0)
        return;
    Log::Write(LogKind::Log, "Countdown finished!!, time: " + ToText(Time::game));
    m_OnFinishedCountdown();
}

// A number has been shown for one second: shows the next number, then "GO", then nothing.
void CountdownUI::EndOfCountdownAnimationLoop()
{
    m_GoPanel->SetActive(false);
    --m_SecondsBack;
    if (m_SecondsBack == 0) {
        m_GoPanel->SetActive(true);
        ShowText(BriLocalized("GEN_COUNTDOWN_GO"), "Go");
    } else if (m_SecondsBack > 0)
        ShowCountdownWithSeconds(m_SecondsBack, m_Style, m_TitleText, CameraShake);
}

void CountdownUI::StopCountdown()
{
    object->SetActive(false);
    m_TimerActive = false;
}

void CountdownUI::SetClockColor(Color color, bool keepAlpha) { m_ClockBG->color = keepAlpha ? color.WithAlpha(m_ClockBG->color.a) : color; }
