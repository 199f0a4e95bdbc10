#pragma once
// OpenGL, for the renderer's own files only.
#include "Display.h"
#include "Graphics.h"
#include "Shader.h"
#include <epoxy/gl.h>

namespace engine {
struct View;

// A compiled shader.
struct Shader::Program {
    struct Uniform {
        std::string name;
        int location = -1;
        unsigned type = 0;
        int unit = -1; // texture unit
    };
    struct Buffer {
        std::string name;
        int binding = 0;
    };
    unsigned id = 0;             // 0: it has errors
    std::vector<unsigned> parts; // shader objects, until Compiled() is first called
    std::vector<Uniform> uniforms;
    std::vector<Buffer> buffers;

    int Location(std::string_view name) const; // -1: no such uniform; OpenGL ignores values set there
    int Unit(std::string_view name) const;     // texture unit; -1: no such texture
    void Use() const;
    // Sets all buffers, and all uniforms that begin with "_". Values of the block override the material's. linear: converts sRGB colours.
    void Apply(const Material& material, const PropertyBlock* block, bool linear) const;

    void Apply(const PropertyBlock& values) const; // without a material

    void FindNames();
    ~Program();
};

namespace gl {
void EnsureContext();         // call before creating anything on the GPU: opens a hidden window if none is open
void CreateSharedResources(); // creates the buffers and samplers that all drawing shares: call once per window

// A render target. `width` and `height` are real pixels; drawing positions range from 0 to `size`.
struct Target {
    unsigned handle = 0;
    int width = 0, height = 0;
    Vector2 size{0};
    bool isLinear = false; // stores linear light, not sRGB
    bool hasDepth = false; // solid objects can hide quads
    Ref<RenderTexture> texture;
};
const Target& CurrentTarget();
void SetTarget(const Target& target);
Target WindowTarget(); // the image that the window shows

// Restores the current target at the end of the scope.
class TargetRestorer {
public:
    TargetRestorer() : m_Target(CurrentTarget()) {}
    ~TargetRestorer() { SetTarget(m_Target); }
    TargetRestorer(const TargetRestorer&) = delete;

private:
    Target m_Target;
};

void DrawDebugLines(const View& view);
void CompileEffectShaders(); // starts compiling the shaders of particles, trails and lines, for Full quality
void DrawFullScreen();       // a triangle that covers the target; the shader must place its corners, as fullscreen.glsl does
void BindTexture(int unit, const Texture* texture); // null: a white texture
void BindTextureName(int unit, unsigned texture, bool smooth = false);
}

Vector3 ToLinear(Color color);
}
