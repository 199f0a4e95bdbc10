#include "engine/core/Frame.h"
#include "engine/data/Resources.h"
#include "engine/render/Display.h"
#include "game/foundation/BRTimeManager.h"
#include "game/loc/BriLoc.h"
#include "game/net/GubboNetworking.h"
#include "game/net/MyNetworkManager.h"
#include "game/ui/host/MinigameLoadingScreen.h"
#include "Sheet.h"
#include <fstream>

using namespace engine;

static void RunFor(double seconds)
{
    static double now = 0;
    Time::SetSource([] { return now; });
    Display::draws = false;
    for (const double end = now + seconds; now < end; now += 1 / 60.)
        Frame::Run();
    Display::draws = true;
    Frame::Run();
}

// The loading cover before games of each theme and before the board, in three languages. `./test sheet cover en-gb` draws one language,
// `cover en-gb Pong PIRATE` draws the cover before that game, and `cover en-gb Pong PIRATE 5` draws it after five seconds.
SHEET("cover")
{
    Display::Open({.title = "sheet", .width = 1920, .height = 1080});
    const Ref<SceneObject> network = New<SceneObject>("Network");
    network->Add<GubboNetworking>();
    network->Add<MyNetworkManager>()->SetEnabled(false); // nobody joins
    for (const char* lasting : {"Time", "Sound", "Flow", "Loading cover", "Menu", "Subtitles"})
        Instantiate(Resources::Load<SceneObject>(std::string("persistent/") + lasting));
    struct Shown {
        std::string name, level;
        ETheme theme;
        ELoadingScreenType type;
    };
    std::vector<Shown> covers = {{"jungle", "Floater", ETheme::JUNGLE, ELoadingScreenType::Minigame},
                                 {"haunted", "Murican", ETheme::HAUNTED, ELoadingScreenType::Minigame},
                                 {"alien", "RunJump", ETheme::ALIEN, ELoadingScreenType::Minigame},
                                 {"pirate", "Pong", ETheme::PIRATE, ELoadingScreenType::Minigame},
                                 {"wizard", "Long", ETheme::WIZARD, ELoadingScreenType::Minigame},
                                 {"board", "Board", ETheme::UNIVERSAL, ELoadingScreenType::BoardGameIntro},
                                 {"survival", "Board", ETheme::UNIVERSAL, ELoadingScreenType::SurvivalIntro},
                                 {"back on board", "Board", ETheme::UNIVERSAL, ELoadingScreenType::Minigame},
                                 {"empty", "Wrap", ETheme::UNIVERSAL, ELoadingScreenType::Empty}};
    if (words.size() > 3)
        covers = {{words[2] + " " + words[3], words[2], ParseEnum<ETheme>(words[3]).value(), ELoadingScreenType::Minigame}};
    const Ref<MinigameLoadingScreen> cover = MinigameLoadingScreen::Instance();
    for (const std::string language : {"en-gb", "de-de", "ar-sa"}) {
        if (words.size() > 1 && words[1] != language)
            continue;
        BriLoc::Instance().SetCurrentLangCode(language);
        for (const Shown& shown : covers) {
            cover->StartRoutine(cover->ShowCover(EnabledGames::Instance()->GetGameByLevelName(shown.level), shown.theme, shown.type));
            RunFor(words.size() > 4 ? std::stod(words[4]) : 1.5);
            const auto png = Display::Screenshot().ToPng();
            std::ofstream(sheets::File("cover " + language + " " + shown.name + ".png"), std::ios::binary)
                .write(reinterpret_cast<const char*>(png.data()), png.size());
        }
    }
    Time::SetSource(nullptr);
}
