#pragma once
#include "AudioFilters.h"
#include "AudioSource.h"

namespace engine {
// The sound output and its clock, which runs on while the game is paused and without a sound card.
struct Audio {
    enum class Output {
        Device, // the machine's; without one like Clock
        Clock,  // the frame loop renders as much sound as real time has passed: for tests and machines without a device
    };
    static void Open(Output output);             // Clock until then
    static void Close();                         // ends all sounds; the clock begins again
    static void Record(const std::string& path); // also writes what is heard to a WAV file, until it is called with ""

    static double Time(); // seconds on the mixing clock; stands still within a frame

    // Moves the running level of the mixer group with that parameter. False, or none: there is no such group.
    static bool SetParameter(std::string_view name, float decibels);
    static std::optional<float> Parameter(std::string_view name);

    static void BeginFrame(), EndFrame(); // called by the frame alone: reads the clock and what has ended; hands over the frame's changes
};
}
