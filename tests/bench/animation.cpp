#include "Bench.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Clip.h"
#include "engine/animation/Controller.h"
#include "engine/animation/Tween.h"
#include "engine/data/Bones.h"
#include "engine/data/Resources.h"

using namespace engine;

BENCH("an animated character: 22 bones, two layers", "1 µs")
{
    std::vector<Ref<Animator>> apes;
    for (int i = 0; i < 100; ++i) {
        auto ape = New<SceneObject>("Ape");
        ape->Add<Bones>()->Make(Resources::Load<Skeleton>("ape"));
        auto animator = ape->Add<Animator>();
        animator->SetController(Resources::Load<AnimatorController>("character"));
        animator->SetTrigger("Running");
        animator->SetBool("HoldingBall", true);
        animator->Advance(1);
        apes.push_back(animator);
    }
    const double seconds = bench::SecondsPerCall([&] {
        for (const Ref<Animator>& animator : apes)
            animator->Advance(1 / 60.f);
    });
    for (const Ref<Animator>& animator : apes)
        Destroy(animator->object);
    Frame::Run();
    return bench::Microseconds(seconds / apes.size());
}

BENCH("a tween that moves something", "0.03 µs")
{
    double now = 0;
    Time::SetSource([&] { return now; });
    Frame::Run();
    std::vector<Ref<SceneObject>> objects;
    for (int i = 0; i < 1000; ++i) {
        objects.push_back(New<SceneObject>("Moved"));
        LocalMoveTo(objects.back()->transform(), Up, 1e6f);
    }
    now += 1 / 60.;
    Frame::Run();
    const double seconds = bench::SecondsPerCall(&Tween::Advance);
    for (const Ref<SceneObject>& object : objects)
        Destroy(object);
    Frame::Run();
    Time::SetSource(nullptr);
    return bench::Microseconds(seconds / objects.size());
}
