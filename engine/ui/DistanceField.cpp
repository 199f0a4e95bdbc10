#include "DistanceField.h"

namespace engine {
static float SquaredDistance(Vector2 p, Vector2 a, Vector2 along, float lengthSquared)
{
    const Vector2 from = p - a;
    const float t = lengthSquared > 0 ? std::clamp(glm::dot(from, along) / lengthSquared, 0.f, 1.f) : 0;
    const Vector2 off = from - along * t;
    return glm::dot(off, off);
}

// A point where an outline crosses a pixel row, and its direction. A pixel is inside if the crossings before it don't cancel out.
struct Crossing {
    float x;
    int turn;
};

DistanceField DistanceField::Of(const std::vector<std::vector<Vector2>>& outlines, float reach)
{
    DistanceField field;
    Vector2 min(Infinity), max(-Infinity);
    for (const auto& outline : outlines)
        for (Vector2 point : outline) {
            min = glm::min(min, point);
            max = glm::max(max, point);
        }
    if (min.x > max.x)
        return field;
    field.left = std::floor(min.x - reach);
    field.bottom = std::floor(min.y - reach);
    field.width = static_cast<int>(std::ceil(max.x + reach)) - field.left;
    field.height = static_cast<int>(std::ceil(max.y + reach)) - field.bottom;

    // Each segment of an outline lowers the distance of the pixels within reach.
    std::vector<float> squared(field.width * field.height, reach * reach);
    std::vector<std::vector<Crossing>> crossings(field.height);
    const Vector2 corner(field.left, field.bottom);
    for (const auto& outline : outlines)
        for (size_t i = 0; i < outline.size(); ++i) {
            const Vector2 a = outline[i] - corner, b = outline[(i + 1) % outline.size()] - corner, along = b - a;
            const float lengthSquared = glm::dot(along, along);
            const int left = std::max(0.f, std::min(a.x, b.x) - reach), right = std::min(field.width - 1.f, std::max(a.x, b.x) + reach);
            const int low = std::max(0.f, std::min(a.y, b.y) - reach), high = std::min(field.height - 1.f, std::max(a.y, b.y) + reach);
            for (int y = low; y <= high; ++y)
                for (int x = left; x <= right; ++x) {
                    float& value = squared[y * field.width + x];
                    value = std::min(value, SquaredDistance({x + .5f, y + .5f}, a, along, lengthSquared));
                }
            for (int y = std::max(0.f, std::floor(std::min(a.y, b.y) - .5f)); y < field.height; ++y) {
                const float middle = y + .5f;
                if (middle >= std::max(a.y, b.y))
                    break;
                if (middle >= std::min(a.y, b.y))
                    crossings[y].push_back({a.x + along.x * (middle - a.y) / along.y, a.y < b.y ? 1 : -1});
            }
        }

    field.pixels.resize(squared.size());
    for (int y = 0; y < field.height; ++y) {
        auto& row = crossings[y];
        std::sort(row.begin(), row.end(), [](Crossing a, Crossing b) { return a.x < b.x; });
        uint8_t* out = &field.pixels[(field.height - 1 - y) * field.width];
        size_t next = 0;
        int turns = 0;
        for (int x = 0; x < field.width; ++x) {
            for (; next < row.size() && row[next].x < x + .5f; ++next)
                turns += row[next].turn;
            const float distance = std::sqrt(squared[y * field.width + x]) / reach;
            out[x] = std::lround(127.5f + 127.5f * (turns ? distance : -distance));
        }
    }
    return field;
}
}
