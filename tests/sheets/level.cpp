#include "Clothes.h"
#include "engine/data/Mesh.h"
#include "Strip.h"
#include "tests/course/Course.h"
#include "tests/people/Thumb.h"
#include <filesystem>

using namespace engine;

static Bitmap Picture(LevelRun& level, std::vector<Thumb>& thumbs, double played)
{
    constexpr double frame = 1 / 60., look = .03;
    Display::draws = false;
    while (!thumbs.empty() && level.Played() + look < played - frame) {
        level.RunUntil(level.Played() + look);
        for (Thumb& thumb : thumbs)
            thumb.Move();
    }
    level.RunUntil(played - frame);
    for (const Ref<ServerPlayer>& player : Find<ServerPlayerManager>()->Players())
        sheets::Dress(*player);
    level.RunUntil(played);
    Display::draws = true;
    level.RunUntil(played + frame);
    return Display::Screenshot();
}

// Prints warnings and errors, but no ordinary log messages.
static void PrintTroubles()
{
    Log::toTerminal = false;
    Log::lines.Add([](const LogLine& line) {
        if (line.kind != LogKind::Log)
            std::fprintf(stderr, "%s\n", WithoutMarkup(line.text, false).c_str());
    });
}

// A level that four AI players play. `./test sheet level Pong JUNGLE 8 12.5` draws it at these seconds, `8-12` films twelve frames in
// between. `Course JUNGLE` is the tests' own course. With `phones`, nobody presses. With `people`, the first player follows the
// instructions, the second one does so late, the third mashes the button, and the fourth never presses. `seed 5` plays another game.
SHEET("level")
{
    if (words.size() < 4)
        throw Error("arguments are missing: name a level, its world and the seconds, such as: level Pong JUNGLE 8 14 25");
    PrintTroubles();
    Display::Open({.title = "sheet", .width = 1920, .height = 1080});
    Display::quality = Display::Quality::Full;
    Display::draws = false;
    Mesh::levelOfDetail = 1;
    uint64_t seed = 3;
    LevelRun::Seats seats = LevelRun::aiPlayers;
    std::vector<Thumb> thumbs;
    std::vector<std::string> moments;
    for (size_t i = 3; i < words.size(); ++i)
        if (words[i] == "phones" || words[i] == "people")
            seats = LevelRun::phones;
        else if (words[i] == "seed" && i + 1 < words.size())
            seed = std::stoull(words[++i]);
        else
            moments.push_back(words[i]);

    const auto theme = ParseEnum<ETheme>(words[2]);
    if (!theme)
        throw Error("there is no world '" + words[2] + "'; game/minigames/README.md lists them");
    if (words[1] == "Course")
        Files::SetInstallation("tests/course");
    LevelRun level(words[1], *theme, seed, seats);
    if (std::ranges::find(words, "people") != words.end())
        for (const Thumb::Habits people = Thumb::People(0); const Thumb::Habit habit : people)
            thumbs.emplace_back(static_cast<int>(thumbs.size()), habit, seed);
    for (const std::string& moment : moments) {
        const std::string name = words[1] + " " + words[2] + " " + moment;
        const size_t to = moment.find('-');
        if (to == std::string::npos) {
            sheets::Save(name, Picture(level, thumbs, std::stod(moment)));
            continue;
        }
        constexpr int columns = 3, rows = 4;
        const double from = std::stod(moment), length = std::stod(moment.substr(to + 1)) - from;
        sheets::Strip strip(columns, rows, 640, 360);
        for (int i = 0; i < columns * rows; ++i)
            strip.Add(Picture(level, thumbs, from + length * i / (columns * rows - 1)));
        sheets::Save(name, strip.Picture());
    }
}

// Screenshots of the games, for people who have not played them yet: docs/games.jpg.
SHEET("games")
{
    const std::string self = std::filesystem::read_symlink("/proc/self/exe");
    sheets::Strip strip(3, 2, 448, 252);
    for (const std::string moment : {"Treadmill PIRATE 22", "Painter JUNGLE 22", "RhinoJump ALIEN 22", "RunJump HAUNTED 22",
                                     "Volley JUNGLE 22", "Floater WIZARD 22"}) {
        if (std::system(("\"" + self + "\" level " + moment).c_str()) != 0) // one process per level
            throw Error("this level cannot be drawn: " + moment);
        std::ifstream file("sheets/" + moment + ".png", std::ios::binary);
        const Bytes png{std::istreambuf_iterator<char>(file), {}};
        strip.Add(Bitmap::Decode(png).value());
    }
    const Bytes jpeg = strip.Picture().ToJpeg(82);
    std::ofstream(sheets::File("games.jpg"), std::ios::binary).write(reinterpret_cast<const char*>(jpeg.data()), jpeg.size());
}
