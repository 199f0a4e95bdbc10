#include "BRTimeManager.h"
#include "D.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Controls.h"

REGISTER(BRTimeManager, DBG_Start5SecondSlowMo, DBG_StartSlowMo, DBG_StopSlowMo, DBG_SetPause, DBG_SetUnpause)
REGISTER(GenericSlowMoManager)

static std::string RealTimeText() { return ToText(static_cast<float>(Time::real)); }

template<class Event, class Value>
static void RaiseWith(Value Event::* field, Value value)
{
    Event event;
    event.*field = value;
    BREvents::Raise(event);
}

void BRTimeManager::OnCreate()
{
    BRGameObject::OnCreate();
    m_Instance = this;
    m_IsPaused = m_IsAudioPaused = false;
    StartRoutine(CountTimeCR());
}

Routine BRTimeManager::CountTimeCR()
{
    for (;;) {
        if (m_IsPaused) {
            if (Time::scale != 0) {
                D::CoreWarning("TimeManager: Time scale was " + ToText(Time::scale) +
                               " while paused. PrePauseScale = " + ToText(TakePrePauseScale()));
                SetScale(0);
            }
            m_DeltaTime = 0;
        } else {
            m_DeltaTime = Time::real - m_LastTime;
            m_UnscaledTime += m_DeltaTime;
        }
        m_LastTime = Time::real;
        co_await NextFrame();
    }
}

float BRTimeManager::TakePrePauseScale()
{
    if (m_PrePauseTimeScaleStack.empty())
        return 1;
    const float scale = m_PrePauseTimeScaleStack.back();
    m_PrePauseTimeScaleStack.pop_back();
    return scale;
}

void BRTimeManager::SetPaused(bool pause, bool affectsAudio)
{
    D::CoreLog(Format("SetPaused - pause: {0}, prepause stack: {1}", pause, CurrentPauseLevel()));
    const bool wasPaused = m_IsPaused;
    if (pause) {
        m_PrePauseStack.push_back(m_IsPaused);
        m_PrePauseTimeScaleStack.push_back(Time::scale);
        SetScale(0);
        m_IsPaused = true;
        Tween::PauseAll();
        StopAnimations();
    } else {
        m_IsPaused = !m_PrePauseStack.empty() && m_PrePauseStack.back();
        if (!m_PrePauseStack.empty())
            m_PrePauseStack.pop_back();
        const float scale = TakePrePauseScale();
        if (Time::scale == 0)
            SetScale(scale);
        else {
            D::CoreWarning("TimeManager: Unpausing while time scale was not 0, setting scale to 1. PrePauseScale = " + ToText(scale));
            SetScale(1);
        }
        // Pauses can be nested. Each unpause resumes all animations, even while an outer pause continues: its menu is still open and must
        // move.
        Tween::ResumeAll();
        ResumeAnimations();
    }
    RaiseWith(&TimeManagerPausedLevelChanged::PauseLevel, CurrentPauseLevel());
    if (m_IsPaused != wasPaused) {
        D::CoreLogFormat("DEBUG : Toggle pause to {0}", m_IsPaused);
        RaiseWith(&TimeManagerPausedStateChanged::Paused, m_IsPaused);
    }
    if (affectsAudio)
        SetAudioPaused(pause);
}

// Switches real-time animations to game time, because they would continue during the pause.
void BRTimeManager::StopAnimations()
{
    for (const Ref<Animator>& animator : FindAll<Animator>()) {
        const Ref<SceneObject> owner = animator->object;
        if (animator->clock != Clock::Real || owner->tag == PAUSE_TAG || m_ObjectsIgnoringPause.contains(owner) || owner->Get<Button>())
            continue;
        animator->clock = Clock::Game;
        m_UnscaledAnimators.push_back(animator);
    }
}

void BRTimeManager::ResumeAnimations()
{
    for (const Ref<Animator>& animator : std::exchange(m_UnscaledAnimators, {}))
        if (animator)
            animator->clock = Clock::Real;
}

void BRTimeManager::SetAudioPaused(bool pause)
{
    const bool wasPaused = m_IsAudioPaused;
    if (pause) {
        m_PrePauseAudioStack.push_back(m_IsAudioPaused);
        m_IsAudioPaused = true;
    } else {
        m_IsAudioPaused = !m_PrePauseAudioStack.empty() && m_PrePauseAudioStack.back();
        if (!m_PrePauseAudioStack.empty())
            m_PrePauseAudioStack.pop_back();
    }
    RaiseWith(&TimeManagerAudioPausedLevelChanged::PauseLevel, static_cast<int>(m_PrePauseAudioStack.size()));
    if (m_IsAudioPaused != wasPaused)
        RaiseWith(&TimeManagerAudioPausedStateChanged::Paused, m_IsAudioPaused);
}

void BRTimeManager::SetScale(float newScale)
{
    D::CoreLog("SetScale - Time.timeScale: " + ToText(Time::scale) + ", newScale: " + ToText(newScale) + ", realtime: " + RealTimeText());
    Time::scale = newScale;
}

void BRTimeManager::StartSlowMo(float scale, float duration)
{
    D::CoreLog("StartSlowMo - scale: " + ToText(scale) + ", duration: " + ToText(duration) + ", realtime: " + RealTimeText());
    if (m_SlowMoRoutine != RoutineHandle())
        D::CoreWarning("SlowMo already in progress, cannot start new!");
    else
        m_SlowMoRoutine = StartRoutine(SlowMoCR(scale, duration));
}

Routine BRTimeManager::SlowMoCR(float scale, float duration)
{
    do
        co_await NextFrame();
    while (m_IsPaused);
    SetScale(scale);
    for (float elapsed = 0; duration == -1 || elapsed < duration;) {
        elapsed += m_DeltaTime;
        co_await NextFrame();
    }
    do
        co_await NextFrame();
    while (m_IsPaused);
    SlowMoStopped();
}

void BRTimeManager::StopSlowMo()
{
    D::CoreLog("StopSlowMo - realtime: " + RealTimeText());
    if (m_SlowMoRoutine == RoutineHandle())
        D::CoreWarning("SlowMo not active, nothing to stop!");
    std::exchange(m_SlowMoRoutine, {}).Stop();
    SetScale(1);
}

void BRTimeManager::SlowMoStopped()
{
    m_SlowMoRoutine = {};
    Time::scale = 1;
}

void BRTimeManager::Reset()
{
    StopSlowMo();
    m_IsPaused = m_IsAudioPaused = false;
    Time::scale = 1;
    m_PrePauseStack.clear();
    m_PrePauseTimeScaleStack.clear();
    m_PrePauseAudioStack.clear();
    BREvents::Raise(TimeManagerPausedLevelChanged());
    BREvents::Raise(TimeManagerAudioPausedLevelChanged());
    BREvents::Raise(TimeManagerPausedStateChanged());
    BREvents::Raise(TimeManagerAudioPausedStateChanged());
}

void GenericSlowMoManager::OnCreate()
{
    BRGameObject::OnCreate();
    BREvents::AddListener(this, &GenericSlowMoManager::OnStart);
    BREvents::AddListener(this, &GenericSlowMoManager::OnStop);
}

void GenericSlowMoManager::OnStart(const SlowMoEvents::StartSlowMo&)
{
    Log::Write(LogKind::Error, "Try to call OBSOLETE start slow motion!!", this);
}
void GenericSlowMoManager::StopSlowMo() { Log::Write(LogKind::Error, "Try to call OBSOLETE stop slow motion!!", this); }

void GenericSlowMoManager::OnFrame()
{
    if (!b_SlowMoActive)
        return;
    m_SlowMoTimer += Time::realDelta;
    if (m_SlowMoDuration <= m_SlowMoTimer)
        StopSlowMo();
}
