#include "BlurredBackdrop.h"

using namespace engine;

// Weights of four neighbouring pixels: smoother than linear interpolation between two.
static std::array<float, 4> Weights(float t)
{
    const float s = 1 - t;
    return {s * s * s / 6, (4 - 6 * t * t + 3 * t * t * t) / 6, (4 - 6 * s * s + 3 * s * s * s) / 6, t * t * t / 6};
}

static Vector3 Toned(Vector3 color, Vector3 tone, Vector2 place) // place: −1 … 1 horizontally and vertically
{
    constexpr float own = .4f, middle = 1.05f, edge = .5f; // share of the film's own colours; brightness in the middle and at the edge
    const float light = glm::dot(color, Vector3(.3f, .5f, .2f));
    return glm::mix(tone * (.3f + 1.1f * light), color, own) * Lerp(middle, edge, Clamp01(glm::dot(place, place) * .6f));
}

Bitmap BlurredBackdrop(const Bitmap& film, Color tone)
{
    constexpr int width = 240, height = 135, coarse = 5; // pixels; each block of `coarse` × `coarse` pixels becomes one spot
    const Bitmap spots = film.Scaled(width / coarse, height / coarse);
    const auto spot = [&](int x, int y) { return spots.Pixel(std::clamp(x, 0, spots.width - 1), std::clamp(y, 0, spots.height - 1)); };
    Bitmap soft(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const Vector2 at = (Vector2(x, y) + .5f) / static_cast<float>(coarse) - .5f, corner = glm::floor(at);
            const auto across = Weights(at.x - corner.x), down = Weights(at.y - corner.y);
            Vector3 color{0};
            for (int i = 0; i < 16; ++i) {
                const Color near = spot(static_cast<int>(corner.x) - 1 + i % 4, static_cast<int>(corner.y) - 1 + i / 4);
                color += Vector3(near.r, near.g, near.b) * across[i % 4] * down[i / 4];
            }
            const Vector2 place = Vector2(x, y) / Vector2(width, height) * 2.f - 1.f;
            color = glm::clamp(Toned(color, {tone.r, tone.g, tone.b}, place), 0.f, 1.f) * 255.f;
            std::ranges::copy(std::array{color.r, color.g, color.b, 255.f}, soft.At(x, y));
        }
    return soft;
}
