#include "engine/audio/Audio.h"
#include "engine/audio/SoundFile.h"
#include <cstdlib>
#include <gtest/gtest.h>
#include <unistd.h>

using namespace engine;

// 48 sources act at random while another thread plays them. Most useful in a build with the thread sanitizer.
TEST(AudioThreads, RandomSourceChangesAreSafeWhileDevicePlays)
{
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Audio::Open(Audio::Output::Device);
    std::vector<Ref<AudioClip>> clips;
    for (int seconds = 1; seconds < 4; ++seconds) {
        Samples samples;
        samples.channels = 1 + seconds % 2;
        samples.values.assign(seconds * 12000, 300);
        clips.push_back(AudioClip::FromSamples("clip", std::move(samples)));
    }
    const std::string longSound = testing::TempDir() + "threads " + std::to_string(getpid()) + ".wav";
    SoundWriter(longSound).Write(std::vector<float>(2 * 10 * MixRate, .01f));
    clips.push_back(New<AudioClip>());
    clips.back()->SetFile(longSound);
    std::vector<Ref<AudioSource>> sources;
    for (int i = 0; i < 48; ++i) {
        Ref<SceneObject> object = New<SceneObject>("Source");
        sources.push_back(object->Add<AudioSource>());
        if (i % 6 == 0)
            object->Add<EchoFilter>()->delay = 20;
        if (i % 6 == 1)
            object->Add<ReverbFilter>()->decayTime = .2f;
        if (i % 6 == 2)
            object->Add<LowPassFilter>();
    }

    const double start = Time::Precise(), firstTime = Audio::Time();
    Random random(7);
    while (Time::Precise() - start < 2) {
        Time::BeginFrame();
        Audio::BeginFrame();
        Lifecycle::RunPostedCalls();
        for (int i = 0; i < 20; ++i) {
            const Ref<AudioSource>& source = sources[random.Range(0, 48)];
            switch (random.Range(0, 10)) {
            case 0:
            case 1:
                source->clip = clips[random.Range(0, 4)];
                source->Play();
                break;
            case 2:
                source->PlayScheduled(Audio::Time() + random.Range(-.1f, .2f));
                break;
            case 3:
                source->SetScheduledEnd(Audio::Time() + random.Range(-.1f, .2f));
                break;
            case 4:
                source->Stop();
                break;
            case 5:
                source->Pause();
                break;
            case 6:
                source->UnPause();
                break;
            case 7:
                source->SetTime(random.Range(0.f, 9.f));
                break;
            case 8:
                source->object->SetActive(!source->object->OwnActive());
                break;
            case 9:
                source->volume = random.Value();
                source->pitch = random.Range(.5f, 2.f);
                source->loop = random.Value() < .5f;
                break;
            }
        }
        Audio::EndFrame();
        Lifecycle::DestroyPending();
        const timespec nap{0, 2000000};
        nanosleep(&nap, nullptr);
    }
    EXPECT_GT(Audio::Time(), firstTime + 1) << "the audio device's thread does not run";
    Audio::Close();
    for (const Ref<AudioSource>& source : sources) {
        EXPECT_FALSE(source->IsPlaying());
        Destroy(*source->object);
    }
    Lifecycle::DestroyPending();
    std::remove(longSound.c_str());
}
