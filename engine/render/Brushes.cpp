#include "engine/data/AssetFolder.h"
#include "Texture.h"

namespace engine {
namespace {
// How far inside the shape a position is, in pixels. Blobs blend smoothly where they meet.
float Blobs(Vector2 at, std::span<const Vector3> blobs)
{
    constexpr float soft = 5;
    float sum = 0;
    for (const Vector3& blob : blobs) // middle and radius
        sum += std::exp((blob.z - glm::distance(at, Vector2(blob))) / soft);
    return std::log(sum) * soft;
}

// The shapes that paint leaves on a floor: `brush:round`, and `brush:splat 1`, `brush:splat 2` and so on, which all differ.
const AssetFolder<Texture> brushes("brush:", [](std::string_view name) -> Texture* {
    constexpr std::string_view start = "brush:", splat = "splat ";
    if (!name.starts_with(start))
        return nullptr;
    name.remove_prefix(start.size());
    constexpr int size = 64;
    constexpr float middle = size / 2.f;
    std::vector<Vector3> blobs{{middle, middle, name == "round" ? 30 : 15}};
    if (name.starts_with(splat)) {
        Random random(std::atoi(std::string(name.substr(splat.size())).c_str()));
        const int arms = random.Range(6, 10);
        for (int i = 0; i < arms; ++i) {
            const float angle = (i + random.Range(-.3f, .3f)) * 2 * Pi / arms, far = random.Range(15.f, 26.f);
            const Vector2 way(std::cos(angle), std::sin(angle));
            blobs.push_back({Vector2(middle) + way * far * .6f, random.Range(3.f, 6.f)});
            blobs.push_back({Vector2(middle) + way * far, random.Range(2.f, 4.5f)});
        }
    } else if (name != "round")
        return nullptr;
    Bitmap picture(size, size, {1, 1, 1, 1});
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x)
            picture.At(x, y)[3] = static_cast<uint8_t>(Clamp01(Blobs({x + .5f, y + .5f}, blobs) + .5f) * 255);
    return new Texture(picture);
});
}
}
