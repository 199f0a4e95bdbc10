#pragma once
#include "engine/render/Bitmap.h"

// What hangs behind a film and all words: the film's own world without its edges, so that nothing in it looks like somebody. Much of it is
// in the given tone, and it is darker towards its edges.
engine::Bitmap SoftPicture(const engine::Bitmap& film, engine::Color tone);
