#pragma once
#include "engine/core/Standard.h"

namespace engine {
// The content files for phones. They arrive as one tar archive, which stays in memory without being unpacked.
struct PackedFiles {
    static void Open(std::string archive);
    static void Add(const std::string& path, std::string text); // replaces an existing file
    static std::optional<std::string_view> Find(std::string_view path);
};
}
