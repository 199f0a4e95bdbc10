#pragma once
#include "Effects.h"
#include "engine/data/Registry.h"

namespace engine {
// Filters of the source beside them, switched by their enabled flag and heard in this order. Which ones are on is read when the source
// plays; their values, described in Effects.h, are followed every frame.
class LowPassFilter : public Component, public LowPassValues {
    CLASS(LowPassFilter, Component, cutoffFrequency, lowpassResonanceQ)
};

class HighPassFilter : public Component, public HighPassValues {
    CLASS(HighPassFilter, Component, cutoffFrequency, highpassResonanceQ)
};

class ChorusFilter : public Component, public ChorusValues {
    CLASS(ChorusFilter, Component, delay, depth, rate, dryMix, wetMix1, wetMix2, wetMix3)
};

class DistortionFilter : public Component, public DistortionValues {
    CLASS(DistortionFilter, Component, distortionLevel)
};

class EchoFilter : public Component, public EchoValues {
    CLASS(EchoFilter, Component, delay, decayRatio, dryMix, wetMix)
};

enum class ReverbPreset { User }; // its own values; there are no others

class ReverbFilter : public Component, public ReverbValues {
public:
    // Only kept.
    float density = 100, diffusion = 100, hfReference = 5000, lfReference = 250, reflectionsDelay = 0, reflectionsLevel = -10000;
    float roomHF = 0, roomLF = 0;
    ReverbPreset reverbPreset = ReverbPreset::User;

    CLASS(ReverbFilter, Component, dryLevel, room, reverbLevel, reverbDelay, decayTime, decayHFRatio, density, diffusion, hfReference,
          lfReference, reflectionsDelay, reflectionsLevel, roomHF, roomLF, reverbPreset)
};
}
