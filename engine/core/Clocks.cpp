#include "Clocks.h"
#include <chrono>

namespace engine {
namespace {
double MachineSeconds()
{
    using namespace std::chrono;
    return duration<double>(steady_clock::now().time_since_epoch()).count();
}

struct Source {
    std::function<double()> read;
    double last = -1;   // nothing read yet
    double carried = 0; // seconds left over from rounding to whole steps
    int64_t utcAtStart = 0;
    double startedAt = 0;
};
Source& TheSource()
{
    static Source source{MachineSeconds, -1, 0,
                         std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch()).count(),
                         MachineSeconds()};
    return source;
}
}

void Time::SetSource(std::function<double()> source)
{
    hasCustomSource = source != nullptr;
    TheSource().read = source ? std::move(source) : MachineSeconds;
    TheSource().last = -1;
    TheSource().carried = 0;
}

double Time::Precise() { return MachineSeconds(); }

int64_t Time::Utc() { return TheSource().utcAtStart + static_cast<int64_t>((MachineSeconds() - TheSource().startedAt) * 1000); }

void Time::BeginFrame()
{
    Source& source = TheSource();
    const double now = source.read();
    double passed = source.last < 0 ? 0 : std::clamp(now - source.last, 0., .1);
    source.last = now;
    ++frame;

    // On 60 Hz screens, round each frame to whole steps.
    // Otherwise frames that are slightly early or late would run no step or two, and all motion would judder.
    if (std::abs(screenRate - 60) < 1.5f) {
        const double steps = std::clamp(std::round((passed + source.carried) * 60), 1., 6.);
        source.carried = std::clamp(source.carried + passed - steps / 60, -.05, .05);
        passed = steps / 60;
    }
    realDelta = passed;
    real += passed;
    delta = passed * std::max(0.f, scale);
    game += passed * std::max(0.f, scale);
    sinceSceneStart += passed * std::max(0.f, scale);
}
}
