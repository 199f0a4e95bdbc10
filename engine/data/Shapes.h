#pragma once
#include "engine/core/Core.h"

namespace engine {
// One shape of a model, as its line says: `egg* .1 .5 .3 .03 .03 .02 turn 0 20 0`.
struct Shape {
    enum class Kind { Box, Egg, Limb, Lathe, Tube, Leaf, Slab, Text, Flat };
    struct Option {
        enum class Kind { At, Turn, Size, Around, On } kind;
        std::vector<float> numbers;
    };

    Kind kind = Kind::Box;
    std::vector<float> numbers;
    float endRadius = -1; // of a tube that tapers
    std::string text;
    std::vector<Option> options; // in written order

    bool hasMirrorImage = false;
    float melt = 0;            // the cell size of the skin that it flows into; 0: it stands for itself
    int skin = 0;              // shapes with the same number flow together
    float soft = -1;           // metres over which it flows, or over which a flat's corners are rounded; below 0: not said
    float plump = 0;           // of a flat: its height, with rounded edges as wide
    bool isSecond = false;     // adds nothing: inside it the skin has the material's second colour
    std::optional<Color> tint; // adds nothing: colours the skin softly
};

// Where a shape stands; options may make several copies of it.
struct ShapePlace {
    Matrix4 matrix{1};
    std::optional<std::array<float, 6>> on; // after the matrix: z counts from the front of this egg
    bool isMirrored = false;                // after all else, x changes its sign
};

// Reads a list such as `melt .02, egg 0 0 0 .1 .1 .1, limb …`; `melt` is what holds at its start. `wrong` hears of every mistake; the rest
// of the list is still used.
std::vector<Shape> ReadShapes(std::string_view words, float melt, const std::function<void(std::string)>& wrong);
std::vector<ShapePlace> PlacesOf(const Shape& shape);

// The triangles of one shape about its own origin.
struct Surface {
    struct Vertex {
        Vector3 place, normal;
        Vector2 uv;                   // a picture laid on it
        float around = -1, along = 0; // see VertexLook
    };
    std::vector<Vertex> vertices;
    std::vector<uint32_t> triangles;
    bool isStrand = false; // grows from its first point: a hair, a leaf. Its places are the mesh's second coordinates, with y from 0 to 1

    // Rows of equally many vertices, with faces between them that look to the side of cross(along a row, to the next row).
    void AddGrid(size_t columns, size_t rows, const std::function<Vertex(size_t column, size_t row)>& vertex);
};
Surface MakeSurface(const Shape& shape);

// The normal at a place after `bend` has moved the surface around it.
template<class Bend>
Vector3 BentNormal(Vector3 place, Vector3 normal, const Bend& bend)
{
    const Vector3 side = Normalize(glm::cross(normal, std::abs(normal.x) < .7f ? Right : Up)), other = glm::cross(normal, side);
    const float step = 1e-3f;
    const Vector3 a = bend(place + side * step) - bend(place - side * step), b = bend(place + other * step) - bend(place - other * step);
    return Normalize(glm::cross(a, b));
}

Surface MakeBox(Vector3 size, float edgeRadius, float puff);
Surface MakeSlab(Vector2 size, float cornerRadius, float height, float edgeRadius); // its top at 0
// Corners are x and z; it looks up. All of its outline must be seen from its middle. Rings inside let it bend over something round.
Surface MakeFlat(std::span<const Vector2> corners, float soft, float plump = 0, int rings = 1);
Surface MakeEgg(Vector3 radii);
Surface MakeLimb(Vector3 from, Vector3 to, float fromRadius, float toRadius);
Surface MakeLathe(std::span<const Vector2> profile); // radius and height, from below to the top
Surface MakeTube(std::span<const Vector3> path, float fromRadius, float toRadius);
Surface MakeLeaf(std::span<const Vector3> path, float width, float thickness);
}
