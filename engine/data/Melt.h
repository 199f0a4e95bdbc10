#pragma once
#include "Mesh.h"

namespace engine {
class Letters;

// One primitive of a blob mesh, placed in the model.
struct Drop {
    enum class Kind { Egg, Limb, Box, Letters } kind = Kind::Egg;
    Vector3 a, b;                    // egg: centre and radii; limb: both ends; box: b is its size
    float radius = 0, endRadius = 0; // limb: at its two ends; box: `radius` rounds its edges
    std::shared_ptr<const Letters> letters;
    Matrix4 matrix{1}; // from the drop's local space to the model's

    float soft = .05f; // metres over which it blends into the drops before it
    enum class Role { Solid, Second, Tint } role = Role::Solid;
    Color tint;
    int bone = -1; // the bone that moves it; -1: none
};

// A solid made of drops that blend into each other. Its surface is a blob mesh.
class Melt {
public:
    explicit Melt(std::span<const Drop> drops);
    ~Melt();

    // Adds the solid's surface to `mesh`: closed, with triangle edges about `cell` metres long.
    void AddSkinTo(Mesh& mesh, float cell) const;

    // Bone weights for a point: the nearer a bone's drops, the greater its share. Meshes that touch must take their weights from the same
    // Melt, or gaps open between them when the character moves.
    BoneWeights CarriersOf(Vector3 place) const;

private:
    struct Piece;
    class Net;

    float Border(Vector3 place) const; // metres to the border of the second colour; negative inside it

    std::vector<Piece> m_Solids, m_Seconds, m_Tints;
    std::vector<float> m_Passages; // per bone: metres over which it blends with neighbouring bones
};
}
