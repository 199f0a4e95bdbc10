#include "Bench.h"
#include "engine/core/Frame.h"
#include "engine/data/Files.h"
#include "engine/data/Scenes.h"
#include "engine/platform/Input.h"
#include "engine/platform/Installation.h"
#include "engine/platform/Program.h"
#include "engine/render/Display.h"
#include "game/session/SceneLoader.h"
#include "game/ui/host/MinigameLoadingScreen.h"
#include "ScriptedProgram.h"
#include "Work.h"

using namespace engine;

// A player joins with a real phone program and chooses a party. Three AI players join, all apes jump off the couch, and a game is loaded.
static constexpr const char* phonesScript = R"(tap Begin
tap Snap
hold Confirm 3
see Cards/Party 90
hold Cards/Party 8
see Action/Button 300
wait 2
quit
)";

// Runs one frame of the television and waits until the next one is due. Returns the seconds of work.
static double RunFrame()
{
    static double next = 0;
    const double start = bench::Worked();
    Frame::Run();
    const double worked = bench::Worked() - start, now = Time::Precise();
    next = std::clamp(next + 1 / 60., now, now + 1 / 60.);
    Input::WaitForEvents(static_cast<int>((next - now) * 1000), false);
    return worked;
}

BENCH("from the couch into a game: longest frame, loading time", "50 ms, 1.5 s")
{
    Log::toTerminal = false;
    Random::Seed(5); // the same game each time
    Program::port = 20000 + getpid() % 30000;
    ScriptedProgram phone("phone", phonesScript, {"--port", std::to_string(Program::port), "--size", "360x640"});
    Installation::OpenNext(phone.folder / "installations", "host",
                           {{"texts/BriBuildRuntimeEnvironment.txt", Files::Read("builds/host.json").value_or("")}});
    Files::SetInstallation(Installation::Folder());
    Display::Open({.title = "bench", .width = 640, .height = 360});
    bench::LeaveOutDrawing();
    PreparedScene::Read("InitScene_server")->Enter();
    const auto isOnCouch = [] { return PreparedScene::Current() == "Wrap_server" && SceneLoader::Instance()->CurrentGameIsRunning(); };
    while (!isOnCouch())
        RunFrame();

    double longest = 0, wanted = 0, loaded = 0;
    std::string where;
    while (!phone.HasEnded()) {
        const std::string scene(PreparedScene::Current());
        if (const double worked = RunFrame(); worked > longest) {
            longest = worked;
            where = scene;
        }
        if (!loaded && !MinigameLoadingScreen::Instance()->IsVisible())
            wanted = Time::Precise();
        if (!loaded && !isOnCouch() && SceneLoader::Instance()->IsReady())
            loaded = Time::Precise();
    }
    if (!loaded)
        throw Error("no minigame was loaded before the phone's script ended");
    return Format("{0:0} ms in {1}, {2:0.0} s", longest * 1e3, where, loaded - wanted);
}
