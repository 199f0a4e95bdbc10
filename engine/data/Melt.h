#pragma once
#include "Mesh.h"

namespace engine {
class Letters;

// A piece of a melted skin, as it stands in the model.
struct Drop {
    enum class Kind { Egg, Limb, Box, Letters } kind = Kind::Egg;
    Vector3 a, b;                    // egg: middle, radii; limb: both ends; box: b is its size
    float radius = 0, endRadius = 0; // limb: at both ends; box: of its edges
    std::shared_ptr<const Letters> letters;
    Matrix4 matrix{1}; // puts it in place

    float soft = .05f; // flows into what was there before it over so many metres
    enum class Role { Solid, Second, Tint } role = Role::Solid;
    Color tint;
    int bone = -1; // that carries it
};

// A solid made of drops that flow into each other.
class Melt {
public:
    explicit Melt(std::span<const Drop> drops);
    ~Melt();

    // Covers it with a closed skin of triangles with edges about as long as `cell`.
    void AddSkinTo(Mesh& mesh, float cell) const;

    // Which bones carry a place, by how near their drops are. Skins that meet must ask the same melt, or they come apart when they move.
    BoneWeights CarriersOf(Vector3 place) const;

private:
    struct Piece;
    class Net;

    float Border(Vector3 place) const; // metres to the second colour; negative in it

    std::vector<Piece> m_Solids, m_Seconds, m_Tints;
    std::vector<float> m_Passages; // of each bone: over so many metres it takes over from its neighbours
};
}
