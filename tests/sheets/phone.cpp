#include "engine/data/Resources.h"
#include "engine/platform/CameraTexture.h"
#include "engine/platform/Device.h"
#include "engine/render/Display.h"
#include "game/loc/BriLoc.h"
#include "game/net/ClientPrefs.h"
#include "game/net/GubboClientManager.h"
#include "game/net/MyNetworkManager.h"
#include "game/ui/phone/GubboClientUI.h"
#include "Sheet.h"
#include "tests/game/net/Role.h"
#include <fstream>

using namespace engine;

namespace {
void SavePng(const Bitmap& picture, const std::string& name)
{
    const auto png = picture.ToPng();
    std::ofstream(sheets::File(name + ".png"), std::ios::binary).write(reinterpret_cast<const char*>(png.data()), png.size());
}

// A phone that nobody holds. This class makes the requests that otherwise come from the television.
class Phone {
public:
    Phone()
    {
        ClientPrefs& prefs = ClientPrefs::Instance();
        prefs.HasRunOnce = true;
        prefs.StarsCount = 23;
        prefs.EquippedPropIds = {6, 31, 17};
        prefs.UnlockedPropIds = {19, 20, 21, 6, 31, 17, 26, 39, 7, 8, 36, 18};
        for (const char* lasting : {"Time", "Events", "Avatars", "Network"})
            Instantiate(Resources::Load<SceneObject>(std::string("persistent/") + lasting));
        m_Fonts = Instantiate(Resources::Load<SceneObject>("FontManager"));
        MyNetworkManager::Instance()->LocalPlayerData()->SetAvatarId(1);
        m_Phone = Instantiate(Resources::Load<SceneObject>("phone/Phone"));
        m_Context = m_Phone->Get<GubboClientSceneContext>();
        Run(.1);
        Screen().TintPlayerColoredElements();
    }

    GubboClientUI& Screen() const { return *m_Context->SpecificClientUI(); }
    ServerSelect& Join() const { return *m_Context->ServerSelect(); }
    template<class T>
    T& Part(std::string_view name) const // several parts may have the same name
    {
        for (const Ref<T>& part : m_Phone->AllInChildren<T>(true))
            if (part->object->name == name)
                return *part;
        throw Error("the phone's screens have no widget '" + std::string(name) + "'");
    }
    void Press(const char* name) const { Part<Button>(name).onClick(); }
    void Want(const std::function<void(GubboClientState&)>& change)
    {
        m_State = Shared<GubboClientState>::Make();
        m_State->ActionButtonDoAttract = false;
        change(*m_State);
        Screen().SetClientState(m_State);
    }
    static void Run(double seconds)
    {
        Display::draws = false;
        for (const double end = now + seconds; now < end; now += 1 / 60.)
            Frame::Run();
        Display::draws = true;
        Frame::Run();
    }

    static inline double now = 0;

private:
    Ref<SceneObject> m_Fonts, m_Phone;
    Ref<GubboClientSceneContext> m_Context;
    Shared<GubboClientState> m_State;
};

using Screens = GubboClientState::EClientUIState;
struct Shown {
    const char* name;
    void (*show)(Phone&);
    double seconds = .8; // until all animations have ended
};
const Shown screens[] = {
    {"Hello", [](Phone& phone) { phone.Join().ShowFirstRun(); }},
    {"Start", [](Phone& phone) { phone.Join().ShowStartPanel(); }},
    {"Searching", [](Phone& phone) { phone.Join().SearchForGames(); }},
    {"Choice",
     [](Phone& phone) {
         phone.Join().ShowSelectionPanel({{"Living room", "10.0.0.2"}, {"Grandma’s telly", "10.0.0.3"}, {"Kitchen", "10.0.0.4"}});
     }},
    {"Address", [](Phone& phone) { phone.Join().ShowIPSetupPanel(); }},
    {"Not found", [](Phone& phone) { phone.Join().ShowServerNotFound(); }},
    {"Full", [](Phone& phone) { phone.Join().ShowSofaFull(); }},
    {"Help",
     [](Phone& phone) {
         phone.Join().GoBackPressed(false); // otherwise the phone keeps asking for a place on the sofa
         phone.Screen().OnConnectionHelpClick();
     }},
    {"More help", [](Phone& phone) { phone.Part<UIClientConnectionHelp>("Help").ShowPage2(); }},
    {"Photo",
     [](Phone& phone) {
         phone.Part<UIClientConnectionHelp>("Help").Hide();
         phone.Want([](auto& state) { state.UIState = Screens::TAKE_PHOTO; });
     },
     1.5},
    {"Photo taken", [](Phone& phone) { phone.Press("Snap"); }},
    {"Awaited",
     [](Phone& phone) {
         phone.Want([](auto& state) { state.UIState = Screens::TAKE_PHOTO, state.SetControlState("PlayersNotReadyPanel", {}, {}); });
     }},
    {"Look", [](Phone& phone) { phone.Want([](auto& state) { state.UIState = UIClientStates::LOOK_AT_TV; }); }},
    {"Wait", [](Phone& phone) { phone.Want([](auto& state) { state.UIState = UIClientStates::WAIT_FOR_OTHER_PLAYERS; }); }},
    {"Down", [](Phone& phone) { phone.Want([](auto& state) { state.UIState = UIClientStates::EMPTY; }); }},
    {"Play",
     [](Phone& phone) {
         phone.Want([](auto& state) {
             state.UIState = UIClientStates::ACTION_BUTTON;
             state.CurrentGameMechanic = 5;
             state.IsOwningCoconut = true;
         });
     }},
    {"Hold",
     [](Phone& phone) {
         phone.Want([](auto& state) { state.UIState = UIClientStates::LOOK_AT_TV; });
         phone.Run(.1);
         phone.Want([](auto& state) {
             state.UIState = UIClientStates::ACTION_BUTTON;
             state.CurrentGameMechanic = 1;
             state.ShouldShowTapText = false;
             state.GameSpecificParam = 2;
             state.IsInBongoTime = true;
         });
     }},
    {"Locked",
     [](Phone& phone) {
         phone.Want([](auto& state) {
             state.UIState = UIClientStates::ACTION_BUTTON;
             state.ActionButtonInteractable = false;
         });
     },
     2},
    {"Won", [](Phone& phone) { phone.Want([](auto& state) { state.UIState = UIClientStates::WIN_GAME; }); }},
    {"Menu",
     [](Phone& phone) {
         phone.Want([](auto& state) {
             state.UIState = Screens::CONTROL;
             state.SetControlState("LobbyPanel", {}, {});
         });
     }},
    {"Difficulty",
     [](Phone& phone) {
         phone.Want([](auto& state) { state.UIState = Screens::CONTROL, state.SetControlState("SurvivalModeDifficultyPanel", {}, {}); });
     },
     1.5},
    {"Ready",
     [](Phone& phone) {
         phone.Want([](auto& state) { state.UIState = Screens::CONTROL, state.SetControlState("LoadingReadyPanel", {}, {}); });
     },
     1.5},
    {"Slide",
     [](Phone& phone) {
         phone.Want([](auto& state) { state.UIState = Screens::CONTROL, state.SetControlState("ContinueOnSessionSlide", {}, {}); });
     },
     1.5},
    {"Answered", // by another player: late presses do nothing
     [](Phone& phone) { phone.Want([](auto& state) { state.UIState = Screens::CONTROL, state.SetControlState("LobbyPanel", {}, {}); }); }},
    {"Caught",
     [](Phone& phone) {
         phone.Want([](auto& state) { state.UIState = Screens::CONTROL, state.SetControlState("MellowindRestart", {}, {}); });
     },
     1.5},
    {"No present",
     [](Phone& phone) {
         phone.Want([](auto& state) { state.UIState = UIClientStates::LOOK_AT_TV; });
         phone.Screen().OnPropsButtonPressed();
     }},
    {"Clothes",
     [](Phone& phone) {
         phone.Screen().OnPropsButtonPressed();
         ClientPrefs::Instance().WrappedPropIds = {26};
         ClientPrefs::Instance().UntriedPropIds = {8};
         phone.Screen().OnPropsButtonPressed();
     }},
    {"Present", [](Phone& phone) { phone.Press("Open"); }, 1},
    {"Hats", [](Phone& phone) { phone.Press("Hats"); }},
    {"Settings",
     [](Phone& phone) {
         phone.Screen().OnPropsButtonPressed();
         phone.Screen().ShowSettingsPanel();
     }},
    {"Leave", [](Phone& phone) { phone.Part<UIExitConfirmation>("Leave question").SetVisibility(true); }},
    {"Paused",
     [](Phone& phone) {
         phone.Part<UIExitConfirmation>("Leave question").SetVisibility(false);
         phone.Screen().ToggleSettingsPanel(false);
         phone.Want([](auto& state) { state.IsServerPaused = true; });
     }},
    {"Reconnecting",
     [](Phone& phone) {
         phone.Want([](auto&) {});
         phone.Screen().SetConnectionOverlayVisible(true);
     }},
    {"No Wi-Fi",
     [](Phone& phone) {
         phone.Screen().SetConnectionOverlayVisible(false);
         Device::reachability = Device::Reachability::None;
     },
     2.5},
    {"All won",
     [](Phone& phone) {
         Device::reachability = Device::Reachability::Local;
         phone.Want([](auto& state) { state.UIState = UIClientStates::LOOK_AT_TV; });
         phone.Part<GubboClientTopBar>("Stars").SetAllItemsUnlocked();
     }},
};

void DrawScreens(const std::string& language, const std::string& wanted)
{
    const bool isSideways = Display::size.x > Display::size.y;
    const int columns = isSideways ? 6 : 9, width = isSideways ? 480 : 270, height = width * Display::size.y / Display::size.x;
    constexpr int gap = 12;
    BriLoc::Instance().SetCurrentLangCode(language);
    Device::reachability = Device::Reachability::Local;
    Phone phone;
    Bitmap sheet(columns * (width + gap), (std::size(screens) + columns - 1) / columns * (height + gap), Color::FromHex(0xe9e4f5));
    for (size_t i = 0; i < std::size(screens); ++i) {
        screens[i].show(phone);
        const bool isWanted = wanted == screens[i].name;
        phone.Run(screens[i].seconds);
        const Bitmap picture = Display::Screenshot();
        if (isWanted)
            return SavePng(picture, "phone " + language + " " + wanted);
        const Bitmap small = picture.Scaled(width, height);
        for (int row = 0; row < height; ++row)
            std::copy_n(small.At(0, row), width * 4, sheet.At(i % columns * (width + gap), i / columns * (height + gap) + row));
    }
    SavePng(sheet, "phone " + language);
}
}

// Every screen of a phone, in three languages. `./test sheet phone Play` draws one of them in full size, `phone Menu 1920 886` draws it on
// a phone with that resolution, and `phone all 1920 886` draws all of them on it.
SHEET("phone")
{
    const Role role(R"({"IS_CLIENT":true,"BUILD_VERSION":7})"); // the configuration that players have
    D::LoggingEnabled = false;
    Time::SetSource([] { return Phone::now; });
    const Vector2 size = words.size() > 3 ? Vector2(std::stof(words[2]), std::stof(words[3])) : Vector2(1080, 1920);
    Display::Open({.isPhone = true, .title = "sheet", .width = static_cast<int>(size.x), .height = static_cast<int>(size.y)});
    Display::size = Display::resolution = Device::screen = size;
    Device::safeArea = {0, 0, size.x, size.y};
    Device::streamingFolder = "content";
    for (const char* language : {"en-gb", "de-de", "ar-sa"}) {
        DrawScreens(language, words.size() > 1 ? words[1] : "");
        for (SceneObject* root : std::vector(SceneRoots().begin(), SceneRoots().end()))
            Destroy(root);
        Frame::Run();
    }
    Time::SetSource(nullptr);
}

// Draws the placeholders in content/camera and content/pictures: ducks for phones without a real camera, televisions for players without a
// phone.
SHEET("portraits")
{
    Display::Open({.title = "sheet", .width = 640, .height = 360});
    // Places the face on the lower edge.
    const auto on = [](uint32_t paper, const Bitmap& face) {
        constexpr int size = 256;
        Bitmap picture(size, size, Color::FromHex(paper));
        for (int y = 0; y < face.height; ++y)
            for (int x = 0; x < face.width; ++x) {
                uint8_t* to = picture.At(x + (size - face.width) / 2, y + size - face.height);
                const uint8_t* from = face.At(x, y);
                for (int c = 0; c < 3; ++c)
                    to[c] = (from[c] * from[3] + to[c] * (255 - from[3])) / 255;
            }
        return picture;
    };
    const std::pair<const char*, uint32_t> players[] = {
        {"Blue", 0xb8e0ff}, {"Purple", 0xd6aefa}, {"Orange", 0xffcc90}, {"Green", 0xc8f8b4}};
    const auto picture = [](const char* model) {
        const Ref<Sprite> sprite = Resources::Load<Sprite>(model);
        sprite->Prepare();
        return sprite->texture->Read().Scaled(240, 240);
    };
    const Bitmap duck = picture("model:beach/Duck"), television = picture("model:worn/Television");
    SavePng(on(0xfff3dd, duck), "Avatar_Default_Selfie");
    int camera = 0;
    for (const auto& [name, paper] : players) {
        SavePng(on(paper, television), name);
        SavePng(on(paper, duck), std::to_string(++camera));
    }
}
