#include "engine/audio/AudioSource.h"
#include "engine/platform/CameraTexture.h"
#include "engine/platform/Device.h"
#include "engine/render/Display.h"
#include "engine/ui/Widgets.h"
#include "game/net/ClientPrefs.h"
#include "game/net/GubboClientManager.h"
#include "game/session/TarvoxenSettings.h"
#include "game/ui/phone/GubboClientUI.h"
#include "game/ui/shared/CustomGamePanel.h"
#include "tests/game/net/NetTest.h"

struct PhoneScreenTest : NetTest {
    const ClientPrefs before = ClientPrefs::Instance();
    Ref<SceneObject> phone;
    GubboClientUI* screen = nullptr;

    PhoneScreenTest() : NetTest(Role::Phone) {}
    ~PhoneScreenTest() override
    {
        manager->ForceDisconnect(false, true);
        ClientPrefs::Instance() = before;
    }
    void Start(bool hasRunOnce)
    {
        ClientPrefs::Instance() = ClientPrefs();
        ClientPrefs::Instance().Guid = "me";
        ClientPrefs::Instance().InitUnlockedItems();
        ClientPrefs::Instance().HasRunOnce = hasRunOnce;
        phone = Instantiate(Resources::Load<SceneObject>("phone/Phone"));
        screen = phone->InChildren<GubboClientUI>().Get();
        Run(2);
    }
    Ref<SceneObject> Shown(std::string_view name) const // null if it is not visible
    {
        Ref<SceneObject> found;
        phone->Walk(false, [&](SceneObject& at) { return !(found = at.name == name ? &at : nullptr); });
        return found;
    }
    void Press(std::string_view name) { Shown(name)->Get<Button>()->onClick(); }
    template<class T>
    T& Part(std::string_view name) const
    {
        for (const Ref<T>& part : phone->AllInChildren<T>(true))
            if (part->object->name == name)
                return *part;
        throw Error("there is no " + std::string(name));
    }
    ServerSelect& JoinScreen() const { return *phone->Get<GubboClientSceneContext>()->ServerSelect(); }
    void SetState(const std::function<void(GubboClientState&)>& change)
    {
        change(*state);
        screen->SetClientState(state);
    }
    const Shared<GubboClientState> state = Shared<GubboClientState>::Make();
    int Count(std::string_view text) const
    {
        return std::count_if(lines.begin(), lines.end(), [&](const std::string& line) { return line.find(text) != line.npos; });
    }
};

TEST_F(PhoneScreenTest, FirstStartShowsIntroductionThenSearches)
{
    Start(false);
    EXPECT_FALSE(Shown("Settings") || Shown("Stars") || Shown("Back"));
    Press("Begin");
    EXPECT_TRUE(Shown("Settings") && Shown("Stars") && Shown("Searching"));
    EXPECT_TRUE(ClientPrefs::Instance().HasRunOnce);
    EXPECT_EQ(ClientPrefs::Instance().UnlockedPropIds.size(), 9u);
    EXPECT_TRUE(ClientPrefs::Instance().WrappedPropIds.empty());
}

TEST_F(PhoneScreenTest, OnlyCompleteAddressesAreAccepted)
{
    const std::pair<const char*, const char*> addresses[] = {
        {"192.168.1.20", "192.168.1.20"},
        {"192.168.1.20 x", "192.168.1.20"},
        {"192.168.1.20:25100", "192.168.1.20"},
        {"::ffff:10.0.0.2", "10.0.0.2"},
        {"010.0.0.002", "10.0.0.2"},
        {"192.168.1.", ""},
        {"1.2.3", ""},
        {"1.2.3.4.5", ""},
        {"256.1.1.1", ""},
        {"", ""},
        {"television", ""},
    };
    for (const auto& [typed, address] : addresses)
        EXPECT_EQ(ServerSelect::GetIPAddress(typed), address) << typed;
}

TEST_F(PhoneScreenTest, SingleTelevisionIsJoinedAndSeveralAreOffered)
{
    Start(true);
    Press("Play");
    const Ref<QZ5CompanionDiscoveryManager> discovery = QZ5CompanionDiscoveryManager::Instance();
    discovery->ReceiveNotification("hosts[@val@]Sofa[@val@]127.0.0.3[@val@]Den[@val@]127.0.0.2[@val@]Trap[@val@]nowhere");
    ASSERT_TRUE(Shown("Choice"));
    EXPECT_LT(Part<Button>("Den").transform().SiblingIndex(), Part<Button>("Sofa").transform().SiblingIndex());
    EXPECT_FALSE(Shown("Trap")) << "a television without an address must not be offered";
    Press("Back");
    EXPECT_TRUE(Shown("Start"));

    discovery->ReceiveNotification("hosts[@val@]Sofa[@val@]127.0.0.3");
    EXPECT_TRUE(Shown("Connecting"));
    EXPECT_EQ(manager->LastServerAddress(), "127.0.0.3");
    EXPECT_EQ(ClientPrefs::Instance().LastServerIP, "127.0.0.3");

    Press("Back"); // too late: the phone is connected already
    ASSERT_TRUE(Shown("Searching"));
    SetState([](GubboClientState& now) { now.UIState = GubboClientState::EClientUIState::TAKE_PHOTO; });
    const auto none = QZ5CompanionDiscoveryManager::CancelDiscoveryResult::FAIL_DISCOVERY_NOT_RUNNING;
    EXPECT_EQ(discovery->CancelDiscovery(), none);

    SetState([](GubboClientState& now) { now.UIState = UIClientStates::SERVER_SELECT; });
    JoinScreen().ShowServerNotFound(); // this screen searches again by itself after a while
    SetState([](GubboClientState& now) { now.UIState = GubboClientState::EClientUIState::TAKE_PHOTO; });
    RunSeconds(4);
    EXPECT_EQ(discovery->CancelDiscovery(), none);
}

TEST_F(PhoneScreenTest, TryAgainReconnectsOrSearches)
{
    Start(true);
    JoinScreen().ShowServerNotFound();
    EXPECT_FALSE(Shown("Back"));
    Press("Try again"); // the phone has never joined a television, so it cannot connect to the last one
    EXPECT_TRUE(Shown("Searching"));
    JoinScreen().SetIPToJoin("127.0.0.1");
    JoinScreen().ShowServerNotFound();
    Press("Try again");
    EXPECT_TRUE(Shown("Connecting"));
    manager->ForceDisconnect(true, false);
    EXPECT_TRUE(Shown("Searching"));
    manager->ForceDisconnect(true, false);
    EXPECT_TRUE(Shown("Not found"));
}

TEST_F(PhoneScreenTest, LostTelevisionIsRejoinedAutomatically)
{
    Start(true);
    ClientPrefs::Instance().LastServerIP = "127.0.0.2";
    JoinScreen().ShowServerNotFound();
    const Ref<QZ5CompanionDiscoveryManager> discovery = QZ5CompanionDiscoveryManager::Instance();
    for (int round = 0; round < 2; ++round) { // the television is still starting
        Run(240);
        EXPECT_TRUE(Shown("Not found"));
        discovery->ReceiveNotification("hosts");
    }
    discovery->ReceiveNotification("hosts[@val@]Den[@val@]127.0.0.3[@val@]Sofa[@val@]127.0.0.2");
    EXPECT_TRUE(Shown("Connecting"));
    EXPECT_EQ(manager->LastServerAddress(), "127.0.0.2");
}

TEST_F(PhoneScreenTest, BackButtonLeavesPageOnlyWhenDisconnectedAndNothingIsOpen)
{
    Start(true);
    EXPECT_FALSE(Device::handlesBack) << "before joining, the back button leaves the page";
    SetState([](GubboClientState& now) { now.UIState = UIClientStates::LOOK_AT_TV; });
    Run(2);
    EXPECT_TRUE(Device::handlesBack);
    Press("Clothes");
    screen->ChangeState(UIClientStates::SERVER_SELECT); // the television is lost
    Run(2);
    EXPECT_TRUE(Device::handlesBack);
    Ref<ISelectableNavigation> clothes = Part<GubboMainCustomizationPanel>("Wardrobe");
    EXPECT_TRUE(WindowFocusManager::Instance().CurrentWindowRoot() == clothes) << "the back button must close the topmost panel";
    Press("Clothes");
    Run(2);
    EXPECT_FALSE(Device::handlesBack);
}

TEST_F(PhoneScreenTest, PhoneShowsScreenRequestedByTelevision)
{
    Start(true);
    const std::pair<int, const char*> screens[] = {
        {2, "Look at television"}, {3, "Wait for others"}, {4, "Message"}, {6, "Action"}, {9, "Games"}, {10, "Photo"}, {7, "Join"}};
    for (const auto& [wanted, name] : screens) {
        SetState([&](GubboClientState& now) { now.UIState = static_cast<UIClientStates>(wanted); });
        for (const auto& [number, other] : screens)
            EXPECT_EQ(bool(Shown(other)), number == wanted) << other << " while the television requests " << name;
    }
    for (int unknown : {1, 8, 12, 200}) {
        SetState([&](GubboClientState& now) { now.UIState = static_cast<UIClientStates>(unknown); });
        EXPECT_TRUE(screen->IsInState(UIClientStates::EMPTY));
    }
    SetState([](GubboClientState& now) { now.UIState = GubboClientState::EClientUIState::CONTROL, now.ControlStateJson = "{broken"; });
    EXPECT_FALSE(Shown("LobbyPanel"));
    SetState([](GubboClientState& now) { now.SetControlState("LobbyPanel", {}, {}), now.IsServerPaused = true; });
    EXPECT_TRUE(Shown("LobbyPanel") && Shown("Paused"));
}

TEST_F(PhoneScreenTest, PhoneVibratesOnceForEachQuestion)
{
    Start(true);
    const auto vibrationsFor = [&](const char* panel, const std::vector<std::string>& locked = {}) {
        lines.clear();
        SetState([&](GubboClientState& now) {
            now.UIState = GubboClientState::EClientUIState::CONTROL;
            now.SetControlState(panel, {}, locked);
        });
        RunSeconds(1.1); // phones vibrate at most once per second
        return Count("Vibrating");
    };
    EXPECT_EQ(vibrationsFor("LobbyPanel"), 0) << "the phone must not vibrate for the first menu after joining";
    SetState([](GubboClientState& now) { now.UIState = UIClientStates::LOOK_AT_TV; });
    EXPECT_EQ(vibrationsFor("LoadingReadyPanel", {"StartPractice", "StartGame"}), 0) << "a panel with locked buttons is no question yet";
    EXPECT_EQ(vibrationsFor("LoadingReadyPanel"), 1);
    EXPECT_EQ(vibrationsFor("LoadingReadyPanel"), 0);
    SetState([](GubboClientState& now) { now.UIState = UIClientStates::LOOK_AT_TV; });
    EXPECT_EQ(vibrationsFor("LobbyPanel"), 1);
    EXPECT_EQ(vibrationsFor("SurvivalModeDifficultyPanel"), 0) << "opening a submenu is no new question";

    Destroy(phone); // as when the browser reloads the page during a game
    Start(true);
    EXPECT_EQ(vibrationsFor("LoadingReadyPanel", {"StartPractice", "StartGame"}), 0);
    EXPECT_EQ(vibrationsFor("LoadingReadyPanel"), 1);
}

TEST_F(PhoneScreenTest, FullQueuePreventsPickingGames)
{
    Start(true);
    for (const size_t queued : {9, 10}) {
        SetState([&](GubboClientState& now) {
            now.SetControlState("CustomGamePanel", std::vector<std::string>(queued, "JUNGLE_Pong"), {});
            now.UIState = GubboClientState::EClientUIState::CONTROL;
        });
        Run(10);
        bool canPick = false;
        for (const Ref<ControlUIGameGroupButton>& game : phone->AllInChildren<ControlUIGameGroupButton>())
            for (const Vector3& corner : static_cast<Rectangle&>(game->transform()).WorldCorners()) {
                const Vector2 inside = glm::mix(corner, game->transform().Position(), .2f);
                const Ref<SceneObject> touched = EventSystem::ObjectAt(inside);
                canPick |= touched && touched->InParents<ControlUIGameGroupButton>() == game;
            }
        EXPECT_EQ(canPick, queued < 10);
    }
}

TEST_F(PhoneScreenTest, ActionButtonShowsCaptionFromTelevision)
{
    Start(true);
    const auto caption = [&] { return Part<Rectangle>("Action").Find("Title")->object->Get<BriLocTextLocalizer>()->Text(); };
    SetState([](GubboClientState& now) {
        now.UIState = UIClientStates::ACTION_BUTTON;
        now.CurrentGameMechanic = 6;
        now.ShouldShowTapText = now.ActionButtonInteractable = false;
    });
    PressButton& button = *phone->InChildren<PressButton>();
    EXPECT_EQ(caption(), "CLIENT_CONTROLS_SWING");
    EXPECT_TRUE(button.VibrateWhilePressing);
    EXPECT_FALSE(button.HasShownGlow()) << "a locked button must not glow";
    SetState([](GubboClientState& now) {
        now.ActionButtonInteractable = now.ShouldShowTapText = true, now.ActionButtonText = "CLIENT_BOARD_TAPTOROLL";
    });
    EXPECT_TRUE(button.HasShownGlow());
    EXPECT_EQ(caption(), "CLIENT_CONTROLS_SWING") << "the caption changes only when the screen is shown again";
    Run();
    EXPECT_EQ(button.object->InChildren<BriLocTextLocalizer>()->Text(), "CLIENT_CONTROLS_TAP");
    SetState([](GubboClientState& now) { now.UIState = UIClientStates::LOOK_AT_TV; });
    SetState([](GubboClientState& now) { now.UIState = UIClientStates::ACTION_BUTTON; });
    EXPECT_EQ(caption(), "CLIENT_BOARD_TAPTOROLL");
}

TEST_F(PhoneScreenTest, ActionButtonLockedWhileHiddenLooksLocked)
{
    Start(true);
    const Ref<Graphic> button = phone->InChildren<PressButton>(true)->object->Get<Graphic>();
    SetState([](GubboClientState& now) { now.UIState = UIClientStates::LOOK_AT_TV; });
    screen->TintPlayerColoredElements();
    SetState([](GubboClientState& now) { now.ActionButtonInteractable = false; });
    SetState([](GubboClientState& now) { now.UIState = UIClientStates::ACTION_BUTTON; });
    const Color hidden = button->color;
    SetState([](GubboClientState& now) { now.ActionButtonInteractable = true; });
    const Color free = button->color;
    SetState([](GubboClientState& now) { now.ActionButtonInteractable = false; });
    EXPECT_NE(free.ToHex(), button->color.ToHex());
    EXPECT_EQ(hidden.ToHex(), button->color.ToHex()) << "a button that was locked while hidden must look locked";
    screen->TintPlayerColoredElements(); // as when the phone joins again
    EXPECT_EQ(hidden.ToHex(), button->color.ToHex());
}

TEST_F(PhoneScreenTest, ActionButtonShowsImageFromSettings)
{
    const Ref<UIClientSettings> settings = Resources::Load<UIClientSettings>("Phone");
    const Ref<Texture> own = settings->ButtonTexture2D = New<Texture>(Bitmap(8, 8));
    Start(true);
    settings->ButtonTexture2D = nullptr;
    SetState([](GubboClientState& now) { now.UIState = UIClientStates::ACTION_BUTTON; });
    screen->TintPlayerColoredElements();
    Run();
    EXPECT_EQ(Part<Rectangle>("Action").Find("Button/Button/Icon")->object->Get<Image>()->picture->texture, own);
}

TEST_F(PhoneScreenTest, ActionButtonFollowsOnlyFirstFinger)
{
    Start(true);
    SetState([](GubboClientState& now) { now.UIState = UIClientStates::ACTION_BUTTON; });
    const Callback<void(const OnButtonPressedEvent&)> onPress = [](const OnButtonPressedEvent& event) {
        heard += "down" + std::to_string(event.ButtonID) + " ";
    };
    const Callback<void(const OnButtonReleasedEvent&)> onRelease = [](const OnButtonReleasedEvent& event) {
        heard += "up" + ToText(std::round(event.HoldedTime * 10)) + " ";
    };
    BREvents::AddListener(onPress);
    BREvents::AddListener(onRelease);
    PressButton& button = *phone->InChildren<PressButton>();
    PointerEvent first, second;
    second.id = 1;
    button.OnPointerDown(first);
    button.OnPointerDown(second);
    button.OnPointerUp(second);
    RunSeconds(.5);
    button.OnPointerUp(first);
    EXPECT_EQ(Heard(), "down8 up5 ");
    button.OnPointerDown(first);
    button.SetButtonInteractable(false); // the host ends the press itself, so the phone sends no release
    button.OnPointerUp(first);
    button.OnPointerDown(first);
    button.SetButtonInteractable(true);
    button.OnPointerDown(first);
    EXPECT_EQ(Heard(), "down8 down8 ");
    BREvents::RemoveListener(onPress);
    BREvents::RemoveListener(onRelease);
}

TEST_F(PhoneScreenTest, CarriedItemChangesAreAnimatedOnce)
{
    Start(true);
    SetState([](GubboClientState& now) { now.UIState = UIClientStates::ACTION_BUTTON; });
    const std::pair<int, const char*> changes[] = {{2, "GotBeehive"}, {2, ""}, {3, ""},         {0, "LostPineapple"},
                                                   {9, ""},           {0, ""}, {1, "GotBucket"}};
    for (const auto& [item, told] : changes) {
        lines.clear();
        SetState([&](GubboClientState& now) { now.GameSpecificParam = item; });
        EXPECT_EQ(Count("DEBUG : Got") + Count("DEBUG : Lost"), *told ? 1 : 0) << item;
        EXPECT_TRUE(!*told || Logged(told)) << item;
        Run(2);
    }
    SetState([](GubboClientState& now) { now.IsInBongoTime = true; });
    EXPECT_TRUE(Shown("Bucket") && Shown("Bongo time"));
    SetState([](GubboClientState& now) {
        now.UIState = UIClientStates::LOOK_AT_TV;
        now.IsInBongoTime = false;
    });
    Run(2);
    EXPECT_FALSE(Shown("Bucket") || Shown("Bongo time"));

    SetState([](GubboClientState& now) { now.UIState = UIClientStates::ACTION_BUTTON, now.IsInBongoTime = true; });
    Run(2);
    EXPECT_TRUE(Shown("Bucket") && Shown("Bongo time"));
    screen->ChangeState(UIClientStates::SERVER_SELECT); // the television is lost
    Run(2);
    EXPECT_FALSE(Shown("Bucket") || Shown("Bongo time"));
}

TEST_F(PhoneScreenTest, ActionButtonShowsCarriedItem)
{
    Start(true);
    SetState([](GubboClientState& now) { now.UIState = UIClientStates::ACTION_BUTTON; });
    for (const auto& [item, picture] : {std::pair{1, "props/Bucket"}, {2, "props/Beehive"}, {3, "worth/Golden coconut"}}) {
        SetState([&](GubboClientState& now) { now.GameSpecificParam = item; });
        RunSeconds(.1);
        ASSERT_TRUE(Widgets::IsVisible("Button/Carried")) << picture;
        EXPECT_EQ(Widgets::Find("Button/Carried")->Get<Image>()->picture, Resources::Load<Sprite>(std::string("model:") + picture));
        SetState([](GubboClientState& now) { now.GameSpecificParam = 0; });
        RunSeconds(.5);
        EXPECT_FALSE(Widgets::IsVisible("Button/Carried")) << picture;
    }
}

TEST_F(PhoneScreenTest, PhoneVibratesAsTelevisionRequests)
{
    Start(true);
    const auto ask = [&](EVibrationDurations duration, std::vector<int64_t> pattern) {
        lines.clear();
        VibrateMessageEvent event;
        event.Message = Shared<VibrateMessage>::Make();
        event.Message->Duration = duration;
        event.Message->Pattern = std::move(pattern);
        BREvents::Raise(event);
        RunSeconds(.5);
    };
    ask(EVibrationDurations::LONG, {});
    EXPECT_TRUE(Logged("Vibrating for 2000"));
    ask(EVibrationDurations::LONG, {0, 70, 50, 90}); // milliseconds: off, on, off, on
    EXPECT_TRUE(Logged("vibrate for 70 ms") && Logged("vibrate for 90 ms"));
    ask(EVibrationDurations::DEFAULT, {0, 70});
    EXPECT_TRUE(Logged("Vibrating for 500") && !Logged("vibrate for 70 ms"));
}

TEST_F(PhoneScreenTest, EachWardrobeSlotOpensPanelWithItsTitle)
{
    Start(true);
    Press("Clothes");
    for (const auto& [place, title] : {std::pair{"Hats", "GEN_HEADGEAR"}, {"Bits", "GEN_ACCESSORIES"}, {"Shoes", "GEN_FOOTWEAR"}}) {
        RunSeconds(1);
        ASSERT_EQ(Widgets::WhyNotPressable(place), "");
        Press(place);
        RunSeconds(1);
        EXPECT_EQ(Shown("Things")->transform().Find("Title")->object->Get<BriLocTextLocalizer>()->Text(), title);
        Part<GubboMainCustomizationPanel>("Wardrobe").BackToMainPanel();
    }
}

TEST_F(PhoneScreenTest, PlayButtonIsReachableAfterLeavingLostTelevision)
{
    Start(true);
    JoinScreen().SetIPToJoin("127.0.0.1");
    ASSERT_TRUE(JoinScreen().JoinIP(false));
    SetState([](GubboClientState& now) { now.UIState = UIClientStates::LOOK_AT_TV; });
    Press("Settings");
    manager->ForceDisconnect(true, false); // the television is lost
    for (const char* button : {"Rows/Leave", "Bye"}) {
        RunSeconds(1);
        ASSERT_EQ(Widgets::WhyNotPressable(button), "");
        Widgets::Find(button)->Get<Button>()->onClick();
    }
    RunSeconds(1);
    EXPECT_EQ(Widgets::WhyNotPressable("Start/Play"), "") << "nothing may cover the play button";
}

TEST_F(PhoneScreenTest, PhotoScreenTitleMatchesWhatItShows)
{
    Start(true);
    const auto want = [&](EnumValue screen, const char* menu) {
        SetState([&](GubboClientState& now) { now.UIState = screen, now.SetControlState(menu, {}, {}); });
    };
    const auto title = [&] { return Part<CustTakePictureScreen>("Photo").object->InChildren<BriLocTextLocalizer>()->Text(); };
    want(GubboClientState::EClientUIState::TAKE_PHOTO, "LobbyPanel");
    EXPECT_TRUE(Shown("Snap"));
    CameraTexture::SetSource("no such camera");
    auto& photo = Part<CustTakePictureScreen>("Photo");
    photo.ClickedTakePictureButton();
    EXPECT_EQ(title(), "CLIENT_PHOTO_NONE") << "without a camera, the title must say so";
    photo.ClickedBackToCamera();
    EXPECT_EQ(title(), "CLIENT_PHOTO_TITLE");
    CameraTexture::SetSource("");
    want(GubboClientState::EClientUIState::TAKE_PHOTO, "PlayersNotReadyPanel");
    EXPECT_EQ(title(), "CLIENT_PHOTO_AWAITED");

    photo.ClickedTakePictureButton();
    const Ref<RawImage> picture = Shown("Picture")->Get<RawImage>();
    const Ref<Texture> taken = picture->texture;
    screen->ChangeState(UIClientStates::SERVER_SELECT); // the television is lost
    want(GubboClientState::EClientUIState::TAKE_PHOTO, "LobbyPanel");
    EXPECT_EQ(picture->texture, taken);
}

TEST_F(PhoneScreenTest, LandscapePhoneEnlargesTextAndButtons)
{
    const Vector2 upright(1080, 1920), before = std::exchange(Display::size, upright);
    Start(true);
    JoinScreen().SearchForGames();
    const auto sizes = [&] { return Vector2(Shown("Title")->Get<Label>()->maxSize, Shown("Back")->transform().LocalScale().x); };
    Run(2);
    const Vector2 first = sizes();
    Display::size = {upright.y, upright.x};
    Run(2);
    EXPECT_GT(sizes().x, 1.5f * first.x);
    EXPECT_GT(sizes().y, 1.3f * first.y);
    Display::size = upright;
    Run(2);
    EXPECT_EQ(sizes(), first);
    Display::size = before;
}

TEST_F(PhoneScreenTest, LandscapeTextDoesNotTouchControlsBelow)
{
    const Vector2 before = std::exchange(Display::size, Vector2(4160, 1920)); // one pixel per canvas unit
    const auto expectRoom = [&](const char* screen, const char* words, const char* below) {
        Run(2);
        const Transform& all = Shown(screen)->transform();
        const auto area = all.Find(words).As<Rectangle>()->WorldCorners();
        const float foot = (area[0].y + area[1].y - all.Find(words)->object->Get<Label>()->Measured().height) / 2;
        EXPECT_GT(foot, all.Find(below).As<Rectangle>()->WorldCorners()[1].y + 25) << screen;
    };
    Start(false);
    expectRoom("First run", "Text", "Begin");
    JoinScreen().ShowServerNotFound();
    expectRoom("Not found", "Text", "Try again");
    SetState([](GubboClientState& now) {
        now.UIState = GubboClientState::EClientUIState::CONTROL;
        now.SetControlState("MellowindRestart", {}, {});
    });
    expectRoom("MellowindRestart", "Title", "Own ape/Face");
    Display::size = before;
}

TEST_F(PhoneScreenTest, ButtonsCanBeTappedUpToTheirEdges)
{
    const Vector2 before = Display::size;
    Start(true);
    ClientPrefs::Instance().WrappedPropIds = {26};
    Part<GubboClientTopBar>("Stars").RefreshUnlockedItems(false);
    const auto expectButtons = [&](std::initializer_list<const char*> names) {
        for (const Vector2& size : {Vector2(1080, 1920), Vector2(1920, 1080)}) {
            Display::size = size;
            RunSeconds(1.5);
            for (const char* name : names) {
                const Ref<SceneObject> seen = Widgets::Find(name);
                const Ref<Selectable> button = seen->InParents<Selectable>();
                const auto corners = static_cast<Rectangle&>(seen->transform()).WorldCorners();
                for (int i = 0; i < 4; ++i) {
                    const Vector2 edge = (corners[i] + corners[(i + 1) % 4]) / 2.f;
                    const Ref<SceneObject> touched = EventSystem::ObjectAt(glm::mix(edge, Widgets::CenterOf(*seen), .1f));
                    EXPECT_TRUE(button && touched && touched->InParents<Selectable>() == button) << name << " " << size.x << " " << i;
                }
            }
        }
    };
    SetState(
        [](GubboClientState& now) { now.UIState = GubboClientState::EClientUIState::CONTROL, now.SetControlState("LobbyPanel", {}, {}); });
    expectButtons({"Settings", "Clothes", "Clothes/Present/Box", "Clothes/New", "Whose/Tap"});
    SetState([](GubboClientState& now) { now.SetControlState("SurvivalModeDifficultyPanel", {}, {}); });
    expectButtons({"Back/Hold", "Easy", "Normal"});
    Press("Clothes");
    expectButtons({"Slots/Present/Box"});
    Display::size = before;
}

TEST_F(PhoneScreenTest, EachButtonTapPlaysOneSound)
{
    Instantiate(Resources::Load<SceneObject>("persistent/Events"));
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"));
    Start(true);
    const auto playing = [] { return std::ranges::count_if(FindAll<AudioSource>(), &AudioSource::IsPlaying); };
    const auto press = [&](std::initializer_list<const char*> buttons) {
        for (const char* button : buttons) {
            RunSeconds(1.5); // until the screen has stopped moving and the last sound has ended
            ASSERT_EQ(Widgets::WhyNotPressable(button), "");
            const auto before = playing();
            const Vector2 middle = Widgets::CenterOf(*Widgets::Find(button));
            for (const auto change : {InputFrame::Change::Down, InputFrame::Change::Up}) {
                EventSystem::input.pointers = {{change, 0, {middle.x, Display::size.y - middle.y}}};
                Run(3);
            }
            EXPECT_EQ(playing() - before, 1) << button;
        }
    };
    const auto show = [&](EnumValue screen, const char* menu) {
        SetState([&](GubboClientState& now) { now.UIState = screen, now.SetControlState(menu, {}, {}); });
    };
    press({"Start/Play", "Enter address", "Join/Back", "Join/Back", "Settings", "Rows/Help", "Help/Back", "Settings panel/Close"});
    JoinScreen().ShowServerNotFound();
    press({"Not found/Help", "Next", "Help/Back", "Next", "Type it in", "Join/Back"});
    show(GubboClientState::EClientUIState::TAKE_PHOTO, "LobbyPanel");
    press({"Snap", "Once more", "Clothes", "Hats", "Things/Back", "Done"});
    show(GubboClientState::EClientUIState::CONTROL, "CustomGamePanel");
    press({"Games list/Game", "Help button", "Card/Icon", "Jungle", "Close button"});

    RunSeconds(1.5);
    const auto before = playing();
    Press("Game");
    Run(6);
    Press("Close button");
    Run(2);
    EXPECT_EQ(playing() - before, 2) << "a press right after another one must sound too";
}

TEST_F(PhoneScreenTest, DeveloperGameListSelectsGameAndTheme)
{
    const auto debug = TarvoxenSettings::DebugConfig();
    debug->ShowLevelSelectAtClient = true;
    Start(true);
    debug->ShowLevelSelectAtClient = false;
    SetState([](GubboClientState& now) {
        now.UIState = GubboClientState::EClientUIState::CONTROL;
        now.SetControlState("LobbyPanel", {}, {});
        now.EnabledGamesIds = std::vector<uint8_t>{EnabledGames::Instance()->GetMinigameIndex("Pong"), 200};
    });
    Press("Game list");
    WrapClientEnabledGamesUI& games = *phone->InChildren<WrapClientEnabledGamesUI>();
    std::string chosen;
    games.OnMinigameSelected.Add([&](uint8_t game, uint8_t theme, uint8_t) {
        chosen = EnabledGames::Instance()->GetMinigame(game).levelName + std::to_string(theme);
    });
    Press(BriLocalizedUpper(EnabledGames::Instance()->GetMinigame("Pong").displayName));
    Run();
    Press("PIRATE");
    EXPECT_EQ(chosen, "Pong4");
}
