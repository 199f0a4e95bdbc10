#pragma once
#include "engine/core/Core.h"

namespace engine {
// The web page with which players join from their own phones. It is built while the television already runs, and served once complete.
struct PhonePage {
    static constexpr int Complete = 100;
    static std::optional<int> Progress(); // percent; empty when there is no page and none is being built
    static bool LacksInternet();          // true: the page is not built, only because there is no internet
};
}
