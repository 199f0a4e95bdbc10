#pragma once
#include "engine/core/Core.h"
#include "Work.h"

// A benchmark: `BENCH("a physics step", "0.3 ms") { ... return Milliseconds(seconds); }`. ./test bench prints one line for each.
namespace bench {
struct Figure {
    const char *name, *wanted;
    std::string (*measure)();
};
std::vector<Figure>& Figures();
struct Registered {
    Registered(const char* name, const char* wanted, std::string (*measure)()) { Figures().push_back({name, wanted, measure}); }
};

// Seconds that one call takes: the median of several rounds, each with enough calls to be measurable.
// Measures only the work of this thread. To include the work of other threads, such as drawing without a GPU, pass Time::Precise as
// `clock`.
double SecondsPerCall(const std::function<void()>& call, int rounds = 7, double secondsPerRound = .05, double (*clock)() = Worked);

std::string Milliseconds(double seconds);
std::string Microseconds(double seconds);
std::string Nanoseconds(double seconds);
}

#define BENCH_JOIN2(a, b) a##b
#define BENCH_JOIN(a, b) BENCH_JOIN2(a, b)
#define BENCH_NAMED(function, name, wanted)                                                                                                \
    static std::string function();                                                                                                         \
    static const bench::Registered BENCH_JOIN(function, Registered)(name, wanted, function);                                               \
    static std::string function()
#define BENCH(name, wanted) BENCH_NAMED(BENCH_JOIN(Measure, __COUNTER__), name, wanted)
