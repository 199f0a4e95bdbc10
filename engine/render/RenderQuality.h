#pragma once
#include "Display.h"

namespace engine {
// Adapts the television's render quality to the machine and the level: the highest that leaves a fifth of each frame free. The quality is
// chosen in a level's first second, while the loading cover disappears. Later it only drops, when frames were too long for half a second.
struct RenderQuality {
    struct Step {
        Display::Quality quality;
        int height;    // of the image, in pixels
        int furLayers; // maximum
        float cost;    // expected GPU time relative to the first step, until it is measured
    };
    static std::span<const Step> Steps(); // highest quality first

    static inline bool isAutomatic = false; // false: keep the chosen quality, so that all frames look alike
    static inline int furLayers = 12;

    static void SetStep(int step);
    static int CurrentStep();
    static void LevelAppears();          // call when a level becomes visible: discards earlier measurements
    static void Measure(double seconds); // GPU time of one frame
};
}
