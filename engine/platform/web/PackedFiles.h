#pragma once
#include "engine/core/Standard.h"

namespace engine {
// The content that a phone needs comes as one archive (tar), and stays as it is in memory.
struct PackedFiles {
    static void Open(std::string archive);
    static void Add(const std::string& path, std::string text); // in the place of what is there
    static std::optional<std::string_view> Find(std::string_view path);
};
}
