#pragma once
#include "ColliderShape.h"

class btBvhTriangleMeshShape;
class btTriangleIndexVertexArray;

namespace engine {
// The triangles of a mesh in a spatial search tree, shared by all colliders that use the mesh.
struct TriangleTree {
    explicit TriangleTree(Mesh& mesh);
    ~TriangleTree();
    static std::shared_ptr<const TriangleTree> Of(Mesh& mesh);

    struct Triangle {
        std::array<Vector3, 3> corners; // scaled; in reverse order if the scale mirrors the mesh
        int number;                     // index in the mesh, with all bits inverted if the scale mirrors it
    };
    // Visits the triangles near the line or inside the box. Both are given in the mesh's space after scaling it by `scale`.
    void AlongLine(Vector3 from, Vector3 to, float radius, Vector3 scale, const std::function<void(const Triangle&)>& visit) const;
    void InBox(const Bounds& box, Vector3 scale, const std::function<void(const Triangle&)>& visit) const;
    Vector2 TextureCoordinate(int triangle, Vector3 weights) const; // takes a Triangle's number, and weights of its corners

    std::vector<Vector3> vertices; // copies, because the mesh may be destroyed first
    std::vector<uint32_t> indices;
    std::vector<Vector2> textureCoordinates;
    std::unique_ptr<btTriangleIndexVertexArray> array;
    std::unique_ptr<btBvhTriangleMeshShape> tree;
};
}
