#include "WobblyEffect.h"
#include "engine/render/Renderer.h"

static bool IsWobbly(const Ref<Material>& material) { return material && material->shader && material->shader->name == "Custom/wobbly"; }

void WobblyEffect::MakeItWobble(const SceneObject& object, Vector3 worldPoint)
{
    const Ref<MeshRenderer> renderer = object.InChildren<MeshRenderer>();
    for (size_t i = 0; renderer && i < renderer->MaterialCount(); ++i)
        if (IsWobbly(renderer->MaterialToDraw(i))) {
            const Ref<Material> material = renderer->materials()[i];
            material->Set("_hitPosition", Vector4(renderer->transform().ToLocalPoint(worldPoint), 0));
            material->Set("_hitTime", static_cast<float>(Time::sinceSceneStart));
            material->Set("_hitForce", .75f);
        }
}
