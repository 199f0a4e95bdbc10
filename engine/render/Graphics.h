#pragma once
#include "engine/core/Maths.h"
#include "Material.h"

namespace engine {
// A flat piece of a picture. What the shader makes of its numbers is the shader's business.
struct Quad {
    std::array<Vector3, 4> corners; // lower left, upper left, upper right, lower right
    Rect part{0, 0, 1, 1};          // of the texture, from its lower left corner
    Color lower, upper;             // colours of its edges
    Vector4 shape{0}, more{0};

    Quad() = default;
    explicit Quad(Rect place, Color color = {}); // y up
};

// Draws flat things. Places are pixels of the target, y down from the upper left corner, unless a matrix says otherwise.
struct Graphics {
    static void SetTarget(Ref<RenderTexture> target); // none: the picture itself
    static Ref<RenderTexture> Target();
    static Vector2 TargetSize(); // the television's picture is 1920 × 1080, however fine it is drawn

    // All of one picture into all of another (none: the picture itself), through the material if there is one.
    static void Copy(Ref<Texture> from, Ref<RenderTexture> to, Ref<Material> material = {});
    static void DrawTexture(Rect place, Ref<Texture> texture, Rect part = {0, 0, 1, 1}, Color tint = {}, Ref<Material> material = {});
    // One call to the driver; later ones cover earlier ones. The material's texture is "_MainTex".
    static void DrawQuads(std::span<const Quad> quads, Ref<Material> material);
    static void DrawQuads(std::span<const Quad> quads, Ref<Material> material, const Matrix4& toClip);

    static Matrix4 PixelsDown(), PixelsUp();         // of the target, y from the upper or lower left corner
    static void SetClip(std::optional<Rect> pixels); // y down; nothing outside is drawn

    static void Wait(); // until the card has drawn all that was ordered: for measuring

    static void DebugLine(Vector3 from, Vector3 to, Color color = {}, float seconds = 0);
};
}
