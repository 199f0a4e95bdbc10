#pragma once
#include "engine/core/Standard.h"

namespace engine {
// Texts that are kept from one run to the next. The game itself must check whether a text is valid.
struct Preferences {
    static bool Has(std::string_view name);
    static std::string Get(std::string_view name); // "" if there is none
    static void Set(std::string_view name, std::string text);
    static bool Save(); // takes 10 ms, so don't call it during play. A crash leaves the old text or the new one, never a part
};

// Encrypted texts. The key is stored outside the installation's folder, so a copy of that folder reveals nothing.
struct Secrets {
    static std::string Get(std::string_view name);                 // "" if there is none, or if it was encrypted with another key
    static bool Set(std::string_view name, std::string_view text); // saved immediately; an empty text removes it
};
}
