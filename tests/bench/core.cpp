#include "Bench.h"

using namespace engine;

namespace {
struct Busy : Component {
    int count = 0;
    void OnPhysicsStep() override { ++count; }
    void OnFrame() override { ++count; }
    void OnAfterFrame() override { ++count; }
    Routine Count()
    {
        for (;;) {
            ++count;
            co_await NextFrame();
        }
    }
};

struct Scene {
    Ref<SceneObject> top = New<SceneObject>("Bench");
    double now = 0;
    Scene()
    {
        Time::SetSource([this] { return now; });
        Frame::Run();
    }
    ~Scene()
    {
        Destroy(top);
        Frame::Run();
        Time::SetSource(nullptr);
    }
    void Run()
    {
        now += 1 / 60.;
        Frame::Run();
    }
};
}

BENCH("a frame with 5,000 components, three hooks each", "0.03 ms")
{
    Scene scene;
    for (int i = 0; i < 5000; ++i)
        scene.top->Add<Busy>();
    const double seconds = bench::SecondsPerCall([&] {
        Frame::RunPhysicsStepHooks();
        Frame::Run();
    });
    return bench::Milliseconds(seconds);
}

BENCH("an access through a Ref", "1 ns")
{
    Scene scene;
    std::vector<Ref<Busy>> refs;
    for (int i = 0; i < 1000; ++i)
        refs.push_back(scene.top->Add<Busy>());
    return bench::Nanoseconds(bench::SecondsPerCall([&] {
                                  for (const Ref<Busy>& ref : refs)
                                      ++ref->count;
                              }) /
                              1000);
}

BENCH("resuming 1,000 routines", "0.016 ms")
{
    Scene scene;
    scene.Run();
    const double without = bench::SecondsPerCall([&] { scene.Run(); });
    for (int i = 0; i < 1000; ++i) {
        auto busy = scene.top->Add<Busy>();
        busy->SetEnabled(false);
        busy->StartRoutine(busy->Count());
    }
    return bench::Milliseconds(bench::SecondsPerCall([&] { scene.Run(); }) - without);
}

BENCH("a delegate with ten receivers", "20 ns")
{
    Scene scene;
    Delegate<> delegate;
    for (int i = 0; i < 10; ++i)
        delegate.Add(scene.top->Add<Busy>().Get(), &Busy::OnFrame);
    return bench::Nanoseconds(bench::SecondsPerCall([&] { delegate(); }));
}

BENCH("building and waking 5,000 objects", "0.4 ms")
{
    Scene scene;
    std::vector<double> times;
    for (int round = 0; round < 9; ++round) {
        const double start = Time::Precise();
        auto top = New<SceneObject>("Many", Ref<Transform>(scene.top->transform()));
        for (int i = 0; i < 5000; ++i)
            New<SceneObject>("One", Ref<Transform>(top->transform()));
        times.push_back(Time::Precise() - start);
        Destroy(top);
        scene.Run();
    }
    std::sort(times.begin(), times.end());
    return bench::Milliseconds(times[4]);
}
