#include "Bitmap.h"
#include "engine/core/Core.h"

namespace engine {
static uint8_t ToByte(float v) { return static_cast<uint8_t>(Clamp01(v) * 255 + .5f); }

Bitmap::Bitmap(int width, int height, Color color) : width(width), height(height), pixels(static_cast<size_t>(width) * height * 4)
{
    if (color == Color{0, 0, 0, 0})
        return;
    const uint8_t bytes[4] = {ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a)};
    for (size_t i = 0; i < pixels.size(); ++i)
        pixels[i] = bytes[i & 3];
}

Color Bitmap::Pixel(int x, int y) const
{
    if (x < 0 || y < 0 || x >= width || y >= height)
        return {0, 0, 0, 0};
    const uint8_t* p = At(x, y);
    return {p[0] / 255.f, p[1] / 255.f, p[2] / 255.f, p[3] / 255.f};
}

Bitmap Bitmap::Part(int left, int top, int partWidth, int partHeight) const
{
    Bitmap part(std::max(partWidth, 0), std::max(partHeight, 0));
    const int from = std::max(0, -left), to = std::min(part.width, width - left);
    for (int y = std::max(0, -top); y < std::min(part.height, height - top) && from < to; ++y)
        std::memcpy(part.At(from, y), At(left + from, top + y), (to - from) * 4);
    return part;
}

Bitmap Bitmap::Scaled(int newWidth, int newHeight) const
{
    Bitmap result(newWidth, newHeight);
    if (!width || !height)
        return result;
    for (int y = 0; y < newHeight; ++y)
        for (int x = 0; x < newWidth; ++x) {
            const int x0 = static_cast<int64_t>(x) * width / newWidth,
                      x1 = std::max<int64_t>(x0 + 1, static_cast<int64_t>(x + 1) * width / newWidth);
            const int y0 = static_cast<int64_t>(y) * height / newHeight,
                      y1 = std::max<int64_t>(y0 + 1, static_cast<int64_t>(y + 1) * height / newHeight);
            uint64_t sum[3] = {}, alpha = 0;
            for (int v = y0; v < y1; ++v)
                for (int u = x0; u < x1; ++u) {
                    const uint8_t* p = At(u, v);
                    for (int c = 0; c < 3; ++c)
                        sum[c] += p[c] * p[3]; // weighted by alpha, because transparent pixels have no colour
                    alpha += p[3];
                }
            uint8_t* to = result.At(x, y);
            for (int c = 0; c < 3; ++c)
                to[c] = alpha ? (sum[c] + alpha / 2) / alpha : 0;
            to[3] = alpha / ((x1 - x0) * (y1 - y0));
        }
    return result;
}

Bitmap Bitmap::Fitting(int largestSide) const
{
    const int side = std::max(width, height);
    return side <= largestSide ? *this : Scaled(std::max(1, width * largestSide / side), std::max(1, height * largestSide / side));
}

Bitmap Bitmap::OnWhite() const
{
    Bitmap opaque = *this;
    for (size_t i = 0; i < opaque.pixels.size(); i += 4) {
        for (int c = 0; c < 3; ++c)
            opaque.pixels[i + c] = (pixels[i + c] * pixels[i + 3] + 255 * (255 - pixels[i + 3]) + 127) / 255;
        opaque.pixels[i + 3] = 255;
    }
    return opaque;
}

// Walks through the file's segments. The image size comes before the first scan, and each further scan decodes the whole image again.
bool Bitmap::IsQuickJpeg(std::span<const uint8_t> file, int largestSide)
{
    constexpr int most = 32; // scans: cameras make up to ten
    constexpr uint8_t scan = 0xda, end = 0xd9;
    if (file.size() < 4 || file[0] != 0xff || file[1] != 0xd8)
        return false;
    int scans = 0;
    bool hasSize = false;
    for (size_t at = 2; at + 9 < file.size();) {
        const uint8_t marker = file[at + 1];
        // Skip image data, fill bytes and restart markers, which are not segments.
        if (file[at] != 0xff || marker < 0xc0 || marker == 0xff || (marker & 0xf8) == 0xd0) {
            ++at;
            continue;
        }
        if (marker == end)
            break;
        if (marker == scan && (++scans > most || !hasSize))
            return false;
        if (marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc) {
            const int height = file[at + 5] << 8 | file[at + 6], width = file[at + 7] << 8 | file[at + 8];
            if (hasSize || width <= 0 || height <= 0 || std::max(width, height) > largestSide)
                return false;
            hasSize = true;
        }
        at += 2 + (file[at + 2] << 8 | file[at + 3]);
    }
    return scans > 0;
}
}
