#include "game/ui/shared/ScrollWidgets.h"
#include "tests/game/Fixture.h"
#include "tests/game/net/Role.h"

namespace {
struct TalkingItem : ScrollSnapItem {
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
            const auto item = MakeFlat("Item", list->transform())->Add<TalkingItem>();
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

TEST_F(ScrollWidgets, PhonesShowOnlyWhatIsNear)
{
    const Role role(Role::Phone);
    const auto snapper = Fill(10);
    Run();
    EXPECT_EQ(Shown(), "xxx-------");
    bar->value = .5;
    Run();
    EXPECT_EQ(snapper->ClosestIndexInFocus(), 4) << "halves go to the even one";
    EXPECT_EQ(Shown(), "--xxxxx---");
}

TEST_F(ScrollWidgets, TheTelevisionKeepsWhereThePadWas)
{
    const Role role(Role::Host);
    const auto snapper = Fill(5);
    New<SceneObject>("Events")->Add<EventSystem>();
    list->Children()[3]->Get<Button>()->Select();
    bar->value = 0;
    Run();
    EXPECT_EQ(snapper->ClosestIndexInFocus(), 3);
}

TEST_F(ScrollWidgets, AnItemHearsItsFirstFocusAndThenOnlyChanges)
{
    Fill(1);
    const auto item = list->InChildren<ScrollSnapItem>();
    for (bool focused : {false, false, true, true, false})
        item->SetFocus(focused, true);
    EXPECT_EQ(Heard(), "left focused left ");
}
