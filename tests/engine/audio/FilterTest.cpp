#include "Heard.h"

using namespace engine;

struct FilterTest : HeardTest {
    // Plays the source for `seconds` and returns what is heard on the left, from its start on.
    std::vector<float> PlayAndRecord(const Ref<AudioSource>& source, float seconds)
    {
        source->Play();
        Frames(seconds * 48000 / Step + 2);
        auto heard = Listen();
        heard.erase(heard.begin(), heard.begin() + Step);
        return heard;
    }
    static float Loudness(const std::vector<float>& heard, float from, float to)
    {
        double sum = 0;
        const int first = from * 48000, last = to * 48000;
        for (int i = first; i < last; ++i)
            sum += heard.at(i) * heard[i];
        return 10 * std::log10(sum / (last - first) + 1e-20);
    }
    static Ref<AudioClip> Tone(float frequency)
    {
        return Clip(48000, [=](int i) { return .5f * std::sin(i * 2 * Pi * frequency / 48000); });
    }
    static Ref<AudioClip> Impulse()
    {
        return Clip(100, [](int i) { return i == 0 ? .5f : 0; });
    }
};

struct CutoffCase {
    float tone, cutoff;
    bool isHighPass;
    float decibels;
};
struct FilterCutoffs : FilterTest, testing::WithParamInterface<CutoffCase> {};

TEST_P(FilterCutoffs, FilterCutsTwelveDecibelsPerOctave)
{
    const CutoffCase& test = GetParam();
    auto source = Source(Tone(test.tone));
    if (test.isHighPass)
        source->object->Add<HighPassFilter>()->cutoffFrequency = test.cutoff;
    else
        source->object->Add<LowPassFilter>()->cutoffFrequency = test.cutoff;
    const float plain = 20 * std::log10(.5f / std::sqrt(2.f));
    EXPECT_NEAR(Loudness(PlayAndRecord(source, 1), .5f, .9f) - plain, test.decibels, .3f);
}

INSTANTIATE_TEST_SUITE_P(Audio, FilterCutoffs,
                         testing::Values(CutoffCase{1000, 1000, false, -3}, CutoffCase{100, 1000, false, 0},
                                         CutoffCase{4000, 1000, false, -24.2f}, CutoffCase{2000, 2000, true, -3},
                                         CutoffCase{500, 2000, true, -24.1f}, CutoffCase{9000, 2000, true, 0}),
                         [](const auto& info) {
                             return Format("{0}HzThrough{1}{2}Hz", info.param.tone, info.param.isHighPass ? "HighPass" : "LowPass",
                                           info.param.cutoff);
                         });

TEST_F(FilterTest, EchoesRepeatAtTheirDelayAfterSourceHasStopped)
{
    auto source = Source(Impulse());
    auto echo = source->object->Add<EchoFilter>();
    echo->delay = 250;
    echo->decayRatio = .5f;
    source->Play();
    Frames(2);
    EXPECT_FALSE(source->IsPlaying());
    source->object->SetActive(false);
    Frames(60);
    auto heard = Listen();
    heard.erase(heard.begin(), heard.begin() + Step);
    for (int i = 0; i < 5; ++i)
        EXPECT_NEAR(heard[i * 12000], i ? std::pow(.5f, i) : .5f, 1e-3f) << i;
    EXPECT_NEAR(Loudness(heard, .26f, .49f), -200, 1);
}

TEST_F(FilterTest, ReverbFallsBySixtyDecibelsInItsDecayTime)
{
    auto source = Source(Clip(24000, [](int) { return Random::game.Range(-.5f, .5f); }));
    auto reverb = source->object->Add<ReverbFilter>();
    reverb->dryLevel = -10000;
    reverb->decayTime = 1.5f;
    reverb->decayHFRatio = 1;
    const auto heard = PlayAndRecord(source, 2.5f);
    const float during = Loudness(heard, .3f, .5f);
    EXPECT_NEAR(during, 20 * std::log10(.5f / std::sqrt(3.f)), 4) << "the reverb must be about as loud as its input";
    EXPECT_NEAR(Loudness(heard, 2.05f, 2.15f) - Loudness(heard, .55f, .65f), -60, 3);
}

TEST_F(FilterTest, DistortionAmplifiesQuietSoundsMost)
{
    auto source = Source(Clip(48000, [](int i) { return i < 24000 ? .1f : .8f; }));
    source->object->Add<DistortionFilter>()->distortionLevel = .5f;
    const auto heard = PlayAndRecord(source, 1);
    EXPECT_NEAR(heard[10000], .1f * 3 / 1.2f, 1e-3f);
    EXPECT_NEAR(heard[30000], .8f * 3 / 2.6f, 1e-3f);
}

TEST_F(FilterTest, ChorusDoublesSoundAfterItsDelay)
{
    auto source = Source(Clip(48000, [](int i) { return i < 4800 ? .4f : 0; }));
    auto chorus = source->object->Add<ChorusFilter>();
    chorus->delay = 50;
    chorus->dryMix = 1;
    chorus->wetMix2 = chorus->wetMix3 = 0;
    const auto heard = PlayAndRecord(source, 1);
    EXPECT_NEAR(heard[2000], .4f, 1e-3f);
    EXPECT_NEAR(heard[4000], .6f, 1e-3f);
    EXPECT_NEAR(heard[6000], .2f, 1e-3f);
    EXPECT_NEAR(heard[8000], 0, 1e-3f);
}

TEST_F(FilterTest, CombinedFiltersStayStableWithExtremeSettings)
{
    auto source = Source(Clip(4800, [](int) { return Random::game.Range(-1.f, 1.f); }));
    SceneObject& object = *source->object;
    auto low = object.Add<LowPassFilter>();
    auto high = object.Add<HighPassFilter>();
    auto chorus = object.Add<ChorusFilter>();
    object.Add<DistortionFilter>();
    auto echo = object.Add<EchoFilter>();
    auto reverb = object.Add<ReverbFilter>();
    echo->decayRatio = 1; // would never fade out
    reverb->decayTime = 20;
    source->Play();
    Frames(100);
    for (float wild : {0.f, -1000.f, 1e6f}) {
        low->cutoffFrequency = high->cutoffFrequency = chorus->delay = echo->delay = reverb->decayTime = reverb->reverbDelay = wild;
        low->lowpassResonanceQ = high->highpassResonanceQ = chorus->depth = chorus->rate = wild;
        Frames(5);
    }
    low->cutoffFrequency = 8000;
    high->cutoffFrequency = 100;
    low->lowpassResonanceQ = high->highpassResonanceQ = 1;
    Frames(2000);
    const auto heard = Listen();
    for (float value : heard)
        ASSERT_TRUE(std::isfinite(value) && std::abs(value) < 1);
    EXPECT_LT(Loudness(heard, heard.size() / 48000.f - 1, heard.size() / 48000.f - .1f), -150)
        << "the echo must fade out despite its settings";
}
