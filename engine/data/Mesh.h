#pragma once
#include "Asset.h"

namespace engine {
class Skeleton;

// Up to four bones that move a vertex, as indices into the mesh's skeleton. The shares sum to 1.
struct BoneWeights {
    std::array<uint8_t, 4> bones{};
    std::array<float, 4> shares{1, 0, 0, 0};
};

// Vertex data that only rendering uses. Game code never touches it.
struct VertexLook {
    Color tint;        // multiplies the material's colour
    float border = 1;  // metres to the border of the material's second colour; negative inside that colour
    float around = -1; // round shapes: fraction of the way around, 0 … 1; -1: patterns are projected flat, in metres
    float along = 0;   // round shapes: distance along the shape, in circumferences
    float height = 0;  // metres above the lowest point of its shape, for colours that fade upwards
};

// Triangles for drawing and for colliders. A front face abc has cross(b - a, c - a) as its normal.
//
// A mesh from a file has no triangles until Prepare creates them, as a blob mesh can take a tenth of a second. Scenes call Prepare behind
// the loading cover. Other code that needs the triangles must call it first; calling it again does nothing.
class Mesh : public Asset {
public:
    std::vector<Vector3> vertices, normals; // in the rest pose; they also determine the layout of patterns and fur
    std::array<std::vector<Vector2>, 4> uv; // uv[0]: for an image on the surface, 0 … 1, upright when seen from the front
    std::vector<Color> colors;              // only for game code (height maps of characters)
    std::vector<uint32_t> triangles;        // three vertex indices each
    std::vector<VertexLook> looks;

    // Only for skinned meshes. Bone b transforms a vertex by: pose of b · bindPoses[b].
    Ref<Skeleton> skeleton;
    std::vector<BoneWeights> weights;
    std::vector<Matrix4> bindPoses;

    // The triangles of one material: `count` indices in `triangles`, starting at `first`.
    struct Part {
        std::string material;
        uint32_t first = 0, count = 0;
    };
    std::vector<Part> parts;

    uint32_t version = 0; // raise it after changing a mesh that may have been drawn or collided with

    std::function<void(Mesh&)> recipe; // fills an empty mesh
    void Prepare() override;

    // The mesh for colliders. Its detail is the same on all machines, or balls would bounce differently where rendered meshes are coarser.
    Mesh& ColliderMesh();

    Bounds LocalBounds() const;

    // Level of detail of all shapes; 1 is full detail. Set it once, before the first mesh is made. Machines without a GPU use .5.
    static inline float levelOfDetail = 1;

private:
    std::shared_ptr<Mesh> m_ColliderMesh; // null: not made yet, or colliders use this mesh itself
};
}
