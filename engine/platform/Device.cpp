#include "Device.h"
#include <ctime>
#include <SDL.h>
#include <spawn.h>

extern char** environ;

namespace engine {
std::vector<Locale> Device::PreferredLocales()
{
    std::vector<Locale> all;
    if (SDL_Locale* locales = SDL_GetPreferredLocales()) {
        for (const SDL_Locale* locale = locales; locale->language; ++locale)
            all.push_back({locale->language, locale->country ? locale->country : ""});
        SDL_free(locales);
    }
    return all;
}

int Device::UtcOffset()
{
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return static_cast<int>(local.tm_gmtoff / 60);
}

bool Device::OpenPage(const std::string& url)
{
    if (!url.starts_with("https://") || std::any_of(url.begin(), url.end(), [](unsigned char c) { return c <= ' ' || c == 127; }))
        return false;
    // The browser is started without a shell: nothing in an address can be a command.
    std::string program = "xdg-open", address = url;
    char* const arguments[] = {program.data(), address.data(), nullptr};
    pid_t process;
    return posix_spawnp(&process, program.c_str(), nullptr, nullptr, arguments, environ) == 0;
}

void Device::KeepAwake() { SDL_DisableScreenSaver(); }
void Device::Vibrate(int) {}
}
