#pragma once
#include "AudioClip.h"
#include "MixerGroup.h"

namespace engine {
struct EffectValues;
struct Gains;
struct Playback;

enum class RollOff { Logarithmic, Linear, Custom };

// Plays a clip at its object's position. Fields may be changed at any time; a change is audible from the end of that frame.
// A source controls only its latest playback: earlier ones fade out or finish their echoes by themselves.
class AudioSource : public Component {
public:
    Ref<AudioClip> clip;
    Ref<MixerGroup> group;
    float volume = 1, pitch = 1;
    bool loop = false;
    float panStereo = 0;                      // −1 (left) … 1 (right); 0 plays both channels at full volume. Not for positional sounds
    float spatialBlend = 0;                   // 0: not positional; 1: heard from the object's position, mixed to mono
    float minDistance = 1, maxDistance = 500; // metres: full volume up to minDistance, no further change beyond maxDistance
    RollOff rolloffMode = RollOff::Logarithmic;
    ValueCurve rolloffCurve; // for Custom: the volume as a function of distance / maxDistance

    // Copied by game code, but without effect on the sound.
    float dopplerLevel = 1, spread = 0;
    bool spatialize = false, spatializePostEffects = false;

    void Play();                       // from the beginning
    void PlayScheduled(double time);   // on the clock of Audio::Time(); if `time` has passed, starts immediately
    void SetScheduledEnd(double time); // only for the current playback, not for a later Play
    void Stop();
    void Pause();           // no effect unless it is playing
    void UnPause();         // no effect unless it is paused
    bool IsPlaying() const; // from Play until the end or Stop; also before a scheduled start and while paused
    float Time() const;     // seconds into the clip
    void SetTime(float seconds);

    void OnDisable() override { Stop(); }

private:
    friend struct Audio;

    void Begin(int64_t start, double position);
    void CopyFieldsTo(Playback& playback) const; // copies the current field values
    EffectValues Effects(bool disabledToo) const;
    Gains CurrentGains() const;

    std::shared_ptr<Playback> m_Playback;

    CLASS(AudioSource, Component, clip, group, volume, pitch, loop, panStereo, spatialBlend, minDistance, maxDistance, rolloffMode,
          rolloffCurve, dopplerLevel, spread, spatialize, spatializePostEffects)
};

// The position from which sounds are heard. If there are several listeners, the one enabled last counts. Right is always the world's +x,
// whatever the listener's rotation.
class AudioListener : public Component {
public:
    static inline float volume = 1; // 0 or 1; switched by the developers' mute key

    void OnEnable() override;
    void OnDisable() override;
    static Vector3 Position(); // the world's origin if there is no listener

    CLASS(AudioListener, Component)
};
}
