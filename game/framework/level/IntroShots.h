#pragma once
#include "engine/data/Registry.h"

using namespace engine;

// How a level introduces itself: whom the camera shows one after the other.
enum class EIntroType {
    None, // plays at once
    Group,
    Team, // both
    POI,  // a point of interest
    Individual,
    CameraPan, // an animation of the camera's own
    Tutorial
};

struct IntroHelper {
    // Seconds. A little less than the music's bars, so that the first round does not miss the beat.
    static float GetIntroDuration(EIntroType introType)
    {
        constexpr std::array<float, 7> durations{0, 4.799f, 4.799f, 4.799f, 9.599f, 9.599f, 2};
        return durations.at(static_cast<size_t>(introType));
    }
};
