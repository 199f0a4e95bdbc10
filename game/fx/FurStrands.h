#pragma once
#include "engine/data/Mesh.h"
#include "engine/render/Texture.h"

using namespace engine;

// Factors by which a vertex differs from the settings of the whole fur.
struct FurProperties {
    float stiffness = 1, friction = 1, pullForce = 1, gravity = 1;
    Vector2 extension{1, 1};
};

// A strand, which begins at an edge on the skin.
struct FurStrand {
    int root0 = 0, root1 = 0; // vertex indices of that edge
    Vector3 position;         // middle of the edge
    Vector3 direction;        // to the tip; zero for a degenerate triangle
};

// Coordinates of each vertex on its strand, for `FurStrands::uv`. The first function reads those that were stored when the mesh's shapes
// were generated, the second one the red and green vertex colours. If a mesh lacks one source, both functions use the other.
std::vector<Vector2> StrandCoordinates(const Mesh& fur);
std::vector<Vector2> StrandsByColor(const Mesh& fur, bool isInverted); // isInverted: green at the root

// What the simulation needs to know about each vertex of a fur mesh. It is computed once, from the shape of the strands and from the
// textures painted on the body below. Both meshes must be in the same space.
struct FurStrands {
    std::vector<int32_t> parents; // index of the next vertex towards the root; −1: it is a root itself
    std::vector<Vector2> uv;      // y: 0 at the root, 1 at the tip
    std::vector<FurProperties> properties;
    std::vector<Vector4> tints; // alpha 0: none

    // Textures painted on the body; each may be null. Their red, green and blue channels hold stiffness, friction and pull, or minimum
    // length, maximum length and gravity. Stiffness, pull and gravity are multiplied by ten.
    struct Body {
        Ref<Mesh> mesh;
        Ref<Texture> stiffnessFrictionPull, extensionGravity, tint;
    };

    FurStrands(Mesh& fur, const Body& body);
    // All vertices have the same properties. `rootsEnd` is the share of each strand that is fixed.
    FurStrands(Mesh& fur, std::vector<Vector2> uv, float rootsEnd);

    std::vector<FurStrand> GetFurStrands(const Mesh& fur) const;

    // Intersects the strand's line with a triangle, `t` metres from its start; negative: behind it. The barycentric weights are those of
    // the second, third and first corner.
    static bool Intersect(Vector3 p1, Vector3 p2, Vector3 p3, const FurStrand& line, Vector3& barycentric, float& t);

private:
    void CreateVertexParentBuffer(const Mesh& fur, float rootsEnd = 0);
    void ReadBodyTextures(const Body& body, const std::vector<FurStrand>& strands);
    void CopyFromRoots();
};
