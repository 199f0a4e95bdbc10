#pragma once
#include "Display.h"

namespace engine {
// How finely the television's picture is drawn: the finest way that leaves a fifth of each frame free on this machine, whatever stands in
// it. The first second of a level decides, while its cover goes; later it only takes away, when frames have been too long for a while.
struct Fineness {
    struct Step {
        Display::Quality quality;
        int height;    // of the picture, in pixels
        int furLayers; // at most
        float cost;    // against the first, until it was measured
    };
    static std::span<const Step> Steps(); // the finest first

    static inline bool follows = false; // false: whoever runs the game has chosen; pictures stay alike
    static inline int furLayers = 12;

    static void Begin(int step);
    static int Now();
    static void LevelAppears();          // what stood there until now tells nothing about it
    static void Measure(double seconds); // what the card needed for a frame
};
}
