#pragma once
#include "AudioList.h"
#include "game/foundation/ETheme.h"
#include "GlobalAudioManager.h"

struct ChangeMusicEvent : BRBaseEvent {
    AudioList::Sounds MusicId = AudioList::Sounds::NONE;
    float FadeOut = 0;        // ignored: AudioTweakables sets the duration of fades
    bool SwitchTrack = false; // true: crossfade; false: no fade. Both begin on the beat
};
struct ChangeAmbientEvent : BRBaseEvent {
    AudioList::Sounds AmbientId = AudioList::Sounds::NONE;
};

// A sound as written in content files: `{ sound: GEN_GO, volume: .5 }`.
struct HelperPlayConfig {
    AudioList::Sounds sound = AudioList::Sounds::NONE;
    float volume = 1, delay = 0; // delay in seconds of game time
    PlayConfig ToPlayConfig() const;
    RECORD(sound, volume, delay)
};

// Everything in the game that makes a sound does so through this class. The returned handles are empty if no sound was started.
struct AudioHelper {
    using Sounds = AudioList::Sounds;

    static AudioClipHandle PlayAudio(Sounds sound);
    static AudioClipHandle PlayAudio(Sounds sound, const AudioClipHandle& oldHandle); // stops the old one first
    static AudioClipHandle PlayOneOf(std::initializer_list<Sounds> sounds);
    static AudioClipHandle PlayAudio(std::string_view member); // in any letter case; throws if there is no such sound
    static AudioClipHandle PlayAudio(const PlayConfig& config);
    static AudioClipHandle PlayAudio(const HelperPlayConfig& config); // for optional sounds in files: NONE plays nothing, without a warning
    static bool CanPlay(Sounds sound);                                // false during a cooldown, or while another sound blocks it
    // For buttons and other controls. Plays only one sound per press, even if the press also moves the selection to another control.
    static void PlayControl(Sounds sound);
    static AudioClipHandle GetAudio(Sounds sound, Ref<Transform> target = {}); // only prepares the sound: the caller starts and releases it

    // These return an empty handle to assign to the caller's own.
    static AudioClipHandle StopAudio(const AudioClipHandle& handle);
    static AudioClipHandle StopAudioFadeout(const AudioClipHandle& handle, float fadeOut); // seconds; starts at full volume

    static void SetMixerParameter(std::string_view name, float decibels);
    static float LinearToDecibel(float linear, float baseValue); // baseValue: decibels at full volume

    static void ChangeMusic(Sounds music, bool switchTrack, float fadeout = 0);
    static void ChangeAmbient(Sounds ambient);

    // Returns the sound that the character `toUse` has in place of `dummy`, or NONE if there is none.
    static Sounds ReplaceDummy(Sounds dummy, const std::string& toUse);

    // These play the theme's version of a sound.
    static AudioClipHandle PlayThemeAudio(Sounds sound, ETheme theme);
    static void PlayThemeMusic(Sounds sound, ETheme theme, bool switchTrack);
    static void PlayThemeAmbience(Sounds sound, ETheme theme);
    static void StopAmbience() { ChangeAmbient(Sounds::NONE); }
};
