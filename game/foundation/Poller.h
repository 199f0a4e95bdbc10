#pragma once
#include "engine/core/Core.h"

using namespace engine;

// Tells callers whether a period of game time has passed. All callers that use the same period get the same result within a frame.
// Runs before all other frame hooks.
class Poller : public Component {
public:
    static constexpr int order = BeforeOthers;

    static Ref<Poller> Instance(); // created on first use
    static bool IsTime(float period) { return Instance()->IsActionTime(period); }
    bool IsActionTime(float period);

    void OnFrame() override;

private:
    struct Period {
        double restartedAt = 0;
        bool hasPassed = false;
    };
    std::map<float, Period> m_Periods;
};

// Runs several routines side by side and ends when all of them have: co_await CoroutineBarrier::RunMultiple(…).
class CoroutineBarrier {
public:
    using Factory = std::function<Routine()>;
    static Routine RunMultiple(Ref<Component> runner, std::vector<Factory> factories);
};
