#pragma once
#include "AudioCache.h"
#include "AudioManagerData.h"
#include "engine/audio/AudioSource.h"
#include "game/foundation/ObjectPool.h"

class AudioClipPlayer;
class GlobalAudioManager;

struct OnAudioBeganPlaying : BRBaseEvent {
    std::string ClipName;
};
struct OnAudioStoppedPlaying : BRBaseEvent {
    std::string ClipName;
};

// What a caller keeps of a sound. It speaks to the player only while that plays this very sound: kept too long, it does nothing.
class AudioClipHandle {
public:
    AudioClipHandle() = default;
    AudioClipHandle(Ref<AudioClipPlayer> player, int64_t request) : m_Player(player), m_Request(request) {}

    explicit operator bool() const { return m_Request != 0; } // a sound was started; it may be over
    bool operator==(const AudioClipHandle&) const = default;

    void Play() const, Stop() const; // the source directly
    void PlayScheduled(double dspTime) const;
    void SetScheduledEndTime(double dspTime) const;
    void Pause() const, UnPause() const;
    void StopAndRelease() const;
    static AudioClipHandle ReleaseHandle(const AudioClipHandle& handle) // empty: callers clear their field with it
    {
        handle.StopAndRelease();
        return {};
    }

    void SetPitch(float pitch) const, SetVolume(float volume) const, SetTime(float seconds) const, SetLoop(bool loop) const;
    float ClipLength() const, ClipDurationToEnd() const;
    bool IsPlaying() const;
    Ref<MixerGroup> MixerGroup() const;
    Ref<AudioSource> UnsafeAudioSource() const;

    // The curve's time is in seconds, on the clock that stands still while sound is paused.
    void ChangeVolume(const ValueCurve& curve, float duration, bool destroyAfterDone) const;
    void ChangePitch(const ValueCurve& curve, float duration, bool destroyAfterDone) const;

    AudioClipPlayer* Player() const; // none when the sound is over

private:
    Ref<AudioClipPlayer> m_Player;
    int64_t m_Request = 0;
};

// co_await these: until the sound begins by itself, or is released (0.1 s after its end).
class WaitUntilAudioClipStarted {
public:
    explicit WaitUntilAudioClipStarted(const AudioClipHandle& handle);
    bool IsActive() const;

private:
    AudioClipHandle m_Handle; // none when it was playing already
};
struct WaitUntilAudioClipFinished {
    AudioClipHandle handle;
    bool IsActive() const { return handle.Player() != nullptr; }
};

// Seconds on the clock that stands still while sound is paused.
class WaitForPausedAudioRealtime {
public:
    explicit WaitForPausedAudioRealtime(float duration);
    bool IsActive() const;

private:
    float m_EndTime;
};

// Plays one sound at a time on a pooled object, and returns itself when it is over.
class AudioClipPlayer : public BRGameObject {
public:
    bool IsEmpty() const { return m_Request == 0; }
    AudioManagerCategory* Category() const { return m_Category; }
    AudioClipHandle Handle() { return IsEmpty() ? AudioClipHandle() : AudioClipHandle(*this, m_Request); }
    AudioSource& Source() const { return *m_Source; }
    bool HasStarted() const { return m_HasStarted; }
    const std::string& ClipID() const { return m_Clip->Path; }

    // Takes it into use. Without a release delay it stays until its handle is released.
    void SetClip(GlobalAudioManager& manager, AudioManagerCategory& category, Shared<ClipCache> clip, Ref<Transform> trackObject,
                 float releaseDelayGameTime, float releaseDelayRealTime);
    void PlayDelayed(float delay);
    void ReleaseClip();
    void Fade(const ValueCurve& curve, float waitDuration, float duration, bool destroy, EFadeType type);

    void OnCreate() override;

private:
    friend class AudioClipHandle;

    void StartPlaying();
    void SetFilters();
    void SetFaded(EFadeType type, float value);
    Routine PlayDelayedCR(float delay);
    Routine TrackCR(Ref<Transform> target);
    Routine ReleaseCR(float gameTime, float realTime);
    Routine FadeCR(ValueCurve curve, float waitDuration, float duration, bool destroy, EFadeType type);
    Routine FollowCurveCR(ValueCurve curve, float duration, bool destroy, EFadeType type);

    static inline int64_t m_LastRequest = 0;

    Ref<AudioSource> m_Source;
    Ref<GlobalAudioManager> m_AudioManager;
    AudioManagerCategory* m_Category = nullptr;
    Shared<ClipCache> m_Clip;
    int64_t m_Request = 0;
    bool m_HasStarted = false;
    RoutineHandle m_FadeCR; // a later fade takes its place

    CLASS(AudioClipPlayer, BRGameObject)
};
