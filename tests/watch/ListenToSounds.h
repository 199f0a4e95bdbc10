#pragma once
#include "engine/audio/Effects.h"
#include "engine/audio/SoundReader.h"
#include "engine/data/Files.h"
#include "tools/sounds/Loudness.h"
#include <sstream>

// Measurements of one finished sound of the game.
struct HeardSound {
    std::string clip; // "AudioServer/GEN_Hit-1"
    bool loops = false;
    float level = 0; // wanted level in dB, relative to the common loudness
    int64_t frames = 0;
    int channels = 0;
    float loudness = 0, peak = 0; // dB
    float mean = 0;               // dB, average over the whole sound
    float seam = 0;               // bend of the signal where the loop closes, relative to the strongest bend elsewhere
    float onset = 0;              // seconds until it is heard
    float end = 0;                // dB of the last sample; a high value is heard as a click
    float offset = 0;             // DC offset of the signal, relative to its peak
    float deep = 0;               // dB that are lost on a small television, which plays nothing below 150 Hz
    float harsh = 0;              // seconds in which a loud sound has most of its power from 2 to 5 kHz, where ears hurt first

    float Seconds() const { return frames / 48000.f; }
    // Sounds that respond to a button press must start at once.
    bool AnswersPress() const
    {
        for (const char* name : {"GEN_Jump", "GEN_Air_jump", "GEN_Button", "Menu_Button", "GEN_Tug_Slide", "GEN_Swish", "GEN_Air_Dash",
                                 "GEN_ShootRelease", "GEN_Rope_Up", "GEN_Shoot_Aiming", "LONG_Launch", "FLOATER_FartLoop", "GEN_Stomp",
                                 "GEN_Client_", "GEN_Ball_Hit", "CHS_Blue_Jump", "CHS_Green_Jump", "CHS_Orange_Jump", "CHS_Purple_Jump"})
            if (clip.find(name) != clip.npos)
                return true;
        return false;
    }
    std::string Faults() const
    {
        std::string faults;
        const bool isSong = loops && channels == 2 && level == 0, isPlace = loops && channels == 2 && !isSong;
        const float off = loudness - (level - 17);
        // Very short knocks reach their highest peak before the common loudness. Songs with few instruments are softer than other songs.
        if (off > 1 || off < (peak > -2.5f ? -9 : isSong ? -6 : -4))
            faults += " loudness";
        if (!isPlace && (level > 0 || level < -9)) // ten decibels are twice as loud: no sound may mask others or get lost
            faults += " level";
        if (peak > -.5f)
            faults += " peak";
        if (loops && seam > 1)
            faults += " seam";
        if (frames < 480)
            faults += " length";
        if (onset > (AnswersPress() ? .012f : .2f))
            faults += " onset";
        if (!loops && end > -35)
            faults += " click";
        if (offset > .02f)
            faults += " offset";
        if (deep > 8)
            faults += " deep";
        if (harsh > .3f)
            faults += " harsh";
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

// For each hundredth of a second: the total power, and the power between 2 and 5 kHz.
struct Timbre {
    std::vector<std::pair<float, float>> powers;

    explicit Timbre(const engine::Samples& samples)
    {
        engine::EffectValues band, small;
        band.highPass = {.cutoffFrequency = 2000};
        band.lowPass = {.cutoffFrequency = 5000};
        small.highPass = {.cutoffFrequency = 150};
        const auto filters = engine::MakeEffects(band, 2), television = engine::MakeEffects(small, 2);
        for (int64_t from = 0; from < samples.Frames(); from += engine::BlockFrames) {
            engine::Block block{};
            for (int i = 0; i < engine::BlockFrames && from + i < samples.Frames(); ++i) {
                block.left[i] = samples[(from + i) * samples.channels];
                block.right[i] = samples[(from + i + 1) * samples.channels - 1];
            }
            engine::Block heard = block;
            television[0]->Process(heard, small);
            m_Heard += PowerOf(heard);
            const float all = PowerOf(block);
            m_All += all;
            for (const auto& filter : filters)
                filter->Process(block, band);
            powers.emplace_back(all, PowerOf(block));
        }
    }
    float Deep() const { return 10 * std::log10((m_All + 1e-9f) / (m_Heard + 1e-9f)); }
    float Harsh() const // seconds
    {
        constexpr float loud = .0025f; // -26 dB
        return std::ranges::count_if(powers, [](const auto& power) { return power.first > loud && power.second > .5f * power.first; }) *
               engine::BlockFrames / 48000.f;
    }

private:
    float m_All = 0, m_Heard = 0;

    static float PowerOf(const engine::Block& block)
    {
        float power = 0;
        for (int i = 0; i < engine::BlockFrames; ++i)
            power += (block.left[i] * block.left[i] + block.right[i] * block.right[i]) / 2;
        return power / engine::BlockFrames;
    }
};

// Measures every clip that the build has made, in alphabetical order.
inline std::vector<HeardSound> ListenToSounds()
{
    std::vector<HeardSound> all;
    std::stringstream list(engine::Files::Read("Bundles/made").value_or(""));
    HeardSound sound;
    for (std::string key, kind; list >> sound.clip >> key >> kind >> sound.level;) {
        const auto samples = engine::DecodeSound(engine::Files::Find("Bundles/" + sound.clip + ".ogg"));
        if (!samples)
            throw engine::Error("the sound '" + sound.clip + "' is missing or cannot be decoded; build the sounds again");
        sound.loops = kind == "loop";
        sound.frames = samples->Frames();
        sound.channels = samples->channels;
        Loudness loudness(samples->channels);
        for (int64_t i = 0; i < sound.frames; ++i) {
            const std::array<float, 2> frame{(*samples)[i * samples->channels], (*samples)[(i + 1) * samples->channels - 1]};
            loudness.Add({frame.data(), size_t(samples->channels)});
        }
        sound.loudness = loudness.Decibels();
        sound.mean = loudness.Mean();
        sound.peak = loudness.Peak();
        float middle = 0;
        const float highest = std::pow(10.f, sound.peak / 20);
        sound.onset = 99;
        for (int64_t i = 0; i < sound.frames * sound.channels; ++i) {
            middle += (*samples)[i] / (sound.frames * sound.channels);
            if (sound.onset == 99 && std::abs((*samples)[i]) > highest / 10)
                sound.onset = i / sound.channels / 48000.f;
        }
        sound.offset = std::abs(middle) / highest;
        sound.end = 20 * std::log10(std::abs((*samples)[sound.frames * sound.channels - 1]) + 1e-6f);
        const Timbre timbre(*samples);
        sound.harsh = timbre.Harsh();
        sound.deep = timbre.Deep();
        sound.seam = sound.loops ? SeamOf(*samples) : 0;
        all.push_back(sound);
    }
    return all;
}
