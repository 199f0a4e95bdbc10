#include "Bench.h"
#include "game/foundation/BRMonoBehaviour.h"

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
