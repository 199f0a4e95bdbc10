#pragma once
#include "AudioList.h"
#include "game/foundation/ETheme.h"
#include "GlobalAudioManager.h"

struct ChangeMusicEvent : BRBaseEvent {
    AudioList::Sounds MusicId = AudioList::Sounds::NONE;
    float FadeOut = 0;        // only kept: fades take their length from the tuning settings
    bool SwitchTrack = false; // crossfades, in place of going on with the new music on the beat
};
struct ChangeAmbientEvent : BRBaseEvent {
    AudioList::Sounds AmbientId = AudioList::Sounds::NONE;
};

// A sound in a file: `{ sound: GEN_GO, volume: .5 }`.
struct HelperPlayConfig {
    AudioList::Sounds sound = AudioList::Sounds::NONE;
    float volume = 1, delay = 0; // seconds
    PlayConfig ToPlayConfig() const;
    RECORD(sound, volume, delay)
};

// The game's only way to make a sound. What plays returns a handle, empty when nothing was started.
struct AudioHelper {
    using Sounds = AudioList::Sounds;

    static AudioClipHandle PlayAudio(Sounds sound);
    static AudioClipHandle PlayAudio(Sounds sound, const AudioClipHandle& oldHandle); // in place of the old one
    static AudioClipHandle PlayOneOf(std::initializer_list<Sounds> sounds);
    static AudioClipHandle PlayAudio(std::string_view member); // in any letter case; throws when there is none
    static AudioClipHandle PlayAudio(const PlayConfig& config);
    static AudioClipHandle PlayAudio(const HelperPlayConfig& config); // for sounds that files may leave out: NONE is silent, and no mistake
    static bool CanPlay(Sounds sound);                                // else it would come too soon, or something blocks it
    // Of buttons and all else that can be chosen. A press is heard once, also when it leads the pad to another one.
    static void PlayControl(Sounds sound);
    static AudioClipHandle GetAudio(Sounds sound, Ref<Transform> target = {}); // prepared only: the caller starts and releases it

    // Always empty: callers clear their field with it.
    static AudioClipHandle StopAudio(const AudioClipHandle& handle);
    static AudioClipHandle StopAudioFadeout(const AudioClipHandle& handle, float fadeOut); // seconds, from full volume

    static void SetMixerParameter(std::string_view name, float decibels);
    static float LinearToDecibel(float linear, float baseValue); // which is full volume

    static void ChangeMusic(Sounds music, bool switchTrack, float fadeout = 0);
    static void ChangeAmbient(Sounds ambient);

    static Sounds ReplaceDummy(Sounds dummy, const std::string& toUse); // the same sound of that character; NONE when it has none

    // The same sound of a theme.
    static AudioClipHandle PlayThemeAudio(Sounds sound, ETheme theme);
    static void PlayThemeMusic(Sounds sound, ETheme theme, bool switchTrack);
    static void PlayThemeAmbience(Sounds sound, ETheme theme);
    static void StopAmbience() { ChangeAmbient(Sounds::NONE); }
};
