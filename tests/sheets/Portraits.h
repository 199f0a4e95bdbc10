#pragma once
#include "engine/render/Texture.h"

// Small portraits from ellipses, in place of photos.
namespace sheets {
struct Blob {
    engine::Vector2 middle, radius; // 0 … 1, from the upper left
    uint32_t color;
};
engine::Ref<engine::Texture> Portrait(std::span<const Blob> blobs);
engine::Ref<engine::Texture> PlayerFace(int player); // 0 … 3
}
