#include "RenderQuality.h"

namespace engine {
namespace {
using enum Display::Quality;
constexpr std::array<RenderQuality::Step, 8> steps{{
    {Full, 1080, 12, 1},
    {Full, 1080, 6, .82f},
    {Full, 900, 6, .6f},
    {Full, 720, 6, .42f},
    {Plain, 1080, 0, .25f},
    {Plain, 720, 0, .13f},
    {Plain, 540, 0, .09f},
    {Plain, 360, 0, .06f},
}};
constexpr double upgradeLimit = .92; // a step up is taken only if frames should then need at most this fraction of the budget
constexpr size_t sampleCount = 9;    // frames, whose median is taken as the cost of a frame
constexpr size_t fewestSamples = 3;  // frames suffice if each takes more than twice the budget
constexpr int skippedFrames = 5;     // frames to ignore after a change: they measure the old quality, or the setup of the new one
constexpr double appearance = 1;     // seconds in which a new level can change quality unnoticed: half of them while its cover fades out
constexpr double patience = .5;      // seconds of too long frames before the quality drops, after a level's first second

// Seconds. A 4K television may show only 30 frames per second. A screen rate of 0 is unknown.
double FrameLength() { return 1 / std::clamp(Time::screenRate > 0 ? Time::screenRate : 60., 24., 60.); }
double Budget() { return .8 * FrameLength(); }

struct {
    int now = 0, framesToSkip = 0;
    // shown: seconds since the level appeared. Starts at `appearance`, so that the title screen, which is not a level, can only lower the
    // quality. tooLong: seconds since the median frame became too slow; 0 while it is fast enough.
    double shown = appearance, tooLong = 0;
    int lastTooSlow = -1;     // this quality step and all better ones are too slow for this level; −1: none is known to be
    int before = -1;          // the previous step until the current one is measured, then -1
    double secondsBefore = 0; // seconds per frame in the previous step
    double costExponent = 1;  // exponent for the expected costs: how much lower quality saves on this machine
    std::vector<double> measured;
} state;

double CostOf(int step) { return std::pow(steps[step].cost, state.costExponent); }

double Median()
{
    std::vector<double> sorted = state.measured;
    const auto middle = sorted.begin() + sorted.size() / 2;
    std::nth_element(sorted.begin(), middle, sorted.end());
    return *middle;
}

void Apply(int step)
{
    state.now = step;
    state.framesToSkip = skippedFrames;
    state.tooLong = 0;
    state.measured.clear();
    const RenderQuality::Step& chosen = steps[step];
    Display::quality = chosen.quality;
    Display::resolution = {std::round(chosen.height * Display::size.x / Display::size.y), chosen.height};
    RenderQuality::furLayers = chosen.furLayers;
}

// The step with the highest quality that should fit the budget if a frame takes `seconds` in the current step.
int BestStep(double seconds)
{
    const int last = steps.size() - 1;
    for (int i = state.lastTooSlow + 1; i < last; ++i)
        if (seconds * CostOf(i) / CostOf(state.now) <= (i < state.now ? upgradeLimit : 1) * Budget())
            return i;
    return last;
}
}

std::span<const RenderQuality::Step> RenderQuality::Steps() { return steps; }
int RenderQuality::CurrentStep() { return state.now; }

void RenderQuality::SetStep(int step)
{
    state = {};
    Apply(step);
}

void RenderQuality::LevelAppears()
{
    state.lastTooSlow = state.before = -1;
    state.shown = state.tooLong = 0;
    state.framesToSkip = skippedFrames;
    state.measured.clear();
}

void RenderQuality::Measure(double seconds)
{
    const double lasted = std::max(seconds, FrameLength());
    state.shown += lasted;
    if (state.framesToSkip > 0) {
        --state.framesToSkip;
        return;
    }
    state.measured.push_back(seconds);
    const size_t count = state.measured.size();
    if (count < sampleCount && (count < fewestSamples || *std::ranges::min_element(state.measured) < 2 * Budget()))
        return;
    const double median = Median();
    if (count == sampleCount)
        state.measured.erase(state.measured.begin());
    if (const int before = std::exchange(state.before, -1); before >= 0) // two frame times of one level show how much lower quality saves
        state.costExponent =
            std::clamp(std::log(median / state.secondsBefore) / std::log(steps[state.now].cost / steps[before].cost), .3, 2.);

    state.tooLong = median > Budget() ? state.tooLong + lasted : 0;
    const int best = BestStep(median);
    if (best == state.now || !(state.shown < appearance || (best > state.now && state.tooLong > patience)))
        return;
    if (best > state.now)
        state.lastTooSlow = state.now;
    state.before = state.now;
    state.secondsBefore = median;
    Apply(best);
}
}
