#include "Heard.h"

using namespace engine;

namespace {
// Sections of constant level in hundredths, as "50@1024-4800", or "50@1024-" for one that lasts to the end. Sections below
// 300 samples belong to fades and are left out.
std::string Levels(const std::vector<float>& heard)
{
    std::string text;
    for (size_t from = 0; from < heard.size();) {
        size_t to = from;
        while (to < heard.size() && std::abs(heard[to] - heard[from]) < 1e-4f)
            ++to;
        if (to - from > 300 && std::abs(heard[from]) > 1e-3f)
            text += (text.empty() ? "" : " ") + std::to_string(int(std::round(heard[from] * 100))) + "@" + std::to_string(from) + "-" +
                    (to < heard.size() ? std::to_string(to) : "");
        from = to;
    }
    return text;
}
}

struct SourceTest : HeardTest {
    Ref<AudioClip> half = Clip(48000, [](int) { return .5f; });
    Ref<AudioClip> quarter = Clip(48000, [](int) { return .25f; });
    Ref<AudioClip> brief = Clip(5000, [](int) { return .5f; });
    Ref<AudioSource> left = Source(half, -1), right = Source(quarter, 1);
};

// Each case runs for some frames. The levels of both channels show what was heard, to the sample.
struct SourceCase {
    const char* name;
    void (*act)(SourceTest& test);
    const char *left, *right;
};
struct SourceCases : SourceTest, testing::WithParamInterface<SourceCase> {};

TEST_P(SourceCases, SoundStartsAndStopsAtExactSample)
{
    GetParam().act(*this);
    Frames(4);
    EXPECT_EQ(Levels(Listen(0)), GetParam().left);
    EXPECT_EQ(Levels(Listen(1)), GetParam().right);
}

// The first frame's changes are heard from sample 1024 on, the second one's from 2048 on.
INSTANTIATE_TEST_SUITE_P(Audio, SourceCases,
                         testing::Values(SourceCase{"SourcePlaysToItsEnd",
                                                    [](SourceTest& t) {
                                                        t.left->clip = t.brief;
                                                        t.left->Play();
                                                        EXPECT_TRUE(t.left->IsPlaying());
                                                        t.Frames(5);
                                                        EXPECT_TRUE(t.left->IsPlaying());
                                                        t.Frames(2);
                                                        EXPECT_FALSE(t.left->IsPlaying());
                                                    },
                                                    "50@1024-6024", ""},
                                         SourceCase{"SourceStoppedInItsFirstFrameIsSilentAndCanPlayLater",
                                                    [](SourceTest& t) {
                                                        t.left->Play();
                                                        t.left->Stop();
                                                        t.right->Play();
                                                        t.right->Stop();
                                                        t.Frames(2);
                                                        t.right->Play();
                                                        t.Frames(2);
                                                    },
                                                    "", "25@3072-"},
                                         SourceCase{"PauseAndResumeDoNotStartSource",
                                                    [](SourceTest& t) {
                                                        t.left->Pause();
                                                        t.right->Pause();
                                                        t.Frames(1);
                                                        t.left->UnPause();
                                                        t.right->UnPause();
                                                        t.Frames(1);
                                                        EXPECT_FALSE(t.left->IsPlaying());
                                                        t.right->Play();
                                                        t.Frames(2);
                                                    },
                                                    "", "25@3072-"},
                                         SourceCase{"SourcePausedAtItsStartTimeBeginsWhenResumed",
                                                    [](SourceTest& t) {
                                                        t.left->PlayScheduled(t.At(3000));
                                                        t.right->PlayScheduled(t.At(3000));
                                                        t.Frames(1);
                                                        t.left->Pause();
                                                        t.right->Stop();
                                                        t.Frames(4);
                                                        EXPECT_TRUE(t.left->IsPlaying());
                                                        EXPECT_FALSE(t.right->IsPlaying());
                                                        t.left->UnPause();
                                                        t.Frames(1);
                                                    },
                                                    "50@6144-", ""},
                                         SourceCase{"ScheduledEndMeetsScheduledStart",
                                                    [](SourceTest& t) {
                                                        t.left->Play();
                                                        t.Frames(1);
                                                        t.left->SetScheduledEnd(t.At(5001));
                                                        t.right->PlayScheduled(t.At(5001));
                                                        t.Frames(5);
                                                    },
                                                    "50@1024-5001", "25@5001-"},
                                         SourceCase{"EndAndStartScheduledInPastStillMeet",
                                                    [](SourceTest& t) {
                                                        t.left->Play();
                                                        t.Frames(3);
                                                        t.left->SetScheduledEnd(t.At(1001));
                                                        t.right->PlayScheduled(t.At(1001));
                                                        t.Frames(3);
                                                    },
                                                    "50@1024-4096", "25@4096-"},
                                         SourceCase{"PlayCancelsScheduledEnd",
                                                    [](SourceTest& t) {
                                                        t.left->Play();
                                                        t.left->SetScheduledEnd(t.At(2000));
                                                        t.left->Play();
                                                        t.Frames(3);
                                                    },
                                                    "50@1024-", ""},
                                         SourceCase{"SourceStartsWithVolumeAtEndOfFrame",
                                                    [](SourceTest& t) {
                                                        t.left->Play();
                                                        t.left->volume = 0;
                                                        t.right->PlayScheduled(t.At(3000));
                                                        t.Frames(1);
                                                        t.right->volume = 2;
                                                        t.Frames(3);
                                                    },
                                                    "", "50@3000-"},
                                         SourceCase{"NextClipPlaysWhileOldOneFades",
                                                    [](SourceTest& t) {
                                                        t.left->Play();
                                                        t.Frames(2);
                                                        t.left->Stop();
                                                        t.left->clip = t.quarter;
                                                        t.left->panStereo = 1;
                                                        t.left->Play();
                                                        t.Frames(2);
                                                    },
                                                    "50@1024-3072", "25@3072-"},
                                         SourceCase{"SourceFallsSilentWithItsObject",
                                                    [](SourceTest& t) {
                                                        t.left->Play();
                                                        t.right->Play();
                                                        t.Frames(2);
                                                        t.left->object->SetActive(false);
                                                        Destroy(*t.right->object);
                                                        t.Frames(2);
                                                    },
                                                    "50@1024-3072", "25@1024-4096"},
                                         SourceCase{"LoopHasNoGap",
                                                    [](SourceTest& t) {
                                                        t.left->clip = t.brief;
                                                        t.left->loop = true;
                                                        t.left->Play();
                                                        t.Frames(10);
                                                    },
                                                    "50@1024-", ""}),
                         [](const auto& info) { return std::string(info.param.name); });

namespace {
// The largest step between neighbouring samples.
float LargestStep(const std::vector<float>& heard)
{
    float largest = 0;
    for (size_t i = 1; i < heard.size(); ++i)
        largest = std::max(largest, std::abs(heard[i] - heard[i - 1]));
    return largest;
}
}

TEST_F(SourceTest, SourcePausesStopsAndSeeksWithoutClicks)
{
    left->clip = Clip(96000, [](int i) { return i < 4800 ? .5f * i / 4800 : .5f; }); // fades in
    left->Play();
    left->SetScheduledEnd(At(40001));
    Frames(8);
    left->Pause();
    Frames(2);
    left->UnPause();
    Frames(2);
    left->SetTime(1);
    Frames(2);
    EXPECT_NEAR(left->Time(), 1 + 2 * Step / 48000., .03);
    for (int i = 0; i < 20; ++i) {
        left->volume = i & 1 ? .6f : 1;
        Frames(1);
    }
    Frames(10);
    EXPECT_FALSE(left->IsPlaying());
    EXPECT_LT(LargestStep(Listen()), .005f);
}

TEST_F(SourceTest, SourceContinuesAtSamePositionAfterPause)
{
    left->clip = Clip(48000, [](int i) { return i / 48000.f; });
    left->Play();
    Frames(3);
    left->Pause();
    Frames(20);
    left->UnPause();
    Frames(3);
    const auto heard = Listen();
    // The fade takes one block. The clip continues after it.
    EXPECT_NEAR(heard[24 * Step + 500], (3 * Step + 256 + 500 - 1) / 48000.f, 2e-3f);
}

TEST_F(SourceTest, MixerGroupsAndDistanceSetVolume)
{
    Ref<MixerGroup> master = New<MixerGroup>(), music = New<MixerGroup>();
    music->parent = master;
    music->level = -6.0206f;
    music->parameter = "TestVolume";
    left->group = music;
    left->panStereo = 0;
    left->Play();
    right->clip = half;
    Ref<SceneObject> listener = New<SceneObject>("Listener");
    objects.push_back(listener);
    listener->Add<AudioListener>();
    listener->transform().SetPosition({0, 0, -10});
    listener->transform().SetEulerAngles({0, 180, 0}); // the listener's rotation does not matter
    Frames(4);

    EXPECT_FLOAT_EQ(*Audio::Parameter("TestVolume"), -6.0206f);
    EXPECT_TRUE(Audio::SetParameter("TestVolume", -80));
    EXPECT_FALSE(Audio::SetParameter("NoVolume", 0));
    EXPECT_FLOAT_EQ(music->level, -6.0206f);
    Frames(4);

    right->spatialBlend = 1;
    right->minDistance = 5;
    right->Play();
    Frames(4);
    right->transform().SetPosition({1000, 0, -10});
    right->maxDistance = 20;
    Frames(10);

    const auto toLeft = Listen(0), toRight = Listen(1);
    EXPECT_NEAR(toLeft[3 * Step], .25f, 1e-3f);
    EXPECT_NEAR(toLeft[8 * Step - 10], 0, 1e-3f);
    EXPECT_NEAR(toLeft[10 * Step], .25f, 1e-3f); // half as loud at twice the distance
    EXPECT_NEAR(toRight[10 * Step], .25f, 1e-3f);
    EXPECT_NEAR(toLeft[20 * Step], 0, 1e-3f);
    EXPECT_NEAR(toRight[20 * Step], .5f * .25f * std::sqrt(2.f), 1e-3f);
    Destroy(music);
    Destroy(master);
}

TEST_F(SourceTest, ManyLoudSourcesStayBelowFullScale)
{
    const Ref<AudioClip> loud = Clip(20000, [](int i) { return std::sin(i * .05f); });
    for (int i = 0; i < 12; ++i) {
        Source(loud)->Play();
        Frames(1);
    }
    float peak = 0;
    for (float value : Listen())
        peak = std::max(peak, std::abs(value));
    EXPECT_LE(peak, .9501f);
    EXPECT_GT(peak, .9f);
}

TEST_F(SourceTest, ResampledToneKeepsItsWaveform)
{
    // The same tone of 500 Hz, recorded at 24 kHz and played at 1.5 times the speed.
    Samples samples;
    samples.rate = 24000;
    for (int i = 0; i < 24000; ++i)
        samples.Add(.5f * std::sin(i * 2 * Pi * 500 / 24000));
    left->clip = AudioClip::FromSamples("tone", std::move(samples));
    left->pitch = 1.5f;
    left->Play();
    Frames(20);
    const auto heard = Listen();
    double error = 0;
    for (int i = 0; i < 15000; ++i)
        error = std::max<double>(error, std::abs(heard[Step + i] - .5 * std::sin(i * 2 * M_PI * 750 / 48000)));
    EXPECT_LT(error, .002);
}

TEST_F(SourceTest, ClipDecodesInBackgroundAndPlaysOnAfterUnload)
{
    const std::string path = testing::TempDir() + "clip " + std::to_string(getpid()) + ".wav";
    {
        SoundWriter writer(path);
        writer.Write(std::vector<float>(2 * 24000, .5f));
    }
    const Ref<AudioClip> clip = New<AudioClip>();
    clip->SetFile(path);
    EXPECT_FLOAT_EQ(clip->length, .5f);
    EXPECT_FALSE(clip->HasSamples());
    const auto loading = clip->LoadSamplesAsync();
    EXPECT_TRUE(loading.IsActive());
    for (int i = 0; i < 5000 && loading.IsActive(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Frame::Run();
    }
    EXPECT_TRUE(clip->HasSamples());

    left->clip = clip;
    left->Play();
    Frames(2);
    clip->UnloadSamples();
    EXPECT_FALSE(clip->HasSamples());
    Frames(10);
    const auto heard = Listen();
    EXPECT_NEAR(heard[8 * Step], .5f, 1e-3f);
    EXPECT_THROW(clip->SetFile("/nowhere.ogg"), Error);
    std::remove(path.c_str());
}

// A long sound that is decoded while it plays must sound the same as one from memory.
TEST_F(SourceTest, StreamedSoundMatchesOneFromMemory)
{
    const std::string path = testing::TempDir() + "long " + std::to_string(getpid()) + ".wav";
    {
        SoundWriter writer(path);
        Random random(5);
        for (int i = 0; i < 9 * 48000 + 77; ++i) {
            const float value = random.Range(-.4f, .4f);
            writer.Write(std::array{value, value});
        }
    }
    left->clip = New<AudioClip>();
    left->clip->SetFile(path);
    right->clip = AudioClip::FromSamples("whole", *DecodeSound(path));
    for (const Ref<AudioSource>& source : {left, right}) {
        source->loop = true;
        source->Play();
    }
    const auto both = [this](const std::function<void(AudioSource&)>& act, int frames) {
        act(*left);
        act(*right);
        Frames(frames);
    };
    Frames(480); // past the end of the clip, which loops
    both([](AudioSource& source) { source.SetTime(20); }, 50);
    both([](AudioSource& source) { source.SetTime(4.2f); }, 50);
    both([](AudioSource& source) { source.pitch = 1.37f; }, 300);
    both([](AudioSource& source) { source.Pause(); }, 50);
    both([](AudioSource& source) { source.UnPause(), source.pitch = 1, source.loop = false; }, 300);
    EXPECT_FALSE(left->IsPlaying());
    const std::vector<float> streamed = Listen(0), whole = Listen(1);
    EXPECT_GT(std::ranges::count_if(whole, [](float value) { return value != 0; }), 18 * 48000);
    for (size_t i = 0; i < whole.size(); ++i)
        ASSERT_NEAR(streamed[i], whole[i], 1e-4f) << i;
    std::remove(path.c_str());
}
