#pragma once
#include "tests/engine/core/Fixture.h"

using namespace engine;

struct GameTest : CoreTest {
    void RunSeconds(double seconds) { Run(static_cast<int>(std::lround(seconds * 60))); }
};
