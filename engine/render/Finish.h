#pragma once
#include "Gl.h"
#include "Post.h"
#include "Stage.h"

namespace engine {
// A texture that the engine draws on itself.
struct Sheet {
    unsigned texture = 0, target = 0;
    unsigned deep = 0; // a second target with depth: a depth texture must not be read while it is part of the target
    int width = 0, height = 0;

    void Make(int width, int height, unsigned format, unsigned depth = 0); // format 0: depth alone
    void Drop();
    void Use(bool withDepth = false) const; // as the present target, in light
};

// What happens to the picture after the solid things: corner shade, blur, transparent things, glow, colour.
class Finish {
public:
    static Finish& For(int width, int height); // buffers are kept for each size

    void Begin();                                       // solid things and sky follow
    void Shade(const Stage& stage, const Theme& theme); // corners get darker
    void Blur(const Stage& stage, const DepthOfField& blur);
    void BeginClear();                                    // transparent things follow
    void End(const Stage& stage, const gl::Target& onto); // glow, colours

    ~Finish();

private:
    Finish(int width, int height);

    int m_Width, m_Height;
    unsigned m_Smooth = 0, m_SmoothColor = 0, m_SmoothDepth = 0; // four samples a pixel
    unsigned m_Depth = 0;
    Sheet m_One, m_Other; // the picture moves between them
    Sheet* m_Now = &m_One;
    Sheet* m_Next = &m_Other;
    Sheet m_Corners, m_SoftCorners, m_Spread, m_Blurred;
    std::vector<Sheet> m_Glow; // each half as large as the one before
};
}
