#pragma once
#include "engine/core/Core.h"

namespace engine {
// The page by which players' own phones join. It is made beside the running television, and given out once it is whole.
struct PhonePage {
    static constexpr int Whole = 100;
    static std::optional<int> Progress(); // percent; none when there is no page and nobody makes one
    static bool LacksInternet();          // which is all that keeps it from being made
};
}
