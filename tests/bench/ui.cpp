#include "Bench.h"
#include "engine/data/Files.h"
#include "engine/data/Resources.h"
#include "engine/render/Display.h"
#include "engine/render/Graphics.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"

using namespace engine;

static constexpr const char* sentence =
    "Phone and television must be on the same Wi-Fi. Haven’t got one? Then we’ll make one, and off we go!";

BENCH("traversing and writing 2,000 rectangles", "0.1 ms")
{
    const auto canvas = New<SceneObject>("Canvas")->Add<Rectangle>();
    const auto drawn = canvas->object->Add<Canvas>();
    const auto add = [](Ref<Transform> parent) { return New<SceneObject>("Flat", parent)->Add<Rectangle>(); };
    for (int i = 0; i < 500; ++i) { // buttons with an icon, a label and an empty group
        const auto button = add(canvas);
        button->object->Add<Image>()->look = Resources::Load<Look>("candy");
        const auto icon = add(button)->object->Add<Image>();
        icon->picture = Resources::Load<Sprite>("icon:star");
        const auto label = add(button)->object->Add<PlainLabel>();
        label->look = Resources::Load<TextLook>("Party Outline");
        label->SetText("Go 12");
        add(button)->object->Add<WidgetGroup>();
    }
    Painter painter;
    const double seconds = bench::SecondsPerCall([&] {
        painter.Clear();
        drawn->Paint(painter);
    });
    const std::string result = bench::Milliseconds(seconds) + ", " + std::to_string(painter.QuadCount()) + " quads";
    Destroy(Ref<Object>(canvas->object));
    Frame::Run();
    return result;
}

// Draws a screen without a GPU, at full resolution.
static std::string DrawScreen(const char* screen, Vector2 size)
{
    if (!Display::IsOpen())
        Display::Open({.title = "bench", .width = 1920, .height = 1080});
    const Vector2 before = Display::size;
    Display::size = Display::resolution = size;
    Files::SetInstallation("tests/bench/ui");
    const auto canvas = New<SceneObject>("Canvas")->Add<Rectangle>();
    canvas->object->Add<Canvas>()->referenceResolution = size;
    Instantiate(Resources::Load<SceneObject>(screen), Ref<Transform>(canvas));
    const auto draw = [] {
        Display::Draw();
        Graphics::Wait();
    };
    const double seconds = bench::SecondsPerCall(draw, 7, .05, Time::Precise);
    Destroy(Ref<Object>(canvas->object));
    Frame::Run();
    Display::size = before;
    Display::resolution = Vector2(0);
    return bench::Milliseconds(seconds);
}
BENCH("drawing a phone's screen in software", "10 ms") { return DrawScreen("bench/Menu", {1080, 1920}); }
BENCH("drawing the television's widgets in software", "4 ms") { return DrawScreen("bench/Widgets", {1920, 1080}); }

BENCH("shaping 100 characters", "0.03 ms")
{
    const Ref<Font> font = Resources::Load<Font>("Party");
    return bench::Milliseconds(bench::SecondsPerCall([&] { ShapedText::Of(Markup::Read(sentence, true, "en"), *font, false, 0, "en"); }));
}

BENCH("laying out a label of 100 characters with auto-size", "5 µs")
{
    const ShapedText text = ShapedText::Of(Markup::Read(sentence, true, "en"), *Resources::Load<Font>("Party"), false, 0, "en");
    return bench::Microseconds(bench::SecondsPerCall([&] { PlacedText::Of(text, {{900, 150}, 72, 34}); }));
}

BENCH("rasterizing a glyph", "0.25 ms")
{
    Face* face = Face::Find("Quicksand-Bold.ttf");
    uint32_t letter = face->GlyphIndex('A');
    GlyphAtlas::SharedTexture(); // the first call opens the graphics driver
    const double before = Time::Precise();
    for (int i = 0; i < 100; ++i)
        face->GlyphAt(letter + i);
    return bench::Milliseconds((Time::Precise() - before) / 100);
}
