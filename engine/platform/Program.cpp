#include "Program.h"
#include "Device.h"
#include "engine/audio/Audio.h"
#include "engine/core/Frame.h"
#include "engine/data/Files.h"
#include "engine/net/Link.h"
#include "engine/net/NetworkManager.h"
#include "engine/net/PhonePage.h"
#include "engine/render/Fineness.h"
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
static int rateUntilPlayed = televisionRate;
static bool hasFailed = false;

bool Program::HasFailed() { return hasFailed; }

void Program::Fail(const std::string& reason)
{
    Log::Write(LogKind::Error, reason);
    hasFailed = true;
    Frame::Close();
}

static void OpenMachine(const Program::Options& options)
{
    SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str());
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1"); // the phones' windows beside it take the focus away
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"); // whoever goes from one window to the other means what they click
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "0");       // ^C closes the window, and everybody is told
    Display::Open({options.isPhone, options.title, static_cast<int>(options.window.x), static_cast<int>(options.window.y), options.isBeside,
                   Installation::Number(), options.fullScreen});
    if (std::signal(SIGHUP, SIG_IGN) == SIG_DFL) // so does closing the terminal, unless nohup was asked for
        std::signal(SIGHUP, [](int) { std::raise(SIGTERM); });
    std::atexit(&NetworkManager::StopAll); // Xlib ends the program when the desktop is gone, and the others hear that too
    if (!options.isPhone)
        SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
    const bool isWatched = std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen" && options.script.empty();
    const bool hasCard = Display::quality == Display::Quality::Full;
    if (!hasCard)
        rateUntilPlayed = 20;
    if (!options.isPhone && isWatched) {
        Fineness::Begin(hasCard ? 0 : Fineness::Steps().size() - 1); // without one, finer pictures would take seconds to be found too dear
        Fineness::follows = true;
    }
    Device::kind = options.isPhone ? Device::Kind::Phone : Device::Kind::Television;
    if (utsname system; uname(&system) == 0)
        Device::system = std::string(system.sysname) + " " + system.release;
    Device::screen = Display::size;
    Device::safeArea = {0, 0, Display::size.x, Display::size.y};
    Display::frameRate = options.isPhone ? 30 : televisionRate;
    Guard(nullptr, "Audio", [] { Audio::Open(Audio::Output::Device); });
}

// Only a change counts: a phone beside its television needs no network, and scripts have their own way to lose it.
static void FollowNetwork()
{
    static bool wasThere = IsInNetwork();
    static double next = 0;
    if (Time::real < next)
        return;
    next = Time::real + .5;
    if (const bool isThere = IsInNetwork(); isThere != std::exchange(wasThere, isThere))
        Device::reach = isThere ? Device::Reach::Local : Device::Reach::None;
}

// The phones' page is made beside the television. Until somebody plays, everybody waits for it, and a picture that the processor draws
// would take three processors from it. Then the game goes first.
static void ShareMachine()
{
    static double next = 0;
    if (Time::real < next)
        return;
    next = Time::real + 1;
    const bool isAwaited = !Program::isPlayed && PhonePage::Progress().value_or(PhonePage::Whole) < PhonePage::Whole;
    Display::frameRate = isAwaited ? rateUntilPlayed : televisionRate;
    if (const std::string making = Files::Find("page.making"); Program::isPlayed && !making.empty())
        std::ofstream(making + ".slowly", std::ios::app); // if it is not there; tools/web/make-page says what it means
}

int Program::Run(const Options& options, const std::function<void()>& begin)
{
    if (!Guard(nullptr, "Program", [&] {
            OpenMachine(options);
            if (!options.script.empty())
                Script::Start(options.script);
            begin();
        }))
        hasFailed = true;

    double next = Time::Precise();
    while (!Frame::IsClosing() && !hasFailed) {
        Frame::Run();
        if (options.isPhone)
            FollowNetwork();
        else
            ShareMachine();
        const double now = Time::Precise(), length = 1. / std::max(1, Display::frameRate);
        next = std::clamp(next + length, now, now + length);
        // A touch on a phone must not wait for the next frame: that is longer than the whole way to the television.
        if (Input::Collect(static_cast<int>((next - now) * 1000), options.isPhone))
            next = Time::Precise();
    }
    Life::DestroyEverything();
    Frame::Run(); // what was sent last goes out, and the answers of other threads find nobody
    Http::Stop();
    Audio::Close();
    Display::Close();
    SDL_Quit();
    return hasFailed ? 1 : 0;
}
}
