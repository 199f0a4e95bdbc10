// Draws a camera's image, from the solid objects to the last image step.
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"
#include "Post.h"
#include "PostProcessor.h"
#include "SceneRenderer.h"
#include "Surroundings.h"
#include "Visibility.h"

namespace engine {
static void Pass(const char* name)
{
    if (!SceneRenderer::onPass)
        return;
    glFinish();
    SceneRenderer::onPass(name);
}

void SceneRenderer::DrawFull(gl::Target onto, bool transparentBackground, const DepthOfField* blur, const DepthOfField* blurOfAll)
{
    PostProcessor& processor = PostProcessor::For(onto.width, onto.height);
    processor.Begin();
    SolidState();
    constexpr float nothing = -3; // for empty pixels: alpha stores how a surface is lit
    glClearColor(0, 0, 0, nothing);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    Pass("before");
    DrawSolid();
    Pass("solid");
    DrawFur();
    DrawDepthOfSigns();
    Pass("fur");
    if (!transparentBackground)
        DrawSky();
    Pass("sky");
    processor.ApplyOcclusion(*this, m_Theme);
    Pass("ambient occlusion");
    if (blur)
        processor.Blur(*this, *blur);
    Pass("depth of field");
    processor.BeginTransparent();
    DrawTransparentItems();
    Pass("transparent");
    if (blurOfAll)
        processor.Blur(*this, *blurOfAll);
    processor.End(*this, onto);
    Pass("glow and tone mapping");
}

static const DepthOfField* BlurOf(const Camera& camera, bool transparentToo)
{
    for (const Ref<PostBehaviour>& post : camera.object->GetAll<PostBehaviour>())
        if (post->IsActiveAndEnabled() && post->profile && post->profile->isActive &&
            static_cast<bool>(post.As<PostBehaviourTransparent>()) == transparentToo)
            return &post->profile->depthOfField;
    return nullptr;
}

// Passes the image from step to step, and draws the result of the last one onto the target.
static void RunSteps(std::span<const Ref<ImageStep>> steps, std::array<Ref<RenderTexture>, 2> pictures, Ref<RenderTexture> onto)
{
    for (const Ref<ImageStep>& step : steps)
        if (step) {
            Guard(step.Get(), "OnImage", [&] { step->OnImage(pictures[0], pictures[1]); });
            std::swap(pictures[0], pictures[1]);
        }
    Graphics::Copy(pictures[0], onto);
}

void SceneRenderer::Draw(Camera& camera)
{
    SceneRenderer scene(camera.CurrentView(), Surroundings::Current(), Visibility::Renderers());
    scene.Prepare();
    Graphics::SetTarget(camera.target);
    const gl::Target target = gl::CurrentTarget();

    std::vector<Ref<ImageStep>> steps = camera.object->GetAll<ImageStep>();
    std::erase_if(steps, [](const Ref<ImageStep>& step) { return !step->IsActiveAndEnabled(); });
    static std::map<std::pair<int, int>, std::array<Ref<RenderTexture>, 2>> between; // images between image steps, by size
    std::array<Ref<RenderTexture>, 2>* pictures = steps.empty() ? nullptr : &between[{target.width, target.height}];
    if (pictures) {
        for (Ref<RenderTexture>& picture : *pictures)
            if (!picture)
                picture = New<RenderTexture>(target.width, target.height);
        Graphics::SetTarget((*pictures)[0]);
    }

    const bool transparentBackground = camera.background == Camera::Background::Transparent;
    if (scene.m_IsPlain)
        scene.DrawPlain(gl::CurrentTarget(), transparentBackground);
    else
        scene.DrawFull(gl::CurrentTarget(), transparentBackground, BlurOf(camera, false), BlurOf(camera, true));
    if (pictures)
        RunSteps(steps, *pictures, camera.target);

    static std::optional<std::string> level; // the level for which CompileHiddenShaders was last called
    if (!scene.m_IsPlain && level != PreparedScene::Current()) {
        level = PreparedScene::Current();
        CompileHiddenShaders(scene.m_View);
    }
}

void SceneRenderer::DrawAlone(const View& view, std::span<Renderer* const> renderers, Ref<RenderTexture> onto)
{
    const gl::TargetRestorer keep;
    static const Ref<Theme> theme = Resources::Load<Theme>("portrait");
    SceneRenderer scene(view, theme ? *theme : Surroundings::Current(), renderers);
    scene.m_IsAlone = true;
    scene.Prepare();
    Graphics::SetTarget(onto);
    if (scene.m_IsPlain) {
        scene.DrawPlain(gl::CurrentTarget(), true);
        SolidState();
        scene.DrawFur(); // drawn once, not in every frame, so there is time for fur
    } else
        scene.DrawFull(gl::CurrentTarget(), true, nullptr, nullptr);
}
}
