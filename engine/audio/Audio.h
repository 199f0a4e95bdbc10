#pragma once
#include "AudioFilters.h"
#include "AudioSource.h"

namespace engine {
// The sound output and its clock. The clock keeps running while the game is paused, and also without a sound card.
struct Audio {
    enum class Output {
        Device, // the machine's sound device; acts like Clock if there is none
        Clock,  // each frame mixes as much sound as real time has passed: for tests and machines without a sound device
    };
    static void Open(Output output);             // before the first call, the output is Clock
    static void Close();                         // ends all sounds and resets the clock to 0
    static void Record(const std::string& path); // also writes the output to a WAV file; "" stops the recording

    static double Time(); // seconds on the mixing clock; constant within a frame

    // Changes or returns the current level of the mixer group whose `parameter` is `name`. False or nullopt: there is no such group.
    static bool SetParameter(std::string_view name, float decibels);
    static std::optional<float> Parameter(std::string_view name);

    // Called only by the frame loop. BeginFrame reads the clock and which sounds have ended, EndFrame passes the frame's changes to the
    // mixer.
    static void BeginFrame(), EndFrame();
};
}
