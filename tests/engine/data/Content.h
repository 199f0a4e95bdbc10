#pragma once
#include "engine/data/Files.h"
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

// Gives a test its own files in place of content/, and collects the log lines that reading them causes. File names must differ between
// tests, because loaded files stay in memory.
class ContentTest : public testing::Test {
protected:
    ContentTest()
    {
        char name[] = "/tmp/content-XXXXXX";
        folder = mkdtemp(name);
        m_Before = engine::Files::SetContent(folder);
        engine::Log::toTerminal = false;
        engine::Log::lines.Add(this, &ContentTest::Hear);
    }
    ~ContentTest() override
    {
        for (engine::SceneObject* root : engine::SceneRoots())
            engine::Destroy(root);
        engine::Frame::Run();
        engine::Log::lines.Remove(this, &ContentTest::Hear);
        engine::Log::toTerminal = true;
        engine::Files::SetContent(m_Before);
        std::filesystem::remove_all(folder);
    }

    void Write(const std::string& path, std::string_view text) const
    {
        std::filesystem::create_directories(std::filesystem::path(folder + "/" + path).parent_path());
        std::ofstream(folder + "/" + path, std::ios::binary) << text;
    }
    void Hear(const engine::LogLine& line) { heard += line.text + "\n"; }

    std::string folder, heard;

private:
    std::string m_Before;
};
