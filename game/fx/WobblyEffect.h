#pragma once
#include "engine/core/Core.h"

using namespace engine;

// Rubber that has been hit jiggles from that point on.
struct WobblyEffect {
    static void MakeItWobble(const SceneObject& object, Vector3 worldPoint); // nothing, when it is of no such material
};
