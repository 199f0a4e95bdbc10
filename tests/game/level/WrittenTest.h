#pragma once
#include "engine/data/Files.h"
#include "engine/data/Resources.h"
#include "tests/game/Fixture.h"
#include <filesystem>
#include <fstream>

// Levels that a test writes as their authors do.
struct WrittenTest : GameTest {
    const std::string folder = std::filesystem::temp_directory_path() / ("written-" + Random::NewGuid());

    WrittenTest()
    {
        std::filesystem::create_directories(folder + "/templates");
        Files::SetInstallation(folder);
    }
    ~WrittenTest() override
    {
        Files::SetInstallation("");
        std::filesystem::remove_all(folder);
    }
    void Write(const std::string& file, const std::string& text) // "controllers/Ape"
    {
        const std::string path = folder + "/" + file + ".yaml";
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        std::ofstream(path) << text;
    }
    Ref<SceneObject> Read(const std::string& text)
    {
        const std::string name = "Written " + Random::NewGuid();
        Write("templates/" + name, text);
        return Instantiate(Resources::Load<SceneObject>(name));
    }
};
