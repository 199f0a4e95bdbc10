#pragma once
#include "engine/core/Standard.h"

namespace engine {
// Texts that last from one run to the next. Whether one can be read is the game's business.
struct Preferences {
    static bool Has(std::string_view name);
    static std::string Get(std::string_view name); // "" when there is none
    static void Set(std::string_view name, std::string text);
    static bool Save(); // 10 ms: not during play. After a crash there is the old text or the new one, never half
};

// Texts that nobody else may read: sealed with a key that lies outside the installation, so that a copied folder gives nothing away.
struct Secrets {
    static std::string Get(std::string_view name);                 // "" when there is none, or it was sealed elsewhere
    static bool Set(std::string_view name, std::string_view text); // at once; an empty text removes it
};
}
