// Runs tests. Several tests get a process each, so that none is affected by what another one has left behind. As many run at once as there
// are cores.
#include <fstream>
#include <gtest/gtest.h>
#include <iostream>
#include <map>
#include <sstream>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {
// Returns the tests that the command line selects. Only the test framework can evaluate filters, so this program is started once more to
// list them.
std::vector<std::string> ChosenTests(char** words)
{
    std::string command = "\"" + std::string(words[0]) + "\" --gtest_list_tests";
    for (char** word = words + 1; *word; ++word)
        if (std::string_view(*word).starts_with("--gtest_filter=") || std::string_view(*word).starts_with("--gtest_also"))
            command += " '" + std::string(*word) + "'";
    FILE* list = popen(command.c_str(), "r");
    std::vector<std::string> tests;
    std::string suite;
    char line[4096];
    while (list && std::fgets(line, sizeof line, list)) {
        std::string name(line);
        name = name.substr(0, name.find_first_of("#\n"));
        name.erase(name.find_last_not_of(' ') + 1);
        if (!name.starts_with(' '))
            suite = name.ends_with('.') ? name : "";
        else if (!suite.empty() && name.find("DISABLED_") == name.npos && suite.find("DISABLED_") == suite.npos)
            tests.push_back(suite + name.substr(2));
    }
    if (list)
        pclose(list);
    return tests;
}

struct Running {
    std::string name, log;
};

std::pair<pid_t, Running> Start(const std::string& test, char* program)
{
    const std::string log = testing::TempDir() + "test " + std::to_string(getpid()) + " " + std::to_string(std::hash<std::string>()(test));
    const pid_t id = fork();
    if (id == 0) {
        const std::string filter = "--gtest_filter=" + test;
        if (std::freopen(log.c_str(), "w", stdout) && dup2(fileno(stdout), STDERR_FILENO) >= 0)
            execl("/proc/self/exe", program, filter.c_str(), "--gtest_brief=1", nullptr);
        _exit(127);
    }
    return {id, {test, log}};
}

int RunEachAlone(const std::vector<std::string>& tests, char* program)
{
    std::map<pid_t, Running> running;
    std::vector<std::string> failed;
    const size_t most = std::max(1u, std::thread::hardware_concurrency());
    for (size_t next = 0; next < tests.size() || !running.empty();) {
        if (next < tests.size() && running.size() < most) {
            running.insert(Start(tests[next++], program));
            continue;
        }
        int status = 0;
        const pid_t id = wait(&status);
        const auto ended = running.find(id);
        if (ended == running.end())
            continue;
        if (status != 0) {
            std::cout << std::ifstream(ended->second.log).rdbuf() << std::endl;
            failed.push_back(ended->second.name);
        }
        std::remove(ended->second.log.c_str());
        running.erase(ended);
    }
    std::cout << tests.size() - failed.size() << " of " << tests.size() << " tests passed" << std::endl;
    for (const std::string& name : failed)
        std::cout << "failed: " << name << std::endl;
    return failed.empty() ? 0 : 1;
}
}

int main(int count, char** words)
{
    const bool isSimple = std::any_of(words + 1, words + count, [](std::string_view word) {
        return word == "--gtest_list_tests" || (word.starts_with("--gtest_filter=") && word.find_first_of("*?:") == word.npos);
    });
    if (const auto tests = isSimple ? std::vector<std::string>() : ChosenTests(words); tests.size() > 1)
        return RunEachAlone(tests, words[0]);
    testing::InitGoogleTest(&count, words);
    return RUN_ALL_TESTS();
}
