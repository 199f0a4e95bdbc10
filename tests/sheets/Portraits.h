#pragma once
#include "engine/render/Texture.h"

// Small portraits from ellipses, in place of photos.
namespace sheets {
engine::Ref<engine::Texture> PlayerFace(int player); // 0 … 3
}
