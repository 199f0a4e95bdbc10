#pragma once
#include "engine/audio/Audio.h"
#include "engine/audio/SoundReader.h"
#include <gtest/gtest.h>
#include <unistd.h>

// Runs the frame loop on a simulated clock and records the audio output.
// A frame lasts 1024 audio frames, so that all positions are whole numbers. The mixer's look-ahead is subtracted.
struct HeardTest : testing::Test {
    static constexpr int Step = 1024;

    void SetUp() override
    {
        engine::Time::SetSource([this] { return now; });
        engine::Time::screenRate = 0; // an earlier test's window may have set it
        engine::Audio::Open(engine::Audio::Output::Clock);
        Frames(2);
        file = testing::TempDir() + "heard " + std::to_string(getpid()) + ".wav";
        engine::Audio::Record(file);
        begin = Now();
    }
    void TearDown() override
    {
        for (const engine::Ref<engine::SceneObject>& object : objects)
            engine::Destroy(object);
        Frames(3);
        engine::Time::SetSource(nullptr);
        std::remove(file.c_str());
    }

    void Frames(int count)
    {
        for (int i = 0; i < count; ++i) {
            now += Step / 48000.;
            engine::Frame::Run();
        }
    }
    int64_t Now() const { return std::llround(engine::Audio::Time() * 48000); }
    double At(int frame) const { return (begin + frame) / 48000.; } // seconds on the mixer's clock

    engine::Ref<engine::AudioSource> Source(engine::Ref<engine::AudioClip> clip, float pan = 0)
    {
        objects.push_back(engine::New<engine::SceneObject>("Source"));
        auto source = objects.back()->Add<engine::AudioSource>();
        source->clip = clip;
        source->panStereo = pan;
        return source;
    }
    static engine::Ref<engine::AudioClip> Clip(int frames, const std::function<float(int)>& value)
    {
        engine::Samples samples;
        for (int i = 0; i < frames; ++i)
            samples.Add(value(i));
        return engine::AudioClip::FromSamples("clip", std::move(samples));
    }

    // One channel of all output since the beginning.
    std::vector<float> Listen(int side = 0)
    {
        engine::Audio::Record("");
        const auto samples = engine::DecodeSound(file);
        std::vector<float> heard;
        for (int64_t i = engine::BlockFrames; i < samples->Frames(); ++i)
            heard.push_back((*samples)[2 * i + side]);
        return heard;
    }

    double now = 1;
    int64_t begin = 0;
    std::string file;
    std::vector<engine::Ref<engine::SceneObject>> objects;
};
