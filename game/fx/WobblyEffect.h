#pragma once
#include "engine/core/Core.h"

using namespace engine;

// Makes rubber jiggle around the point where it was hit.
struct WobblyEffect {
    static void MakeItWobble(const SceneObject& object, Vector3 worldPoint); // does nothing without a wobbly material
};
