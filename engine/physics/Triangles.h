#pragma once
#include "Form.h"

class btBvhTriangleMeshShape;
class btTriangleIndexVertexArray;

namespace engine {
// The triangles of a mesh, sorted by place. Shared by all colliders that have it.
struct TriangleTree {
    explicit TriangleTree(Mesh& mesh);
    ~TriangleTree();
    static std::shared_ptr<const TriangleTree> Of(Mesh& mesh);

    struct Triangle {
        std::array<Vector3, 3> corners; // stretched; turned round when the stretch mirrors
        int number;
    };
    // Those near the line or inside the box, both in the mesh's stretched frame.
    void AlongLine(Vector3 from, Vector3 to, float radius, Vector3 stretch, const std::function<void(const Triangle&)>& visit) const;
    void InBox(const Bounds& box, Vector3 stretch, const std::function<void(const Triangle&)>& visit) const;
    Vector2 TextureCoordinate(int triangle, Vector3 weights) const; // of the corners, in the mesh's own order

    std::vector<Vector3> vertices; // copies: the mesh may go first
    std::vector<uint32_t> indices;
    std::vector<Vector2> textureCoordinates;
    std::unique_ptr<btTriangleIndexVertexArray> array;
    std::unique_ptr<btBvhTriangleMeshShape> tree;
};
}
