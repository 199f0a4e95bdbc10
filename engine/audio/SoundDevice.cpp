#include "SoundDevice.h"
#include "engine/core/Core.h"
#include "Mixer.h"
#include <SDL.h>
#include <thread>

namespace engine {
namespace {
SDL_AudioDeviceID device = 0;
std::jthread decoding;

void FillDevice(void* mixer, uint8_t* bytes, int count)
{
    static_cast<Mixer*>(mixer)->Fill(reinterpret_cast<float*>(bytes), count / (2 * sizeof(float)));
}

bool OpenDevice(Mixer& mixer)
{
    SDL_AudioSpec wanted{};
    wanted.freq = MixRate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 1024;
    wanted.callback = FillDevice;
    wanted.userdata = &mixer;
    // Don't try without a sound card: the system's libraries would log ten lines of errors while they look for one.
    device = SDL_GetNumAudioDevices(0) != 0 ? SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0) : 0;
    SDL_PauseAudioDevice(device, 0);
    return device != 0;
}

bool IsWorking(const std::string& driver)
{
    return SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_PLAYING && driver == SDL_GetCurrentAudioDriver();
}

// A restarted sound server has forgotten its clients, and SDL only looks for the server when SDL's driver restarts too. Until the server is
// back, a silent dummy device keeps the time.
bool Reopen(Mixer& mixer, const std::string& driver)
{
    if (SDL_AudioInit(driver.c_str()) == 0 && OpenDevice(mixer))
        return true;
    SDL_AudioInit("dummy");
    OpenDevice(mixer);
    return false;
}
}

bool SoundDevice::Open(Mixer& mixer)
{
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        return false;
    const std::string driver = SDL_GetCurrentAudioDriver();
    if (!OpenDevice(mixer) && !Reopen(mixer, "dummy")) { // silent until a real device appears
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    decoding = std::jthread([&mixer, driver](const std::stop_token& end) {
        constexpr int often = 100, seldom = 1600; // in steps of 20 ms: every 2 seconds, every 32 seconds
        for (int i = 1, pause = often; !end.stop_requested(); ++i, std::this_thread::sleep_for(std::chrono::milliseconds(20))) {
            mixer.DecodeAhead();
            if (i % pause == 0 && !IsWorking(driver))
                // Wait longer after each failure, because some libraries log every attempt.
                pause = Reopen(mixer, driver) ? often : std::min(pause * 2, seldom);
        }
    });
    return true;
}

void SoundDevice::Close()
{
    decoding = {}; // stops the thread that also changes the device
    if (!device)
        return;
    SDL_CloseAudioDevice(device); // waits for the device's thread to end
    device = 0;
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundDevice::Play(std::span<const float>) {} // only called without a device, so there is nothing to play on
}
