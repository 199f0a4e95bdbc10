#include "engine/animation/Controller.h"
#include "engine/platform/Device.h"
#include "engine/render/Display.h"
#include "engine/ui/Canvas.h"
#include "game/ui/phone/ActionButtonEvents.h"
#include "game/ui/phone/HoldButtons.h"
#include "game/ui/phone/Notifications.h"
#include "game/ui/shared/Followers.h"
#include "tests/game/Hearing.h"
#include "tests/game/level/WrittenTest.h"
#include "tests/game/net/NetTest.h"

struct PhoneButtonsTest : WrittenTest {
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

TEST_F(PhoneButtonsTest, HoldButtonTriggersOnceWhenFull)
{
    const auto button = Make<UIProgressButton>("Confirm");
    button->OnClick.Add([] { heard += "!"; });
    const auto press = [&](double seconds) {
        button->OnPointerDown(finger);
        RunSeconds(seconds);
        button->OnPointerUp(finger);
    };
    press(.8);
    RunSeconds(.4); // the progress falls from .8 to .4
    press(.5);
    EXPECT_EQ(Heard(), "");
    RunSeconds(.5);                // the progress falls from .9 to .4
    button->OnPointerDown(finger); // continues from .4
    RunSeconds(.7);
    EXPECT_EQ(Heard(), "!");
    button->OnPointerUp(finger);
    press(2);
    EXPECT_EQ(Heard(), "") << "a button must not trigger twice without being hidden in between";

    button->object->SetActive(false);
    button->object->SetActive(true);
    button->OnPointerDown(finger);
    button->object->SetActive(false); // hidden during the press
    button->object->SetActive(true);
    RunSeconds(2);
    EXPECT_EQ(Heard(), "");
    press(1.1);
    EXPECT_EQ(Heard(), "!");
}

TEST_F(PhoneButtonsTest, HoldButtonShowsAndSoundsItsProgress)
{
    const Role role(Role::Phone);
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"));
    const Ref<SceneObject> button = Read(R"(
x: wide 0 0
y: tall 0 0
Animator: { controller: phone hold }
UIProgressButton: { m_ButtonAnimator: . }
/Fill: { x: wide 0 0, y: tall 0 0, Image: }
/Hold: { x: wide 0 0, y: tall 0 0, Image: })");
    const auto fill = [&] { return button->Get<Animator>()->Current().time; };
    const auto isHeard = [] { return !Hearing::Now().empty(); };
    button->Get<UIProgressButton>()->OnPointerDown(finger);
    Run(2);
    EXPECT_TRUE(isHeard());
    button->Get<UIProgressButton>()->OnPointerUp(finger); // after a tap, the button fills a little, to show that it must be held
    Run();
    EXPECT_FALSE(isHeard());
    for (const auto& [seconds, filled] : {std::pair(.2, .25f), {.25, .5f}, {.25, .25f}, {.3, 0.f}}) {
        RunSeconds(seconds);
        EXPECT_NEAR(fill(), filled, .04);
    }
    button->Get<UIProgressButton>()->OnPointerDown(finger);
    RunSeconds(.8);
    EXPECT_NEAR(fill(), .8, .04);
    EXPECT_TRUE(isHeard());
    RunSeconds(.3);
    EXPECT_EQ(fill(), 1);
    EXPECT_FALSE(isHeard());
}

TEST_F(PhoneButtonsTest, PhoneVibratesAtMostOncePerSecond)
{
    New<SceneObject>("Controller")->Add<NotificationController>();
    const auto sender = New<SceneObject>("Sender");
    sender->Add<NotificationSender>();
    Run();
    EXPECT_EQ(Count("Vibrating for 500"), 0) << "the first appearance must not vibrate";
    const int expected[] = {1, 1, 2};
    for (int shakes : expected) {
        sender->SetActive(false);
        sender->SetActive(true);
        EXPECT_EQ(Count("Vibrating for 500"), shakes);
        RunSeconds(.6);
    }
}

TEST_F(PhoneButtonsTest, PhoneContentStaysInsideSafeArea)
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
    Device::safeArea = {0, 0, 1080, 1970}; // the browser's bars disappear, and the page reaches below the camera
    Run(3);
    EXPECT_EQ(place->OffsetMax(), Vector2(0, -50));

    limiter->UseDebugSafeArea = true;
    limiter->Left = 10, limiter->Right = 20, limiter->Top = 30, limiter->Bottom = 40;
    Device::safeArea = {0, 0, 1080, 2020};
    limiter->UpdateSafeArea();
    EXPECT_EQ(place->OffsetMin(), Vector2(10, 40));
    EXPECT_EQ(place->OffsetMax(), Vector2(-30, -70)) << "the left and bottom insets count twice";
    Device::screen = {1920, 1080};
    Device::safeArea = {0, 0, 1920, 1080};
}

TEST_F(PhoneButtonsTest, HeldButtonIsReleasedAfterTimeLimit)
{
    const Ref<SceneObject> made = Read("x: wide 0 0\ny: tall 0 0\nButton:\nHoldDownButton:\nAutoReleaseButtonUI: { m_ReleaseTime: 2 }");
    const Callback<void(const HoldDownButton_OnHoldingButtonEvent&)> listener = [](const auto& event) {
        heard += event.holdingButton ? "held " : "free ";
    };
    BREvents::AddListener<HoldDownButton_OnHoldingButtonEvent>(listener);
    const auto hold = [&](double seconds) {
        EventSystem::Send(*made, &PointerDownHandler::OnPointerDown, finger);
        RunSeconds(seconds);
        const std::string before = Heard();
        EventSystem::Send(*made, &PointerUpHandler::OnPointerUp, finger);
        return before;
    };
    EXPECT_EQ(hold(1.9), "held ");
    RunSeconds(3);
    EXPECT_EQ(Heard(), "free ");
    EXPECT_EQ(hold(2.1), "held free ");
    Heard();
    made->Get<Button>()->interactable = false;
    EXPECT_EQ(hold(3), "");
    EXPECT_EQ(Heard(), "");
    BREvents::RemoveListener<HoldDownButton_OnHoldingButtonEvent>(listener);
}

// An animation controller that calls for attention every second. Its second layer only mentions the parameters that code sets, because a
// controller has no others.
static constexpr const char* calls = R"(
Base Layer:
  Calling: { play: bounce then Waiting, ButtonNotification: }
  Waiting: bounce then Calling
Names:
  Rest:
  All: when Interacted NotificationVibration NotificationVibrationDuration=0 NotificationSound RepeatVibration RepeatSound)";

TEST_F(PhoneButtonsTest, IgnoredReadyButtonVibratesThenAlsoPlaysSound)
{
    const Role role(Role::Phone);
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"));
    Write("controllers/calling", calls);
    const std::string button = "{ from: ui/WideButton, +Animator: { controller: calling }, +ButtonNotificationController: , "
                               "/Label: { +BriLocTextLocalizer: } }";
    const std::string panel =
        "x: wide 0 0\ny: tall 0 0\nUIClientReadyPanel: { m_ReadyButton: /Ready, m_PracticeButton: /Practice }\n/Ready: " + button +
        "\n/Practice: " + button;
    Hearing hearing(*this, "GEN_");
    for (const auto& [name, other, text] : {std::tuple("Ready", "Practice", "GEN_READY"), {"Practice", "Ready", "GEN_PRACTICE"}}) {
        const Ref<SceneObject> shown = Read(panel);
        shown->transform().Find(other)->object->SetActive(false);
        const Ref<Button> wanted = shown->transform().Find(name)->object->Get<Button>();
        EXPECT_EQ(wanted->object->InChildren<BriLocTextLocalizer>()->Text(), text);
        lines.clear();
        for (int frame = 0; frame < 1200 && hearing.For(1 / 60.).empty(); ++frame) {}
        EXPECT_EQ(Count("Vibrating for 500"), 8) << "vibrations before the first sound";
        EXPECT_EQ(hearing.For(3), "GEN_Client_Notification GEN_Client_Notification ") << "later, each vibration has a sound";
        wanted->onClick();
        EXPECT_EQ(hearing.For(3), "GEN_Button_Press ");
        EXPECT_FALSE(shown->IsActive());
    }
}

TEST_F(PhoneButtonsTest, LastNotificationRequestOfFrameWins)
{
    Write("controllers/calling once", calls);
    const auto caller = Read("x: wide 0 0\ny: tall 0 0\nAnimator: { controller: calling once }\nButtonNotificationController:")
                            ->Get<ButtonNotificationController>();
    caller->SetNotificationState(false, true, 700, true, true, true);
    caller->SetNotificationState(false, true, 300, false, false, false);
    RunSeconds(5);
    EXPECT_EQ(Count("Vibrating for 300"), 1) << "the last call does not repeat the vibration";
    EXPECT_EQ(Count("Vibrating for "), 1);
}

TEST_F(PhoneButtonsTest, ButtonStopsFlashingWhenTouched)
{
    Write("controllers/flashing", "Base Layer:\n  Normal: bounce then\n  Flashing: promptPulse when !Interacted");
    const Ref<SceneObject> button =
        Read("x: wide 0 0\ny: tall 0 0\nAnimator: { controller: flashing }\nButtonAttentionAnimation: { m_StartFlashing: yes }");
    const auto flashes = [&] {
        RunSeconds(1);
        return button->Get<Animator>()->Current().Is("Flashing");
    };
    EXPECT_TRUE(flashes());
    EventSystem::Send(*button, &PointerDownHandler::OnPointerDown, finger);
    EXPECT_FALSE(flashes());
    button->Get<ButtonAttentionAnimation>()->ShowFlashing(true);
    EXPECT_TRUE(flashes());
}

TEST_F(PhoneButtonsTest, FollowingWidgetStaysInItsArea)
{
    const Ref<SceneObject> picture = Read(R"(
x: wide 0 0
y: tall 0 0
Canvas:
/Followed: { x: center 0 10, y: center 0 10 }
/Area: { x: left 100 400, y: bottom 100 300, /Follower: { x: wide 0 300, y: tall 0 250, AttemptFollowUI: { m_Target: /Followed } } })");
    const Ref<Transform> followed = picture->transform().Find("Followed"), follower = picture->transform().Find("Area/Follower");
    for (const auto& [target, place] : {std::pair(Vector2(300, 250), Vector2(300, 250)),
                                        {{0, 250}, {150, 250}},
                                        {{900, 250}, {450, 250}},
                                        {{300, 1000}, {300, 375}},
                                        {{900, -50}, {450, 125}}}) {
        followed->SetPosition(Vector3(target, 0));
        Run();
        EXPECT_LT(glm::distance(Vector2(follower->Position()), place), .01) << target.x << ", " << target.y;
    }
}

TEST_F(PhoneButtonsTest, FollowingWidgetAppearsOverWorldPosition)
{
    const Ref<SceneObject> camera = New<SceneObject>("Camera");
    camera->tag = "MainCamera";
    camera->Add<Camera>();
    const Ref<UIFollower> follower = Read("x: wide 0 0\ny: tall 0 0\nCanvas:\n/Sign: { x: center 0 200, y: center 0 100, UIFollower: { "
                                          "FollowGameObject: no, RunOnUpdate: yes, ClampToScreenEdge: yes, Offset: 0 10 } }")
                                         ->InChildren<UIFollower>();
    for (const auto& [followed, place] : {std::pair(Vector3(0, 0, 9), Vector2(0, 10)),
                                          {{0, -50, 9}, {0, -480}}, // all of it stays above the lower edge
                                          {{50, 0, 9}, {860, 10}},
                                          {{0, 0, -9}, {1920000, 1920010}}}) { // behind the camera, it has no position on the screen
        follower->WorldPositionToFollow = followed;
        Run();
        EXPECT_LT(glm::distance(static_cast<Rectangle&>(follower->transform()).anchoredPosition, place), 1) << followed.x;
    }
}

struct PhoneButtonsOfAPlayerTest : NetTest {
    PhoneButtonsOfAPlayerTest() : NetTest(Role::Phone) {}
};

TEST_F(PhoneButtonsOfAPlayerTest, EnabledSettingHasPlayerColor)
{
    PlayerData::LocalData()->SetAvatarId(2);
    const Ref<AnimatorController> controller = New<AnimatorController>();
    controller->layers.resize(1);
    controller->ReadState(controller->layers[0], "On", "when Clicked", 0);
    controller->Finish();
    const Ref<SceneObject> made = New<SceneObject>("Setting");
    made->Add<Rectangle>();
    const Ref<Image> panel = made->Add<Image>();
    const Ref<Animator> animator = made->Add<Animator>();
    animator->SetController(controller);
    const auto setting = made->Add<ClientSettingsButton>();
    FindField(*setting, "m_ButtonAnimator").As<Ref<Animator>>() = animator;
    FindField(*setting, "m_ButtonPanel").As<Ref<Image>>() = panel;
    setting->OnClicked.Add([](const Ref<ClientSettingsButton>& which) { heard += which->IsClicked() ? "on " : "off "; });

    setting->OnClick();
    EXPECT_EQ(panel->color, PlayerData::LocalData()->GetColor());
    setting->OnClick();
    EXPECT_EQ(Heard(), "on ") << "a second click must not report a change";
    setting->OnToggle(false);
    EXPECT_EQ(panel->color, Color());
    EXPECT_EQ(Heard(), "off ");
}
