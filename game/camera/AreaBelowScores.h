#pragma once
#include "engine/render/Camera.h"
#include "engine/render/Display.h"

// The part of the screen below the scores and the clock, which cover its upper edge. Keep everything that matters in play inside it.
namespace AreaBelowScores {
constexpr float Top = .845f; // share of the screen's height, from the bottom
constexpr float Margin = 24; // pixels between texts or medals and the screen's edges, scores and clock

// Upper limit for texts and medals, in pixels above the middle of the screen.
inline float HighestText() { return (Top - .5f) * engine::Display::size.y - Margin; }

inline bool Contains(engine::Vector3 place) { return engine::Camera::Main()->WorldToViewport(place).y < Top; }
}
