#pragma once
#include "SceneRenderer.h"

namespace engine {
// The sun's shadow map: the depth of the first surface seen from the sun. Full quality blurs it for soft edges.
struct Shadow {
    static void Draw(SceneRenderer& scene); // also sets SceneBlock's `toShadow` for shaders
    static void Bind(int unit);             // to a texture unit, for shading
};
}
