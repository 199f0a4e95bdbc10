#pragma once
#include "AudioClipPlayer.h"

// A request to play a sound. Volume, pitch and loop settings that are left out come from the sound's category.
struct PlayConfig {
    std::string SoundID;
    std::optional<float> Volume;
    std::optional<float> Delay; // seconds of game time
    std::optional<bool> In3D;
    Ref<Transform> Position; // of a 3D sound
    std::optional<float> MinDistance, MaxDistance;
    std::optional<RollOff> VolumeRolloffMode;
    std::optional<float> PitchRandomisation;
    std::optional<bool> Loop;
    std::optional<bool> StartPaused; // only prepares the sound: the caller starts and releases it through the handle
    Ref<Transform> Target;           // the sound follows this object
};

struct AudioSource3DData {
    float dopplerLevel = 1, minDistance = 100, maxDistance = 20000, panStereo = 1;
    RollOff rolloffMode = RollOff::Logarithmic;
    float spread = 0, spatialBlend = 1;
    bool spatialize = true, spatializePostEffects = true;
    RECORD(dopplerLevel, minDistance, maxDistance, panStereo, rolloffMode, spread, spatialBlend, spatialize, spatializePostEffects)
};

class BriAudioPreferences : public Asset {
public:
    std::string MissingSoundTriggerId = "GEN_Missing_Sound"; // replaces sounds that are unknown or have no clip
    bool PlayMissingSound = false;                           // false: such sounds stay silent
    AudioSource3DData Default3DSettings;                     // for audio modes with 3D sound

    CLASS(BriAudioPreferences, Asset, MissingSoundTriggerId, PlayMissingSound, Default3DSettings)
};

struct OnPreloadedAudio : BRBaseEvent {
    std::string Prefix; // upper case
    bool Async = true;
};
struct OnUnloadedAudio : BRBaseEvent {
    std::string Prefix;
};

// Plays all sounds of the game: finds a sound by its id, chooses a clip, checks cooldowns and blocks, and takes an AudioClipPlayer
// from the pool. PausableAudioTime is the clock for fades and releases. It stops while sound is paused.
class GlobalAudioManager : public BRGameObject {
public:
    enum class AudioMode { OCULUS_READY, AUDIO_2D, AUDIO_3D, STEREO_CONTROL };

    static Ref<GlobalAudioManager> Instance() { return m_Instance; }

    AudioClipHandle PlayAudio(const PlayConfig& config); // empty if the sound could not start
    bool CanPlay(const std::string& soundID) const;      // false during a cooldown, or while another sound blocks it

    bool Paused() const { return m_Paused; }
    void SetPaused(bool paused); // pauses only the clock, not the sounds
    float PausableAudioTime() const { return m_PausableTime; }
    // If includeGroups is null, all groups are included. If excludeGroups is null, none are excluded.
    void SetAudioGroupsPaused(bool paused, const std::vector<Ref<MixerGroup>>* includeGroups,
                              const std::vector<Ref<MixerGroup>>* excludeGroups);
    void SetMixerParameter(std::string_view name, float decibels);

    void LoadAudioBundle(std::string_view path);
    void LoadAdditionalBundle(Bundle bundle);
    void UnloadAdditionalBundles();
    // Loads all clips of the sounds whose ids begin with PREFIX_. They stay in memory until UnloadAudio has been called as often.
    void PreloadAudioSync(std::string prefix);
    Routine PreloadAudioAsync(std::string prefix);
    Routine DecodeAhead(std::string prefix); // loads the samples in the background, so that PreloadAudioSync delays no frame
    void UnloadAudio(std::string prefix);

    void ClipPlayerFinishedPlaying(AudioClipPlayer& player, AudioManagerCategory& category, const Shared<ClipCache>& clip);

    void OnCreate() override;
    void OnFrame() override;

private:
    AudioCache& Cache();
    Shared<ClipCache> GetClip(AudioManagerCategory& leaf);
    void PlayMissingSound(const std::string& id);
    bool CheckCooldown(const AudioManagerCategory& leaf) const;
    void UpdateCooldown(const AudioManagerCategory& leaf);
    Ref<AudioClipPlayer> Prepare(AudioManagerCategory& leaf, const Shared<ClipCache>& clip, const PlayConfig& config);
    const std::vector<std::string>* ClipsOf(const std::string& prefix) const;

    static inline Ref<GlobalAudioManager> m_Instance;

    AudioMode m_AudioMode = AudioMode::AUDIO_2D;
    Ref<AudioManagerData> m_AudioData;
    Ref<BRObjectPool> m_AudioClipPlayerPool;

    Ref<BriAudioPreferences> m_Preferences;
    Ref<AudioCache> m_Cache;
    std::map<std::string, AudioManagerCategory*> m_Leafs;           // by sound id
    std::map<std::string, std::vector<std::string>> m_LeafPrefixes; // clip names by upper-case prefix
    std::map<int, double> m_ClipsLastPlayedTimes;                   // game time of the last start, by category
    std::map<int, int> m_CurrentPlayingCategoryCounts;              // by category: number of sounds below it that are not yet released
    std::set<uint64_t> m_CountedPlayers; // ids of the AudioClipPlayers that m_CurrentPlayingCategoryCounts includes
    bool m_Paused = false;
    double m_PausableTime = 0, m_LastTime = 0; // m_LastTime is on the mixer's clock

    CLASS(GlobalAudioManager, BRGameObject, m_AudioMode, m_AudioData, m_AudioClipPlayerPool)
};
