#include "CanvasTest.h"
#include "engine/data/Resources.h"
#include "engine/render/Camera.h"
#include "engine/render/Visibility.h"
#include "engine/ui/Icons.h"

using namespace engine;

// Checks rendered images, drawn by the real graphics library in software.
struct Drawing : CanvasTest {
    Ref<SceneObject> system = New<SceneObject>("System");

    Drawing()
    {
        Display::Open({.width = 1920, .height = 1080, .isHidden = true});
        system->Add<EventSystem>();
        system->Add<InputModule>();
    }
    ~Drawing() override { Destroy(system); }

    static Color Pixel(const Bitmap& picture, Vector2 place) // y up, in units of Display::size
    {
        const int x = place.x / Display::size.x * picture.width, y = (1 - place.y / Display::size.y) * picture.height;
        const uint8_t* pixel = &picture.pixels.at((y * picture.width + x) * 4);
        return {pixel[0] / 255.f, pixel[1] / 255.f, pixel[2] / 255.f, 1};
    }
    static Bitmap Picture()
    {
        Display::Draw();
        return Display::Screenshot();
    }
    static bool IsNear(Color a, Color b) { return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < .06f; }
};

TEST_F(Drawing, PressedActionButtonChangesInSameFrame)
{
    const Ref<SceneObject> action = Instantiate(Resources::Load<SceneObject>("ui/ActionButton"), Ref<Transform>(canvas));
    static_cast<Rectangle&>(action->transform()).anchoredPosition = {0, 0};
    const Vector2 edge(960, 540 + 405); // just below the face's upper edge
    Picture();
    const Color before = Pixel(Picture(), edge);

    EventSystem::input.pointers.push_back({InputFrame::Change::Down, 1, {960, 540}});
    Frame::Run();
    EXPECT_FALSE(IsNear(Pixel(Display::Screenshot(), edge), before));
}

TEST_F(Drawing, ElementsAppearAtTheirPositions)
{
    // A red box, a rotated one inside it, a mirrored image, a box clipped by its list, and a faded one on blue.
    const auto box = [&](Rect place, uint32_t color, Ref<Transform> parent = nullptr) {
        const auto made = At(place, "Box", parent);
        made->object->Add<Image>()->color = Color::FromHex(color);
        return made;
    };
    box({100, 100, 200, 200}, 0xff0000);
    box({150, 150, 100, 100}, 0x00ff00)->SetLocalEulerAngles({0, 0, 45});

    Bitmap halves;
    halves.width = 2, halves.height = 1;
    halves.pixels = {255, 0, 0, 255, 0, 0, 255, 255};
    const auto mirrored = At({400, 100, 200, 200}, "Mirrored");
    mirrored->object->Add<RawImage>()->texture = New<Texture>(halves);
    mirrored->SetLocalScale({-1, 1, 1});

    const auto list = At({700, 100, 200, 200}, "List");
    list->object->Add<ScrollView>();
    box({100, 100, 200, 50}, 0xff0000, list);

    const auto inner = At({-50, 150, 200, 200}, "List in a list", list);
    inner->object->Add<ScrollView>();
    box({0, 0, 200, 200}, 0x00ff00, inner);

    const auto faded = box({1000, 100, 200, 200}, 0x0000ff);
    faded->object->Add<WidgetGroup>();
    const auto half = box({0, 0, 200, 200}, 0xff0000, faded);
    half->object->Add<WidgetGroup>()->alpha = .5f;

    const Ref<Image> icon = box({1300, 100, 200, 200}, 0xff0000)->object->Get<Image>();
    icon->picture = Icons::Find("checkbox-blank");
    ASSERT_TRUE(icon->picture);
    icon->fillKind = FillKind::Vertical;
    icon->fill = .5f;

    const Bitmap picture = Picture();
    const struct {
        Vector2 place;
        uint32_t color;
    } cases[] = {{{1400, 190}, 0xff0000}, {{1400, 210}, 0x000000}, {{110, 110}, 0xff0000}, {{200, 200}, 0x00ff00},  {{155, 155}, 0xff0000},
                 {{200, 265}, 0x00ff00},  {{410, 200}, 0x0000ff},  {{590, 200}, 0xff0000}, {{750, 280}, 0x00ff00},  {{680, 280}, 0x000000},
                 {{750, 320}, 0x000000},  {{850, 220}, 0xff0000},  {{950, 220}, 0x000000}, {{1100, 200}, 0x800080}, {{50, 50}, 0x000000}};
    for (const auto& [place, color] : cases)
        EXPECT_TRUE(IsNear(Pixel(picture, place), Color::FromHex(color)))
            << place.x << " " << place.y << " " << Pixel(picture, place).ToHex();
}

TEST_F(Drawing, WorldCanvasAppearsAtItsPosition)
{
    const auto eye = New<SceneObject>("Eye");
    eye->tag = "MainCamera";
    eye->transform().SetPosition({0, 0, -10});
    const auto camera = eye->Add<Camera>();
    const auto arrow = New<SceneObject>("Arrow")->Add<Rectangle>();
    arrow->SetPosition({2, 1, 0});
    arrow->sizeDelta = {1, 1};
    arrow->object->Add<Canvas>()->space = Canvas::Space::World;
    const Color color = arrow->object->Add<Image>()->color = Color::FromHex(0xc06040);

    const Vector3 there = camera->WorldToScreen({2, 1, 0}), aside = camera->WorldToScreen({2.8f, 1, 0});
    Visibility::Update();
    const Bitmap picture = Picture();
    EXPECT_TRUE(IsNear(Pixel(picture, there), color)) << Pixel(picture, there).ToHex();
    EXPECT_FALSE(IsNear(Pixel(picture, there), Pixel(picture, aside)));
    Destroy(eye);
    Destroy(Ref<Object>(arrow->object));
}

TEST_F(Drawing, ListFollowsFingerAndScrollBar)
{
    const auto list = At({100, 100, 400, 400}, "List");
    const auto view = list->object->Add<ScrollView>();
    const auto content = Make("Content", list);
    content->anchorMin = {0, 1};
    content->anchorMax = content->pivot = {1, 1};
    content->sizeDelta = {0, 1000};
    content->object->Add<Image>();
    view->content = content;
    view->vertical = At({520, 100, 20, 400}, "Bar")->object->Add<ScrollBar>();
    const auto top = [&] { return content->WorldCorners()[1].y - 500; };

    Frame::Run();
    EXPECT_FLOAT_EQ(view->vertical->value, 1);
    view->vertical->value = .5f;
    Frame::Run();
    EXPECT_NEAR(top(), 300, .01f);

    for (const auto& [change, y] :
         {std::pair(InputFrame::Change::Down, 300), {InputFrame::Change::Move, 330}, {InputFrame::Change::Move, 430}})
        EventSystem::input.pointers.push_back({change, 1, {300, Display::size.y - y}});
    Frame::Run();
    EXPECT_NEAR(top(), 400, .01f);
    EXPECT_NEAR(view->vertical->value, 1 - 400 / 600.f, .001f);
    EventSystem::input.pointers.push_back({InputFrame::Change::Up, 1, {300, 0}});
    Frame::Run();
    const float there = top();
    EXPECT_GT(there, 401) << "the list must scroll on after the finger is lifted";
    EventSystem::input.pointers.push_back({InputFrame::Change::Down, 1, {300, 780}});
    Frame::Run();
    EXPECT_EQ(top(), there) << "a finger must stop the scrolling";
}
