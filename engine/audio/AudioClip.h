#pragma once
#include "engine/data/Registry.h"

namespace engine {
struct Samples;

// A sound that can be played: mono for effects and voices, stereo for music and ambience.
// Name and length are known before the samples are in memory; playing a clip loads them if nobody has.
class AudioClip : public Asset {
public:
    float length = 0; // seconds

    // Decodes on the side; a routine waits for it by co_await.
    class Loading {
    public:
        bool IsActive() const { return m_IsActive && *m_IsActive; }

    private:
        friend class AudioClip;
        std::shared_ptr<bool> m_IsActive;
    };

    void LoadSamples();
    Loading LoadSamplesAside();
    void UnloadSamples(); // what still sounds keeps its share
    bool HasSamples() const { return m_Samples != nullptr; }

    void SetFile(std::string path); // throws when it is no sound file
    static Ref<AudioClip> FromSamples(std::string name, Samples samples);

private:
    friend class AudioSource;

    std::string m_Path;
    std::shared_ptr<const Samples> m_Samples;

    CLASS(AudioClip, Asset)
};
}
