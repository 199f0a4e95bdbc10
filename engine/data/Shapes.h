#pragma once
#include "engine/core/Core.h"

namespace engine {
// One shape of a model, parsed from text such as `egg* .1 .5 .3 .03 .03 .02 turn 0 20 0`.
struct Shape {
    enum class Kind { Box, Egg, Limb, Lathe, Tube, Leaf, Slab, Text, Flat };
    struct Option {
        enum class Kind { At, Turn, Size, Around, On } kind;
        std::vector<float> numbers;
    };

    Kind kind = Kind::Box;
    std::vector<float> numbers;
    float endRadius = -1; // only for a tube that tapers
    std::string text;
    std::vector<Option> options; // in written order

    bool hasMirrorImage = false;
    float blobCell = 0;        // cell size of the blob mesh that it is part of; 0: it is a separate shape
    int blob = 0;              // shapes with the same number blend into one blob mesh
    float soft = -1;           // metres over which it blends into its blob mesh, or a flat's corners are rounded; below 0: not set
    float plump = 0;           // only for a flat: its height, which is also the width of its rounded edges
    bool isSecond = false;     // adds no volume: inside it, the blob mesh has the material's second colour
    std::optional<Color> tint; // adds no volume: tints the blob mesh, with a soft border
};

// The position of a shape, or of one of its copies, as options can create several.
struct ShapeInstance {
    Matrix4 matrix{1};
    std::optional<std::array<float, 6>> on; // six numbers of an egg: after the matrix was applied, z is measured from this egg's front
    bool isMirrored = false;                // applied last: x changes its sign
};

// Reads a list such as `melt .02, egg 0 0 0 .1 .1 .1, limb …`. The parameter `melt` is the cell size at the start of the list. `wrong` is
// called for every mistake; the rest of the list is still used.
std::vector<Shape> ReadShapes(std::string_view words, float melt, const std::function<void(std::string)>& wrong);
std::vector<ShapeInstance> InstancesOf(const Shape& shape);

// The triangles of one shape, relative to its own origin.
struct Surface {
    struct Vertex {
        Vector3 position, normal;
        Vector2 uv;                   // for an image on the surface
        float around = -1, along = 0; // see VertexLook
    };
    std::vector<Vertex> vertices;
    std::vector<uint32_t> triangles;
    // A hair or leaf that grows from its first point. Its `uv` also become the mesh's uv[1], with y from 0 at the root to 1 at the tip.
    bool isStrand = false;

    // Adds rows of equally many vertices, and the faces between them. The faces point towards cross(along a row, to the next row).
    void AddGrid(size_t columns, size_t rows, const std::function<Vertex(size_t column, size_t row)>& vertex);
};
Surface MakeSurface(const Shape& shape);

// The normal at a point after `bend` has deformed the surface around it.
template<class Bend>
Vector3 BentNormal(Vector3 position, Vector3 normal, const Bend& bend)
{
    const Vector3 side = Normalize(glm::cross(normal, std::abs(normal.x) < .7f ? Right : Up)), other = glm::cross(normal, side);
    const float step = 1e-3f;
    const Vector3 a = bend(position + side * step) - bend(position - side * step),
                  b = bend(position + other * step) - bend(position - other * step);
    return Normalize(glm::cross(a, b));
}

Surface MakeBox(Vector3 size, float edgeRadius, float bulge);
Surface MakeSlab(Vector2 size, float cornerRadius, float height, float edgeRadius); // its top is at y = 0
// A flat shape that faces up, with its corners in x and z. The whole outline must be visible from its centre. More `rings` inside the
// outline let it bend over a round shape.
Surface MakeFlat(std::span<const Vector2> corners, float soft, float plump = 0, int rings = 1);
Surface MakeEgg(Vector3 radii);
Surface MakeLimb(Vector3 from, Vector3 to, float fromRadius, float toRadius);
Surface MakeLathe(std::span<const Vector2> profile); // points of radius and height, from bottom to top
Surface MakeTube(std::span<const Vector3> path, float fromRadius, float toRadius);
Surface MakeLeaf(std::span<const Vector3> path, float width, float thickness);
}
