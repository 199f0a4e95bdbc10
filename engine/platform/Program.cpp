#include "Program.h"
#include "Device.h"
#include "engine/audio/Audio.h"
#include "engine/core/Frame.h"
#include "engine/data/Files.h"
#include "engine/net/Link.h"
#include "engine/net/NetworkManager.h"
#include "engine/net/PhonePage.h"
#include "engine/render/RenderQuality.h"
#include "Http.h"
#include "Input.h"
#include "Installation.h"
#include "Script.h"
#include <csignal>
#include <fstream>
#include <SDL.h>
#include <sys/utsname.h>

namespace engine {
static constexpr int televisionRate = 60;
static int rateWithoutPlayers = televisionRate;
static bool hasFailed = false;

bool Program::HasFailed() { return hasFailed; }

void Program::Fail(const std::string& reason)
{
    Log::Write(LogKind::Error, reason);
    hasFailed = true;
    Frame::Close();
}

static void OpenWindowAndDevices(const Program::Options& options)
{
    SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str());
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1"); // phone windows next to this one take the focus away
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"); // the click that focuses a window also counts as input
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "0");       // ^C closes the window, and other devices are notified
    Display::Open({options.isPhone, options.title, static_cast<int>(options.window.x), static_cast<int>(options.window.y), options.isBeside,
                   Installation::Number(), options.fullScreen});
    if (std::signal(SIGHUP, SIG_IGN) == SIG_DFL) // closing the terminal also closes the window, unless nohup is used
        std::signal(SIGHUP, [](int) { std::raise(SIGTERM); });
    std::atexit(&NetworkManager::StopAll); // notifies other devices even if Xlib ends the program with the desktop
    if (!options.isPhone)
        SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
    const bool isWatched = std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen" && options.script.empty();
    const bool hasCard = Display::quality == Display::Quality::Full;
    if (!hasCard)
        rateWithoutPlayers = 20;
    if (!options.isPhone && isWatched) {
        // Without a GPU, start at the lowest quality, because adapting down would take seconds.
        RenderQuality::SetStep(hasCard ? 0 : RenderQuality::Steps().size() - 1);
        RenderQuality::isAutomatic = true;
    }
    Device::kind = options.isPhone ? Device::Kind::Phone : Device::Kind::Television;
    if (utsname system; uname(&system) == 0)
        Device::system = std::string(system.sysname) + " " + system.release;
    Device::screen = Display::size;
    Device::safeArea = {0, 0, Display::size.x, Display::size.y};
    Display::frameRate = options.isPhone ? 30 : televisionRate;
    Guard(nullptr, "Audio", [] { Audio::Open(Audio::Output::Device); });
}

// Writes Device::reachability only when the network is lost or returns: scripts write it too, and a phone on the television's own machine
// needs no network.
static void UpdateReachability()
{
    static bool wasThere = IsInNetwork();
    static double next = 0;
    if (Time::real < next)
        return;
    next = Time::real + .5;
    if (const bool isThere = IsInNetwork(); isThere != std::exchange(wasThere, isThere))
        Device::reachability = isThere ? Device::Reachability::Local : Device::Reachability::None;
}

// The phones' page is built while the television runs. Until somebody plays, everybody waits for the page, and drawing without a GPU would
// take three processor cores from the build. Once somebody plays, the game has priority.
static void PrioritizePageBuild()
{
    static double next = 0;
    if (Time::real < next)
        return;
    next = Time::real + 1;
    const bool isAwaited = !Program::hasPlayers && PhonePage::Progress().value_or(PhonePage::Complete) < PhonePage::Complete;
    Display::frameRate = isAwaited ? rateWithoutPlayers : televisionRate;
    if (const std::string making = Files::Find("page.making"); Program::hasPlayers && !making.empty())
        std::ofstream(making + ".slowly", std::ios::app); // creates the file if it is missing; tools/web/make-page explains it
}

int Program::Run(const Options& options, const std::function<void()>& begin)
{
    if (!Guard(nullptr, "Program", [&] {
            OpenWindowAndDevices(options);
            if (!options.script.empty())
                Script::Start(options.script);
            begin();
        }))
        hasFailed = true;

    double next = Time::Precise();
    while (!Frame::IsClosing() && !hasFailed) {
        Frame::Run();
        if (options.isPhone)
            UpdateReachability();
        else
            PrioritizePageBuild();
        const double now = Time::Precise(), length = 1. / std::max(1, Display::frameRate);
        next = std::clamp(next + length, now, now + length);
        // A touch on a phone must not wait for the next frame: that would take longer than the whole transmission to the television.
        if (Input::WaitForEvents(static_cast<int>((next - now) * 1000), options.isPhone))
            next = Time::Precise();
    }
    Lifecycle::DestroyEverything();
    Frame::Run(); // flush pending sends and drop late results from worker threads
    Http::Stop();
    Audio::Close();
    Display::Close();
    SDL_Quit();
    return hasFailed ? 1 : 0;
}
}
