#pragma once
#include "engine/core/Core.h"

namespace engine {
// Access to the content files. Three folders are searched, in this order: the installation's folder, whose build values make this program
// a host or a phone; content/; and the folder of files that the build generated from content/, such as sounds.
// Paths are relative, with their extension: "scenes/Pong_server.yaml".
struct Files {
    static std::optional<std::string> Read(std::string_view path); // the only function that reads content files
    static std::string Find(std::string_view path);                // path on disk, for libraries that open files themselves; "" if missing
    static std::vector<std::string> List(std::string_view folder, std::string_view extension); // includes subfolders; sorted
    static int64_t ChangeTime(std::string_view path); // increases when the file is written; 0 if it is missing

    // True on a phone's web page, which has only part of the content and classes. References to the missing part are read as null.
    static inline bool isPartial = false;
    static inline bool reloadsSettings = false; // development: each time a scene is read, changed settings are read again

    static void SetInstallation(std::string folder);
    static const std::string& Content();               // path of the folder content/, for code that opens files by their full path
    static std::string SetContent(std::string folder); // returns the previous folder; the default is next to the sources
};
}
