#pragma once
#include "engine/render/Bitmap.h"
#include <functional>

// The colours of a picture without its edges: a backdrop that belongs to what it shows, and in which nothing looks like somebody. The fewer
// spots it is made of, the less one recognises. Each place, −1 … 1 across the picture and down, may change its colour.
engine::Bitmap SoftPicture(const engine::Bitmap& picture, int spotsAcross, int spotsDown, int width, int height,
                           const std::function<engine::Vector3(engine::Vector3 color, engine::Vector2 place)>& paint);
