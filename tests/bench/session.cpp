#include "Bench.h"
#include "engine/core/Frame.h"
#include "engine/data/Scenes.h"
#include "engine/platform/Program.h"
#include "engine/render/Display.h"
#include "game/session/FlowManager.h"
#include "game/session/PersistantLoadUI.h"
#include "tests/LevelRun.h"
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;

// Runs frames until something is true. The longest of those that show nothing but the cover tells how evenly it moves.
static double RunUntil(const std::function<bool()>& isTrue)
{
    double longest = 0;
    while (!isTrue()) {
        const bool isCovered = PreparedScene::Current() == "Empty_server";
        const double start = Time::Precise();
        Frame::Run();
        if (isCovered && PreparedScene::Current() == "Empty_server")
            longest = std::max(longest, Time::Precise() - start);
    }
    return longest;
}

BENCH("from the wish for a level to its picture", "1.5 s, cover's longest frame 16 ms")
{
    Log::toTerminal = false;
    Program::port = 0;
    Display::Open({.title = "bench", .width = 1920, .height = 1080});
    PreparedScene::Read("InitScene_server")->Enter();
    const auto isThere = [] { return SceneLoader::Instance() && SceneLoader::Instance()->CurrentGameIsRunning(); };
    RunUntil([&] { return isThere() && !PersistantLoadUI::Instance(); });

    const double start = Time::Precise();
    FlowManager::Instance()->RestartGame(false);
    RunUntil([&] { return !isThere(); });
    const double longest = RunUntil(isThere);
    const double seconds = Time::Precise() - start;

    for (SceneObject* root : std::vector(SceneRoots().begin(), SceneRoots().end()))
        Destroy(root);
    Frame::Run();
    Log::toTerminal = true;
    return Format("{0:0.0} s, {1:0} ms", seconds, longest * 1000);
}

// Four computer players in the games that move most, each for ten seconds of play.
BENCH("a frame of a level in play, besides drawing", "4 ms, longest 16 ms")
{
    std::string figures;
    for (const char* level : {"Murican", "Volley", "Scroller"}) {
        int ends[2];
        if (pipe(ends) != 0)
            throw Error("there is no pipe");
        if (fork() == 0) { // a process has one level
            Log::toTerminal = false;
            LevelRun run(level, ETheme::JUNGLE);
            run.RunUntil(12); // the introduction
            std::vector<double> frames;
            for (double played = 12; played < 22; played += 1 / 60.) {
                const double start = Time::Precise();
                run.RunUntil(played + 1 / 60.);
                frames.push_back(Time::Precise() - start);
            }
            std::sort(frames.begin(), frames.end());
            const std::string text =
                Format("{0} {1:0.0} ms, longest {2:0.0}  ", level, frames[frames.size() / 2] * 1e3, frames.back() * 1e3);
            _exit(write(ends[1], text.data(), text.size()) > 0 ? 0 : 1);
        }
        close(ends[1]);
        char text[200];
        if (const ssize_t count = read(ends[0], text, sizeof text); count > 0)
            figures.append(text, count);
        close(ends[0]);
        wait(nullptr);
    }
    return figures;
}
