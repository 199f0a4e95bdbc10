#pragma once
#include "Samples.h"

namespace engine {
// Filter settings, as set by files and game code. Frequencies are in Hz, chorus and echo delays in ms, reverb times in s, reverb levels in
// 1/100 dB. A resonance of 1 is flat. All other values range from 0 to 1.
struct LowPassValues {
    float cutoffFrequency = 5000, lowpassResonanceQ = 1;
};
struct HighPassValues {
    float cutoffFrequency = 5000, highpassResonanceQ = 1;
};
struct ChorusValues {
    float delay = 40, depth = .03f, rate = .8f;
    float dryMix = .5f, wetMix1 = .5f, wetMix2 = .5f, wetMix3 = .5f; // wet: three delayed copies, modulated 90° apart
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

// The settings of a source's filters, in the order in which they are applied. A filter without settings is bypassed.
struct EffectValues {
    std::optional<LowPassValues> lowPass;
    std::optional<HighPassValues> highPass;
    std::optional<ChorusValues> chorus;
    std::optional<DistortionValues> distortion;
    std::optional<EchoValues> echo;
    std::optional<ReverbValues> reverb;
};

// One filter of one voice, with its delay buffers. The constructor allocates them, because mixing must never allocate. So the delay of an
// echo can get shorter while it plays, but not longer than it was at the start.
class Effect {
public:
    virtual ~Effect() = default;
    virtual void Process(Block& sound, const EffectValues& values) = 0;
    virtual int LongestDelay() const { return 0; } // frames of silence that may pass before an echo follows
};

std::vector<std::unique_ptr<Effect>> MakeEffects(const EffectValues& values, int channels);
}
