#include "Bench.h"
#include "engine/core/Frame.h"
#include "engine/data/Scenes.h"
#include "engine/platform/Program.h"
#include "engine/render/Display.h"
#include "game/session/FlowManager.h"
#include "game/session/PersistantLoadUI.h"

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
