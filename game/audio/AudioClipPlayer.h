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

// Lets callers control a sound. Once the sound is over, the handle does nothing, even if the pooled player already plays another one.
class AudioClipHandle {
public:
    AudioClipHandle() = default;
    AudioClipHandle(Ref<AudioClipPlayer> player, int64_t request) : m_Player(player), m_Request(request) {}

    explicit operator bool() const { return m_Request != 0; } // a sound was started or prepared; it may be over
    bool operator==(const AudioClipHandle&) const = default;

    void Play() const, Stop() const; // act only on the AudioSource: no events, no fades, no release
    void PlayScheduled(double dspTime) const;
    void SetScheduledEndTime(double dspTime) const;
    void Pause() const, UnPause() const;
    void StopAndRelease() const;
    static AudioClipHandle ReleaseHandle(const AudioClipHandle& handle) // returns an empty handle to assign to the caller's own
    {
        handle.StopAndRelease();
        return {};
    }

    void SetPitch(float pitch) const, SetVolume(float volume) const, SetTime(float seconds) const, SetLoop(bool loop) const;
    float ClipLength() const, ClipDurationToEnd() const;
    bool IsPlaying() const;
    Ref<MixerGroup> MixerGroup() const;
    Ref<AudioSource> UnsafeAudioSource() const;

    // The curve's time is in seconds of PausableAudioTime, which stops while sound is paused.
    void ChangeVolume(const ValueCurve& curve, float duration, bool destroyAfterDone) const;
    void ChangePitch(const ValueCurve& curve, float duration, bool destroyAfterDone) const;

    AudioClipPlayer* Player() const; // null when the sound is over

private:
    Ref<AudioClipPlayer> m_Player;
    int64_t m_Request = 0;
};

// co_await this to wait until a sound starts after its delay, or is released. It does not notice a start through the sound's handle.
class WaitUntilAudioClipStarted {
public:
    explicit WaitUntilAudioClipStarted(const AudioClipHandle& handle);
    bool IsActive() const;

private:
    AudioClipHandle m_Handle; // empty if the sound was already playing
};
// co_await this to wait until a sound is released, which happens 0.1 s after its end.
struct WaitUntilAudioClipFinished {
    AudioClipHandle handle;
    bool IsActive() const { return handle.Player() != nullptr; }
};

// Waits for some seconds of PausableAudioTime, which stops while sound is paused.
class WaitForPausedAudioRealtime {
public:
    explicit WaitForPausedAudioRealtime(float duration);
    bool IsActive() const;

private:
    float m_EndTime;
};

// Plays one sound at a time on a pooled object, which it returns to the pool when the sound is over.
class AudioClipPlayer : public BRGameObject {
public:
    bool IsEmpty() const { return m_Request == 0; }
    AudioManagerCategory* Category() const { return m_Category; }
    AudioClipHandle Handle() { return IsEmpty() ? AudioClipHandle() : AudioClipHandle(*this, m_Request); }
    AudioSource& Source() const { return *m_Source; }
    bool HasStarted() const { return m_HasStarted; }
    const std::string& ClipID() const { return m_Clip->Path; }

    // Starts to use the player for a clip. If both release delays are 0, it stays in use until its handle is released.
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
    RoutineHandle m_FadeCR; // a later fade replaces it

    CLASS(AudioClipPlayer, BRGameObject)
};
