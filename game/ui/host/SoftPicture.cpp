#include "SoftPicture.h"

using namespace engine;

Bitmap SoftPicture(const Bitmap& picture, int spotsAcross, int spotsDown, int width, int height,
                   const std::function<Vector3(Vector3 color, Vector2 place)>& paint)
{
    const Bitmap spots = picture.Scaled(spotsAcross, spotsDown);
    const auto spot = [&](int x, int y) { return spots.Pixel(std::clamp(x, 0, spots.width - 1), std::clamp(y, 0, spots.height - 1)); };
    const auto weights = [](float t) { // of four neighbours: smoother than straight lines between two
        const float s = 1 - t;
        return std::array{s * s * s / 6, (4 - 6 * t * t + 3 * t * t * t) / 6, (4 - 6 * s * s + 3 * s * s * s) / 6, t * t * t / 6};
    };
    const Vector2 size(width, height), perPixel = Vector2(spotsAcross, spotsDown) / size;
    Bitmap soft(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const Vector2 at = (Vector2(x, y) + .5f) * perPixel - .5f, corner = glm::floor(at);
            const auto across = weights(at.x - corner.x), down = weights(at.y - corner.y);
            Vector3 color{0};
            for (int i = 0; i < 16; ++i) {
                const Color near = spot(static_cast<int>(corner.x) - 1 + i % 4, static_cast<int>(corner.y) - 1 + i / 4);
                color += Vector3(near.r, near.g, near.b) * across[i % 4] * down[i / 4];
            }
            color = glm::clamp(paint(color, Vector2(x, y) / size * 2.f - 1.f), 0.f, 1.f) * 255.f;
            std::ranges::copy(std::array{color.r, color.g, color.b, 255.f}, soft.At(x, y));
        }
    return soft;
}
