#include "Bench.h"
#include "engine/data/Mesh.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"
#include "engine/render/Display.h"
#include "engine/render/Renderer.h"

using namespace engine;

namespace {
// Builds a model's triangles again for each measurement, because the model itself builds them only once.
double SecondsToBuild(std::string_view name)
{
    const Ref<Mesh> model = Resources::Load<Mesh>(name);
    const std::function<void(Mesh&)> recipe = model->recipe;
    return bench::SecondsPerCall([&] {
        Mesh mesh;
        recipe(mesh);
    });
}
}

BENCH("building the apes' blob mesh", "150 ms") { return bench::Milliseconds(SecondsToBuild("ape")); }
BENCH("building the couch's mesh", "5 ms") { return bench::Milliseconds(SecondsToBuild("room/Couch")); }
BENCH("triangles of an ape", "14,000")
{
    Mesh mesh;
    Resources::Load<Mesh>("ape")->recipe(mesh);
    return std::to_string(mesh.triangles.size() / 3);
}

// Counts the triangles of all models in a scene, visible or not.
static std::string TrianglesOf(std::string_view scene)
{
    Display::draws = false;
    PreparedScene::Read(scene)->Enter();
    Frame::Run();
    size_t triangles = 0;
    for (const Ref<MeshRenderer>& renderer : FindAll<MeshRenderer>()) {
        renderer->mesh->Prepare();
        triangles += renderer->mesh->triangles.size() / 3;
    }
    return std::to_string(triangles);
}
BENCH("triangles of the hub, without fur", "250,000") { return TrianglesOf("Look hub"); }
BENCH("triangles of the arena, without fur", "250,000") { return TrianglesOf("Look arena"); }
