#include "Bitmap.h"
#include "engine/core/Core.h"
#include <png.h>
#include <turbojpeg.h>

namespace engine {
static std::optional<Bitmap> DecodePng(std::span<const uint8_t> file)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size()))
        return {};
    image.format = PNG_FORMAT_RGBA;
    if (static_cast<int64_t>(image.width) * image.height > Bitmap::MostPixels) {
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
    if (width <= 0 || height <= 0 || static_cast<int64_t>(width) * height > Bitmap::MostPixels)
        return {};
    // The decoder itself can halve the size at almost no cost. Our own code does the remaining scaling.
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
        bitmap = bitmap->Fitting(largestSide);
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
    image.flags = PNG_IMAGE_FLAG_FAST; // takes a quarter of the time
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    Bytes file(size);
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, pixels.data(), 0, nullptr))
        throw Error(std::string("cannot encode an image as PNG: ") + image.message);
    file.resize(size);
    return file;
}

Bytes Bitmap::ToJpeg(int quality) const
{
    if (!width || !height)
        return {};
    const Bitmap opaque = OnWhite();
    const std::unique_ptr<void, int (*)(tjhandle)> encoder(tjInitCompress(), tjDestroy);
    unsigned char* data = nullptr;
    unsigned long size = 0;
    const int result = !encoder ? -1
                                : tjCompress2(encoder.get(), opaque.pixels.data(), width, 0, height, TJPF_RGBA, &data, &size, TJSAMP_420,
                                              std::clamp(quality, 1, 100), 0);
    Bytes file(data, data + (result == 0 ? size : 0));
    tjFree(data);
    if (result != 0)
        throw Error("cannot encode an image as JPEG");
    return file;
}
}
