#include "Mesh.h"

namespace engine {
void Mesh::Prepare()
{
    if (!recipe || !triangles.empty())
        return;
    recipe(*this);
    ++version;
}

Mesh& Mesh::Solid()
{
    constexpr float solidFineness = .5f;
    Prepare();
    const bool isAsInFile = recipe && version == 1;
    if (!isAsInFile || fineness == solidFineness)
        return *this;
    if (!m_Solid) {
        m_Solid = std::make_shared<Mesh>();
        const float drawn = std::exchange(fineness, solidFineness);
        recipe(*m_Solid);
        fineness = drawn;
    }
    return *m_Solid;
}

Bounds Mesh::LocalBounds() const
{
    if (vertices.empty())
        return {};
    Vector3 least = vertices[0], most = vertices[0];
    for (const Vector3& vertex : vertices) {
        least = glm::min(least, vertex);
        most = glm::max(most, vertex);
    }
    return Bounds::FromTo(least, most);
}
}
