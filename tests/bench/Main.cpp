#include "Bench.h"
#include <cstdio>
#include <sys/wait.h>
#include <unistd.h>

namespace bench {
std::vector<Figure>& Figures()
{
    static std::vector<Figure> figures;
    return figures;
}

double SecondsPerCall(const std::function<void()>& call, int rounds, double secondsPerRound, double (*clock)())
{
    call(); // the first call fills caches
    int64_t calls = 1;
    std::vector<double> results;
    while (static_cast<int>(results.size()) < rounds) {
        const double start = clock();
        for (int64_t i = 0; i < calls; ++i)
            call();
        const double passed = clock() - start;
        if (passed < secondsPerRound / 2 && results.empty())
            calls = passed > 1e-6 ? std::max(calls + 1, static_cast<int64_t>(calls * secondsPerRound / passed)) : calls * 100;
        else
            results.push_back(passed / calls);
    }
    std::nth_element(results.begin(), results.begin() + rounds / 2, results.end());
    return results[rounds / 2];
}

std::string Milliseconds(double seconds) { return engine::Format("{0:0.000} ms", seconds * 1e3); }
std::string Microseconds(double seconds) { return engine::Format("{0:0.00} µs", seconds * 1e6); }
std::string Nanoseconds(double seconds) { return engine::Format("{0:0.0} ns", seconds * 1e9); }
}

// Arguments select benchmarks by a part of their names.
int main(int count, char** arguments)
{
    const std::vector<std::string_view> wanted(arguments + 1, arguments + count);
    int failed = 0;
    for (const bench::Figure& figure : bench::Figures()) {
        const std::string_view name = figure.name;
        if (!wanted.empty() &&
            std::none_of(wanted.begin(), wanted.end(), [&](std::string_view part) { return name.find(part) != name.npos; }))
            continue;
        // Each benchmark runs in a process of its own, so that none is affected by what another one has left behind.
        if (const pid_t id = fork(); id == 0) {
            std::string result;
            bool isMeasured = false;
            try {
                result = figure.measure();
                isMeasured = true;
            } catch (const std::exception& error) { // printed here, because benchmarks silence the log
                result = error.what();
            }
            std::printf("%-58s %14s   (wanted: %s)\n", figure.name, result.c_str(), figure.wanted);
            std::fflush(stdout);
            _exit(isMeasured ? 0 : 1);
        } else {
            int status = 0;
            waitpid(id, &status, 0);
            failed += status != 0;
        }
    }
    return failed ? 1 : 0;
}
