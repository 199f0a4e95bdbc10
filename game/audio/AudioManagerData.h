#pragma once
#include "engine/audio/AudioFilters.h"
#include "engine/audio/MixerGroup.h"
#include "game/foundation/BRMonoBehaviour.h"

enum class EFadeType { VOLUME, PITCH };

// Filters and fades of a single sound. Groups of sounds have none.
struct AudioLowPassFilterData : LowPassValues {
    RECORD(cutoffFrequency, lowpassResonanceQ)
};
struct AudioHighPassFilterData : HighPassValues {
    RECORD(cutoffFrequency, highpassResonanceQ)
};
struct AudioChorusFilterData : ChorusValues {
    RECORD(delay, depth, dryMix, rate, wetMix1, wetMix2, wetMix3)
};
struct AudioDistortionFilterData : DistortionValues {
    RECORD(distortionLevel)
};
struct AudioEchoFilterData : EchoValues {
    RECORD(delay, decayRatio, dryMix, wetMix)
};
struct AudioReverbFilterData : ReverbValues {
    RECORD(decayHFRatio, decayTime, dryLevel, reverbDelay, reverbLevel, room)
};
struct AudioFadeData { // its curve's time is in seconds; the last key ends the fade
    ValueCurve Fade;
    EFadeType Type = EFadeType::VOLUME;
    RECORD(Fade, Type)
};
struct AudioFiltersHolder {
    AudioChorusFilterData Chorus;
    AudioDistortionFilterData Distortion;
    AudioEchoFilterData Echo;
    AudioFadeData FadeIn, FadeOut;
    AudioHighPassFilterData HighPass;
    AudioLowPassFilterData LowPass;
    AudioReverbFilterData Reverb;
    RECORD(Chorus, Distortion, Echo, FadeIn, FadeOut, HighPass, LowPass, Reverb)
};

// A node in the tree of sounds. Leaves are sounds, which callers play by id. From the groups above it, a sound takes the mixer group (if it
// has none itself), cooldowns and blocks. All other settings are its own.
class AudioManagerCategory {
public:
    enum EAudioFilter {
        None = 0,
        LowPass = 1,
        HighPass = 2,
        Reverb = 4,
        Echo = 8,
        Distortion = 16,
        Chorus = 32,
        FadeIn = 64,
        FadeOut = 128
    };

    std::string m_ID;
    Ref<MixerGroup> m_DefaultBus;
    bool m_SoundRandomization = false;   // true: chooses clips randomly by weight; false: in the order of the list
    float m_PitchRandomizationValue = 0; // the pitch is random: 1 ± this value
    float m_Volume = 1;
    float m_StereoPan = 0;
    bool m_Loop = false;
    float m_NextAllowedAudioDelay = -1; // minimum seconds of game time between two starts of its sounds; negative: none
    int m_UniqueId = 0, m_ParentUniqueId = 0, m_OrderIdx = 0; // the root has a negative m_ParentUniqueId
    std::vector<int> m_BlockedByCategoryIds;                  // ids of groups: while a sound of theirs plays, none below this group starts
    std::vector<std::string> m_AudioData;                     // clips; only the file name without its extension matters
    std::vector<int> m_AudioDataWeight;                       // chance of each clip, relative to the others
    int m_EnabledFilters = 0;
    AudioFiltersHolder AudioFilters;

    bool IsLeaf() const { return m_Children.empty(); }
    AudioManagerCategory* Parent() const { return m_Parent; }
    const std::vector<AudioManagerCategory*>& Children() const { return m_Children; }
    bool Uses(EAudioFilter filter) const { return m_EnabledFilters & filter; }
    std::string IdPrefix() const { return m_ID.substr(0, m_ID.find('_')); }
    Ref<MixerGroup> GetClosestBus() const;

    std::string NextClip(); // name of the clip to play now; "" if there is none
    static std::string StripResourcePath(std::string_view path);

    RECORD(m_ID, m_DefaultBus, m_SoundRandomization, m_PitchRandomizationValue, m_Volume, m_StereoPan, m_Loop, m_NextAllowedAudioDelay,
           m_UniqueId, m_ParentUniqueId, m_OrderIdx, m_BlockedByCategoryIds, m_AudioData, m_AudioDataWeight, m_EnabledFilters, AudioFilters)

private:
    friend class AudioManagerData;

    int RandomWeightedAudioData();

    std::vector<AudioManagerCategory*> m_Children;
    AudioManagerCategory* m_Parent = nullptr;
    int m_LastSelected = -1;
};

// All categories, each listed after its parent. GlobalAudioManager builds the tree from this list when it is created.
class AudioManagerData : public BRGameObject {
public:
    std::vector<Shared<AudioManagerCategory>> m_SavedTree;

    void ReconstructTreeChildren();
    AudioManagerCategory* TreeData() const { return m_TreeData; }           // the root
    std::map<std::string, AudioManagerCategory*> GetLeafDictionary() const; // by sound id

private:
    AudioManagerCategory* m_TreeData = nullptr;

    CLASS(AudioManagerData, BRGameObject, m_SavedTree)
};
