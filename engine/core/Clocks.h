#pragma once
#include "Standard.h"

namespace engine {
enum class Clock { Game, Real };

// What time it is. All clocks stand still within a frame, and no frame counts for more than 0.1 s:
// loading blocks for seconds, and no fade, timer or wait may jump over it.
struct Time {
    static inline double game = 0, real = 0; // seconds since the start; game time follows `scale`
    static inline double sinceLevel = 0;     // game seconds since the scene began
    static inline float delta = 0, realDelta = 0;
    static inline float scale = 1; // without an owner, the last writer counts; at 0 there are no physics steps
    static inline int frame = 0;
    static constexpr float step = 1 / 60.f;

    static inline float screenRate = 0; // of a television with 60 Hz a frame counts as whole steps; 0: unknown

    static int64_t Utc();    // milliseconds; setting the machine's clock disturbs nothing
    static double Precise(); // for profiling marks only
    // The clock is read from here from now on; none: the machine's own. Tests and film recording drive a number that they raise.
    static void Drive(std::function<double()> source);
    static inline bool isDriven = false; // what other threads bring is waited for then: all comes in the same frame each time

    static void BeginFrame(); // the frame's
};
}
