// Starts the game as a television (host) or a phone: reads the command line, opens an installation and loads the first scene.
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/data/Scenes.h"
#include "engine/platform/CameraTexture.h"
#include "engine/platform/Device.h"
#include "engine/platform/Installation.h"
#include "engine/platform/Program.h"
#include "game/foundation/D.h"
#include <charconv>
#include <cstdio>

static const char usage[] = R"(Usage: bananas host [OPTIONS]
       bananas phone [ADDRESS] [OPTIONS]

    --installations FOLDER   folder for the saved data of televisions and phones (default: installations)
    --script FILE            play automatically, with the steps in FILE
    --camera FILE[,ANGLE[,mirrored]]
                             use an image or film as the phone's camera, rotated by ANGLE degrees and mirrored
    --port N                 use this port instead of 25100; 0: any free port
    --seed N                 seed of the random numbers: the same seed repeats the same run
    --size WIDTHxHEIGHT      size of the window
    --beside                 share the screen: the television opens on the left, the phone on the right
    --full                   full screen
    --developer              log everything, and enable the keys and buttons for developers
)";

struct Arguments {
    Program::Options program;
    std::string installations = "installations";
    std::optional<uint64_t> seed;
    bool isDeveloper = false;
};

// Returns false unless the whole word is a number of type T and at least `least`.
template<class T>
static bool ReadNumber(std::string_view word, T least, T& number)
{
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    return error == std::errc() && end == word.data() + word.size() && number >= least;
}

static bool ReadSize(std::string_view word, Vector2& size)
{
    constexpr uint16_t most = 16384; // GPUs support no larger textures
    const size_t middle = word.find('x');
    uint16_t width = 0, height = 0;
    if (middle == word.npos || !ReadNumber<uint16_t>(word.substr(0, middle), 1, width) ||
        !ReadNumber<uint16_t>(word.substr(middle + 1), 1, height) || std::max(width, height) > most)
        return false;
    size = Vector2(width, height);
    return true;
}

static std::optional<Arguments> Read(std::span<char*> words)
{
    if (words.empty() || (std::string_view(words[0]) != "host" && std::string_view(words[0]) != "phone"))
        return {};
    Arguments arguments;
    arguments.program.title = "Going Bananas";
    arguments.program.isPhone = std::string_view(words[0]) == "phone";
    for (size_t i = 1; i < words.size(); ++i) {
        const std::string_view word = words[i];
        if (word == "--beside") {
            arguments.program.isBeside = true;
            continue;
        }
        if (word == "--full") {
            arguments.program.fullScreen = true;
            continue;
        }
        if (word == "--developer") {
            arguments.isDeveloper = true;
            continue;
        }
        if (!word.starts_with("--") && arguments.program.isPhone && Program::hostAddress.empty()) {
            Program::hostAddress = word;
            continue;
        }
        if (++i >= words.size())
            return {};
        const char* value = words[i];
        if (word == "--installations")
            arguments.installations = value;
        else if (word == "--script")
            arguments.program.script = value;
        else if (word == "--camera")
            CameraTexture::SetSource(value);
        else if (word == "--port") {
            uint16_t port = 0;
            if (!ReadNumber<uint16_t>(value, 0, port))
                return {};
            Program::port = port;
        } else if (word == "--seed") {
            if (!ReadNumber<uint64_t>(value, 0, arguments.seed.emplace()))
                return {};
        } else if (word != "--size" || !ReadSize(value, arguments.program.window))
            return {};
    }
    return arguments;
}

// The role's build values as JSON text, which is stored in the installation's folder.
static std::string BuildValues(const std::string& role, bool isDeveloper)
{
    Json values = Json::Parse(Files::Read("builds/" + role + ".json").value_or("")).value_or(Json::Map());
    for (auto& [name, value] : std::get<Json::Map>(values.value))
        if (name == "IS_DEVELOPMENT")
            value = Json(isDeveloper);
    return values.Text();
}

int main(int count, char** words)
{
    const std::optional<Arguments> arguments = Read({words + 1, words + count});
    if (!arguments) {
        std::fputs(usage, stderr);
        return 2;
    }
    if (arguments->seed)
        Random::Seed(*arguments->seed);
    else {
        Random::game = Random(Random::NewSeed());
        Random::cosmetic = Random(Random::NewSeed());
    }

    const std::string role = arguments->program.isPhone ? "phone" : "host";
    try {
        Installation::OpenNext(arguments->installations, role,
                               {{"texts/BriBuildRuntimeEnvironment.txt", BuildValues(role, arguments->isDeveloper)}});
    } catch (const Error& error) {
        std::fprintf(stderr, "The game cannot start: %s\n", error.what());
        return 1;
    }
    Log::OpenFile(Installation::Folder() + "/log.txt");
    D::LoggingEnabled = arguments->isDeveloper;
    Log::onlyErrors = !arguments->isDeveloper;
    Files::SetInstallation(Installation::Folder());
    Device::streamingFolder = Files::Content();

    return Program::Run(arguments->program, [] {
        const auto first = PreparedScene::Read("LoadScene");
        if (!first)
            throw Error("scenes/LoadScene.yaml is missing");
        first->Enter();
    });
}
