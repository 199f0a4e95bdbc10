#pragma once
#include "engine/core/Maths.h"

namespace engine {
using Bytes = std::vector<uint8_t>;

// An image in memory: RGBA, first row at the top.
struct Bitmap {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;

    Bitmap() = default;
    Bitmap(int width, int height, Color color = {0, 0, 0, 0});

    uint8_t* At(int x, int y) { return &pixels[(static_cast<size_t>(y) * width + x) * 4]; }
    const uint8_t* At(int x, int y) const { return &pixels[(static_cast<size_t>(y) * width + x) * 4]; }
    Color Pixel(int x, int y) const; // transparent outside the image

    Bitmap Part(int x, int y, int width, int height) const; // transparent where it lies outside the image
    Bitmap Scaled(int width, int height) const;             // each pixel is the average of those that it covers
    Bitmap Fitting(int largestSide) const;                  // scaled down if it is larger
    Bitmap OnWhite() const;                                 // for file formats without transparency

    // Decodes PNG or JPEG. Photos come from the network, so the size is checked before memory is allocated. Larger images are scaled down.
    static constexpr int64_t MostPixels = 64 << 20; // no image of the game or of a phone's camera has more
    static std::optional<Bitmap> Decode(std::span<const uint8_t> file, int largestSide = 2048);
    // Whether the file is a JPEG that is no larger than `largestSide` and quick to decode. A malicious client may send one that is slow.
    static bool IsQuickJpeg(std::span<const uint8_t> file, int largestSide);
    Bytes ToPng() const;
    Bytes ToJpeg(int quality = 75) const; // transparent parts become white
};
}
