#pragma once
#include "engine/core/Standard.h"

namespace engine {
class Mixer;

// The machine's sound output: asks the mixer for more on a thread of its own.
struct SoundDevice {
    static bool Open(Mixer& mixer); // false: there is none
    static void Close();
    static void Play(std::span<const float> stereo); // what the frame has mixed itself: for machines without threads
};
}
