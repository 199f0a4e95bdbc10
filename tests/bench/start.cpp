#include "Bench.h"
#include "ScriptedProgram.h"

using namespace engine;

namespace {
double SecondsToFirstImage(const char* role, const std::string& widget)
{
    const double start = Time::Precise();
    double seconds = 0;
    for (ScriptedProgram program(role, "see " + widget + " 30\nshot first.png\nquit\n", {"--port", "0"}); program.IsRunning();)
        if (!seconds && program.Has("first.png"))
            seconds = Time::Precise() - start;
    return seconds;
}

// In megabytes.
int MemoryOf(pid_t process, std::string_view kind)
{
    std::ifstream status("/proc/" + std::to_string(process) + "/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with(kind))
            return std::atoi(line.c_str() + kind.size()) / 1024;
    return 0;
}
}

BENCH("from the start to the first image: television, phone", "1 s each")
{
    const double host = SecondsToFirstImage("host", "Name"), phone = SecondsToFirstImage("phone", "Begin");
    return Format("{0:0.00} s, {1:0.00} s", host, phone);
}

// Without a GPU, this includes the software driver's compiler and the code that it has compiled.
BENCH("memory of a television in the living room, plain", "140 MB without libraries")
{
    int own = 0, files = 0;
    for (ScriptedProgram program("host", "see \"text:Grab your phone!\" 60\nwait 5\nshot room.png\nwait 1\nquit\n",
                                 {"--size", "640x360", "--port", "0"});
         program.IsRunning();)
        if (!own && program.Has("room.png")) {
            own = MemoryOf(program.process, "RssAnon:");
            files = MemoryOf(program.process, "RssFile:");
        }
    return Format("{0} MB, libraries {1} MB", own, files);
}
