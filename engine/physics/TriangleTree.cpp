#include "TriangleTree.h"
#include <btBulletCollisionCommon.h>

namespace engine {
TriangleTree::TriangleTree(Mesh& mesh) : vertices(mesh.vertices), indices(mesh.triangles), textureCoordinates(mesh.uv[0])
{
    array = std::make_unique<btTriangleIndexVertexArray>(indices.size() / 3, reinterpret_cast<int*>(indices.data()), 3 * sizeof indices[0],
                                                         vertices.size(), &vertices[0].x, sizeof vertices[0]);
    tree = std::make_unique<btBvhTriangleMeshShape>(array.get(), true);
}
TriangleTree::~TriangleTree() = default;

std::shared_ptr<const TriangleTree> TriangleTree::Of(Mesh& mesh)
{
    Mesh& solid = mesh.ColliderMesh();
    if (solid.triangles.size() < 3)
        return nullptr;
    static std::map<std::pair<uint64_t, uint32_t>, std::weak_ptr<const TriangleTree>> known; // by the mesh's id and version
    std::erase_if(known, [](const auto& entry) { return entry.second.expired(); });
    std::weak_ptr<const TriangleTree>& place = known[{mesh.id, mesh.version}];
    if (auto tree = place.lock())
        return tree;
    const auto made = std::make_shared<const TriangleTree>(solid);
    place = made;
    return made;
}

namespace {
struct TriangleVisit : btTriangleCallback {
    const std::function<void(const TriangleTree::Triangle&)>& visit;
    Vector3 scale;
    bool isMirrored;

    TriangleVisit(const std::function<void(const TriangleTree::Triangle&)>& visit, Vector3 scale)
        : visit(visit),
          scale(scale),
          isMirrored(scale.x * scale.y * scale.z < 0)
    {
    }
    void processTriangle(btVector3* corners, int, int number) override
    {
        TriangleTree::Triangle triangle;
        for (int i = 0; i < 3; ++i)
            triangle.corners[i] = Vector3(corners[i].x(), corners[i].y(), corners[i].z()) * scale;
        if (isMirrored)
            std::swap(triangle.corners[1], triangle.corners[2]);
        triangle.number = isMirrored ? ~number : number;
        visit(triangle);
    }
};
}

// Where the scale is zero, the mesh is flat. The query then covers the whole tree along that axis.
static Vector3 Unscaled(Vector3 v, Vector3 scale)
{
    for (int i = 0; i < 3; ++i)
        v[i] /= std::abs(scale[i]) > 1e-6f ? scale[i] : 1e-6f;
    return v;
}

void TriangleTree::AlongLine(Vector3 from, Vector3 to, float radius, Vector3 scale, const std::function<void(const Triangle&)>& visit) const
{
    const Vector3 a = Unscaled(from, scale), b = Unscaled(to, scale), thick = glm::abs(Unscaled(Vector3(radius), scale));
    TriangleVisit callback(visit, scale);
    const btVector3 box(thick.x, thick.y, thick.z);
    tree->performConvexcast(&callback, btVector3(a.x, a.y, a.z), btVector3(b.x, b.y, b.z), -box, box);
}

void TriangleTree::InBox(const Bounds& box, Vector3 scale, const std::function<void(const Triangle&)>& visit) const
{
    const Vector3 a = Unscaled(box.Min(), scale), b = Unscaled(box.Max(), scale), min = glm::min(a, b), max = glm::max(a, b);
    TriangleVisit callback(visit, scale);
    tree->processAllTriangles(&callback, btVector3(min.x, min.y, min.z), btVector3(max.x, max.y, max.z));
}

Vector2 TriangleTree::TextureCoordinate(int triangle, Vector3 weights) const
{
    if (textureCoordinates.size() != vertices.size())
        return Vector2(0);
    if (triangle < 0) { // mirrored: two of its corners were swapped
        triangle = ~triangle;
        std::swap(weights.y, weights.z);
    }
    Vector2 at(0);
    for (int i = 0; i < 3; ++i)
        at += textureCoordinates[indices[triangle * 3 + i]] * weights[i];
    return at;
}
}
