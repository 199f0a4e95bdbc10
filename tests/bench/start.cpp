#include "Bench.h"
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;
namespace fs = std::filesystem;

extern char** environ;

namespace {
// The real program on an installation of its own, which plays a script. It has to end by itself and well.
class Played {
public:
    Played(const char* role, const std::string& script, const char* size = nullptr) : m_Role(role)
    {
        fs::create_directories(m_Folder / "installations/host 1/preferences");
        std::ofstream(m_Folder / "installations/host 1/preferences/ServerPrefs") << R"({"IntroSlidesShown":true})"; // not a new television
        std::ofstream(m_Folder / "script.txt") << script;
        const std::string log = m_Folder / "log.txt";
        std::vector<const char*> words{BANANAS, role, "--script", "script.txt", "--installations", "installations", "--port", "0"};
        if (size)
            words.insert(words.end(), {"--size", size});
        words.push_back(nullptr);
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_addchdir_np(&actions, m_Folder.c_str());
        posix_spawn_file_actions_addopen(&actions, STDOUT_FILENO, log.c_str(), O_WRONLY | O_CREAT, 0600);
        posix_spawn_file_actions_adddup2(&actions, STDOUT_FILENO, STDERR_FILENO);
        const int failure = posix_spawn(&process, BANANAS, &actions, nullptr, const_cast<char**>(words.data()), environ);
        posix_spawn_file_actions_destroy(&actions);
        if (failure)
            throw Error("cannot start " BANANAS);
    }
    ~Played() { fs::remove_all(m_Folder); }

    bool Has(const char* picture) const { return fs::exists(m_Folder / picture); }
    bool IsRunning()
    {
        usleep(2000);
        int status = 0;
        if (waitpid(process, &status, WNOHANG) != process)
            return true;
        if (status != 0)
            throw Error(std::string("the ") + m_Role + " does not come to its script's end");
        return false;
    }

    pid_t process = 0;

private:
    const char* m_Role;
    const fs::path m_Folder = fs::temp_directory_path() / ("played_" + std::to_string(getpid()));
};

double SecondsToFirstPicture(const char* role)
{
    const double start = Time::Precise();
    double seconds = 0;
    for (Played program(role, "see Name 30\nshot name.png\nquit\n"); program.IsRunning();)
        if (!seconds && program.Has("name.png"))
            seconds = Time::Precise() - start;
    return seconds;
}

// Megabytes
int MemoryOf(pid_t process, std::string_view kind)
{
    std::ifstream status("/proc/" + std::to_string(process) + "/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with(kind))
            return std::atoi(line.c_str() + kind.size()) / 1024;
    return 0;
}
}

BENCH("from the start to the first picture: television, phone", "1 s each")
{
    const double host = SecondsToFirstPicture("host"), phone = SecondsToFirstPicture("phone");
    return Format("{0:0.00} s, {1:0.00} s", host, phone);
}

// Without a card, the driver's compiler and its programs are in it too.
BENCH("memory of a television in the living room, plain", "140 MB besides libraries")
{
    int own = 0, files = 0;
    for (Played program("host", "see \"text:Grab your phone!\" 60\nwait 5\nshot room.png\nwait 1\nquit\n", "640x360"); program.IsRunning();)
        if (!own && program.Has("room.png")) {
            own = MemoryOf(program.process, "RssAnon:");
            files = MemoryOf(program.process, "RssFile:");
        }
    return Format("{0} MB, libraries {1} MB", own, files);
}
