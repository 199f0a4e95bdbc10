#pragma once
#include "engine/render/Camera.h"

// The television's scores and clock lie over the upper edge of the picture. What matters in play is seen below them.
namespace FreePicture {
constexpr float Top = .845f; // of the picture's height, from below

inline bool ReachesTo(engine::Vector3 place) { return engine::Camera::Main()->WorldToViewport(place).y < Top; }
}
