#include "CanvasTest.h"
#include "engine/ui/Widgets.h"

using namespace engine;

namespace {
std::string Corners(const Rectangle& rectangle)
{
    const auto corners = rectangle.WorldCorners();
    return Format("{0:0} {1:0} to {2:0} {3:0}", corners[0].x, corners[0].y, corners[2].x, corners[2].y);
}
}

struct Places : CanvasTest {};

TEST_F(Places, AnchorsAndOffsetsPlaceRectangle)
{
    const struct {
        Vector2 anchorMin, anchorMax, pivot, offsetMin, offsetMax;
        const char* corners;
    } cases[] = {
        {{0, 0}, {0, 0}, {.5f, .5f}, {10, 20}, {110, 70}, "10 20 to 110 70"},
        {{1, 1}, {1, 1}, {1, 1}, {-110, -70}, {-10, -20}, "1810 1010 to 1910 1060"},
        {{0, 0}, {1, 1}, {0, 1}, {48, 50}, {-48, -50}, "48 50 to 1872 1030"},
        {{.5f, 0}, {.5f, 1}, {.2f, .7f}, {-100, 0}, {100, 0}, "860 0 to 1060 1080"},
    };
    for (const auto& c : cases) {
        const auto box = Make("Box", canvas);
        box->anchorMin = c.anchorMin;
        box->anchorMax = c.anchorMax;
        box->pivot = c.pivot;
        box->SetOffsetMin(c.offsetMin); // one after the other: each must leave the other corner alone
        box->SetOffsetMax(c.offsetMax);
        EXPECT_EQ(Corners(*box), c.corners);
        EXPECT_NEAR(glm::length(box->OffsetMin() - c.offsetMin), 0, .001f);

        const Vector3 before = box->Position();
        box->SetPosition(before + Vector3(30, 40, 0));
        EXPECT_NEAR(glm::length(box->Position() - before - Vector3(30, 40, 0)), 0, .001f);
    }
}

TEST_F(Places, SetParentKeepsOffsetsOrWorldPosition)
{
    const auto left = At({100, 100, 400, 400}, "Left"), right = At({1000, 500, 800, 200}, "Right");
    const auto keeps = At({10, 10, 50, 50}, "Keeps", left), stays = Make("Stays", left);
    stays->anchorMin = {0, 0};
    stays->anchorMax = {1, 1};
    stays->sizeDelta = {-100, -100};
    const std::string before = Corners(*stays);

    keeps->SetParent(right, false);
    stays->SetParent(right, true);
    EXPECT_EQ(Corners(*keeps), "1010 510 to 1060 560");
    EXPECT_EQ(Corners(*stays), before);
}

TEST_F(Places, ParentWithoutRectangleCountsAsPoint)
{
    const auto plain = New<SceneObject>("Plain");
    plain->transform().SetPosition({500, 300, 0});
    const auto box = Make("Box", Ref<Transform>(plain->transform()));
    box->anchorMin = {0, 0};
    box->anchorMax = {1, 1};
    box->sizeDelta = {40, 20};
    EXPECT_EQ(Corners(*box), "480 290 to 520 310");
    Destroy(plain);
}

TEST_F(Places, WidgetsAreFoundOnlyIfTheyHaveRectangle)
{
    const Ref<SceneObject> box = At({100, 200, 300, 400}, "Box")->object;
    for (const char* name : {"Box", "Plain"})
        New<SceneObject>(name, Ref<Transform>(canvas));
    EXPECT_EQ(Widgets::Find("Box"), box);
    EXPECT_TRUE(Widgets::IsVisible("Box"));
    EXPECT_FALSE(Widgets::IsVisible("Plain"));
    EXPECT_EQ(Widgets::WhyNotPressable("Plain"), "'Plain' is not on the screen");
}

TEST_F(Places, ColumnLayoutIsUpToDateWithinSameFrame)
{
    const auto list = At({100, 0, 300, 1000}, "List");
    const auto column = list->object->Add<Column>();
    column->spacing = 10;
    column->alignment = Align::Top;
    const auto fill = [&](int count) {
        std::vector<Ref<Rectangle>> rows;
        for (int i = 0; i < count; ++i) {
            rows.push_back(Make("Row", list));
            rows.back()->sizeDelta = {200, 50};
        }
        return rows;
    };
    for (const auto& row : fill(3))
        Destroy(Ref<Object>(row->object));
    const auto rows = fill(3);
    rows[0]->object->SetActive(false);
    EXPECT_EQ(Corners(*rows[1]), "150 950 to 350 1000");
    EXPECT_EQ(Corners(*rows[2]), "150 890 to 350 940");

    list->object->Add<FitContent>();
    EXPECT_EQ(list->Size(), Vector2(300, 110));
    rows[2]->object->Add<LayoutElement>()->preferredHeight = 100;
    EXPECT_EQ(list->Size(), Vector2(300, 160));
}

TEST_F(Places, RowIsAsWideAsItsContent)
{
    const auto list = At({100, 0, 300, 100}, "List");
    const auto row = list->object->Add<Row>();
    row->spacing = 10;
    row->paddingLeft = 5, row->paddingRight = 15;
    list->object->Add<FitContent>();
    EXPECT_EQ(list->Size(), Vector2(20, 100));
    for (const float width : {100.f, 70.f, 30.f})
        Make("Item", list)->sizeDelta = {width, 50};
    list->object->Children()[1]->SetActive(false);
    EXPECT_EQ(list->Size(), Vector2(160, 100));
}

TEST_F(Places, PhoneCanvasExtendsAlongItsLongerSide)
{
    Display::size = {1170, 2532};
    const auto phone = canvas->object->Get<Canvas>();
    phone->referenceResolution = {1080, 1920};
    EXPECT_FLOAT_EQ(phone->Scale(), 1170 / 1080.f);
    EXPECT_NEAR(canvas->Size().y, 2532 * 1080 / 1170.f, .01f);
    EXPECT_EQ(Corners(*canvas), "0 0 to 1170 2532");
}
