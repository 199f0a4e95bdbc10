#include "Portraits.h"

using namespace engine;

namespace {
struct Blob {
    Vector2 middle, radius; // 0 … 1, from the upper left
    uint32_t color;
};

Ref<Texture> Portrait(std::span<const Blob> blobs)
{
    constexpr int size = 256;
    Bitmap bitmap;
    bitmap.width = bitmap.height = size;
    bitmap.pixels.resize(size * size * 4);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            Color color{0, 0, 0, 0};
            for (const Blob& blob : blobs) {
                const Vector2 from = (Vector2(x + .5f, y + .5f) / float(size) - blob.middle) / blob.radius;
                const float inside = Clamp01((1 - glm::length(from)) * std::min(blob.radius.x, blob.radius.y) * size + .5f);
                const float alpha = inside + color.a * (1 - inside);
                const Color ink = Color::FromHex(blob.color);
                if (alpha > 0)
                    color = {(ink.r * inside + color.r * color.a * (1 - inside)) / alpha,
                             (ink.g * inside + color.g * color.a * (1 - inside)) / alpha,
                             (ink.b * inside + color.b * color.a * (1 - inside)) / alpha, alpha};
            }
            for (int i = 0; i < 4; ++i)
                bitmap.pixels[(y * size + x) * 4 + i] = std::lround((&color.r)[i] * 255);
        }
    return New<Texture>(bitmap);
}
}

namespace sheets {
Ref<Texture> PlayerFace(int player)
{
    struct Colors {
        uint32_t paper, skin, hair, shirt;
    };
    static constexpr Colors all[] = {{0x8fd0ff, 0xf8c9a0, 0x6b3a20, 0x2b6ad8},
                                     {0xd9b8ff, 0xc88a5c, 0x2a1810, 0x7a2ee0},
                                     {0xffd79a, 0x8a5230, 0x1c120c, 0xff7a1f},
                                     {0xa8ecb0, 0xfad2b4, 0xd8682a, 0x28a84a}};
    const auto& [paper, skin, hair, shirt] = all[player % 4];
    const Blob blobs[] = {
        {{.5f, .5f}, {.72f, .72f}, paper},       {{.5f, 1.02f}, {.4f, .26f}, shirt},   {{.5f, .78f}, {.09f, .12f}, skin},
        {{.5f, .36f}, {.29f, .26f}, hair},       {{.5f, .5f}, {.24f, .28f}, skin},     {{.41f, .47f}, {.03f, .045f}, 0x20140c},
        {{.59f, .47f}, {.03f, .045f}, 0x20140c}, {{.5f, .62f}, {.1f, .07f}, 0x7a1f2c}, {{.5f, .585f}, {.085f, .03f}, 0xffffff}};
    return Portrait(blobs);
}
}
