#pragma once
#include "AudioSource.h"
#include "Voice.h"

namespace engine {
// One playback of a source, as the game's thread sees it. It exists until its last echo has died away, even if the source is destroyed.
struct Playback {
    Voice voice;              // used by the mixer: access only under the mixer's lock
    Voice::Settings settings; // copied to `voice` at the end of each frame
    Gains gains;              // of the source alone, without its group's volume
    Ref<AudioSource> source;
    Ref<MixerGroup> group;
    double framesPerSecond; // sample rate of the clip
    bool isInMixer = false;

    // What `voice` reported at the start of the frame.
    double position;
    bool hasEnded = false, isOver = false;

    Playback(std::shared_ptr<const Samples> samples, const EffectValues& effects, double position)
        : voice(samples, effects, position),
          framesPerSecond(samples->rate),
          position(position)
    {
    }

    static void Begin(std::shared_ptr<Playback> playback); // audible from the end of this frame
};
}
