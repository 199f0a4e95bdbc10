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
    Color surface;           // the colour of what it stands on
    bool hasSurface = false; // else it stands on the canvas's backdrop
    bool deepOutlines = false;
    std::optional<Rect> clip; // in the canvas's world; nothing outside is seen or hit

    Vector3 Point(float x, float y) const { return origin + right * x + up * y; }
    // The corners of something in the area, as quads have them.
    void Place(std::array<Vector3, 4>& corners, const Rect& place) const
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

    // Room for letters, to be filled by Ink.
    std::span<Quad> Letters(const Sight& sight, size_t count);

    void Clear();
    void Draw(const Matrix4& toClip);
    size_t QuadCount() const { return m_Count; }

private:
    struct Batch {
        Kind kind = Kind::Plain;
        Texture* texture = nullptr; // lives as long as the frame
        size_t first = 0;
        std::optional<Rect> clip;
    };
    // Quads are used again as they are: whoever adds some writes all that their shader reads.
    Quad* Add(Kind kind, const Sight& sight, Texture* texture, size_t count);
    Quad& Add(Kind kind, const Sight& sight, const Rect& place, Texture* texture = nullptr)
    {
        Quad& quad = *Add(kind, sight, texture, 1);
        sight.Place(quad.corners, place);
        return quad;
    }

    std::vector<Quad> m_Quads; // the first m_Count of them
    size_t m_Count = 0;
    std::vector<Batch> m_Batches;
    Ref<Texture> m_Letters;
};
}
