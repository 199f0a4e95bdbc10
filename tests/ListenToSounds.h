#pragma once
#include "engine/audio/SoundReader.h"
#include "engine/data/Files.h"
#include "tools/sounds/Loudness.h"
#include <sstream>

// What can be measured of a finished sound of the game.
struct HeardSound {
    std::string clip; // "AudioServer/GEN_Hit-1"
    bool loops = false;
    float level = 0; // wanted: dB beside the common loudness
    int64_t frames = 0;
    int channels = 0;
    float loudness = 0, peak = 0; // dB
    float seam = 0;               // how much the signal bends where the loop closes, against the most elsewhere in it

    float Seconds() const { return frames / 48000.f; }
    std::string Faults() const
    {
        std::string faults;
        const float off = loudness - (level - 17);
        // Very short knocks reach their highest peak before the common loudness.
        if (off > 1 || off < (peak > -2.5f ? -9 : -4))
            faults += " loudness";
        if (peak > -.5f)
            faults += " peak";
        if (loops && seam > 1)
            faults += " seam";
        if (frames < 480)
            faults += " length";
        return faults;
    }
};

inline float SeamOf(const engine::Samples& samples)
{
    const int64_t frames = samples.Frames();
    float atSeam = 0, elsewhere = 1e-6f;
    for (int64_t i = 0; i < frames; ++i)
        for (int channel = 0; channel < samples.channels; ++channel) {
            const auto value = [&](int64_t frame) { return samples[(frame + frames) % frames * samples.channels + channel]; };
            const float bend = std::abs(value(i - 1) - 2 * value(i) + value(i + 1));
            float& most = i == 0 || i == frames - 1 ? atSeam : elsewhere;
            most = std::max(most, bend);
        }
    return atSeam / elsewhere;
}

// Every clip that the build has made, in alphabetical order.
inline std::vector<HeardSound> ListenToSounds()
{
    std::vector<HeardSound> all;
    std::stringstream list(engine::Files::Read("Bundles/made").value_or(""));
    HeardSound sound;
    for (std::string key, kind; list >> sound.clip >> key >> kind >> sound.level;) {
        const auto samples = engine::DecodeSound(engine::Files::Find("Bundles/" + sound.clip + ".ogg"));
        if (!samples)
            throw engine::Error(sound.clip + " is no sound");
        sound.loops = kind == "loop";
        sound.frames = samples->Frames();
        sound.channels = samples->channels;
        Loudness loudness(samples->channels);
        for (int64_t i = 0; i < sound.frames; ++i) {
            const std::array<float, 2> frame{(*samples)[i * samples->channels], (*samples)[(i + 1) * samples->channels - 1]};
            loudness.Add({frame.data(), size_t(samples->channels)});
        }
        sound.loudness = loudness.Decibels();
        sound.peak = loudness.Peak();
        sound.seam = sound.loops ? SeamOf(*samples) : 0;
        all.push_back(sound);
    }
    return all;
}
