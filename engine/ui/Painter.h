#pragma once
#include "engine/render/Graphics.h"
#include "Look.h"

namespace engine {
// The pose of an object on a canvas, and what it inherits from its parents.
struct DrawContext {
    // In the canvas's world space: position of the pivot, and the object's axes, each with the length of one of its units.
    Vector3 origin{0}, right{1, 0, 0}, up{0, 1, 0}, forward{0, 0, 1};
    Rect area;              // relative to the pivot
    bool isUpright = false; // known to be unrotated, like nearly all objects: allows faster code
    float alpha = 1;
    bool blocksPointer = true;
    Color surface;           // colour of the graphic behind it
    bool hasSurface = false; // false: only the canvas's backdrop is behind it
    bool deepOutlines = false;
    std::optional<Rect> clip; // in the canvas's world space; nothing outside is drawn or can be pressed

    Vector3 Point(float x, float y) const { return origin + right * x + up * y; }
    // Converts a rectangle relative to the pivot into world corners, in the order of Quad::corners.
    void WriteCorners(std::array<Vector3, 4>& corners, const Rect& place) const
    {
        if (isUpright) {
            const float x = origin.x + right.x * place.x, beyond = x + right.x * place.width;
            const float y = origin.y + up.y * place.y, above = y + up.y * place.height;
            corners = {Vector3(x, y, origin.z), {x, above, origin.z}, {beyond, above, origin.z}, {beyond, y, origin.z}};
            return;
        }
        const Vector3 corner = Point(place.x, place.y), along = right * place.width, upwards = up * place.height;
        corners = {corner, corner + upwards, corner + upwards + along, corner + along};
    }
};

// Collects the quads of a frame in drawing order, and sends them to the GPU in as few draw calls as that order allows.
class Painter {
public:
    enum class Kind { Plain, Box, Below, Shadow, Line, Ring, Glyph, Picture, Dial, Rays, Count }; // each has its own small shader

    // Shapes. `place` is relative to the object's pivot; `lower` and `upper` are the colours at its bottom and top edge.
    void Box(const DrawContext& context, const Rect& place, float radius, Color lower, Color upper);
    // The visible edge below a face.
    void Lip(const DrawContext& context, const Rect& face, float radius, float depth, Color lower, Color upper);
    // White, on the upper `share` of the shape.
    void Gloss(const DrawContext& context, const Rect& shape, float radius, float share, float alpha);
    void Shadow(const DrawContext& context, const Rect& face, float radius, float lip, float drop, float blur, Color color);
    void Line(const DrawContext& context, const Rect& place, float radius, float width, Color color);
    void Ring(const DrawContext& context, const Rect& place, float width, float rim, float fill, Color color);
    void Rays(const DrawContext& context, Vector2 focus, Color lower, Color upper);
    void Picture(const DrawContext& context, const Rect& place, Ref<Texture> texture, const Rect& part, float radius, Color color,
                 float dial = 1);

    // Reserves quads for letters, which GlyphPainter fills.
    std::span<Quad> Glyphs(const DrawContext& context, size_t count);

    void Clear();
    void Draw(const Matrix4& toClip);
    size_t QuadCount() const { return m_Count; }

private:
    struct Batch {
        Kind kind = Kind::Plain;
        Texture* texture = nullptr; // valid for this frame
        size_t first = 0;
        std::optional<Rect> clip;
    };
    // The returned quads still hold old values: the caller must write every field that their shader reads.
    Quad* Add(Kind kind, const DrawContext& context, Texture* texture, size_t count);
    Quad& Add(Kind kind, const DrawContext& context, const Rect& place, Texture* texture = nullptr)
    {
        Quad& quad = *Add(kind, context, texture, 1);
        context.WriteCorners(quad.corners, place);
        return quad;
    }

    std::vector<Quad> m_Quads; // only the first m_Count are in use
    size_t m_Count = 0;
    std::vector<Batch> m_Batches;
    Ref<Texture> m_GlyphAtlas;
};
}
