#pragma once
#include "BRMonoBehaviour.h"
#include "engine/animation/Animator.h"

struct TimeManagerPausedLevelChanged : BRBaseEvent {
    int PauseLevel = 0;
};
struct TimeManagerPausedStateChanged : BRBaseEvent {
    bool Paused = false;
};
struct TimeManagerAudioPausedLevelChanged : BRBaseEvent {
    int PauseLevel = 0;
};
struct TimeManagerAudioPausedStateChanged : BRBaseEvent {
    bool Paused = false;
};

// Pauses the game, runs one slow motion at a time, and keeps a clock of real time that stops while the game is paused. Pauses can be
// nested: for example, the options may be open when the last phone disconnects. The pause level is the number of pauses that have not
// ended.
class BRTimeManager : public BRGameObject {
public:
    static constexpr const char* PAUSE_TAG = "IgnorePause"; // tag of objects whose animations continue during a pause

    static Ref<BRTimeManager> Instance() { return m_Instance; }

    bool IsPaused() const { return m_IsPaused; }
    bool IsAudioPaused() const { return m_IsAudioPaused; }
    double ZorvikTime() const { return m_UnscaledTime; }
    float ZorvikDeltaTime() const { return m_DeltaTime; }
    int CurrentPauseLevel() const { return static_cast<int>(m_PrePauseStack.size()); }

    void SetPaused(bool pause, bool affectsAudio);
    void SetAudioPaused(bool pause);
    void StartSlowMo(float scale, float duration); // `duration`: seconds of real time, not counting pauses; −1: until stopped
    void StopSlowMo();
    void SlowMoStopped();
    void SetScale(float newScale);
    void IgnorePauseForObject(Ref<SceneObject> target) { m_ObjectsIgnoringPause.insert(target); }
    void Reset(); // ends all pauses and the slow motion. Tweens and animations that were stopped resume only at the next unpause

    void DBG_Start5SecondSlowMo() { StartSlowMo(.1f, 5); }
    void DBG_StartSlowMo() { StartSlowMo(.1f, -1); }
    void DBG_StopSlowMo() { StopSlowMo(); }
    void DBG_SetPause() { SetPaused(true, true); }
    void DBG_SetUnpause() { SetPaused(false, true); }

    void OnCreate() override;

private:
    Routine CountTimeCR();
    Routine SlowMoCR(float scale, float duration);
    float TakePrePauseScale(); // removes and returns the time scale before the newest pause; 1 if there is none
    void StopAnimations(), ResumeAnimations();

    static inline Ref<BRTimeManager> m_Instance;

    bool m_IsPaused = false, m_IsAudioPaused = false;
    float m_DeltaTime = 0;
    double m_UnscaledTime = 0, m_LastTime = 0;                  // double, because televisions run for days
    std::vector<uint8_t> m_PrePauseStack, m_PrePauseAudioStack; // `m_IsPaused` and `m_IsAudioPaused` before each pause
    std::vector<float> m_PrePauseTimeScaleStack;
    RoutineHandle m_SlowMoRoutine;
    std::vector<Ref<Animator>> m_UnscaledAnimators; // real-time animators that a pause has stopped
    std::set<Ref<SceneObject>> m_ObjectsIgnoringPause;

    CLASS(BRTimeManager, BRGameObject)
};

// co_await WaitForZorvikRealtime(2) waits for two seconds of real time, not counting pauses.
class WaitForZorvikRealtime {
public:
    explicit WaitForZorvikRealtime(float duration) : m_EndTime(BRTimeManager::Instance()->ZorvikTime() + duration) {}
    bool IsActive() const { return BRTimeManager::Instance()->ZorvikTime() < m_EndTime; }

private:
    double m_EndTime;
};

// Obsolete events for slow motion. A level that still uses them logs an error and gets no slow motion.
namespace SlowMoEvents {
struct StartSlowMo : BRBaseEvent {
    float timeFactor = 0, duration = 0;
    RECORD(timeFactor, duration)
};
struct StopSlowMo : BRBaseEvent {
    RECORD()
};
struct SlowMoStopped : BRBaseEvent {};
}

class GenericSlowMoManager : public BRGameObject {
public:
    void StopSlowMo();
    void OnCreate() override;
    void OnFrame() override;

private:
    void OnStart(const SlowMoEvents::StartSlowMo&);
    void OnStop(const SlowMoEvents::StopSlowMo&) { StopSlowMo(); }

    bool b_SlowMoActive = false;
    float m_SlowMoDuration = 0;
    float m_SlowMoTimer = 0;

    CLASS(GenericSlowMoManager, BRGameObject, b_SlowMoActive, m_SlowMoDuration)
};
