#pragma once
#include "engine/core/Core.h"

namespace engine {
// What lies in content/. The installation's folder is searched first: it holds the build values that make a host or a phone. Last comes
// what the build has made from content/, such as sounds.
// Paths are relative, with their extension: "scenes/Pong_server.yaml".
struct Files {
    static std::optional<std::string> Read(std::string_view path); // the one function that reads content
    static std::string Find(std::string_view path);                // where it lies, for libraries that open files themselves; "" if nowhere
    static std::vector<std::string> List(std::string_view folder, std::string_view extension); // with all folders below, sorted
    static int64_t ChangeTime(std::string_view path);                                          // rises when the file is written

    static inline bool isPart = false; // a phone's page has only a part of content and classes: names that lead elsewhere read as none
    static inline bool watchesChanges = false; // development builds: changed settings are read again with each scene

    static void SetInstallation(std::string folder);
    static const std::string& Content();               // the folder itself, for what is opened by whole paths
    static std::string SetContent(std::string folder); // the one that it was before: at first the one beside the sources
};
}
