#pragma once
#include "Camera.h"
#include "Gl.h"
#include "GpuMesh.h"
#include "Renderer.h"

namespace engine {
class Projector;
class Theme;
struct DepthOfField;

// Uniforms that all shaders of the level share. Must match scene.glsl.
struct SceneBlock {
    Matrix4 worldToClip, toShadow;
    Vector4 eye, toSun, sun, sky, ground, haze, hazeFrom;
    Vector4 canopyX{0}, canopyZ{0}; // 0: no canopy
    std::array<Vector4, 4> lampPlace, lampLight;
};

// Triangles of one material, ready for drawing.
struct DrawItem {
    const GpuMesh* mesh = nullptr;
    uint32_t first = 0, count = 0, furry = 0; // indices; the first `furry` of them can have fur
    const Material* material = nullptr;
    const PropertyBlock* block = nullptr;
    Matrix4 toWorld{1};
    int skin = -1; // index in SceneRenderer::m_Bones; -1: no bones
    int layer = 0;
    unsigned features = 0;
    bool isMirrored = false, castsShadow = true, isVisible = true;
    float alpha = 1, distance = 0;
    float showsThrough = 0;   // metres, see Renderer; 0: not a sign
    bool isCharacter = false; // characters are drawn over signs; only set if there are signs
    Bounds bounds;

    bool IsTransparent() const { return alpha < .999f; }
    bool IsSign() const { return showsThrough > 0; }
    PropertyBlock::Value Read(std::string_view name) const; // the block's value, or else the material's
};

// Renders one image of the level.
class SceneRenderer {
public:
    static void Draw(Camera& camera);                         // into the camera's target
    static inline void (*onPass)(const char* name) = nullptr; // for benchmarks: called when the GPU has finished a pass
    // Draws only these renderers, on a transparent background.
    static void DrawAlone(const View& view, std::span<Renderer* const> renderers, Ref<RenderTexture> onto);

    // Flags that select a shader's variant.
    enum Feature : unsigned {
        Skin = 1,
        Plain = 2,
        Fur = 4,
        Textured = 8,
        Painted = 16,
        Lamps = 32,
        Glossy = 64,
        Transparent = 128,
        Strands = 256,
        Canopy = 512,
        Sign = 1024
    };

    const View& CameraView() const { return m_View; }
    std::span<const DrawItem> Items() const { return m_Items; }
    SceneBlock& Block() { return m_Block; }
    void DrawOne(const DrawItem& item, Shader& shader, unsigned features) const;
    void DrawDepth(const DrawItem& item, Shader& shader, const Matrix4& toPicture) const;

private:
    SceneRenderer(const View& view, const Theme& theme, std::span<Renderer* const> renderers);
    void Prepare();
    void DrawPlain(gl::Target onto, bool transparentBackground);
    void DrawFull(gl::Target onto, bool transparentBackground, const DepthOfField* blur, const DepthOfField* blurOfAll);
    void Collect();
    void Collect(MeshRenderer& renderer, bool isVisible);
    int AddBones(const SkinnedMeshRenderer& renderer);
    void SetLight();
    void SendBlock() const;
    void CompileShaders() const;
    static void CompileHiddenShaders(const View& view);
    float PixelsPerMetre(const DrawItem& item) const;
    int FurLayers(const DrawItem& item) const;
    void BindGeometry(const DrawItem& item, const Shader::Program& program) const; // binds the item's mesh, and its matrix or bones
    static void SolidState(); // OpenGL state for solid objects: depth test on, blending off
    void DrawSolid() const;
    void DrawSolid(bool characters) const;
    void DrawSigns() const;
    void DrawDepthOfSigns() const;
    void DrawFur() const;
    void DrawSky() const;
    void DrawProjected(const Projector& projector) const;
    void DrawTransparentItems() const;

    View m_View;
    const Theme& m_Theme;
    Ref<Texture> m_Canopy;
    bool m_IsPlain, m_HasSigns = false;
    bool m_IsAlone = false; // in DrawAlone: lit only by the theme, not by the level
    std::span<Renderer* const> m_Renderers;
    SceneBlock m_Block;
    std::vector<DrawItem> m_Items;
    std::vector<Renderer*> m_SelfDrawn;
    std::vector<const Projector*> m_Projectors;
    std::vector<std::array<Matrix4, 64>> m_Bones;
};
}
