#include "Portrait.h"
#include "Camera.h"
#include "Display.h"
#include "engine/data/AssetFolder.h"
#include "engine/data/Bones.h"
#include "engine/data/Model.h"
#include "engine/data/Resources.h"
#include "SceneRenderer.h"

namespace engine {
namespace {
std::vector<Renderer*> RenderersOf(const SceneObject& shown)
{
    std::vector<Renderer*> renderers;
    shown.Walk(false, [&](SceneObject& at) {
        for (const Ref<Renderer>& renderer : at.GetAll<Renderer>())
            if (renderer->IsEnabled())
                renderers.push_back(renderer.Get());
        return true;
    });
    return renderers;
}

// Drawn at twice the size and scaled down, so that the outline is smooth.
Bitmap Take(std::span<Renderer* const> renderers, Vector3 middle, float radius, Vector3 from, int size)
{
    constexpr int finer = 2;
    View view;
    view.forward = Normalize(-from);
    view.right = Normalize(glm::cross(Up, view.forward));
    view.up = glm::cross(view.forward, view.right);
    const float angle = glm::radians(24.f), far = radius / std::sin(angle / 2);
    view.eye = middle - view.forward * far;
    view.tangent = std::tan(angle / 2);
    view.nearClip = std::max(far - radius * 2, far * .05f);
    view.farClip = far + radius * 2;
    view.toView = glm::lookAtLH(view.eye, middle, view.up);
    view.toClip = glm::perspectiveLH_NO(angle, 1.f, view.nearClip, view.farClip);
    view.worldToClip = view.toClip * view.toView;
    const Ref<RenderTexture> target = New<RenderTexture>(size * finer, size * finer);
    SceneRenderer::DrawAlone(view, renderers, target);
    const Bitmap picture = target->Read().Scaled(size, size);
    Destroy(target);
    return picture;
}
}

Bitmap Portrait::Of(SceneObject& shown, int size)
{
    const std::vector<Renderer*> renderers = RenderersOf(shown);
    if (renderers.empty())
        return Bitmap(size, size);
    Bounds bounds = renderers[0]->WorldBounds();
    for (const Renderer* renderer : renderers)
        bounds.Include(renderer->WorldBounds());
    return Take(renderers, bounds.center, glm::length(bounds.extents) * .92f, {.45f, .4f, 1}, size);
}

Bitmap Portrait::OfFace(SceneObject& character, int size)
{
    const Ref<Bones> bones = character.InChildren<Bones>(true);
    const Ref<Transform> head = bones ? bones->Find("head") : Ref<Transform>();
    if (!head)
        return Of(character, size);
    const float scale = std::abs(head->WorldScale().x);
    return Take(RenderersOf(character), head->ToWorldPoint({0, .22f, 0}), .37f * scale, head->Forward() + Vector3(0, .08f, 0), size);
}

Bitmap Portrait::OfScene(SceneObject& scene)
{
    const Ref<Camera> eye = scene.InChildren<Camera>(true);
    if (!eye)
        return Of(scene);
    const Ref<RenderTexture> target = New<RenderTexture>(1920, 1080), before = std::exchange(eye->target, target);
    const View view = eye->CurrentView();
    eye->target = before;
    SceneRenderer::DrawAlone(view, RenderersOf(scene), target);
    const Bitmap picture = target->Read().Scaled(1280, 720);
    Destroy(target);
    return picture;
}

namespace {
// The portrait is drawn when it is first shown or prepared, because lists contain many that are never seen.
class PortraitSprite : public Sprite {
public:
    explicit PortraitSprite(std::function<Bitmap()> take) : m_Take(std::move(take)) {}
    void Prepare() override
    {
        if (!texture)
            texture = New<Texture>(m_Take());
    }

private:
    std::function<Bitmap()> m_Take;
};

const AssetFolder<Sprite> modelPictures("model:", [](std::string_view name) -> Sprite* {
    constexpr std::string_view start = "model:";
    if (!name.starts_with(start))
        return nullptr;
    const ModelName model(name.substr(start.size()));
    if (!model.mesh)
        return nullptr;
    return new PortraitSprite([mesh = model.mesh, color = std::string(model.color)] {
        SceneObject& object = SceneObject::MakeDormant("Portrait");
        const Ref<MeshRenderer> renderer = object.Add<MeshRenderer>();
        renderer->mesh = mesh;
        renderer->colors = color;
        Bitmap picture = Portrait::Of(object);
        delete &object;
        return picture;
    });
});

const AssetFolder<Sprite> facePictures("face:", [](std::string_view name) -> Sprite* {
    constexpr std::string_view start = "face:";
    const Ref<SceneObject> character = name.starts_with(start) ? Resources::Load<SceneObject>(name.substr(start.size())) : nullptr;
    return character ? new PortraitSprite([character] { return Portrait::OfFace(*character, 384); }) : nullptr;
});

const AssetFolder<Sprite> scenePictures("scene:", [](std::string_view name) -> Sprite* {
    constexpr std::string_view start = "scene:";
    const Ref<SceneObject> scene = name.starts_with(start) ? Resources::Load<SceneObject>(name.substr(start.size())) : nullptr;
    return scene ? new PortraitSprite([scene] { return Portrait::OfScene(*scene); }) : nullptr;
});
}
}
