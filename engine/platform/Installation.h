#pragma once
#include "engine/core/Standard.h"

namespace engine {
// The folder of one television or phone, with its saved data and build values. It is locked while in use: two phones with the same folder
// would be the same player and would keep disconnecting each other.
struct Installation {
    // Opens and locks that folder. False: another program is using it.
    static bool Open(const std::string& folder);
    // Opens the first free folder of `parent`/`name` 1, 2, 3 …, creates it if necessary and writes `files` (name, text) into it.
    // Returns the folder's number.
    static int OpenNext(const std::string& parent, const std::string& name, const std::map<std::string, std::string>& files);

    static const std::string& Folder(); // empty if none is open (nothing is saved then), and always in a browser
    static int Number();                // 1 for the first television or phone
};

// WriteFileAtomically replaces the whole file at once: even after a power cut it contains the old text or the new one, never a part.
bool WriteFileAtomically(const std::string& path, std::string_view text, bool onlyForOwner = false);
std::optional<std::string> ReadFile(const std::string& path);
}
