#include "Bench.h"
#include "engine/data/Files.h"
#include <filesystem>
#include <sstream>

using namespace engine;

namespace {
// Returns the words that measure.mjs prints after `what`. It runs only once, because it takes half a minute.
std::vector<std::string> Measured(const std::string& what)
{
    static const std::string all = [] {
        std::string text;
        if (FILE* run = popen("node tests/play/measure.mjs \"" BANANAS "\"", "r")) {
            char line[200];
            while (std::fgets(line, sizeof line, run))
                text += line;
            pclose(run);
        }
        return text;
    }();
    std::istringstream lines(all);
    std::vector<std::string> words;
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with(what + " ")) {
            std::istringstream rest(line.substr(what.size()));
            for (std::string word; rest >> word;)
                words.push_back(word);
        }
    return words;
}
std::string Rounded(const std::string& milliseconds) { return bench::Milliseconds(std::strtod(milliseconds.c_str(), nullptr) / 1000); }
constexpr const char* NoPage = "there is no page; run `./play page` first";
}

BENCH("size of the phones' page, compressed", "3 MB at most")
{
    uint64_t size = 0;
    for (const std::string& file : Files::List("page", ""))
        size += std::filesystem::file_size(Files::Find(file));
    return size ? Format("{0:0.00} MB", size / 1e6) : NoPage;
}

BENCH("from opening the page to its first image, in a browser", "1200 ms")
{
    const auto found = Measured("first picture");
    return found.empty() ? NoPage : Rounded(found[0]);
}

BENCH("a touch in a browser, until the television receives it", "15 to 24 ms, at worst 34")
{
    const auto found = Measured("touch");
    return found.size() < 2 ? NoPage : Rounded(found[0]) + ", at worst " + Rounded(found[1]);
}
