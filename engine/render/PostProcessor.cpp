#include "PostProcessor.h"
#include "Post.h"
#include "Surroundings.h"

namespace engine {
REGISTER(PostProfile)
REGISTER(PostBehaviour)
REGISTER(PostBehaviourTransparent)

float DepthOfField::Largest() const
{
    constexpr float parts[] = {.004f, .008f, .012f, .025f}; // fractions of the image height
    return parts[std::clamp(static_cast<int>(kernelSize), 0, 3)];
}

float DepthOfField::Strength(float tangent) const
{
    constexpr float film = 24; // height of a camera's film in millimetres
    const float length = (useCameraFieldOfView ? film / 2 / tangent : focalLength) / 1000;
    if (aperture <= 0 || focusDistance <= length)
        return 1000;
    return 20.8f * length * length / (aperture * (focusDistance - length));
}

static unsigned MakeTarget(unsigned color, unsigned depth)
{
    unsigned target = 0;
    glGenFramebuffers(1, &target);
    glBindFramebuffer(GL_FRAMEBUFFER, target);
    if (color)
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
    else {
        glDrawBuffer(GL_NONE);
        glReadBuffer(GL_NONE);
    }
    if (depth)
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depth, 0);
    return target;
}

void Framebuffer::Make(int newWidth, int newHeight, unsigned format, unsigned depth)
{
    Delete();
    width = std::max(newWidth, 1);
    height = std::max(newHeight, 1);
    if (!format) {
        target = MakeTarget(0, depth);
        return;
    }
    glGenTextures(1, &texture);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, format, width, height);
    target = MakeTarget(texture, 0);
    if (depth)
        targetWithDepth = MakeTarget(texture, depth);
}

void Framebuffer::Delete()
{
    glDeleteFramebuffers(1, &target);
    glDeleteFramebuffers(1, &targetWithDepth);
    glDeleteTextures(1, &texture);
    *this = {};
}

void Framebuffer::Use(bool withDepth) const
{
    gl::SetTarget({withDepth ? targetWithDepth : target, width, height, Vector2(width, height), true, withDepth});
}

static std::vector<std::pair<std::pair<int, int>, std::unique_ptr<PostProcessor>>> processors; // most recently used first

PostProcessor& PostProcessor::For(int width, int height)
{
    const auto found =
        std::find_if(processors.begin(), processors.end(), [&](const auto& entry) { return entry.first == std::pair(width, height); });
    if (found != processors.end())
        std::rotate(processors.begin(), found, found + 1);
    else
        processors.emplace(processors.begin(), std::pair(width, height), std::unique_ptr<PostProcessor>(new PostProcessor(width, height)));
    constexpr size_t most = 3;
    if (processors.size() > most)
        processors.pop_back();
    return *processors.front().second;
}

PostProcessor::PostProcessor(int width, int height) : m_Width(width), m_Height(height)
{
    constexpr int samples = 4;
    glGenTextures(1, &m_MultisampledColor);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, m_MultisampledColor);
    glTexStorage2DMultisample(GL_TEXTURE_2D_MULTISAMPLE, samples, GL_RGBA16F, width, height, GL_TRUE);
    glGenRenderbuffers(1, &m_MultisampledDepth);
    glBindRenderbuffer(GL_RENDERBUFFER, m_MultisampledDepth);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH_COMPONENT32F, width, height);
    glGenFramebuffers(1, &m_Multisampled);
    glBindFramebuffer(GL_FRAMEBUFFER, m_Multisampled);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D_MULTISAMPLE, m_MultisampledColor, 0);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, m_MultisampledDepth);

    glGenTextures(1, &m_Depth);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, m_Depth);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT32F, width, height);
    m_One.Make(width, height, GL_RGBA16F, m_Depth);
    m_Other.Make(width, height, GL_RGBA16F, m_Depth);
    const int halfWidth = (width + 1) / 2, halfHeight = (height + 1) / 2;
    m_Occlusion.Make(halfWidth, halfHeight, GL_R16F);
    m_BlurredOcclusion.Make(halfWidth, halfHeight, GL_R16F);
    m_BlurInput.Make(halfWidth, halfHeight, GL_RGBA16F);
    m_Blurred.Make(halfWidth, halfHeight, GL_RGBA16F);
    for (int w = halfWidth, h = halfHeight; m_Glow.size() < 6 && h > 8; w /= 2, h /= 2)
        m_Glow.emplace_back().Make(w, h, GL_R11F_G11F_B10F);
}

PostProcessor::~PostProcessor()
{
    if (!Display::IsOpen())
        return;
    for (Framebuffer* buffer : {&m_One, &m_Other, &m_Occlusion, &m_BlurredOcclusion, &m_BlurInput, &m_Blurred})
        buffer->Delete();
    for (Framebuffer& buffer : m_Glow)
        buffer.Delete();
    glDeleteFramebuffers(1, &m_Multisampled);
    glDeleteTextures(1, &m_MultisampledColor);
    glDeleteRenderbuffers(1, &m_MultisampledDepth);
    glDeleteTextures(1, &m_Depth);
}

void PostProcessor::Begin() { gl::SetTarget({m_Multisampled, m_Width, m_Height, Vector2(m_Width, m_Height), true, true}); }

namespace {
// One step of postprocess.glsl.
class PostStep {
public:
    PostStep(const char* word, const View& view, const Framebuffer& to) : m_Program(Load(word).Compiled())
    {
        to.Use();
        Start(view);
    }
    PostStep(const char* word, const View& view, const gl::Target& to) : m_Program(Load(word).Compiled())
    {
        gl::SetTarget(to);
        Start(view);
    }
    PostStep& Read(const char* name, unsigned texture, bool smooth = false)
    {
        if (const int unit = m_Program.Unit(name); unit >= 0)
            gl::BindTextureName(unit, texture, smooth);
        return *this;
    }
    PostStep& ReadSamples(const char* name, unsigned texture)
    {
        glActiveTexture(GL_TEXTURE0 + m_Program.Unit(name));
        glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, texture);
        return *this;
    }
    PostStep& Set(const char* name, Vector2 value)
    {
        glUniform2f(m_Program.Location(name), value.x, value.y);
        return *this;
    }
    PostStep& Set(const char* name, Vector4 value)
    {
        glUniform4f(m_Program.Location(name), value.x, value.y, value.z, value.w);
        return *this;
    }
    PostStep& Set(const char* name, float value)
    {
        glUniform1f(m_Program.Location(name), value);
        return *this;
    }
    void Draw() { gl::DrawFullScreen(); }

private:
    static Shader& Load(const char* word)
    {
        static const Ref<Shader> shader = Shader::Load("postprocess");
        return *shader->With(word);
    }
    void Start(const View& view)
    {
        glDisable(GL_DEPTH_TEST);
        glDisable(GL_BLEND);
        glDisable(GL_CULL_FACE);
        glDisable(GL_SCISSOR_TEST);
        m_Program.Use();
        Set("lens", Vector4(view.nearClip, view.farClip, view.tangent, view.aspect));
    }
    const Shader::Program& m_Program;
};
}

void PostProcessor::ApplyOcclusion(const SceneRenderer& scene, const Theme& theme)
{
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_Multisampled);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, m_Now->targetWithDepth);
    glBlitFramebuffer(0, 0, m_Width, m_Height, 0, 0, m_Width, m_Height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
    PostStep("OCCLUSION", scene.CameraView(), m_Occlusion)
        .Read("depth", m_Depth)
        .Set("occlusion", Vector2(theme.occlusionRadius, theme.occlusionStrength))
        .Draw();
    PostStep("OCCLUSION_BLUR", scene.CameraView(), m_BlurredOcclusion).Read("picture", m_Occlusion.texture).Read("depth", m_Depth).Draw();
    PostStep("OCCLUSION_APPLY", scene.CameraView(), *m_Now)
        .ReadSamples("samples", m_MultisampledColor)
        .Read("other", m_BlurredOcclusion.texture)
        .Read("depth", m_Depth)
        .Draw();
}

void PostProcessor::Blur(const SceneRenderer& scene, const DepthOfField& blur)
{
    const View& view = scene.CameraView();
    const float smallest = 1.2f / m_Height * (m_Height / 1080.f); // less blur is invisible
    const Vector4 numbers(blur.Strength(view.tangent), blur.focusDistance, blur.Largest(), smallest);
    PostStep("FOCUS_HALVE", view, m_BlurInput).Read("picture", m_Now->texture).Read("depth", m_Depth).Set("blur", numbers).Draw();
    const auto soften = [&](const Framebuffer& from, const Framebuffer& to, float radius) {
        PostStep("FOCUS_BLUR", view, to).Read("picture", from.texture, true).Set("blur", Vector4(0, 0, radius, 0)).Draw();
    };
    soften(m_BlurInput, m_Blurred, blur.Largest());
    const bool isWide = blur.Largest() > .015f; // then the gaps between the samples show as rings, so blur again
    if (isWide)
        soften(m_Blurred, m_BlurInput, blur.Largest() * .3f);
    PostStep("FOCUS_MIX", view, *m_Next)
        .Read("picture", m_Now->texture)
        .Read("other", (isWide ? m_BlurInput : m_Blurred).texture, true)
        .Read("depth", m_Depth)
        .Set("blur", numbers)
        .Draw();
    std::swap(m_Now, m_Next);
}

void PostProcessor::BeginTransparent() { m_Now->Use(true); }

void PostProcessor::End(const SceneRenderer& scene, const gl::Target& onto)
{
    const View& view = scene.CameraView();
    unsigned from = m_Now->texture;
    float threshold = 1.35f;
    for (const Framebuffer& buffer : m_Glow) {
        PostStep("GLOW_HALVE", view, buffer).Read("picture", from, true).Set("threshold", threshold).Draw();
        from = buffer.texture;
        threshold = 0;
    }
    for (size_t i = m_Glow.size() - 1; i > 0; --i) {
        PostStep step("GLOW_DOUBLE", view, m_Glow[i - 1]);
        glEnable(GL_BLEND);
        glBlendFunc(GL_ONE, GL_ONE);
        step.Read("picture", m_Glow[i].texture, true).Draw();
    }
    constexpr float glow = .08f;
    PostStep("TONE_MAPPING", view, onto).Read("picture", m_Now->texture).Read("other", m_Glow[0].texture, true).Set("glow", glow).Draw();
}
}
