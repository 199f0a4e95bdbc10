#pragma once
#include "engine/core/Maths.h"

namespace engine {
// How far each pixel is from an outline: enlarged, it still has sharp edges, and an outline or a fatter letter costs nothing more.
struct DistanceField {
    int width = 0, height = 0, left = 0, bottom = 0; // in pixels, from the outline's origin
    std::vector<uint8_t> pixels;                     // first row at the top; half of 255 on the outline, 255 `reach` pixels inside

    // Closed outlines in pixels, y up. Inside is what they go around.
    static DistanceField Of(const std::vector<std::vector<Vector2>>& outlines, float reach);
};
}
