#pragma once
#include "engine/core/Standard.h"

namespace engine {
class Mixer;

// The machine's sound output. It requests sound from the mixer on its own thread.
struct SoundDevice {
    static bool Open(Mixer& mixer); // false: there is no sound device
    static void Close();
    static void Play(std::span<const float> stereo); // plays what the frame loop has mixed: for browsers, which have no audio thread
};
}
