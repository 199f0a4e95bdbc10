#include "Mesh.h"

namespace engine {
void Mesh::Prepare()
{
    if (!recipe || !triangles.empty())
        return;
    recipe(*this);
    ++version;
}

Mesh& Mesh::ColliderMesh()
{
    constexpr float colliderDetail = .5f;
    Prepare();
    const bool isAsInFile = recipe && version == 1;
    if (!isAsInFile || levelOfDetail == colliderDetail)
        return *this;
    if (!m_ColliderMesh) {
        m_ColliderMesh = std::make_shared<Mesh>();
        const float drawn = std::exchange(levelOfDetail, colliderDetail);
        recipe(*m_ColliderMesh);
        levelOfDetail = drawn;
    }
    return *m_ColliderMesh;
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
