#pragma once
#include "Effects.h"
#include "engine/data/Registry.h"

namespace engine {
// Filters for the AudioSource on the same object, applied in this order. Which filters are enabled is read only when the source starts to
// play. Their values, described in Effects.h, are updated every frame.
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

enum class ReverbPreset { User }; // the filter's own values; there are no other presets

class ReverbFilter : public Component, public ReverbValues {
public:
    // Loaded and saved, but without effect on the sound.
    float density = 100, diffusion = 100, hfReference = 5000, lfReference = 250, reflectionsDelay = 0, reflectionsLevel = -10000;
    float roomHF = 0, roomLF = 0;
    ReverbPreset reverbPreset = ReverbPreset::User;

    CLASS(ReverbFilter, Component, dryLevel, room, reverbLevel, reverbDelay, decayTime, decayHFRatio, density, diffusion, hfReference,
          lfReference, reflectionsDelay, reflectionsLevel, roomHF, roomLF, reverbPreset)
};
}
