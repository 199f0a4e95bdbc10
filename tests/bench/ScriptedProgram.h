#pragma once
#include "engine/core/Core.h"
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

extern char** environ;

// Runs the real program with its own installation and a script. The program must end by itself and without an error.
class ScriptedProgram {
public:
    ScriptedProgram(const char* role, const std::string& script, std::vector<std::string> options = {}) : m_Role(role)
    {
        namespace fs = std::filesystem;
        fs::create_directories(folder / "installations/host 1/preferences");
        std::ofstream(folder / "installations/host 1/preferences/ServerPrefs") << R"({"IntroSlidesShown":true})"; // skips the first start
        std::ofstream(folder / "script.txt") << script;
        const std::string log = folder / "log.txt";
        std::vector<const char*> words{BANANAS, role, "--script", "script.txt", "--installations", "installations"};
        for (const std::string& option : options)
            words.push_back(option.c_str());
        words.push_back(nullptr);
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
        posix_spawn_file_actions_addopen(&actions, STDOUT_FILENO, log.c_str(), O_WRONLY | O_CREAT, 0600);
        posix_spawn_file_actions_adddup2(&actions, STDOUT_FILENO, STDERR_FILENO);
        const int failure = posix_spawn(&process, BANANAS, &actions, nullptr, const_cast<char**>(words.data()), environ);
        posix_spawn_file_actions_destroy(&actions);
        if (failure)
            throw engine::Error("cannot start the program " BANANAS);
    }
    ~ScriptedProgram() { std::filesystem::remove_all(folder); }

    bool Has(const char* picture) const { return std::filesystem::exists(folder / picture); }
    bool IsRunning()
    {
        usleep(2000);
        return !HasEnded();
    }
    bool HasEnded()
    {
        int status = 0;
        if (waitpid(process, &status, WNOHANG) != process)
            return false;
        if (status != 0)
            throw engine::Error(std::string("the script of the ") + m_Role + " failed: " + LastError());
        return true;
    }

    pid_t process = 0;
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("played_" + std::to_string(getpid()));

private:
    std::string LastError() const
    {
        std::ifstream log(folder / "log.txt");
        std::string last;
        for (std::string line; std::getline(log, line);)
            if (line.starts_with("error"))
                last = line;
        return last;
    }

    const char* m_Role;
};
