#include "Bench.h"
#include "engine/data/Mesh.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "game/foundation/BRMonoBehaviour.h"
#include "game/fx/FurScripts.h"

namespace {
struct Ring : BRBaseEvent {};
struct Listener : BRMonoBehaviour {
    int count = 0;
    void OnCreate() override { BREvents::AddListener(this, &Listener::OnRing); }
    void OnRing(const Ring&) { ++count; }
};
}

BENCH("raising an event with ten listeners", "50 ns")
{
    const auto holder = New<SceneObject>("Listeners");
    for (int i = 0; i < 10; ++i)
        holder->Add<Listener>();
    const double seconds = bench::SecondsPerCall([] { BREvents::Raise(Ring()); });
    Destroy(holder);
    Frame::Run();
    return bench::Nanoseconds(seconds);
}

// What one such component costs the main thread. The software renderer gets no threads of its own, or the main thread would wait for them.
template<class T>
static std::string CostOfComponent()
{
    setenv("LP_NUM_THREADS", "0", 1);
    Display::Open({.width = 160, .height = 90, .isHidden = true});
    const Display::Quality before = std::exchange(Display::quality, Display::Quality::Full);
    const auto eye = New<SceneObject>("Eye"), plant = New<SceneObject>("Plant");
    eye->Add<Camera>();
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->vertices = {{0, 0, 5}};
    plant->Add<MeshRenderer>()->mesh = mesh;
    const Ref<T> swaying = plant->Add<T>();
    Frame::Run();
    const double seconds = bench::SecondsPerCall([&] { swaying->OnAfterFrame(); });
    Destroy(eye);
    Destroy(plant);
    Frame::Run();
    Destroy(mesh);
    Display::quality = before;
    return bench::Microseconds(seconds);
}

BENCH("hair that swings, on the main thread", "7 µs") { return CostOfComponent<fur_scriptV3>(); }
BENCH("a tree that sways, on the main thread", "3 µs") { return CostOfComponent<hair_script>(); }
