#include "Bitmap.h"
#include "engine/core/Core.h"
#include <png.h>
#include <turbojpeg.h>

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
                        sum[c] += p[c] * p[3]; // what is clear has no colour to give
                    alpha += p[3];
                }
            uint8_t* to = result.At(x, y);
            for (int c = 0; c < 3; ++c)
                to[c] = alpha ? (sum[c] + alpha / 2) / alpha : 0;
            to[3] = alpha / ((x1 - x0) * (y1 - y0));
        }
    return result;
}

static Bitmap Fit(Bitmap bitmap, int largestSide)
{
    const int side = std::max(bitmap.width, bitmap.height);
    if (side <= largestSide)
        return bitmap;
    return bitmap.Scaled(std::max(1, bitmap.width * largestSide / side), std::max(1, bitmap.height * largestSide / side));
}

// No picture of the game or of a phone's camera is larger.
constexpr int64_t MostPixels = 64 << 20;

static std::optional<Bitmap> DecodePng(std::span<const uint8_t> file)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size()))
        return {};
    image.format = PNG_FORMAT_RGBA;
    if (static_cast<int64_t>(image.width) * image.height > MostPixels) {
        png_image_free(&image);
        return {};
    }
    Bitmap bitmap(image.width, image.height);
    if (!png_image_finish_read(&image, nullptr, bitmap.pixels.data(), 0, nullptr))
        return {};
    return bitmap;
}

static std::optional<Bitmap> DecodeJpeg(std::span<const uint8_t> file, int largestSide)
{
    const std::unique_ptr<void, int (*)(tjhandle)> decoder(tjInitDecompress(), tjDestroy);
    int width = 0, height = 0, sampling = 0, space = 0;
    if (!decoder || tjDecompressHeader3(decoder.get(), file.data(), file.size(), &width, &height, &sampling, &space) != 0)
        return {};
    if (width <= 0 || height <= 0 || static_cast<int64_t>(width) * height > MostPixels)
        return {};
    // The decoder halves by itself, in no time; the rest is ours.
    int scale = 8;
    while (scale > 1 && std::max(width, height) * (scale / 2) / 8 >= largestSide)
        scale /= 2;
    const tjscalingfactor factor{scale, 8};
    Bitmap bitmap(TJSCALED(width, factor), TJSCALED(height, factor));
    if (tjDecompress2(decoder.get(), file.data(), file.size(), bitmap.pixels.data(), bitmap.width, 0, bitmap.height, TJPF_RGBA, 0) != 0 &&
        tjGetErrorCode(decoder.get()) == TJERR_FATAL)
        return {};
    return bitmap;
}

std::optional<Bitmap> Bitmap::Decode(std::span<const uint8_t> file, int largestSide)
{
    static constexpr uint8_t pngStart[] = {0x89, 'P', 'N', 'G'};
    if (file.size() < 8)
        return {};
    std::optional<Bitmap> bitmap =
        std::memcmp(file.data(), pngStart, sizeof pngStart) == 0 ? DecodePng(file) : DecodeJpeg(file, largestSide);
    if (bitmap)
        bitmap = Fit(std::move(*bitmap), largestSide);
    return bitmap;
}

Bytes Bitmap::ToPng() const
{
    if (!width || !height)
        return {};
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = width;
    image.height = height;
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST; // a quarter of the time
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    Bytes file(size);
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, pixels.data(), 0, nullptr))
        throw Error(std::string("a picture could not be written: ") + image.message);
    file.resize(size);
    return file;
}

Bytes Bitmap::ToJpeg(int quality) const
{
    if (!width || !height)
        return {};
    Bitmap opaque = *this;
    for (size_t i = 0; i < opaque.pixels.size(); i += 4)
        for (int c = 0; c < 3; ++c)
            opaque.pixels[i + c] = (pixels[i + c] * pixels[i + 3] + 255 * (255 - pixels[i + 3]) + 127) / 255;
    const std::unique_ptr<void, int (*)(tjhandle)> encoder(tjInitCompress(), tjDestroy);
    unsigned char* data = nullptr;
    unsigned long size = 0;
    const int result = !encoder ? -1
                                : tjCompress2(encoder.get(), opaque.pixels.data(), width, 0, height, TJPF_RGBA, &data, &size, TJSAMP_420,
                                              std::clamp(quality, 1, 100), 0);
    Bytes file(data, data + (result == 0 ? size : 0));
    tjFree(data);
    if (result != 0)
        throw Error("a photo could not be written");
    return file;
}
}
