#pragma once
#include "engine/render/Graphics.h"
#include "Look.h"

namespace engine {
// Where a thing stands, and what all above it hand down.
struct Sight {
    Vector3 origin{0}, right{1, 0, 0}, up{0, 1, 0}, forward{0, 0, 1}; // of its pivot, in the canvas's world; as long as a unit is there
    Rect area;                                                        // from there
    bool isUpright = false;                                           // neither turned nor tilted, as nearly everything: quicker
    float alpha = 1;
    bool blocksPointer = true;
    Tones surface;
    bool hasSurface = false; // else it stands on the canvas's backdrop
    bool deepOutlines = false;
    std::optional<Rect> clip; // in the canvas's world; nothing outside is seen or hit

    Vector3 Point(float x, float y) const { return origin + right * x + up * y; }
};

// Collects the flat pieces of a frame in the order of drawing, and gives them to the graphics card in as few calls as that order allows.
class Painter {
public:
    enum class Kind { Plain, Box, Below, Shadow, Line, Ring, Letter, Picture, Dial, Rays, Count }; // a small shader for each

    // Shapes. `place` lies in the thing's own area; colours are those of its lower and upper edge.
    void Box(const Sight& sight, const Rect& place, float radius, Color lower, Color upper);
    void Lip(const Sight& sight, const Rect& face, float radius, float depth, Color lower, Color upper); // below a face
    void Gloss(const Sight& sight, const Rect& shape, float radius, float share, float alpha);           // white, on this upper share of it
    void Shadow(const Sight& sight, const Rect& face, float radius, float lip, float drop, float blur, Color color);
    void Line(const Sight& sight, const Rect& place, float radius, float width, Color color);
    void Ring(const Sight& sight, const Rect& place, float width, float rim, float fill, Color color);
    void Rays(const Sight& sight, Vector2 focus, Color lower, Color upper);
    void Picture(const Sight& sight, const Rect& place, Ref<Texture> texture, const Rect& part, float radius, Color color, float dial = 1);

    // Letters: all of them in one call, each with its own edge. `edge` is how far from the outline, in the atlas's measure, and `soft` how
    // wide the edge fades.
    void Letter(const Sight& sight, const Rect& place, const Rect& part, float edge, const Color& lower, const Color& upper, float soft = 0)
    {
        Quad& quad = Add(Kind::Letter, sight, place, m_Letters.Get());
        quad.part = part;
        quad.shape.x = edge;
        quad.shape.y = soft;
        quad.lower = lower;
        quad.upper = upper;
        Fade(quad, sight.alpha);
    }

    void Clear();
    void Draw(const Matrix4& toClip, bool isInLevel);
    size_t QuadCount() const { return m_Count; }

private:
    struct Batch {
        Kind kind = Kind::Plain;
        Texture* texture = nullptr; // lives as long as the frame
        size_t first = 0;
        std::optional<Rect> clip;
    };
    // Quads are used again as they are: whoever adds one writes all that its shader reads.
    Quad& Add(Kind kind, const Sight& sight, const Rect& place, Texture* texture = nullptr)
    {
        if (m_Batches.empty() || m_Batches.back().kind != kind || m_Batches.back().texture != texture ||
            m_Batches.back().clip != sight.clip)
            Begin(kind, sight, texture);
        if (m_Count == m_Quads.size())
            m_Quads.resize(std::max<size_t>(1024, m_Count * 2));
        Quad& quad = m_Quads[m_Count++];
        if (sight.isUpright) {
            const float left = sight.origin.x + sight.right.x * place.x, right = left + sight.right.x * place.width;
            const float low = sight.origin.y + sight.up.y * place.y, high = low + sight.up.y * place.height, depth = sight.origin.z;
            quad.corners = {Vector3(left, low, depth), {left, high, depth}, {right, high, depth}, {right, low, depth}};
            return quad;
        }
        const Vector3 corner = sight.Point(place.x, place.y), along = sight.right * place.width, up = sight.up * place.height;
        quad.corners = {corner, corner + up, corner + up + along, corner + along};
        return quad;
    }
    void Begin(Kind kind, const Sight& sight, Texture* texture);
    static void Fade(Quad& quad, float alpha)
    {
        quad.lower.a *= alpha;
        quad.upper.a *= alpha;
    }

    std::vector<Quad> m_Quads; // the first m_Count of them
    size_t m_Count = 0;
    std::vector<Batch> m_Batches;
    Ref<Texture> m_Letters;
};
}
