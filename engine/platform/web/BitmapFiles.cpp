// Reads and writes images with the small stb library, not with those that the television uses.
#include "engine/core/Core.h"
#include "engine/render/Bitmap.h"
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STBI_NO_STDIO
#define STBI_WRITE_NO_STDIO
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>

namespace engine {
std::optional<Bitmap> Bitmap::Decode(std::span<const uint8_t> file, int largestSide)
{
    int width = 0, height = 0, channels = 0;
    if (!stbi_info_from_memory(file.data(), file.size(), &width, &height, &channels) || int64_t(width) * height > MostPixels)
        return {};
    const std::unique_ptr<uint8_t, decltype(&stbi_image_free)> pixels(
        stbi_load_from_memory(file.data(), file.size(), &width, &height, &channels, 4), stbi_image_free);
    if (!pixels)
        return {};
    Bitmap bitmap(width, height);
    std::memcpy(bitmap.pixels.data(), pixels.get(), bitmap.pixels.size());
    return bitmap.Fitting(largestSide);
}

static void Append(void* file, void* data, int size)
{
    const auto* bytes = static_cast<const uint8_t*>(data);
    static_cast<Bytes*>(file)->insert(static_cast<Bytes*>(file)->end(), bytes, bytes + size);
}

Bytes Bitmap::ToPng() const
{
    Bytes file;
    stbi_write_png_to_func(Append, &file, width, height, 4, pixels.data(), width * 4);
    return file;
}
Bytes Bitmap::ToJpeg(int quality) const
{
    Bytes file;
    stbi_write_jpg_to_func(Append, &file, width, height, 4, OnWhite().pixels.data(), std::clamp(quality, 1, 100));
    return file;
}
}
