#pragma once
#include "Mesh.h"

namespace engine {
class SolidText;

// One primitive of a blob mesh, placed in the model.
struct BlobPrimitive {
    enum class Kind { Egg, Limb, Box, Text } kind = Kind::Egg;
    Vector3 a, b;                    // egg: centre and radii; limb: both ends; box: b is its size
    float radius = 0, endRadius = 0; // limb: at its two ends; box: `radius` rounds its edges
    std::shared_ptr<const SolidText> text;
    Matrix4 matrix{1}; // from the primitive's local space to the model's

    float soft = .05f; // metres over which it blends into the primitives before it
    enum class Role { Solid, Second, Tint } role = Role::Solid;
    Color tint;
    int bone = -1; // the bone that moves it; -1: none
};

// A solid made of primitives that blend into each other. Its surface is a blob mesh.
class BlobMesher {
public:
    explicit BlobMesher(std::span<const BlobPrimitive> primitives);
    ~BlobMesher();

    // Adds the solid's surface to `mesh`: closed, with triangle edges about `cell` metres long.
    void AddSurfaceTo(Mesh& mesh, float cell) const;

    // Bone weights for a point: the nearer a bone's primitives, the greater its share. Meshes that touch must take their weights from the
    // same BlobMesher, or gaps open between them when the character moves.
    BoneWeights BoneWeightsAt(Vector3 position) const;

private:
    struct Primitive;
    class SurfaceNet;

    float BorderDistance(Vector3 position) const; // metres to the border of the second colour; negative inside it

    std::vector<Primitive> m_Solids, m_Seconds, m_Tints;
    std::vector<float> m_BlendDistances; // per bone: metres over which it blends with neighbouring bones
};
}
