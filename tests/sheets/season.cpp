#include "engine/render/Display.h"
#include "game/session/ScoringManager.h"
#include "Sheet.h"
#include "tests/LevelRun.h"

using namespace engine;

// A whole level in a few seconds, without pictures: `./test sheet season Murican JUNGLE 5` lists who gets points and when, in the fifth of
// its games, and how long it lasts. Many of them together say whether a level is fair, and whether enough happens in it.
SHEET("season")
{
    const auto theme = words.size() == 4 ? ParseEnum<ETheme>(words[2]) : std::nullopt;
    if (!theme)
        throw Error("say the level, its theme and which of its games: season Murican JUNGLE 5");
    Display::draws = false;
    std::setvbuf(stdout, nullptr, _IOLBF, 0); // each line at once, into files too
    LevelRun level(words[1], *theme, std::stoull(words[3]));
    std::map<std::string, int> points;
    BREvents::AddListener<OnPlayerGainedPointsEvent>([&](const OnPlayerGainedPointsEvent& event) {
        points[event.PlayerGuid] += event.Addition;
        std::printf("%6.1f s  %s, team %s: %+d\n", level.Played(), event.PlayerGuid.c_str(),
                    std::string(EnumValue(event.Team).Name()).c_str(), event.Addition);
    });
    constexpr double tooLong = 600;
    while (level.IsRunning() && level.Played() < tooLong)
        level.RunUntil(level.Played() + 1);
    std::printf("%6.1f s  over:", level.Played());
    for (int i = 0; i < 4; ++i)
        std::printf(" %d", points[LevelRun::Guid(i)]);
    std::printf("\n");
}
