#pragma once
#include "Asset.h"

namespace engine {
class Skeleton;

// Up to four bones that carry a vertex; the shares sum to 1. Bones are numbered as in the mesh's skeleton.
struct BoneWeights {
    std::array<uint8_t, 4> bones{};
    std::array<float, 4> shares{1, 0, 0, 0};
};

// What drawing needs to know of a vertex beyond its place. The game never touches it.
struct VertexLook {
    Color tint;        // multiplies the material's colour
    float border = 1;  // metres to the border of the material's second colour; negative where that colour is
    float around = -1; // on round things: which part of the way round, 0 … 1; -1 where patterns are laid on flat, in metres
    float along = 0;   // on round things: how far along, in the same measure
    float height = 0;  // metres above the lowest point of its shape, for colours that fade upwards
};

// Triangles for drawing and for colliders. A front face abc has cross(b - a, c - a) as its normal.
//
// A mesh from a file is only known by its name until Prepare has made its triangles: melting a skin takes a tenth of a second. Scenes do
// that behind the loading cover; whoever else needs the triangles calls Prepare first, which does nothing the second time.
class Mesh : public Asset {
public:
    std::vector<Vector3> vertices, normals; // at rest: patterns and fur are laid out by these places
    std::array<std::vector<Vector2>, 4> uv; // the first: a picture laid on it, 0 … 1, upright when seen from its front
    std::vector<Color> colors;              // the game's own (height maps of characters)
    std::vector<uint32_t> triangles;        // three vertices each
    std::vector<VertexLook> looks;

    // A skin that follows bones. Bone b moves a vertex by: its pose · bindPoses[b].
    Ref<Skeleton> skeleton;
    std::vector<BoneWeights> weights;
    std::vector<Matrix4> bindPoses;

    // The triangles of one material: `count` numbers in `triangles` from `first` on.
    struct Part {
        std::string material;
        uint32_t first = 0, count = 0;
    };
    std::vector<Part> parts;

    uint32_t version = 0; // raise it after changing a mesh that may have been drawn or collided with

    std::function<void(Mesh&)> recipe; // fills an empty mesh
    void Prepare() override;

    // The triangles that colliders take: equally fine on all machines, or balls would bounce differently where pictures are coarse.
    Mesh& Solid();

    Bounds LocalBounds() const;

    // How finely all shapes are made. Set once, before the first mesh: machines without a graphics card use half.
    static inline float fineness = 1;

private:
    std::shared_ptr<Mesh> m_Solid; // none: it is solid itself
};
}
