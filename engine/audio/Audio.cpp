#include "Audio.h"
#include "Mixer.h"
#include "Playback.h"
#include "SoundDevice.h"
#include "SoundFile.h"

namespace engine {
namespace {
struct Service {
    std::unique_ptr<Mixer> mixer = std::make_unique<Mixer>();
    std::vector<std::shared_ptr<Playback>> playing;
    double time = 0;
    bool hasDevice = false;
    double renderedUntil = 0, due = 0; // without a device: real time up to which sound was mixed, and frames still to mix
    std::unique_ptr<SoundWriter> recording;
    std::vector<float> recorded;
};
Service& TheService()
{
    static auto* service = new Service; // the device's thread may outlive static objects
    return *service;
}

constexpr size_t RecordedValues = 2 * MixRate * 10; // 10 s, because loading may block the game for seconds

void MixElapsedTime(Service& service)
{
    static std::vector<float> heard;
    service.due += std::clamp(engine::Time::real - service.renderedUntil, 0., .2) * MixRate + 1e-6;
    service.renderedUntil = engine::Time::real;
    const int frames = service.due;
    service.due -= frames;
    heard.resize(2 * frames);
    service.mixer->DecodeAhead();
    service.mixer->Fill(heard.data(), frames);
    SoundDevice::Play(heard);
}
}

void Playback::Begin(std::shared_ptr<Playback> playback) { TheService().playing.push_back(std::move(playback)); }

void Audio::Open(Output output)
{
    Close();
    if (output == Output::Device)
        TheService().hasDevice = SoundDevice::Open(*TheService().mixer);
}

void Audio::Close()
{
    FinishDecoding();
    SoundDevice::Close();
    Service& service = TheService();
    for (const auto& playback : service.playing)
        playback->hasEnded = true;
    service.playing.clear();
    service.mixer = std::make_unique<Mixer>();
    service.recording = nullptr;
    service.hasDevice = false;
    service.due = service.time = 0;
}

void Audio::Record(const std::string& path)
{
    Service& service = TheService();
    service.recording = path.empty() ? nullptr : std::make_unique<SoundWriter>(path);
    std::vector<float> room;
    if (service.recording) {
        room.reserve(RecordedValues);
        service.recorded.reserve(RecordedValues);
    }
    const LockGuard hold(service.mixer->lock);
    service.mixer->recorded.swap(room);
}

double Audio::Time() { return TheService().time; }

void Audio::BeginFrame()
{
    Service& service = TheService();
    if (!service.hasDevice)
        MixElapsedTime(service);
    {
        const LockGuard hold(service.mixer->lock);
        service.time = service.mixer->Clock() / static_cast<double>(MixRate);
        for (const auto& playback : service.playing) {
            playback->position = playback->voice.Position();
            playback->hasEnded = playback->voice.HasEnded();
            playback->isOver = playback->voice.IsOver();
        }
        std::erase_if(service.mixer->voices, [](const Voice* voice) { return voice->IsOver(); });
        if (service.recording)
            service.mixer->recorded.swap(service.recorded);
    }
    std::erase_if(service.playing, [](const auto& playback) { return playback->isOver; });
    if (service.recording) {
        service.recording->Write(service.recorded);
        service.recorded.clear();
    }
}

void Audio::EndFrame()
{
    Service& service = TheService();
    std::erase_if(service.playing, [](const auto& playback) { return playback->settings.isStopped && !playback->isInMixer; });
    for (const auto& playback : service.playing) {
        if (playback->source && playback->source->m_Playback == playback)
            playback->source->CopyFieldsTo(*playback);
        const float level = AudioListener::volume * (playback->group ? playback->group->Gain() : 1);
        const Gains& own = playback->gains;
        playback->settings.gains = {own.left * level, own.right * level, own.monoToLeft * level, own.monoToRight * level};
    }

    std::vector<Voice*> voices;
    for (const auto& playback : service.playing) {
        playback->isInMixer = true;
        voices.push_back(&playback->voice);
    }
    const LockGuard hold(service.mixer->lock);
    for (const auto& playback : service.playing)
        playback->voice.settings = playback->settings;
    service.mixer->voices.swap(voices);
}
}
