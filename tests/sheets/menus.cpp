#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/ui/Canvas.h"
#include "game/loc/BriLoc.h"
#include "game/ui/shared/ControlUI.h"
#include "game/ui/shared/CustomGamePanel.h"
#include "Sheet.h"
#include "tests/game/net/Role.h"
#include <fstream>

using namespace engine;

namespace {
double now = 0;

// The menu during a choice: players on the sofa hold down a button.
struct Menu {
    const bool isPhone;
    const Ref<SceneObject> canvas = New<SceneObject>("Canvas");
    Ref<ControlUI> panels;

    explicit Menu(bool isPhone) : isPhone(isPhone)
    {
        canvas->Add<Rectangle>();
        canvas->Add<Canvas>()->referenceResolution = isPhone ? Vector2(1080, 1920) : Vector2(1920, 1080);
        if (isPhone)
            Instantiate(Resources::Load<SceneObject>("ui/Backdrop"), canvas->transform());
        panels =
            Instantiate(Resources::Load<SceneObject>(isPhone ? "menu/Panels" : "menu/Host panels"), canvas->transform())->Get<ControlUI>();
        std::vector<PlayerInfo> players{{"purple", Color::FromHex(0x9a55f7)}};
        if (!isPhone)
            players.insert(players.end(), {{"blue", Color::FromHex(0x2b8cff)}, {"green", Color::FromHex(0x35cc57)}});
        panels->RefreshPlayers(players, false);
        panels->CustomGamePanel()->UpdateCustomGames({"JUNGLE_Pong", "PIRATE_Floater", "ALIEN_Long"}, true);
    }
    ~Menu()
    {
        Destroy(canvas);
        Frame::Run();
    }

    Bitmap Draw(const std::string& panel, bool picks = false)
    {
        panels->ShowPanel(panel);
        panels->DisableEnableControlItems({"Survival_3"});
        if (panel == panels->CustomGamePanelName())
            panels->CustomGamePanel()->UpdateCustomGames({"JUNGLE_Pong", "PIRATE_Floater", "ALIEN_Long"}, true);
        const Ref<Transform> shown = panels->transform().Find(panel);
        if (const auto button = shown->object->InChildren<ControlUIButton>()) {
            button->SetProgress("purple", .62f);
            if (!isPhone)
                button->SetProgress("blue", .4f);
        }
        if (picks)
            shown->object->InChildren<ControlUIGameGroupButton>()->GameButton()->onClick();
        for (int i = 0; i < 10; ++i) { // until all animations have ended
            Display::draws = i > 7;
            now += .1;
            Frame::Run();
        }
        return Display::Screenshot();
    }
};

void Put(Bitmap& sheet, const Bitmap& picture, int x, int y)
{
    for (int row = 0; row < picture.height; ++row)
        std::copy_n(picture.At(0, row), picture.width * 4, sheet.At(x, y + row));
}

void Save(const Bitmap& picture, const std::string& name)
{
    const auto png = picture.ToPng();
    std::ofstream(sheets::File(name + ".png"), std::ios::binary).write(reinterpret_cast<const char*>(png.data()), png.size());
}

void DrawAll(bool isPhone, const std::string& language)
{
    constexpr int columns = 5, gap = 16;
    const int width = isPhone ? 360 : 640, height = isPhone ? 640 : 360;
    Menu menu(isPhone);
    std::vector<std::string> names;
    for (const SceneObject* panel : menu.panels->object->Children())
        names.push_back(panel->name);
    const int rows = (names.size() + columns - 1) / columns;
    Bitmap sheet(columns * (width + gap), rows * (height + gap), Color::FromHex(0xe9e4f5));
    for (size_t i = 0; i < names.size(); ++i)
        Put(sheet, menu.Draw(names[i]).Scaled(width, height), i % columns * (width + gap), i / columns * (height + gap));
    Save(sheet, std::string("menus ") + (isPhone ? "phone " : "television ") + language);
}
}

// All panels of the menu on phones and television, in three languages. `./test sheet menus LobbyPanel` draws one of them in full size,
// `./test sheet menus CustomGamePanel picked` draws it while players choose the world for the first listed game.
SHEET("menus")
{
    Time::SetSource([] { return now; });
    Display::Open({.title = "sheet", .width = 1920, .height = 1080});
    PreparedScene::Read("Look hub")->Enter(); // the television's menu is drawn over the apes
    Frame::Run();
    Instantiate(Resources::Load<SceneObject>("FontManager"));
    const auto events = New<SceneObject>("Events");
    events->Add<EventSystem>();
    events->Add<InputModule>();
    for (bool isPhone : {false, true}) {
        const Role role(isPhone ? Role::Phone : Role::Host);
        if (isPhone)
            Find<Camera>()->SetEnabled(false);
        Display::size = Display::resolution = isPhone ? Vector2(1080, 1920) : Vector2(1920, 1080);
        for (const char* language : {"en-gb", "de-de", "ar-sa"}) {
            BriLoc::Instance().SetCurrentLangCode(language);
            if (words.size() < 2)
                DrawAll(isPhone, language);
            else
                Save(Menu(isPhone).Draw(words[1], words.size() > 2),
                     std::string("menus ") + (isPhone ? "phone " : "television ") + language + " " + words[1]);
        }
    }
}
