#include "Bench.h"
#include "engine/data/Mesh.h"
#include "engine/data/Resources.h"

using namespace engine;

namespace {
// Makes a model's triangles again and again; the first time they were made for good.
double SecondsToMake(std::string_view name)
{
    const Ref<Mesh> model = Resources::Load<Mesh>(name);
    const std::function<void(Mesh&)> recipe = model->recipe;
    return bench::SecondsPerCall([&] {
        Mesh mesh;
        recipe(mesh);
    });
}
}

BENCH("melting the apes' skin", "150 ms") { return bench::Milliseconds(SecondsToMake("ape")); }
BENCH("making the couch", "5 ms") { return bench::Milliseconds(SecondsToMake("room/Couch")); }
BENCH("triangles of an ape", "14,000")
{
    Mesh mesh;
    Resources::Load<Mesh>("ape")->recipe(mesh);
    return std::to_string(mesh.triangles.size() / 3);
}
