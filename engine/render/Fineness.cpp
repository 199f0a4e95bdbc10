#include "Fineness.h"

namespace engine {
namespace {
using enum Display::Quality;
constexpr std::array<Fineness::Step, 8> steps{{
    {Full, 1080, 12, 1},
    {Full, 1080, 6, .82f},
    {Full, 900, 6, .6f},
    {Full, 720, 6, .42f},
    {Plain, 1080, 0, .25f},
    {Plain, 720, 0, .13f},
    {Plain, 540, 0, .09f},
    {Plain, 360, 0, .06f},
}};
constexpr double sureOf = .92;   // parts of the budget that a finer picture may be expected to take
constexpr size_t enough = 9;     // frames: their median says what a picture costs
constexpr size_t plenty = 3;     // of them, when each takes more than twice the budget
constexpr int unsteady = 5;      // frames after a change: what they took belongs to the old picture, or to making the new one
constexpr double appearance = 1; // seconds in which nobody sees the picture change: half of them below a cover that goes
constexpr double patience = .5;  // seconds of frames that are too long, later

// Seconds. A 4K television may show only 30 pictures each second, and 0 means that nobody knows.
double FrameLength() { return 1 / std::clamp(Time::screenRate > 0 ? Time::screenRate : 60., 24., 60.); }
double Budget() { return .8 * FrameLength(); }

struct {
    int now = 0, toSkip = 0;
    double shown = appearance, tooLong = 0; // seconds. The program's own name is no level yet
    int tooFine = -1;                       // what has been too much for this level
    int before = -1;                        // the step from which the present one was taken, and what that took
    double tookBefore = 0;
    double gain = 1; // how much coarser pictures save here: the expected costs to this power
    std::vector<double> measured;
} state;

double CostOf(int step) { return std::pow(steps[step].cost, state.gain); }

double Median()
{
    std::vector<double> sorted = state.measured;
    const auto middle = sorted.begin() + sorted.size() / 2;
    std::nth_element(sorted.begin(), middle, sorted.end());
    return *middle;
}

void Take(int step)
{
    state.now = step;
    state.toSkip = unsteady;
    state.tooLong = 0;
    state.measured.clear();
    const Fineness::Step& chosen = steps[step];
    Display::quality = chosen.quality;
    Display::resolution = {std::round(chosen.height * Display::size.x / Display::size.y), chosen.height};
    Fineness::furLayers = chosen.furLayers;
}

// The finest one that is expected to fit when the present one takes so long.
int Wanted(double seconds)
{
    const int last = steps.size() - 1;
    for (int i = state.tooFine + 1; i < last; ++i)
        if (seconds * CostOf(i) / CostOf(state.now) <= (i < state.now ? sureOf : 1) * Budget())
            return i;
    return last;
}
}

std::span<const Fineness::Step> Fineness::Steps() { return steps; }
int Fineness::Now() { return state.now; }

void Fineness::Begin(int step)
{
    state = {};
    Take(step);
}

void Fineness::LevelAppears()
{
    state.tooFine = state.before = -1;
    state.shown = state.tooLong = 0;
    state.toSkip = unsteady;
    state.measured.clear();
}

void Fineness::Measure(double seconds)
{
    const double lasted = std::max(seconds, FrameLength());
    state.shown += lasted;
    if (state.toSkip > 0) {
        --state.toSkip;
        return;
    }
    state.measured.push_back(seconds);
    const size_t count = state.measured.size();
    if (count < enough && (count < plenty || *std::ranges::min_element(state.measured) < 2 * Budget()))
        return;
    const double takes = Median();
    if (count == enough)
        state.measured.erase(state.measured.begin());
    if (const int before = std::exchange(state.before, -1); before >= 0) // the same level in two ways
        state.gain = std::clamp(std::log(takes / state.tookBefore) / std::log(steps[state.now].cost / steps[before].cost), .3, 2.);

    state.tooLong = takes > Budget() ? state.tooLong + lasted : 0;
    const int wanted = Wanted(takes);
    if (wanted == state.now || !(state.shown < appearance || (wanted > state.now && state.tooLong > patience)))
        return;
    if (wanted > state.now)
        state.tooFine = state.now;
    state.before = state.now;
    state.tookBefore = takes;
    Take(wanted);
}
}
