#pragma once
#include "engine/core/Standard.h"

namespace engine {
// The folder of one television or phone: what it remembers and its build values. Locked while in use,
// or two phones would be one player, each throwing the other out.
struct Installation {
    // Takes that folder; false when another program has it.
    static bool Open(const std::string& folder);
    // Takes the first free one of `parent`/`name` 1, 2, 3 …, or makes another, with these files in it (name, text). Its number.
    static int OpenNext(const std::string& parent, const std::string& name, const std::map<std::string, std::string>& files);

    static const std::string& Folder(); // empty: none is open, nothing is remembered
    static int Number();                // 1 for the first of its kind
};

// A text in a file that is there whole or not at all, whenever the machine stops.
bool WriteWhole(const std::string& path, std::string_view text, bool onlyForOwner = false);
std::optional<std::string> ReadWhole(const std::string& path);
}
