#pragma once
#include "AudioTrackManager.h"
#include "game/foundation/BRTimeManager.h"
#include "game/loc/BriLoc.h"
#include "Subtitles.h"

// The game's own audio manager. It also stores the mixer levels that mean full volume.
class VorkaleeAudioManager : public GlobalAudioManager {
public:
    float MaxMusicVolume = 0, MaxSfxVolume = 0, MaxVoiceoverVolume = 0; // decibels, as initially set in the mixer

    static Ref<VorkaleeAudioManager> VorkaleeInstance() { return Instance().As<VorkaleeAudioManager>(); }

    void OnCreate() override;

    CLASS(VorkaleeAudioManager, GlobalAudioManager)
};

struct OnSubtitledAudioStarted : BRBaseEvent {
    std::string FileName;
    std::vector<SubtitleItem> Items;
};
struct OnSubtitledAudioStopped : BRBaseEvent {};

// Connects the audio manager to the game: loads clips in the player's language, and handles music, ambience, pauses, volumes and subtitles.
class VorkaleeAudioSetup : public BRGameObject {
public:
    void OnCreate() override;
    void OnFirstFrame() override;

private:
    void LoadLocalizedBundles(const std::string& language);
    void OnLanguageChanged(const LanguageChangedEvent& event);
    void OnPreloaded(const OnPreloadedAudio& event);
    void OnUnloaded(const OnUnloadedAudio& event);
    void OnClipStarted(const OnAudioBeganPlaying& event);
    void OnClipStopped(const OnAudioStoppedPlaying& event);
    void OnChangeMusic(const ChangeMusicEvent& event);
    void OnChangeAmbient(const ChangeAmbientEvent& event);
    void OnPauseLevel(const TimeManagerAudioPausedLevelChanged& event);
    void OnFadeinStart();
    Routine PlayTransitionSoundCR();

    std::vector<Ref<MixerGroup>> m_MusicMixerGroups; // keep playing while the game is paused
    std::vector<Ref<MixerGroup>> m_VoiceMixerGroups; // voices that start during a pause wait for its end, as the subtitles do

    Ref<VorkaleeAudioManager> m_AudioManager;
    Ref<AudioTrackManager> m_TrackManager;
    int m_TrackManagerTrack = 0; // the track that plays the current music
    AudioList::Sounds m_CurrentMusicId = AudioList::Sounds::NONE, m_CurrentAmbientId = AudioList::Sounds::NONE;
    AudioClipHandle m_CurrentAmbientSource;
    bool m_MusicPaused = false; // because the game is in the background
    std::vector<std::string> m_PreloadedPrefixes;
    std::optional<Bundle> m_SubtitlesLangBundle;
    std::map<std::string, std::string> m_PresentSubtitles; // subtitle files, by clip name in lower case
    std::string m_CurrentSubtitledClip;

    CLASS(VorkaleeAudioSetup, BRGameObject, m_MusicMixerGroups, m_VoiceMixerGroups)
};
