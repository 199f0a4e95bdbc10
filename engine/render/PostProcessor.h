#pragma once
#include "Gl.h"
#include "Post.h"
#include "SceneRenderer.h"

namespace engine {
// A texture that the renderer uses internally as a render target.
struct Framebuffer {
    unsigned texture = 0, target = 0;
    unsigned targetWithDepth = 0; // second framebuffer, with depth: a depth texture must not be read while it is attached
    int width = 0, height = 0;

    void Make(int width, int height, unsigned format, unsigned depth = 0); // format 0: depth only
    void Delete();
    void Use(bool withDepth = false) const; // makes it the current target, with linear colours
};

// Everything after the solid objects: ambient occlusion, depth of field, transparent objects, glow, tone mapping.
class PostProcessor {
public:
    static PostProcessor& For(int width, int height); // keeps the buffers of the sizes used last

    void Begin();                                                        // call before drawing solid objects and the sky
    void ApplyOcclusion(const SceneRenderer& scene, const Theme& theme); // ambient occlusion: darkens corners
    void Blur(const SceneRenderer& scene, const DepthOfField& blur);
    void BeginTransparent();                                      // call before drawing transparent objects
    void End(const SceneRenderer& scene, const gl::Target& onto); // glow, tone mapping

    ~PostProcessor();

private:
    PostProcessor(int width, int height);

    int m_Width, m_Height;
    unsigned m_Multisampled = 0, m_MultisampledColor = 0, m_MultisampledDepth = 0; // multisampled: four samples per pixel
    unsigned m_Depth = 0;
    Framebuffer m_One, m_Other; // a step reads the image from one and writes it to the other
    Framebuffer* m_Now = &m_One;
    Framebuffer* m_Next = &m_Other;
    Framebuffer m_Occlusion, m_BlurredOcclusion, m_BlurInput, m_Blurred;
    std::vector<Framebuffer> m_Glow; // each half as large as the one before
};
}
