#include "SoundDevice.h"
#include "engine/core/Core.h"
#include "Mixer.h"
#include <SDL.h>
#include <thread>

namespace engine {
namespace {
SDL_AudioDeviceID device = 0;
std::jthread unpacking;

void FillDevice(void* mixer, uint8_t* bytes, int count)
{
    static_cast<Mixer*>(mixer)->Fill(reinterpret_cast<float*>(bytes), count / (2 * sizeof(float)));
}
}

bool SoundDevice::Open(Mixer& mixer)
{
    // Without a sound card the system's libraries would write ten lines of complaints while they look for one.
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        return false;
    if (SDL_GetNumAudioDevices(0) != 0) {
        SDL_AudioSpec wanted{};
        wanted.freq = MixRate;
        wanted.format = AUDIO_F32SYS;
        wanted.channels = 2;
        wanted.samples = 1024;
        wanted.callback = FillDevice;
        wanted.userdata = &mixer;
        device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    }
    if (!device) {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    unpacking = std::jthread([&mixer](const std::stop_token& end) {
        for (; !end.stop_requested(); std::this_thread::sleep_for(std::chrono::milliseconds(20)))
            mixer.Unpack();
    });
    SDL_PauseAudioDevice(device, 0);
    return true;
}

void SoundDevice::Close()
{
    if (!device)
        return;
    unpacking = {};
    SDL_CloseAudioDevice(device); // waits until its thread is done
    device = 0;
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundDevice::Play(std::span<const float>) {} // nobody listens
}
