#include "game/ui/shared/ScrollWidgets.h"
#include "game/ui/shared/CustomGamePanel.h"
#include "tests/game/Fixture.h"
#include "tests/game/net/Role.h"

namespace {
struct RecordingItem : ScrollSnapItem {
    void ItemFocused(bool) override { GameTest::heard += "focused "; }
    void ItemDefocused(bool) override { GameTest::heard += "left "; }
    void ToggleContentVisibility(bool toggled) override { object->tag = toggled ? "x" : "-"; }
};

struct ScrollWidgets : GameTest {
    const Ref<SceneObject> list = MakeFlat("List");
    const Ref<ScrollBar> bar = MakeFlat("Bar")->Add<ScrollBar>();

    static Ref<SceneObject> MakeFlat(const std::string& name, Ref<Transform> parent = {})
    {
        const auto made = New<SceneObject>(name, parent);
        made->Add<Rectangle>();
        return made;
    }
    Ref<ScrollSnapper> Fill(int count)
    {
        for (int i = 0; i < count; ++i) {
            const auto item = MakeFlat("Item", list->transform())->Add<RecordingItem>();
            item->m_SelectableSender = item->object->Add<UISelectionEventSender>();
            item->object->Add<Button>();
        }
        const auto snapper = list->Add<ScrollSnapper>();
        FindField(*snapper, "ItemParentPanel").As<Ref<Rectangle>>() = list->Get<Rectangle>();
        FindField(*snapper, "m_Scrollbar").As<Ref<ScrollBar>>() = bar;
        snapper->Initialize(false);
        return snapper;
    }
    std::string Shown() const
    {
        std::string shown;
        for (const SceneObject* item : list->Children())
            shown += item->tag;
        return shown;
    }
};
}

TEST_F(ScrollWidgets, PhoneListShowsOnlyItemsNearFocus)
{
    const Role role(Role::Phone);
    const auto snapper = Fill(10);
    Run();
    EXPECT_EQ(Shown(), "xxx-------");
    bar->value = .5;
    Run();
    EXPECT_EQ(snapper->ClosestIndexInFocus(), 4) << "between two entries, the even index wins";
    EXPECT_EQ(Shown(), "--xxxxx---");
}

TEST_F(ScrollWidgets, TelevisionListKeepsFocusOnSelectedItem)
{
    const Role role(Role::Host);
    const auto snapper = Fill(5);
    New<SceneObject>("Events")->Add<EventSystem>();
    list->Children()[3]->Get<Button>()->Select();
    bar->value = 0;
    Run();
    EXPECT_EQ(snapper->ClosestIndexInFocus(), 3);
}

TEST_F(ScrollWidgets, ListItemIsNotifiedOnlyOfFocusChanges)
{
    Fill(1);
    const auto item = list->InChildren<ScrollSnapItem>();
    for (bool focused : {false, false, true, true, false})
        item->SetFocus(focused, true);
    EXPECT_EQ(Heard(), "left focused left ");
}

TEST_F(ScrollWidgets, ReinitializedListIncludesNewVisibleItems)
{
    const Role role(Role::Host);
    const auto snapper = Fill(4);
    MakeFlat("Item", list->transform())->Add<RecordingItem>();
    MakeFlat("No item", list->transform());
    MakeFlat("Hidden", list->transform())->Add<RecordingItem>()->object->SetActive(false);
    snapper->Initialize(false); // already initialized
    snapper->Initialize(true);
    for (const auto& [value, entry] : {std::pair(.125f, 0), {.3f, 1}, {.375f, 2}, {.5f, 2}, {1.f, 4}, {3.f, 4}}) {
        bar->value = value;
        Run();
        EXPECT_EQ(snapper->ClosestIndexInFocus(), entry) << value;
    }
}

TEST_F(ScrollWidgets, CarouselItemMovesAndFadesOnItsCircle)
{
    const auto item = MakeFlat("Item", list->transform())->Add<SwipeItemBase>();
    const auto picture = MakeFlat("Picture", item->transform())->Add<Image>();
    const auto background = MakeFlat("Background", item->transform())->Add<Image>();
    FindField(*item, "m_Image").As<Ref<Image>>() = picture;
    FindField(*item, "m_BackgroundImage").As<Ref<Image>>() = background;
    const Ref<Sprite> star = New<Sprite>();
    item->Initialize(star, {1, 0, 0, 1});
    EXPECT_EQ(picture->picture, star);
    EXPECT_EQ(background->color, Color(1, 0, 0, 1));
    for (const auto& [position, place, alpha, size] : {std::tuple(0.f, Vector3(0, -50, 0), 1.f, 1.f),
                                                       {.25f, Vector3(150, 0, 0), .75f, .75f},
                                                       {.5f, Vector3(0, 50, 0), .5f, .5f},
                                                       {.75f, Vector3(-150, 0, 0), .75f, .75f},
                                                       {1.f, Vector3(0, -50, 0), 1.f, 1.f}}) {
        item->SetPosition(position);
        EXPECT_LT(glm::distance(item->transform().LocalPosition(), place), .01) << position;
        EXPECT_EQ(picture->color, Color(1, 1, 1, alpha)) << position;
        EXPECT_EQ(picture->transform().LocalScale(), Vector3(size)) << position;
    }
}

TEST_F(ScrollWidgets, ListItemIsInteractableOnlyWhileFocused)
{
    const auto item = MakeFlat("Item", list->transform())->Add<CustomGameScrollItem>();
    const auto button = MakeFlat("Button", item->transform())->Add<WidgetGroup>();
    FindField(*item, "m_ThemeButtons").As<std::vector<Ref<WidgetGroup>>>() = {button};
    item->OnFocusChanged.Add([](bool focused) { heard += focused ? "in " : "out "; });
    item->SetFocus(false, true);
    EXPECT_EQ(button->alpha, 0);
    EXPECT_FALSE(button->interactable || button->blocksPointer);
    item->SetFocus(true, false);
    EXPECT_TRUE(button->interactable && button->blocksPointer);
    RunSeconds(.3);
    EXPECT_GT(button->alpha, .1);
    EXPECT_LT(button->alpha, .9);
    item->SetFocus(false, false); // as when the player scrolls on
    RunSeconds(1.1);
    EXPECT_EQ(button->alpha, 0);
    EXPECT_EQ(Heard(), "out in out ");
}
