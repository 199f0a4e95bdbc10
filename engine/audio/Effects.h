#pragma once
#include "Samples.h"

namespace engine {
// What files and game code set on a source's filters. Frequencies in Hz, delays of chorus and echo in ms, times of the reverb in s, its
// levels in 1/100 dB; a resonance of 1 is flat; all else goes from 0 to 1.
struct LowPassValues {
    float cutoffFrequency = 5000, lowpassResonanceQ = 1;
};
struct HighPassValues {
    float cutoffFrequency = 5000, highpassResonanceQ = 1;
};
struct ChorusValues {
    float delay = 40, depth = .03f, rate = .8f;
    float dryMix = .5f, wetMix1 = .5f, wetMix2 = .5f, wetMix3 = .5f; // three voices, a quarter of a turn apart
};
struct DistortionValues {
    float distortionLevel = .5f;
};
struct EchoValues {
    float delay = 500, decayRatio = .5f;
    float dryMix = 1, wetMix = 1;
};
struct ReverbValues {
    float dryLevel = 0, room = 0, reverbLevel = 0;
    float reverbDelay = .04f, decayTime = 1, decayHFRatio = .5f;
};

// The filters that are on, in the order in which they are heard.
struct EffectValues {
    std::optional<LowPassValues> lowPass;
    std::optional<HighPassValues> highPass;
    std::optional<ChorusValues> chorus;
    std::optional<DistortionValues> distortion;
    std::optional<EchoValues> echo;
    std::optional<ReverbValues> reverb;
};

// One filter of one voice, with its memory. That is laid out when it is made, so that mixing never allocates: an echo can get shorter
// while it sounds, but not longer.
class Effect {
public:
    virtual ~Effect() = default;
    virtual void Process(Block& sound, const EffectValues& values) = 0;
    virtual int Memory() const { return 0; } // frames that may pass in silence before it sounds again
};

std::vector<std::unique_ptr<Effect>> MakeEffects(const EffectValues& values, int channels);
}
