#include "engine/core/Log.h"
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

using namespace engine;

TEST(Logs, LogStripsMarkupAndKeepsPreviousRun)
{
    const std::string line = "3.2 <color=#5BB8FF><b>[Network]</b> 2 < 3 <i>and</i> <color=red>so on</color>";
    EXPECT_EQ(WithoutMarkup(line, false), "3.2 [Network] 2 < 3 <i>and</i> <color=red>so on");
    EXPECT_EQ(WithoutMarkup("<color=#5BB8FF><b>Hi</b></color>", true), "\033[38;2;91;184;255m\033[1mHi\033[22m\033[39m");

    const std::string file = testing::TempDir() + "log " + std::to_string(getpid());
    for (const char* text : {"first run", "second run"}) {
        Log::OpenFile(file);
        Log::WriteToFile(LogKind::Warning, text);
    }
    std::string now, before;
    std::getline(std::ifstream(file), now);
    std::getline(std::ifstream(file + " before"), before);
    EXPECT_EQ(now + "/" + before, "warning: second run/warning: first run");
    std::filesystem::remove(file);
    std::filesystem::remove(file + " before");
}
