#include "engine/data/Resources.h"
#include "engine/platform/Device.h"
#include "engine/ui/Canvas.h"
#include "game/ui/phone/HoldButtons.h"
#include "game/ui/phone/Notifications.h"
#include "game/ui/shared/Followers.h"
#include "tests/game/Fixture.h"

struct PhoneButtonsTest : GameTest {
    PointerEvent finger;

    template<class T>
    static Ref<T> Make(const char* name)
    {
        const auto made = New<SceneObject>(name);
        made->Add<Rectangle>();
        return made->Add<T>();
    }
    int Count(std::string_view text) const
    {
        return std::count_if(lines.begin(), lines.end(), [&](const std::string& line) { return line.find(text) != line.npos; });
    }
};

TEST_F(PhoneButtonsTest, AHoldActsOnceWhenItIsFull)
{
    const auto button = Make<UIProgressButton>("Confirm");
    button->OnClick.Add([] { heard += "!"; });
    const auto press = [&](double seconds) {
        button->OnPointerDown(finger);
        RunSeconds(seconds);
        button->OnPointerUp(finger);
    };
    press(.8);
    RunSeconds(.4); // falls back to .4
    press(.5);
    EXPECT_EQ(Heard(), "");
    RunSeconds(.5);                // from .9 again to .4
    button->OnPointerDown(finger); // fills from there
    RunSeconds(.7);
    EXPECT_EQ(Heard(), "!");
    button->OnPointerUp(finger);
    press(2);
    EXPECT_EQ(Heard(), "") << "it stays done until it is shown anew";

    button->object->SetActive(false);
    button->object->SetActive(true);
    button->OnPointerDown(finger);
    button->object->SetActive(false); // hidden under the finger
    button->object->SetActive(true);
    RunSeconds(2);
    EXPECT_EQ(Heard(), "");
    press(1.1);
    EXPECT_EQ(Heard(), "!");
}

TEST_F(PhoneButtonsTest, ThePhoneShakesAtMostOnceASecond)
{
    New<SceneObject>("Controller")->Add<NotificationController>();
    const auto sender = New<SceneObject>("Sender");
    sender->Add<NotificationSender>();
    Run();
    EXPECT_EQ(Count("Vibrating for 500"), 0) << "the first appearance is silent";
    const int expected[] = {1, 1, 2};
    for (int shakes : expected) {
        sender->SetActive(false);
        sender->SetActive(true);
        EXPECT_EQ(Count("Vibrating for 500"), shakes);
        RunSeconds(.6);
    }
}

TEST_F(PhoneButtonsTest, TheScreenKeepsClearOfNotches)
{
    const Ref<Canvas> canvas = Make<Canvas>("Canvas");
    canvas->referenceResolution = {1080, 1920};
    Device::screen = {1080, 2020};
    Device::safeArea = {0, 0, 1080, 1920}; // 100 pixels at the top
    const auto content = New<SceneObject>("Content", canvas->transform());
    const Ref<Rectangle> place = content->Add<Rectangle>();
    place->anchorMin = {0, 0};
    place->anchorMax = {1, 1};
    const auto limiter = content->Add<UISafeAreaLimiter>();
    Run(3);
    EXPECT_EQ(place->OffsetMax(), Vector2(0, -100));
    EXPECT_EQ(canvas->referenceResolution, Vector2(1080, 2020));
    Device::safeArea = {0, 0, 1080, 1970}; // the bars of a browser go, and the picture reaches below the camera
    Run(3);
    EXPECT_EQ(place->OffsetMax(), Vector2(0, -50));

    limiter->UseDebugSafeArea = true;
    limiter->Left = 10, limiter->Right = 20, limiter->Top = 30, limiter->Bottom = 40;
    Device::safeArea = {0, 0, 1080, 2020};
    limiter->UpdateSafeArea();
    EXPECT_EQ(place->OffsetMin(), Vector2(10, 40));
    EXPECT_EQ(place->OffsetMax(), Vector2(-30, -70)) << "each axis counts its first inset twice";
    Device::screen = {1920, 1080};
    Device::safeArea = {0, 0, 1920, 1080};
}
