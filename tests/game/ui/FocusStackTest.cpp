#include "engine/data/Resources.h"
#include "game/ui/shared/UIConfirmationWindow.h"
#include "tests/game/Fixture.h"

// Records "A+" when it gets the focus, "A-" when it loses the focus and "Ak" when it may react to keys.
struct RecordingWindow : FocusableUI {
    bool passesKeysOn = false;
    std::function<void()> onKeys;

    void EnableNavigation() override { GameTest::heard += object->name + "+ "; }
    void DisableNavigation() override { GameTest::heard += object->name + "- "; }
    bool ListenToKeysUpdate() override
    {
        GameTest::heard += object->name + "k ";
        if (onKeys)
            std::exchange(onKeys, nullptr)();
        return passesKeysOn;
    }
};

struct FocusStackTest : GameTest {
    WindowFocusManager& stack = WindowFocusManager::Instance();
    const Ref<RecordingWindow> a = Make("A"), b = Make("B"), c = Make("C"), d = Make("D");

    static Ref<RecordingWindow> Make(const char* name) { return New<SceneObject>(name)->Add<RecordingWindow>(); }
    void Open(std::initializer_list<Ref<RecordingWindow>> windows)
    {
        for (const auto& window : windows)
            stack.PushFocus(window);
        Run(4);
        Heard();
    }
};

TEST_F(FocusStackTest, NewTopWindowReceivesKeysFromNextFrame)
{
    stack.PushFocus(a);
    Run();
    EXPECT_EQ(Heard(), "A+ ");
    a->onKeys = [&] { stack.PushFocus(b); };
    Run();
    EXPECT_EQ(Heard(), "Ak A- B+ ") << "a new window must not receive the press that opened it";
    Run();
    EXPECT_EQ(Heard(), "Bk ");
    b->passesKeysOn = true;
    Run();
    EXPECT_EQ(Heard(), "Bk Ak ");
    b->onKeys = [&] { stack.PopFocus(b); };
    Run();
    EXPECT_EQ(Heard(), "Bk B- A+ ");
    Run();
    EXPECT_EQ(Heard(), "Ak ");
}

TEST_F(FocusStackTest, WindowClosedInSameFrameIsNeverEnabled)
{
    Open({a});
    stack.PushFocus(b);
    stack.PopFocus(b);
    Run();
    EXPECT_EQ(Heard(), "A- B- A+ ");
}

TEST_F(FocusStackTest, WindowCanOpenBelowOthers)
{
    Open({a, b, c});
    stack.PushFocusBelow(d, {c, b});
    a->passesKeysOn = b->passesKeysOn = c->passesKeysOn = d->passesKeysOn = true;
    Run();
    EXPECT_EQ(Heard(), "Ck Bk Dk Ak ");
    stack.RemoveFromFocusables(d);
    stack.PushFocusBelow(d, {Make("never opened")});
    Run();
    EXPECT_EQ(Heard(), "C- D+ ");
}

TEST_F(FocusStackTest, HiddenAndDestroyedWindowsAreSkipped)
{
    Open({a, b, c, d});
    b->object->SetActive(false);
    Destroy(c->object);
    Run();
    Heard();
    stack.PopFocus(d);
    Run(2);
    EXPECT_EQ(Heard(), "D- A+ Ak ");
}

TEST_F(FocusStackTest, OpeningWindowStopsKeysForCurrentFrame)
{
    Open({a, b});
    b->passesKeysOn = true;
    b->onKeys = [&] { stack.PushFocus(c); };
    Run();
    EXPECT_EQ(Heard(), "Bk B- C+ ");
    Run();
    EXPECT_EQ(Heard(), "Ck ");
}

// A window opens a question above itself. After the answer, the first window has the focus again.
TEST_F(FocusStackTest, ConfirmationTakesFocusAndReturnsIt)
{
    const auto events = New<SceneObject>("Events")->Add<EventSystem>();
    Open({a});
    const auto question = Instantiate(Resources::Load<SceneObject>("menu/Question"))->Get<UIConfirmationWindow>();
    question->ShowWithCallback("GEN_CONFIRMATION_TITLE", "GEN_REALLY_RESTART", "GEN_OK", "GEN_CANCEL",
                               [yes = std::string("yes, with pleasure ")](Ref<UIConfirmationWindow> window, bool accepted) {
                                   window->HideAndDestroy();
                                   heard += accepted ? yes : "no ";
                               });
    Run();
    EXPECT_EQ(events->Selected(), question->NegativeButton->object);
    question->PositiveButton->onClick();
    Run();
    EXPECT_EQ(Heard(), "A- yes, with pleasure A+ ");
    EXPECT_FALSE(question);
    EXPECT_FALSE(events->Selected());
}
