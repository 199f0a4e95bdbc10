#pragma once
#include "AudioSource.h"
#include "Voice.h"

namespace engine {
// One play of a source, as the game's thread sees it. It lives until its last echo, whatever the source does meanwhile.
struct Playback {
    Voice voice;          // the mixer's: touched only under its lock
    Voice::Orders orders; // handed over at the end of each frame
    Gains gains;          // the source's own, without its group
    Ref<AudioSource> source;
    Ref<MixerGroup> group;
    double framesPerSecond; // of the clip
    bool isHandedOver = false;

    // As of the frame's beginning.
    double position;
    bool hasEnded = false, isOver = false;

    Playback(std::shared_ptr<const Samples> samples, const EffectValues& effects, double position)
        : voice(samples, effects, position),
          framesPerSecond(samples->rate),
          position(position)
    {
    }

    static void Begin(std::shared_ptr<Playback> playback); // heard from the end of this frame on
};
}
