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

// Starts the real program on an installation of its own, which shows the game's name and takes a picture of it.
static double SecondsToFirstPicture(const char* role)
{
    const fs::path folder = fs::temp_directory_path() / ("first_picture_" + std::to_string(getpid())), picture = folder / "name.png";
    fs::create_directories(folder);
    std::ofstream(folder / "script.txt") << "see Name 30\nshot " << picture.string() << "\nquit\n";
    const std::string program = fs::read_symlink("/proc/self/exe").parent_path() / "bananas";
    const std::string script = folder / "script.txt", installations = folder / "installations", log = folder / "log.txt";
    const char* words[] = {program.c_str(),       role,     "--script", script.c_str(), "--installations",
                           installations.c_str(), "--port", "0",        nullptr};

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, STDOUT_FILENO, log.c_str(), O_WRONLY | O_CREAT, 0600);
    posix_spawn_file_actions_adddup2(&actions, STDOUT_FILENO, STDERR_FILENO);
    const double start = Time::Precise();
    pid_t process = 0;
    const int failure = posix_spawn(&process, program.c_str(), &actions, nullptr, const_cast<char**>(words), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (failure)
        throw Error("cannot start " + program);
    double seconds = 0;
    int status = 0;
    for (bool isOver = false; !isOver; usleep(2000)) {
        isOver = waitpid(process, &status, WNOHANG) == process;
        if (!seconds && fs::exists(picture))
            seconds = Time::Precise() - start;
    }
    fs::remove_all(folder);
    if (status != 0 || !seconds)
        throw Error(std::string("the ") + role + " shows no picture");
    return seconds;
}

BENCH("from the start to the first picture: television, phone", "1 s each")
{
    const double host = SecondsToFirstPicture("host"), phone = SecondsToFirstPicture("phone");
    return Format("{0:0.00} s, {1:0.00} s", host, phone);
}
