#pragma once
#include "engine/core/Maths.h"

namespace engine {
using Bytes = std::vector<uint8_t>;

// A picture in memory: RGBA, first row at the top.
struct Bitmap {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;

    Bitmap() = default;
    Bitmap(int width, int height, Color color = {0, 0, 0, 0});

    uint8_t* At(int x, int y) { return &pixels[(static_cast<size_t>(y) * width + x) * 4]; }
    const uint8_t* At(int x, int y) const { return &pixels[(static_cast<size_t>(y) * width + x) * 4]; }
    Color Pixel(int x, int y) const; // clear outside

    Bitmap Part(int x, int y, int width, int height) const; // clear where it lies outside
    Bitmap Scaled(int width, int height) const;             // each pixel the mean of those it covers
    Bitmap Fitting(int largestSide) const;                  // made smaller if need be
    Bitmap OnWhite() const;                                 // for files that know nothing clear

    // PNG or JPEG. Photos come from the network: the size is looked at before any memory is taken, larger ones are made smaller.
    static constexpr int64_t MostPixels = 64 << 20; // no picture of the game or of a phone's camera has more
    static std::optional<Bitmap> Decode(std::span<const uint8_t> file, int largestSide = 2048);
    // Whether it is a JPEG no larger than that and quickly decoded. Those from the network may be made to be slow.
    static bool IsQuickJpeg(std::span<const uint8_t> file, int largestSide);
    Bytes ToPng() const;
    Bytes ToJpeg(int quality = 75) const; // clear parts turn white
};
}
