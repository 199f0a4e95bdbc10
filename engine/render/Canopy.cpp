#include "engine/data/AssetFolder.h"
#include "engine/data/Model.h"
#include "Gl.h"
#include "Surroundings.h"
#include "Texture.h"

namespace engine {
namespace {
constexpr int size = 256; // pixels along a side
using Light = std::vector<float>;

// Twice the area of the triangle a, b, at. Its sign tells on which side of the line from a to b `at` lies.
float Side(Vector2 a, Vector2 b, Vector2 at) { return (b.x - a.x) * (at.y - a.y) - (b.y - a.y) * (at.x - a.x); }

void Darken(Light& light, Vector2 a, Vector2 b, Vector2 c)
{
    const Vector2 least = glm::clamp(glm::min(a, glm::min(b, c)), 0.f, size - 1.f);
    const Vector2 most = glm::clamp(glm::max(a, glm::max(b, c)), 0.f, size - 1.f);
    for (int y = least.y; y <= most.y; ++y)
        for (int x = least.x; x <= most.x; ++x) {
            const Vector2 at(x + .5f, y + .5f);
            const float one = Side(a, b, at), two = Side(b, c, at), three = Side(c, a, at);
            if (std::min({one, two, three}) >= 0 || std::max({one, two, three}) <= 0)
                light[y * size + x] = 0;
        }
}

// Blurs along each row and writes it as a column, so two calls blur in both directions.
Light BlurredAndTransposed(const Light& light)
{
    constexpr int reach = 2;
    Light soft(light.size());
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            float sum = 0;
            for (int i = -reach; i <= reach; ++i)
                sum += light[y * size + std::clamp(x + i, 0, size - 1)];
            soft[x * size + y] = sum / (2 * reach + 1);
        }
    return soft;
}

// The texture is created when it is first used for drawing.
class SoftShadow : public Texture {
public:
    explicit SoftShadow(Ref<Mesh> mesh) : m_Mesh(std::move(mesh)) { m_Kind = Kind::Mask; }

    void Prepare() override
    {
        if (width)
            return;
        m_Mesh->Prepare();
        const auto Seen = [&](uint32_t corner) {
            const Vector3 at = m_Mesh->vertices[corner] / float(Surroundings::canopySize);
            return Vector2(.5f + at.x, .5f - at.z) * float(size); // rows count from the top
        };
        Light light(size * size, 1);
        const std::vector<uint32_t>& corners = m_Mesh->triangles;
        for (size_t i = 0; i + 2 < corners.size(); i += 3)
            Darken(light, Seen(corners[i]), Seen(corners[i + 1]), Seen(corners[i + 2]));
        light = BlurredAndTransposed(BlurredAndTransposed(light));
        std::vector<uint8_t> bytes(light.size());
        std::ranges::transform(light, bytes.begin(), [](float part) { return static_cast<uint8_t>(part * 255 + .5f); });
        Make(size, size, GL_R8);
        SetPart(0, 0, size, size, bytes);
    }

private:
    Ref<Mesh> m_Mesh;
};

// `shadow:canopies/Fronds` is a mask of the sunlight that passes a model high above the level.
const AssetFolder<Texture> shadows("shadow:", [](std::string_view name) -> Texture* {
    constexpr std::string_view start = "shadow:";
    const ModelName model(name.starts_with(start) ? name.substr(start.size()) : std::string_view());
    return model.mesh ? new SoftShadow(model.mesh) : nullptr;
});
}
}
