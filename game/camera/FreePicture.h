#pragma once
#include "engine/render/Camera.h"
#include "engine/render/Display.h"

// The television's scores and clock lie over the upper edge of the picture. What matters in play is seen below them.
namespace FreePicture {
constexpr float Top = .845f; // of the picture's height, from below
constexpr float Margin = 24; // pixels that words and medals keep to its edges, and to scores and clock

inline float HighestWords() { return (Top - .5f) * engine::Display::size.y - Margin; } // pixels from the middle of the picture

inline bool ReachesTo(engine::Vector3 place) { return engine::Camera::Main()->WorldToViewport(place).y < Top; }
}
