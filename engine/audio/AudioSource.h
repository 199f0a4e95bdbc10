#pragma once
#include "AudioClip.h"
#include "MixerGroup.h"

namespace engine {
struct EffectValues;
struct Gains;
struct Playback;

enum class RollOff { Logarithmic, Linear, Custom };

// Plays a clip at its object. All fields may be written at any time and are heard from the end of that frame on.
// It keeps hold of its last play only: an earlier one fades or rings out by itself.
class AudioSource : public Component {
public:
    Ref<AudioClip> clip;
    Ref<MixerGroup> group;
    float volume = 1, pitch = 1;
    bool loop = false;
    float panStereo = 0;                      // −1 … 1: a balance, the centre plays both sides in full. Not for placed sounds
    float spatialBlend = 0;                   // 1: heard from where the object is, as a mono sound
    float minDistance = 1, maxDistance = 500; // metres: full volume up to the first, no further change beyond the second
    RollOff rolloffMode = RollOff::Logarithmic;
    ValueCurve rolloffCurve; // Custom: the volume over distance / maxDistance

    // Game code copies them; never heard.
    float dopplerLevel = 1, spread = 0;
    bool spatialize = false, spatializePostEffects = false;

    void Play();                       // from the beginning
    void PlayScheduled(double time);   // on Audio::Time(); what has passed means at once
    void SetScheduledEnd(double time); // a later Play forgets it
    void Stop();
    void Pause();           // only when it plays
    void UnPause();         // only when it is paused
    bool IsPlaying() const; // from Play until the end or Stop; also before a scheduled start and while paused
    float Time() const;     // seconds into the clip
    void SetTime(float seconds);

    void OnDisable() override { Stop(); }

private:
    friend struct Audio;

    void Begin(int64_t start, double position);
    void Follow(Playback& playback) const; // takes over what the fields say now
    EffectValues Effects(bool disabledToo) const;
    Gains CurrentGains() const;

    std::shared_ptr<Playback> m_Playback;

    CLASS(AudioSource, Component, clip, group, volume, pitch, loop, panStereo, spatialBlend, minDistance, maxDistance, rolloffMode,
          rolloffCurve, dopplerLevel, spread, spatialize, spatializePostEffects)
};

// The place from which sounds are heard: the one that was switched on last. Right is always the world's +x, however it turns.
class AudioListener : public Component {
public:
    static inline float volume = 1; // 0 or 1: the developer's mute key

    void OnEnable() override;
    void OnDisable() override;
    static Vector3 Place(); // the world's centre without any

    CLASS(AudioListener, Component)
};
}
