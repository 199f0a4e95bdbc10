#pragma once
#include "Bitmap.h"

namespace engine {
// Encodes text as a QR code for phone cameras: one pixel per square, with the white margin that cameras need.
Bitmap MakeQrCode(const std::string& text);
}
