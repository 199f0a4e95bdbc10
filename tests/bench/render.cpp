#include "Bench.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"
#include "engine/render/Compute.h"
#include "engine/render/Display.h"
#include "engine/render/SceneRenderer.h"
#include "engine/render/Texture.h"

using namespace engine;

namespace {
// Measures whole frames of a scene in which everything moves.
std::string FrameOf(std::string_view scene, Vector2 size, Display::Quality quality)
{
    Display::Open({.width = static_cast<int>(size.x), .height = static_cast<int>(size.y), .isHidden = true});
    const Display::Quality before = std::exchange(Display::quality, quality);
    Display::WindowChanged();
    double now = 0;
    Time::SetSource([&] { return now += Time::step; });
    PreparedScene::Read(scene)->Enter();
    for (int i = 0; i < 60; ++i) {
        Display::draws = i > 57;
        Frame::Run();
    }
    const double seconds = bench::SecondsPerCall([] { Frame::Run(); }, 5, .3, Time::Precise);
    for (SceneObject* root : std::vector<SceneObject*>(SceneRoots().begin(), SceneRoots().end()))
        Destroy(*root);
    Frame::Run();
    Time::SetSource(nullptr);
    Display::quality = before;
    return bench::Milliseconds(seconds);
}

constexpr Vector2 small{640, 360}, whole{1920, 1080};
}

BENCH("a frame of the hub, 640 × 360, plain", "31 ms") { return FrameOf("Look hub", small, Display::Quality::Plain); }
BENCH("a frame of the arena, 640 × 360, plain", "35 ms") { return FrameOf("Look arena", small, Display::Quality::Plain); }
BENCH("a frame of the hub, 1920 × 1080, full", "510 ms without a GPU") { return FrameOf("Look hub", whole, Display::Quality::Full); }
BENCH("a frame of the arena, 1920 × 1080, full", "475 ms without a GPU") { return FrameOf("Look arena", whole, Display::Quality::Full); }

// The GPU finishes each part before the next one begins, so their sum is a little higher than the time of a normal frame.
BENCH("what a frame of the hub is made of", "no part above a third")
{
    static std::vector<std::pair<std::string, double>> parts;
    static double last = 0;
    SceneRenderer::onPass = [](const char* name) {
        const double now = Time::Precise(), took = now - std::exchange(last, now);
        if (std::string_view(name) == "before")
            return;
        auto part = std::find_if(parts.begin(), parts.end(), [&](const auto& known) { return known.first == name; });
        if (part == parts.end())
            part = parts.insert(parts.end(), {name, 0});
        part->second += took;
    };
    FrameOf("Look hub", whole, Display::Quality::Full);
    double all = 0;
    for (const auto& [name, seconds] : parts)
        all += seconds;
    std::string shares;
    for (const auto& [name, seconds] : parts)
        shares += Format("{0} {1:0} %  ", name, 100 * seconds / all);
    return shares;
}

BENCH("counting the colours on a painted floor", "1.4 ms without a GPU")
{
    const Ref<RenderTexture> map = New<RenderTexture>(512, 512);
    map->Clear(Color::FromHex(0x2f86ee));
    const Ref<ComputeShader> coverage = Resources::Load<ComputeShader>("PaintCoverage");
    const Ref<ComputeBuffer> counts = New<ComputeBuffer>(4, 4);
    coverage->Set("_Texture", map);
    coverage->Set("_Output", counts);
    const auto count = [&] {
        coverage->Dispatch(64, 64, 1);
        std::array<int, 4> result;
        counts->Get(result);
    };
    return bench::Milliseconds(bench::SecondsPerCall(count, 7, .05, Time::Precise));
}

BENCH("encoding a screenshot as PNG", "65 ms")
{
    const Bitmap picture = Display::Screenshot();
    return bench::Milliseconds(bench::SecondsPerCall([&] { picture.ToPng(); }));
}
