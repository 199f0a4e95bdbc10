#pragma once
#include "engine/core/Maths.h"
#include "Material.h"

namespace engine {
// A rectangle with a part of a texture. What `shape` and `more` mean depends on the shader.
struct Quad {
    std::array<Vector3, 4> corners; // lower left, upper left, upper right, lower right
    Rect part{0, 0, 1, 1};          // of the texture, from its lower left corner
    Color lower, upper;             // colours of the lower and upper edge
    Vector4 shape{0}, more{0};

    Quad() = default;
    explicit Quad(Rect place, Color color = {}); // y up
};

// 2D drawing. Positions are pixels of the target, y down from the upper left corner, unless a matrix is given.
struct Graphics {
    static void SetTarget(Ref<RenderTexture> target); // null: the window's image
    static Ref<RenderTexture> Target();
    static Vector2 TargetSize(); // 1920 × 1080 for the television's image, whatever its real resolution

    // Copies all of one texture to all of another (null: the window's image), with the material's shader if there is one.
    static void Copy(Ref<Texture> from, Ref<RenderTexture> to, Ref<Material> material = {});
    static void DrawTexture(Rect place, Ref<Texture> texture, Rect part = {0, 0, 1, 1}, Color tint = {}, Ref<Material> material = {});
    // Draws all quads in one draw call. Later quads cover earlier ones. The texture is the material's "_MainTex".
    static void DrawQuads(std::span<const Quad> quads, Ref<Material> material);
    static void DrawQuads(std::span<const Quad> quads, Ref<Material> material, const Matrix4& toClip);

    static Matrix4 PixelsDown(), PixelsUp();         // target pixels to clip space; y down from the top, y up from the bottom
    static void SetClip(std::optional<Rect> pixels); // y down; nothing outside is drawn

    static void Wait(); // until the GPU has finished all drawing: for measurements

    static void DebugLine(Vector3 from, Vector3 to, Color color = {}, float seconds = 0);
};
}
