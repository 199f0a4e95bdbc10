#pragma once
#include "engine/core/Core.h"
#include "engine/render/Display.h"
#include <gtest/gtest.h>

// Runs frames of 1/60 s by hand and stores the log lines. Test components append letters to `heard`, so that a test can check what ran in
// which order.
struct CoreTest : testing::Test {
    static inline std::string heard;
    double now = 0;
    std::vector<std::string> errors, lines; // errors and exceptions; all lines

    CoreTest()
    {
        heard.clear();
        engine::Log::toTerminal = false;
        engine::Log::lines.Add([this](const engine::LogLine& line) {
            lines.push_back(line.text);
            if (line.kind == engine::LogKind::Exception || line.kind == engine::LogKind::Error)
                errors.push_back(line.text);
        });
        engine::Time::SetSource([this] { return now; });
        engine::Time::scale = 1;
        engine::Display::draws = false; // another test may have left a window open, and drawing thousands of frames takes hours
        Run();
    }
    ~CoreTest() override
    {
        if (HasFailure()) // the log usually says why
            for (const std::string& error : errors)
                std::cout << "The game's log said: " << error << std::endl;
        for (engine::SceneObject* root : std::vector(engine::SceneRoots().begin(), engine::SceneRoots().end()))
            engine::Destroy(root);
        Run();
        engine::Log::lines.Clear();
        engine::Log::toTerminal = true;
        engine::Time::SetSource(nullptr);
        engine::Display::draws = true;
    }

    void Run(int frames = 1, double length = 1 / 60.)
    {
        for (int i = 0; i < frames; ++i) {
            now += length;
            engine::Frame::Run();
        }
    }
    static std::string Heard() { return std::exchange(heard, {}); }
    bool Logged(std::string_view text) const
    {
        return std::any_of(lines.begin(), lines.end(), [&](const std::string& line) { return line.find(text) != line.npos; });
    }
};
