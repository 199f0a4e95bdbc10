#pragma once
#include "Camera.h"
#include "Gl.h"
#include "MeshStore.h"
#include "Renderer.h"

namespace engine {
class Projector;
class Theme;
struct DepthOfField;

// What all shaders of the level know; the same as in stage.glsl.
struct StageBlock {
    Matrix4 worldToClip, toShadow;
    Vector4 eye, toSun, sun, sky, ground, haze, hazeFrom;
    Vector4 canopyX{0}, canopyZ{0}; // none
    std::array<Vector4, 4> lampPlace, lampLight;
};

// Triangles of one material, ready for drawing.
struct Piece {
    const MeshOnCard* mesh = nullptr;
    uint32_t first = 0, count = 0, furry = 0; // furry: how many of them, at the start, can have fur
    const Material* material = nullptr;
    const PropertyBlock* block = nullptr;
    Matrix4 toWorld{1};
    int skin = -1; // number of its set of bones
    int layer = 0;
    unsigned words = 0;
    bool isMirrored = false, castsShadow = true, isSeen = true;
    float alpha = 1, distance = 0;
    float showsThrough = 0;    // metres; none: it is no sign
    bool isCharacters = false; // known where there are signs: these come before them
    Bounds bounds;

    bool IsClear() const { return alpha < .999f; }
    bool IsSign() const { return showsThrough > 0; }
    PropertyBlock::Value Read(std::string_view name) const; // the block's, or else the material's
};

// One picture of the level in the making.
class Stage {
public:
    static void Draw(Camera& camera);                         // into its target
    static inline void (*onPass)(const char* name) = nullptr; // for whoever measures: called when a part of the picture was ordered
    static void DrawAlone(const View& view, std::span<Renderer* const> renderers, Ref<RenderTexture> onto); // clear around them

    // Words that choose a shader's variant.
    enum Word : unsigned {
        Skin = 1,
        Plain = 2,
        Fur = 4,
        Textured = 8,
        Painted = 16,
        Lamps = 32,
        Glossy = 64,
        Clear = 128,
        Strands = 256,
        Canopy = 512,
        Sign = 1024
    };

    const View& Seen() const { return m_View; }
    std::span<const Piece> Pieces() const { return m_Pieces; }
    StageBlock& Block() { return m_Block; }
    void DrawPiece(const Piece& piece, Shader& shader, unsigned words) const;
    void DrawDepth(const Piece& piece, Shader& shader, const Matrix4& toPicture) const;

private:
    Stage(const View& view, const Theme& theme, std::span<Renderer* const> renderers);
    void Prepare();
    void DrawPlain(gl::Target onto, bool keepsClear);
    void DrawFull(gl::Target onto, bool keepsClear, const DepthOfField* blur, const DepthOfField* blurOfAll);
    void Collect();
    void Collect(MeshRenderer& renderer, bool isSeen);
    int AddBones(const SkinnedMeshRenderer& renderer);
    void SetLight();
    void SendBlock() const;
    void OrderPrograms() const;
    static void OrderHiddenPrograms(const View& view);
    float PixelsPerMetre(const Piece& piece) const;
    int FurLayers(const Piece& piece) const;
    void Place(const Piece& piece, const Shader::Program& program) const; // where it stands
    static void SolidState();                                             // what is nearer hides the rest
    void DrawSolid() const;
    void DrawSolid(bool characters) const;
    void DrawSigns() const;
    void DrawDepthOfSigns() const;
    void DrawFur() const;
    void DrawSky() const;
    void DrawProjected(const Projector& projector) const;
    void DrawClear() const;

    View m_View;
    const Theme& m_Theme;
    Ref<Texture> m_Canopy;
    bool m_IsPlain, m_HasSigns = false;
    bool m_IsAlone = false; // not in the level: only the theme lights it
    std::span<Renderer* const> m_Renderers;
    StageBlock m_Block;
    std::vector<Piece> m_Pieces;
    std::vector<Renderer*> m_SelfDrawn;
    std::vector<const Projector*> m_Projectors;
    std::vector<std::array<Matrix4, 64>> m_Bones;
};
}
