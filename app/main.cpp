// The television or a phone, as the first word says: reads the role's build values, opens its installation and loads the first scene.
#include "engine/data/Files.h"
#include "engine/data/Scenes.h"
#include "engine/platform/CameraTexture.h"
#include "engine/platform/Device.h"
#include "engine/platform/Installation.h"
#include "engine/platform/Program.h"
#include <cstdio>

using namespace engine;

static const char usage[] = R"(bananas host
bananas phone [ADDRESS]
    --installations FOLDER   where televisions and phones keep what they remember
    --script FILE            plays by itself
    --camera FILE[,90][,mirrored]
    --port N                 in place of 25100
    --seed N                 the same run again
    --size WIDTHxHEIGHT      of the window
    --full                   the whole screen
)";

struct Arguments {
    Program::Options program;
    std::string installations = "installations";
    std::optional<uint64_t> seed;
};

static std::optional<Arguments> Read(std::span<char*> words)
{
    if (words.empty() || (std::string_view(words[0]) != "host" && std::string_view(words[0]) != "phone"))
        return {};
    Arguments arguments;
    arguments.program.isPhone = std::string_view(words[0]) == "phone";
    for (size_t i = 1; i < words.size(); ++i) {
        const std::string_view word = words[i];
        if (word == "--full") {
            arguments.program.fullScreen = true;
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
            CameraTexture::Choose(value);
        else if (word == "--port")
            Program::port = std::atoi(value);
        else if (word == "--seed")
            arguments.seed = std::strtoull(value, nullptr, 10);
        else if (word != "--size" || std::sscanf(value, "%fx%f", &arguments.program.window.x, &arguments.program.window.y) != 2)
            return {};
    }
    return arguments;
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
    else
        Random::game = Random(Random::NewSeed());

    const std::string role = arguments->program.isPhone ? "phone" : "host";
    const std::string values = Files::Read("builds/" + role + ".json").value_or("{}");
    Installation::OpenNext(arguments->installations, role, {{"texts/BriBuildRuntimeEnvironment.txt", values}});
    Files::SetInstallation(Installation::Folder());
    Device::streamingFolder = Files::Content();

    return Program::Run(arguments->program, [] {
        const auto first = PreparedScene::Read("LoadScene");
        if (!first)
            throw Error("the first scene is missing");
        first->Enter();
    });
}
