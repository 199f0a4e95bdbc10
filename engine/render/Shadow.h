#pragma once
#include "Stage.h"

namespace engine {
// The sun's shadow map: the depth of the first surface seen from the sun. Full quality blurs it for soft edges.
struct Shadow {
    static void Draw(Stage& stage); // also sets the stage block's `toShadow` for shaders
    static void Bind(int unit);     // to a texture unit, for shading
};
}
