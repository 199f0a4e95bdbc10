#include "engine/data/Mesh.h"
#include "engine/platform/Device.h"
#include "engine/ui/Widgets.h"
#include "game/debug/DebugTools.h"
#include "game/net/ClientPrefs.h"
#include "game/ui/phone/CustTakePictureScreen.h"
#include "game/ui/phone/GubboClientUI.h"
#include "game/ui/phone/GubboMainCustomizationPanel.h"
#include "tests/game/net/NetTest.h"
#include <filesystem>
#include <fstream>

struct WardrobeTest : NetTest {
    const ClientPrefs before = ClientPrefs::Instance();
    Ref<SceneObject> phone;
    ClientPrefs& prefs = ClientPrefs::Instance();

    WardrobeTest() : NetTest(Role::Phone)
    {
        prefs = ClientPrefs();
        prefs.Guid = "me";
        prefs.HasRunOnce = true;
        prefs.UnlockedPropIds = {19, 20, 21, 6, 7, 31, 17, 18, 22}; // two hats, one thing for the body, three pairs of shoes
    }
    ~WardrobeTest() override
    {
        Destroy(phone);
        Run();
        prefs = before;
    }
    template<class T>
    T& Start(std::vector<int32_t> tiers = {3, 5})
    {
        if (!phone) {
            phone = Instantiate(Resources::Load<SceneObject>("phone/Phone"));
            Run(2);
            phone->InChildren<GubboClientTopBar>()->SetTiers(std::move(tiers));
            phone->InChildren<GubboClientTopBar>()->SetTotalPointsWithoutAnimate(0);
        }
        return *phone->InChildren<T>(true);
    }
    std::string Stars() const
    {
        return phone->InChildren<GubboClientTopBar>()->transform().Find("Number")->object->Get<BriLocTextLocalizer>()->Text();
    }
};

TEST_F(WardrobeTest, GiftsUnlockPropsOfSmallestCategory)
{
    Start<GubboClientUI>();
    const Ref<PlayerAvatarUnlocker> unlocker = PlayerAvatarUnlocker::Instance();
    const Ref<AvatarCustomizeProps> all = Resources::Load<AvatarCustomizeProps>("Avatars/Props");
    for (int i = 0; i < 2; ++i) { // the player has more shoes than hats and body props, so neither gift may be shoes
        const int32_t id = unlocker->UnlockRandomItem(i == 0, i == 1);
        const AvatarProp* prop = all->GetProp(static_cast<EAvatarPropId>(id));
        ASSERT_TRUE(prop);
        EXPECT_NE(prop->Part, EAvatarPropType::FEET);
        EXPECT_TRUE(i > 0 || prop->Part == EAvatarPropType::BODY); // after the first gift, there are as many things for the body as hats
        EXPECT_EQ(prop->ForFemaleGubbo, i == 0);
        EXPECT_EQ(prefs.WrappedPropIds.back(), id);
    }
    while (unlocker->UnlockRandomItem(false, false) != -1)
        ASSERT_LT(prefs.UnlockedPropIds.size(), 100u);
    EXPECT_TRUE(unlocker->AreAllItemsUnlocked());
    EXPECT_EQ(std::set<int32_t>(prefs.UnlockedPropIds.begin(), prefs.UnlockedPropIds.end()).size(), all->GetAllAvailableProps().size());
}

TEST_F(WardrobeTest, StarBarFillsTierAfterTier)
{
    GubboClientTopBar& bar = Start<GubboClientTopBar>();
    const std::pair<int, const char*> totals[] = {{0, "0 / 3"}, {2, "2 / 3"}, {3, "0 / 5"}, {7, "4 / 5"}, {8, "0 / 3"}, {10, "2 / 3"}};
    for (const auto& [total, text] : totals) {
        bar.SetTotalPointsWithoutAnimate(total);
        EXPECT_EQ(Stars(), text);
    }
    int shown = 0;
    bar.TierCrossedEvent.Add([&] { ++shown; });
    bar.AddPointsAndAnimateBar(4);
    RunSeconds(1);
    EXPECT_EQ(shown, 0);
    bar.AddPointsAndAnimateBar(1); // continues with these points
    RunSeconds(.5);
    EXPECT_EQ(shown, 1);
    RunSeconds(3.5);
    EXPECT_EQ(Stars(), "4 / 5");

    bar.AddPointsAndAnimateBar(5); // if the screen is hidden, the rest is shown at once
    Run(5);
    bar.object->SetActive(false);
    EXPECT_EQ(shown, 2);
    bar.object->SetActive(true);
    RunSeconds(2);
    EXPECT_EQ(shown, 2);
    EXPECT_EQ(Stars(), "1 / 5");
    bar.SetTiers({});
    bar.AddPointsAndAnimateBar(2);
    RunSeconds(2);
    EXPECT_EQ(Stars(), "0 / 0");
}

TEST_F(WardrobeTest, StarsAndTheirGiftsAreStoredAtOnce)
{
    GubboClientUI& screen = Start<GubboClientUI>();
    const auto stored = [] {
        ClientPrefs read;
        read.Load();
        return std::pair<size_t, int>(read.WrappedPropIds.size(), read.StarsCount);
    };
    screen.StarsGained(9);
    EXPECT_EQ(stored(), std::pair(size_t(2), 9)) << "gifts must be stored before the bar has moved";
    for (int i = 0; i < 2; ++i)
        screen.StarsGained(std::numeric_limits<int>::max());
    EXPECT_TRUE(PlayerAvatarUnlocker::Instance()->AreAllItemsUnlocked());
    EXPECT_EQ(stored().second, std::numeric_limits<int>::max());
}

TEST_F(WardrobeTest, GiftReceivedInOpenWardrobeCanBeUnwrapped)
{
    GubboClientUI& screen = Start<GubboClientUI>();
    GubboMainCustomizationPanel& wardrobe = Start<GubboMainCustomizationPanel>();
    wardrobe.SetPanelVisible(true);
    screen.StarsGained(3);
    RunSeconds(3);
    wardrobe.OnGiftUnwrap();
    EXPECT_TRUE(prefs.WrappedPropIds.empty());
}

TEST_F(WardrobeTest, StarsOnlyCountUpWhenEverythingIsUnlocked)
{
    prefs.UnlockedPropIds.clear();
    for (EAvatarPropId id : Resources::Load<AvatarCustomizeProps>("Avatars/Props")->GetAllAvailableProps())
        prefs.UnlockedPropIds.push_back(static_cast<int32_t>(id));
    prefs.StarsAfterUnlock = 7;
    GubboClientTopBar& bar = Start<GubboClientTopBar>();
    bar.AddPointsAndAnimateBar(5);
    EXPECT_EQ(Stars(), "12");
    EXPECT_EQ(prefs.StarsAfterUnlock, 12);
    const auto middle = [&](const char* part) { return Widgets::CenterOf(*bar.transform().Find(part)->object); };
    EXPECT_NEAR(middle("Number").x - middle("Star").x, 60, 10) << "the number must be beside the star, without a bar between them";
}

TEST_F(WardrobeTest, WardrobeEquipsOnePropPerSlotAndUnwrapsGifts)
{
    prefs.EquippedPropIds = {6};
    prefs.WrappedPropIds = {17, 7};
    GubboMainCustomizationPanel& wardrobe = Start<GubboMainCustomizationPanel>();
    const auto wardrobeButton =
        FindField(*phone->InChildren<GubboClientTopBar>(), "m_CustomizationButton").As<Ref<ClientCustomizationButton>>();
    EXPECT_TRUE(wardrobeButton->GiftIconVisible());
    wardrobe.SetPanelVisible(true);
    EXPECT_EQ(prefs.EquippedPropIds, (std::vector<int32_t>{6, 20, 21}));

    GubboClientPropsPanel& things = *phone->InChildren<GubboClientPropsPanel>(true);
    wardrobe.SetFootPanelVisible();
    const auto stateOf = [&](EAvatarPropId id) {
        for (const auto& button : things.object->AllInChildren<GubboClientPropsButton>())
            if (button->CurrentPropId == id && !button->object->IsDestroyed())
                return button->State();
        throw Error("the prop is not in the list");
    };
    using State = GubboClientPropsButton::EClientPropsButtonState;
    EXPECT_EQ(stateOf(EAvatarPropId::NONE_FEET), State::Selected);
    EXPECT_EQ(stateOf(EAvatarPropId::FEET_OBJECT_SLIPPERS), State::Locked) << "a wrapped prop must be locked";
    things.PropPressed(EAvatarPropId::FEET_OBJECT_SOCKS);
    EXPECT_EQ(prefs.EquippedPropIds, (std::vector<int32_t>{6, 20, 18}));
    EXPECT_EQ(stateOf(EAvatarPropId::FEET_OBJECT_SOCKS), State::Selected);

    wardrobe.BackToMainPanel();
    wardrobe.OnGiftUnwrap(); // unwraps the newest gift, a space helmet
    EXPECT_EQ(prefs.UntriedPropIds, std::vector<int32_t>{7});
    wardrobe.OnGiftUnwrap(); // tapped twice
    EXPECT_EQ(prefs.UntriedPropIds, std::vector<int32_t>{7});
    RunSeconds(.6);
    wardrobe.OnGiftUnwrap();
    EXPECT_EQ(prefs.EquippedPropIds, (std::vector<int32_t>{20, 18, 7}));
    wardrobe.OnGiftUnwrap(); // unwraps the other gift, which the player does not put on
    RunSeconds(4);
    EXPECT_TRUE(prefs.WrappedPropIds.empty());
    EXPECT_FALSE(wardrobeButton->GiftIconVisible());
    EXPECT_EQ(prefs.UntriedPropIds, std::vector<int32_t>{17});
    wardrobe.SetFootPanelVisible();
    EXPECT_EQ(stateOf(EAvatarPropId::FEET_OBJECT_SLIPPERS), State::New);
}

TEST_F(WardrobeTest, NextGiftWaitsWhilePlayerBrowses)
{
    prefs.WrappedPropIds = {17, 7};
    GubboMainCustomizationPanel& wardrobe = Start<GubboMainCustomizationPanel>();
    wardrobe.SetPanelVisible(true);
    wardrobe.OnGiftUnwrap();
    wardrobe.SetHeadPanelVisible();
    wardrobe.BackToMainPanel();
    RunSeconds(2.5); // by then, the first gift would be on its way to the hats
    EXPECT_EQ(FindField(wardrobe, "m_GiftAnimator").As<Ref<Animator>>()->Current().name, "Waiting");
}

TEST_F(WardrobeTest, WardrobeClosesWhenPlayerIsNeeded)
{
    GubboClientUI& screen = Start<GubboClientUI>();
    GubboMainCustomizationPanel& wardrobe = Start<GubboMainCustomizationPanel>();
    const auto want = [&](EnumValue wanted) {
        const auto state = Shared<GubboClientState>::Make();
        state->UIState = wanted;
        screen.SetClientState(state);
        RunSeconds(.5);
    };
    want(UIClientStates::LOOK_AT_TV);
    wardrobe.SetPanelVisible(true);
    want(GubboClientState::EClientUIState::TAKE_PHOTO);
    EXPECT_FALSE(wardrobe.IsVisible()) << "a photo request must close the wardrobe";
    wardrobe.SetPanelVisible(true);
    wardrobe.SetFootPanelVisible();
    want(UIClientStates::WAIT_FOR_OTHER_PLAYERS);
    EXPECT_TRUE(wardrobe.IsVisible());
    want(UIClientStates::ACTION_BUTTON);
    EXPECT_FALSE(wardrobe.IsVisible());
    wardrobe.SetPanelVisible(true);
    want(UIClientStates::ACTION_BUTTON);
    EXPECT_TRUE(wardrobe.IsVisible()) << "a wardrobe that the player has reopened must stay open";
}

// Photos

// Red, green, blue and yellow, from the upper left corner clockwise, in the middle of a frame that is black on both sides.
static Bitmap MarkedFrame(int width, int side)
{
    const Color colors[]{{1, 0, 0, 1}, {0, 1, 0, 1}, {1, 1, 0, 1}, {0, 0, 1, 1}};
    Bitmap frame(width, side, {0, 0, 0, 1});
    for (int i = 0; i < 4; ++i) {
        const Bitmap quarter(side / 2, side / 2, colors[i]);
        for (int y = 0; y < quarter.height; ++y)
            std::memcpy(frame.At((width - side) / 2 + i % 2 * quarter.width, i / 2 * quarter.height + y), quarter.At(0, y),
                        quarter.width * 4);
    }
    return frame;
}

// The colours of its corners, from the upper left one clockwise.
static std::string Corners(const Bitmap& photo)
{
    const int last = photo.width - 2;
    std::string corners;
    for (const auto& [x, y] : {std::pair{1, 1}, {last, 1}, {last, last}, {1, last}}) {
        const Color color = photo.Pixel(x, y);
        corners += color.r > .5f ? (color.g > .5f ? 'Y' : 'R') : color.g > .5f ? 'G' : color.b > .5f ? 'B' : '-';
    }
    return corners;
}

TEST_F(WardrobeTest, PhotosAreUprightForAnyCameraOrientation)
{
    const std::string file = testing::TempDir() + "marked " + Random::NewGuid() + ".png";
    const Bytes png = MarkedFrame(120, 80).ToPng();
    std::ofstream(file, std::ios::binary).write(reinterpret_cast<const char*>(png.data()), png.size());
    const auto wanted = Shared<GubboClientState>::Make();
    wanted->UIState = GubboClientState::EClientUIState::TAKE_PHOTO;
    Start<GubboClientUI>().SetClientState(wanted);
    CustTakePictureScreen& screen = Start<CustTakePictureScreen>();
    std::string photos;
    screen.OnPhotoConfirmed.Add([&](const Bitmap& photo) { photos += Corners(photo) + " "; });
    for (const char* builtIn : {"", ",90", ",180", ",270", ",90,mirrored"}) {
        CameraTexture::SetSource(file + builtIn);
        screen.EnableScreen(false);
        screen.EnableScreen(true);
        RunSeconds(.2);
        screen.ClickedTakePictureButton();
        FindField(screen, "m_ConfirmButton").As<Ref<UIProgressButton>>()->OnClick();
    }
    CameraTexture::SetSource("");
    std::filesystem::remove(file);
    EXPECT_EQ(photos, "RGBY RGBY RGBY RGBY RGBY ");
}

TEST_F(WardrobeTest, PhotoIsCroppedRotatedAndMirrored)
{
    const auto photo = [](int rotate, bool flip) { return Corners(PictureHelper::MakePicture(MarkedFrame(640, 480), rotate, flip)); };
    EXPECT_EQ(photo(0, false), "RGBY");
    EXPECT_EQ(photo(-90, false), "YRGB") << "a negative angle must rotate the photo clockwise";
    EXPECT_EQ(photo(-90, true), "RYBG");
    EXPECT_EQ(photo(45, true), "GRYB") << "the angle must be rounded to quarter turns";
}

TEST_F(WardrobeTest, DarkPhotosBecomeBrighterWithinLimits)
{
    for (const auto& [before, after] : {std::pair{0.f, 0.f}, {.06f, .21f}, {.15f, .3f}, {.31f, .31f}}) {
        Bitmap photo(PictureHelper::m_PixtureDimension, PictureHelper::m_PixtureDimension, {before, before, before, 1});
        PictureHelper::AdjustDarkImage(photo);
        EXPECT_NEAR(photo.Pixel(9, 9).r, after, .01f) << before;
        EXPECT_EQ(photo.Pixel(9, 9).a, 1);
    }
}

TEST_F(WardrobeTest, CameraRateDependsOnPhoneModel)
{
    WebCamWidget& camera = Start<WebCamWidget>();
    FindField(camera, "m_OverrideFPS").As<std::vector<WebCamWidget::ModelFPS>>() = {{"Banana 7", 24}, {"", 60}};
    const std::string own = std::exchange(Device::model, "Banana 7");
    EXPECT_EQ(camera.GetCorrectFPS(), 24);
    for (const char* other : {"Banana 70", ""}) {
        Device::model = other;
        EXPECT_EQ(camera.GetCorrectFPS(), 15);
    }
    Device::model = own;
}
