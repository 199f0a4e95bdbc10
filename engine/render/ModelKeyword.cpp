#include "engine/data/AssetFolder.h"
#include "engine/data/Model.h"
#include "Renderer.h"

namespace engine {
namespace {
// `model: props/Phone blue` makes the object show that model. A skin follows the bones of the character that contains it.
const ObjectKeyword modelWord("model", [](SceneObject& object, const Yaml& value) {
    const ModelName model(value.Text());
    if (!model.mesh) {
        value.Error("there is no model '" + std::string(value.Text()) + "'");
        return;
    }
    Ref<MeshRenderer> renderer = object.Get<MeshRenderer>(); // exists if the object's template already has a model
    if (!renderer)
        renderer = model.mesh->skeleton ? Ref<MeshRenderer>(object.Add<SkinnedMeshRenderer>()) : object.Add<MeshRenderer>();
    renderer->mesh = model.mesh;
    renderer->colors = model.color;
});
}
}
