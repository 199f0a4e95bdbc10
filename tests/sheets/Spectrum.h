#pragma once
#include "engine/audio/Samples.h"
#include "engine/render/Bitmap.h"

namespace sheets {
struct Area {
    int x, y, width, height;
};

// Draws the frequencies of a sound over time, from 40 Hz at the bottom to 16 kHz at the top. All octaves have the same height.
// Dotted lines mark 100 Hz, 1, 2, 5 and 10 kHz. White is loud.
void PaintSpectrum(engine::Bitmap& picture, const engine::Samples& sound, Area area);
void Dot(engine::Bitmap& picture, int x, int y, engine::Color color);
}
