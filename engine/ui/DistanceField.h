#pragma once
#include "engine/core/Maths.h"

namespace engine {
// Stores each pixel's distance from the outline of a shape. The shape keeps sharp edges when enlarged, and drawing it bolder or with an
// outline costs nothing extra.
struct DistanceField {
    int width = 0, height = 0, left = 0, bottom = 0; // in pixels; left and bottom from the outline's origin
    std::vector<uint8_t> pixels; // top row first; 128 on the outline, 255 at `reach` pixels inside, 0 at `reach` pixels outside

    // Takes closed outlines in pixels, y up. The area that they wind around is inside.
    static DistanceField Of(const std::vector<std::vector<Vector2>>& outlines, float reach);
};
}
