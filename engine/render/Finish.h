#pragma once
#include "Gl.h"
#include "Post.h"
#include "Stage.h"

namespace engine {
// A texture that the renderer uses internally as a render target.
struct Sheet {
    unsigned texture = 0, target = 0;
    unsigned deep = 0; // second framebuffer, with depth: a depth texture must not be read while it is attached
    int width = 0, height = 0;

    void Make(int width, int height, unsigned format, unsigned depth = 0); // format 0: depth only
    void Drop();
    void Use(bool withDepth = false) const; // makes it the current target, with linear colours
};

// Everything after the solid objects: ambient occlusion, depth of field, transparent objects, glow, tone mapping.
class Finish {
public:
    static Finish& For(int width, int height); // keeps the buffers of the sizes used last

    void Begin();                                       // then draw solid objects and the sky
    void Shade(const Stage& stage, const Theme& theme); // ambient occlusion: darkens corners
    void Blur(const Stage& stage, const DepthOfField& blur);
    void BeginClear();                                    // then draw transparent objects
    void End(const Stage& stage, const gl::Target& onto); // glow, tone mapping

    ~Finish();

private:
    Finish(int width, int height);

    int m_Width, m_Height;
    unsigned m_Smooth = 0, m_SmoothColor = 0, m_SmoothDepth = 0; // multisampled: four samples per pixel
    unsigned m_Depth = 0;
    Sheet m_One, m_Other; // a step reads the image from one and writes it to the other
    Sheet* m_Now = &m_One;
    Sheet* m_Next = &m_Other;
    Sheet m_Corners, m_SoftCorners, m_Spread, m_Blurred;
    std::vector<Sheet> m_Glow; // each half as large as the one before
};
}
