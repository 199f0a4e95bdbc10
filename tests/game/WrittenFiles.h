#pragma once
#include "engine/data/Files.h"
#include "Fixture.h"
#include <filesystem>
#include <fstream>

// Files that a test writes in addition to the game's own. They are removed with the test.
struct WrittenFiles {
    const std::string folder = std::filesystem::temp_directory_path() / ("written-" + Random::NewGuid());

    WrittenFiles()
    {
        std::filesystem::create_directories(folder);
        Files::SetInstallation(folder);
    }
    ~WrittenFiles()
    {
        Files::SetInstallation("");
        std::filesystem::remove_all(folder);
    }
    void Write(const std::string& file, const std::string& text) const // `file`: such as "controllers/Ape"
    {
        const std::string path = folder + "/" + file + ".yaml";
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        std::ofstream(path) << text;
    }
};
