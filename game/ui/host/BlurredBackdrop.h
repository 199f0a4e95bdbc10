#pragma once
#include "engine/render/Bitmap.h"

// Returns a backdrop for a video and the texts beside it: an image of the video, blurred so much that no character is recognisable, tinted
// with `tone` and darker towards its edges.
engine::Bitmap BlurredBackdrop(const engine::Bitmap& film, engine::Color tone);
