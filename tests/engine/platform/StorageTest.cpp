#include "engine/platform/Digest.h"
#include "engine/platform/Installation.h"
#include "engine/platform/Preferences.h"
#include <csignal>
#include <filesystem>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;

namespace {
struct Storage : testing::Test {
    const std::string folder = (std::filesystem::temp_directory_path() / ("bananas storage " + std::to_string(getpid()))).string();
    Storage()
    {
        setenv("XDG_CONFIG_HOME", (folder + "/config").c_str(), 1);
        Installation::Open(folder + "/phone 1");
    }
    ~Storage() override { std::filesystem::remove_all(folder); }
};
}

TEST_F(Storage, PreferencesAreCompleteWheneverProgramIsKilled)
{
    const std::string texts[] = {std::string(30000, 'a'), std::string(70000, 'b')};
    Preferences::Set("Record", texts[0]);
    ASSERT_TRUE(Preferences::Save());
    for (int round = 0; round < 50; ++round) {
        const pid_t child = fork();
        if (child == 0)
            for (int i = 0;; ++i) {
                Preferences::Set("Record", texts[i % 2]);
                Preferences::Save();
            }
        usleep(2000 + round * 137);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        const std::string found = Preferences::Get("Record");
        ASSERT_TRUE(found == texts[0] || found == texts[1]) << found.size();
    }
}

TEST_F(Storage, EachPhoneGetsItsOwnFolder)
{
    int pipes[2];
    ASSERT_EQ(pipe(pipes), 0);
    const pid_t child = fork(); // another process, while this one holds the first folder
    if (child == 0) {
        const int number = Installation::OpenNext(folder, "phone", {{"texts/values.txt", "{}"}});
        _exit(write(pipes[1], &number, sizeof number) == sizeof number ? 0 : 1);
    }
    int number = 0;
    ASSERT_EQ(read(pipes[0], &number, sizeof number), static_cast<ssize_t>(sizeof number));
    waitpid(child, nullptr, 0);
    EXPECT_EQ(number, 2);
    EXPECT_EQ(ReadFile(folder + "/phone 2/texts/values.txt"), "{}");
}

TEST_F(Storage, SecretsAreUnreadableInFilesAndFolderCopies)
{
    ASSERT_TRUE(Secrets::Set("token", "open sesame"));
    EXPECT_EQ(Secrets::Get("token"), "open sesame");
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
        if (file.is_regular_file())
            EXPECT_EQ(ReadFile(file.path()).value_or("").find("sesame"), std::string::npos) << file.path();

    // Secrets are unreadable in a copied folder, and one secret cannot replace another.
    std::filesystem::copy_file(folder + "/phone 1/secrets/token", folder + "/phone 1/secrets/other");
    EXPECT_EQ(Secrets::Get("other"), "");
    setenv("XDG_CONFIG_HOME", (folder + "/elsewhere").c_str(), 1);
    EXPECT_EQ(Secrets::Get("token"), "");
    setenv("XDG_CONFIG_HOME", (folder + "/config").c_str(), 1);
    ASSERT_TRUE(Secrets::Set("token", ""));
    EXPECT_EQ(Secrets::Get("token"), "");
}

// A television and its phones start together and create the key that they share.
TEST_F(Storage, ProgramsStartedTogetherShareEncryptionKey)
{
    for (int round = 0; round < 20; ++round) {
        setenv("XDG_CONFIG_HOME", (folder + "/fresh " + std::to_string(round)).c_str(), 1);
        std::vector<pid_t> programs;
        int gate[2]; // all processes wait until it is closed
        ASSERT_EQ(pipe(gate), 0);
        for (const char* name : {"one", "two", "three", "four"})
            if (const pid_t program = fork())
                programs.push_back(program);
            else {
                close(gate[1]);
                char nothing;
                _exit(read(gate[0], &nothing, 1) == 0 && Secrets::Set(name, "open sesame") ? 0 : 1);
            }
        close(gate[0]);
        close(gate[1]);
        for (const pid_t program : programs) {
            int result = -1;
            waitpid(program, &result, 0);
            EXPECT_EQ(result, 0);
        }
        for (const char* name : {"one", "two", "three", "four"})
            EXPECT_EQ(Secrets::Get(name), "open sesame") << name << " in round " << round;
    }
    setenv("XDG_CONFIG_HOME", (folder + "/config").c_str(), 1);
}

TEST(StorageDigests, DigestsMatchStandardTestValues)
{
    EXPECT_EQ(Digest::Md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(Digest::HmacSha1("key", "The quick brown fox jumps over the lazy dog"), "de7c9b85b8b78aa6bc8a7a36f70a90701c9db4d9");
    EXPECT_EQ(Digest::Base64("any carnal pleas"), "YW55IGNhcm5hbCBwbGVhcw==");
}
