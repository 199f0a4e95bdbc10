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

void Mesh::RecalculateNormals()
{
    normals.assign(vertices.size(), Vector3(0));
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const uint32_t a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
        const Vector3 normal = glm::cross(vertices[b] - vertices[a], vertices[c] - vertices[a]); // as long as the face is large
        for (uint32_t corner : {a, b, c})
            normals[corner] += normal;
    }
    for (Vector3& normal : normals)
        normal = Normalize(normal);
}
}
