#pragma once
// The graphics library, for this folder's .cpp files alone.
#include "Display.h"
#include "Graphics.h"
#include "Shader.h"
#include <epoxy/gl.h>

namespace engine {
struct View;

// What the driver made of a shader.
struct Shader::Program {
    struct Uniform {
        std::string name;
        int location = -1;
        unsigned type = 0;
        int unit = -1; // of a texture
    };
    struct Buffer {
        std::string name;
        int binding = 0;
    };
    unsigned id = 0;             // 0: it has mistakes
    std::vector<unsigned> parts; // until somebody has asked for it
    std::vector<Uniform> uniforms;
    std::vector<Buffer> buffers;

    int Location(std::string_view name) const; // -1 when it has none; the driver ignores that
    int Unit(std::string_view name) const;     // of a texture; -1 when it has none
    void Use() const;
    // Gives it all values that begin with "_": the block's before the material's. Linear: colours for the level's light.
    void Apply(const Material& material, const PropertyBlock* block, bool linear) const;

    void Apply(const PropertyBlock& values) const; // without a material

    void FindNames();
    ~Program();
};

namespace gl {
void Ready();      // opens a hidden window if there is none yet: called before anything is made on the card
void MakeShared(); // once for each window

// Where is drawn at the moment. Widths are real pixels, `size` is what places are given in.
struct Target {
    unsigned handle = 0;
    int width = 0, height = 0;
    Vector2 size{0};
    bool isLinear = false; // light, not screen colours
    bool hasDepth = false; // flat things may stand behind solid ones
    Ref<RenderTexture> texture;
};
const Target& CurrentTarget();
void SetTarget(const Target& target);
Target Picture(); // what the window shows

// Puts the present target back at the end of the block.
class KeepTarget {
public:
    KeepTarget() : m_Target(CurrentTarget()) {}
    ~KeepTarget() { SetTarget(m_Target); }
    KeepTarget(const KeepTarget&) = delete;

private:
    Target m_Target;
};

void DrawDebugLines(const View& view);
void OrderEffects();                                // what bursts or trails in the full picture
void DrawWhole();                                   // a triangle that covers the target; the shader's vertex part is "whole"
void BindTexture(int unit, const Texture* texture); // none: a white one
void BindNumber(int unit, unsigned texture, bool smooth = false);
}

Vector3 ToLinear(Color color);
}
