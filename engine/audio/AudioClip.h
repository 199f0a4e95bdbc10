#pragma once
#include "engine/data/Registry.h"

namespace engine {
struct Samples;

// A sound that can be played: mono for effects and voices, stereo for music and ambience.
// Name and length are known before the samples are loaded. Playing a clip loads its samples if necessary.
class AudioClip : public Asset {
public:
    float length = 0; // seconds

    // Decoding in the background. Routines can co_await it.
    class Loading {
    public:
        bool IsActive() const { return m_IsActive && *m_IsActive; }

    private:
        friend class AudioClip;
        std::shared_ptr<bool> m_IsActive;
    };

    void LoadSamples();
    Loading LoadSamplesAsync();
    void UnloadSamples(); // sounds that are still playing keep the samples until they end
    bool HasSamples() const { return m_Samples != nullptr; }

    void SetFile(std::string path); // throws if it is not a sound file
    static Ref<AudioClip> FromSamples(std::string name, Samples samples);

private:
    friend class AudioSource;

    std::string m_Path;
    std::shared_ptr<const Samples> m_Samples;

    CLASS(AudioClip, Asset)
};
}
