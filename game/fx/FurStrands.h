#pragma once
#include "engine/data/Mesh.h"
#include "engine/render/Texture.h"

using namespace engine;

// How one vertex differs from the rest of the fur: factors.
struct FurProperties {
    float stiffness = 1, friction = 1, pullForce = 1, gravity = 1;
    Vector2 extension{1, 1};
};

// Begins at an edge on the skin.
struct FurStrand {
    int root0 = 0, root1 = 0; // vertices
    Vector3 position;         // between them
    Vector3 direction;        // to the tip; zero on a triangle without size
};

// Where each vertex is on its strand, as `FurStrands::uv`: as its shapes have grown, or by its colours, red and green.
std::vector<Vector2> StrandCoordinates(const Mesh& fur);
std::vector<Vector2> StrandsByColor(const Mesh& fur,
                                    bool isInverted); // green at the root. A mesh without colours: as its shapes have grown

// What the simulation needs to know of each vertex of a fur mesh. It is worked out once, from how the mesh grows and from what is painted
// on the body below it. Both meshes are in the same space.
struct FurStrands {
    std::vector<int32_t> parents; // the next vertex towards the root; −1: it is one
    std::vector<Vector2> uv;      // y: 0 at the root, 1 at the tip
    std::vector<FurProperties> properties;
    std::vector<Vector4> tints; // alpha 0: none

    // Painted on the body, each may be missing. Red, green, blue: stiffness, friction, pull; least and most length, gravity. Stiffness,
    // pull and gravity count ten times.
    struct Body {
        Ref<Mesh> mesh;
        Ref<Texture> stiffnessFrictionPull, extensionGravity, tint;
    };

    FurStrands(Mesh& fur, const Body& body);
    FurStrands(Mesh& fur, std::vector<Vector2> uv, float rootsEnd); // all alike; up to there, in parts of their length, they are roots

    std::vector<FurStrand> GetFurStrands(const Mesh& fur) const;

    // Where the strand's line meets a triangle, `t` metres on; also behind it. The weights are those of the second, third and first corner.
    static bool Intersect(Vector3 p1, Vector3 p2, Vector3 p3, const FurStrand& line, Vector3& barycentric, float& t);

private:
    void CreateVertexParentBuffer(const Mesh& fur, float rootsEnd = 0);
    void TakeFrom(const Body& body, const std::vector<FurStrand>& strands);
    void PassOn();
};
