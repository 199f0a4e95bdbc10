#pragma once
#include "Stage.h"

namespace engine {
// The sun's shadow: how near to the sun the first thing stands, blurred so that edges are soft.
struct Shadow {
    static void Draw(Stage& stage); // also fills in where shaders look it up
    static void Bind(int unit);     // for shading
};
}
