#pragma once
#include "Standard.h"

namespace engine {
enum class Clock { Game, Real };

// The current time. These values change only at the start of a frame, and by at most 0.1 s of real time:
// loading can block for seconds, and no fade, timer or wait may skip ahead by that.
struct Time {
    static inline double game = 0, real = 0;  // seconds since the program started; game time is multiplied by `scale`
    static inline double sinceSceneStart = 0; // game seconds since the scene began
    static inline float delta = 0, realDelta = 0;
    static inline float scale = 1; // speed of game time; nobody owns it, so the last write wins; at 0 no physics steps run
    static inline int frame = 0;
    static constexpr float step = 1 / 60.f; // seconds of a physics step

    // The screen's refresh rate in Hz; 0: unknown. At about 60 Hz, frame times are rounded to whole physics steps, or motion would judder.
    static inline float screenRate = 0;

    static int64_t Utc();    // milliseconds since 1970; not affected when the system clock is changed while the program runs
    static double Precise(); // for profiling marks only
    // From now on, reads the time (seconds) from `source`, or from the machine if null. Tests and film recording pass their own counter.
    static void SetSource(std::function<double()> source);
    // True while time comes from a `source` set by `SetSource`. Code then waits for the results of its threads, so that every run is the
    // same.
    static inline bool hasCustomSource = false;

    static void BeginFrame(); // called by Frame::Run
};
}
