#pragma once
#include "engine/core/Core.h"
#include "engine/render/Display.h"
#include <gtest/gtest.h>

using namespace engine;

// Drives frames of 1/60 s by hand and keeps what the log says.
struct GameTest : testing::Test {
    static inline std::string heard;
    double now = 0;
    std::vector<std::string> errors, lines; // errors and exceptions; everything

    GameTest()
    {
        heard.clear();
        Log::toTerminal = false;
        Log::lines.Add([this](const LogLine& line) {
            lines.push_back(line.text);
            if (line.kind == LogKind::Exception || line.kind == LogKind::Error)
                errors.push_back(line.text);
        });
        Time::Drive([this] { return now; });
        Time::scale = 1;
        Display::draws = false; // another test may have left a window open, and thousands of frames take hours in it
        Run();
    }
    ~GameTest() override
    {
        for (SceneObject* root : std::vector(SceneRoots().begin(), SceneRoots().end()))
            Destroy(root);
        Run();
        Log::lines.Clear();
        Log::toTerminal = true;
        Time::Drive(nullptr);
        Display::draws = true;
    }

    void Run(int frames = 1, double length = 1 / 60.)
    {
        for (int i = 0; i < frames; ++i) {
            now += length;
            Frame::Run();
        }
    }
    void RunSeconds(double seconds) { Run(static_cast<int>(std::lround(seconds * 60))); }
    static std::string Heard() { return std::exchange(heard, {}); }
    bool Logged(std::string_view text) const
    {
        return std::any_of(lines.begin(), lines.end(), [&](const std::string& line) { return line.find(text) != line.npos; });
    }
};
