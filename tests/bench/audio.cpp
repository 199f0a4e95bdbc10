#include "Bench.h"
#include "engine/audio/Mixer.h"
#include <cstdlib>
#include <filesystem>
#include <sys/resource.h>

using namespace engine;

namespace {
// The share of a core that 32 playing voices need.
std::string CostOfVoices(float pitch, const EffectValues& effects)
{
    auto samples = std::make_shared<Samples>();
    for (int i = 0; i < 48000; ++i)
        samples->Add(.02f * std::sin(i * .05f));
    Mixer mixer;
    std::vector<std::unique_ptr<Voice>> voices;
    for (int i = 0; i < 32; ++i) {
        voices.push_back(std::make_unique<Voice>(samples, effects, 0));
        voices.back()->settings = {.loop = true, .pitch = pitch, .effects = effects};
        mixer.voices.push_back(voices.back().get());
    }
    std::vector<float> heard(2 * 1024);
    const double seconds = bench::SecondsPerCall([&] { mixer.Fill(heard.data(), 1024); });
    char text[32];
    std::snprintf(text, sizeof text, "%.2f %% of a core", 100 * seconds / (1024 / 48000.));
    return text;
}
}

BENCH("32 voices", "0.1 % of a core") { return CostOfVoices(1, {}); }
BENCH("32 voices at another pitch", "0.4 % of a core") { return CostOfVoices(1.1f, {}); }
BENCH("32 voices with all six filters", "10 % of a core")
{
    return CostOfVoices(1, {LowPassValues(), HighPassValues(), ChorusValues(), DistortionValues(), EchoValues(), ReverbValues()});
}

BENCH("building all sounds from their descriptions", "31 s of one core")
{
    const std::string folder = std::filesystem::temp_directory_path() / ("sounds-" + std::to_string(Time::Utc()));
    rusage before, after;
    getrusage(RUSAGE_CHILDREN, &before);
    const double start = Time::Precise();
    const int failed = std::system(("\"" SOUND_MAKER "\" content/sounds " + folder).c_str());
    const double passed = Time::Precise() - start;
    getrusage(RUSAGE_CHILDREN, &after);
    std::filesystem::remove_all(folder);
    if (failed)
        return "failed";
    const auto seconds = [](const rusage& used) {
        return used.ru_utime.tv_sec + used.ru_stime.tv_sec + (used.ru_utime.tv_usec + used.ru_stime.tv_usec) * 1e-6;
    };
    char text[64];
    std::snprintf(text, sizeof text, "%.0f s of one core, %.0f s on all", seconds(after) - seconds(before), passed);
    return text;
}
