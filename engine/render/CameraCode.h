#pragma once
#include "Bitmap.h"

namespace engine {
// A picture that phones' cameras read as this text: one pixel for each of its squares, and the white edge that they need.
Bitmap CameraCode(const std::string& text);
}
