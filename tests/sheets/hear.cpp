#include "game/debug/LevelRun.h"
#include "game/session/ServerPrefs.h"
#include "Spectrum.h"
#include "Strip.h"
#include "tests/watch/Ears.h"

using namespace engine;

REGISTER(Ears)

namespace {
struct LaneLook {
    const char* name;
    Color color;
};
constexpr LaneLook LaneLooks[Ears::Lanes] = {{"effect", {1, .65f, .2f}},
                                             {"ape", {1, .35f, .55f}},
                                             {"voice", {.4f, .9f, .4f}},
                                             {"place", {.3f, .6f, .6f}},
                                             {"music", {.45f, .55f, 1}}};

struct LineWriter {
    std::ofstream file;
    template<class... Words>
    void operator()(const char* format, Words... words)
    {
        char line[300];
        std::snprintf(line, sizeof line, format, words...);
        file << line << "\n";
    }
    void operator()(const char* text) { file << text << "\n"; }
};

void WriteTimeline(const Ears& ears, LineWriter& line)
{
    line("  begins  seconds  loud  over music");
    size_t next = 0;
    const auto happened = [&](double until) {
        for (; next < ears.happenings.size() && ears.happenings[next].time <= until; ++next)
            line("%8.2f  - %s", ears.happenings[next].time, ears.happenings[next].what.c_str());
    };
    for (const Ears::Sound& sound : ears.sounds) {
        happened(sound.begin);
        line("%8.2f %8.2f %5.1f %6.1f  %-6s %s%s", sound.begin, sound.end - sound.begin, sound.loudness, sound.overMusic,
             LaneLooks[sound.lane].name, sound.clip.c_str(), sound.IsCutOff() ? "  <- cut off" : "");
    }
    happened(1e9);
}

// Removes the variant's number: "GEN_Hit-2" is one of several variants of "GEN_Hit".
std::string WithoutVariant(const std::string& clip)
{
    const size_t dash = clip.rfind('-');
    return dash != clip.npos && dash + 2 == clip.size() ? clip.substr(0, dash) : clip;
}

void WriteSounds(const Ears& ears, LineWriter& line)
{
    struct Total {
        int count = 0;
        float loudness = 0, over = 0, least = 99;
        const char* lane;
    };
    std::map<std::string, Total> totals;
    for (const Ears::Sound& sound : ears.sounds) {
        Total& total = totals[WithoutVariant(sound.clip)];
        ++total.count;
        total.loudness += sound.loudness;
        total.over += sound.overMusic;
        total.least = std::min(total.least, sound.overMusic);
        total.lane = LaneLooks[sound.lane].name;
    }
    line("\nHow often, how loud and how far over the music on average, and at the least");
    for (const auto& [name, total] : totals)
        line("%5d %6.1f %6.1f %6.1f  %-6s %s", total.count, total.loudness / total.count, total.over / total.count, total.least, total.lane,
             name.c_str());
    for (const auto& [name, count] : ears.refused)
        line("%5d times refused: %s", count, name.c_str());
}

// Lists the sounds that begin within a sixth of a second of each kind of event, so that silent events stand out.
void WriteHappenings(const Ears& ears, LineWriter& line)
{
    struct Total {
        int count = 0, silent = 0;
        std::map<std::string, int> sounds;
    };
    std::map<std::string, Total> totals;
    for (const Ears::Happening& happening : ears.happenings) {
        Total& total = totals[happening.what];
        ++total.count;
        std::set<std::string> heard;
        for (const Ears::Sound& sound : ears.sounds)
            if (sound.lane <= Ears::Voices && std::abs(sound.begin - happening.time) < 1 / 6.)
                heard.insert(WithoutVariant(sound.clip));
        total.silent += heard.empty();
        for (const std::string& sound : heard)
            ++total.sounds[sound];
    }
    line("\nWhat happened how often, how often in silence, and what was heard with it");
    for (const auto& [what, total] : totals) {
        std::vector<std::pair<int, std::string>> most;
        for (const auto& [sound, count] : total.sounds)
            most.emplace_back(-count, sound);
        std::sort(most.begin(), most.end());
        std::string list;
        for (size_t i = 0; i < most.size() && i < 6; ++i)
            list += "  " + most[i].second + " " + std::to_string(-most[i].first);
        line("%5d %4d  %-28s%s", total.count, total.silent, what.c_str(), list.c_str());
    }
}

void WriteTalk(const Ears& ears, LineWriter& line)
{
    line("\nVoices on top of each other");
    const Ears::Sound* talking = nullptr;
    for (const Ears::Sound& sound : ears.sounds) {
        if (sound.lane != Ears::Voices)
            continue;
        if (talking && sound.begin < talking->end - .05)
            line("%8.2f  %s while %s lasts another %.1f s", sound.begin, sound.clip.c_str(), talking->clip.c_str(),
                 talking->end - sound.begin);
        if (!talking || sound.end > talking->end)
            talking = &sound;
    }
}

// Top: the spectrum. Middle: the levels of music, voices and so on, with a line every 10 dB from 0 to -60. Bottom: each sound as a bar.
// There is a tick every second, and a longer one every ten.
void Draw(const Ears& ears, const Samples& heard, const std::string& name)
{
    constexpr int spectrum = 320, curves = 240, rows = 26, row = 9;
    const double length = heard.Frames() / double(MixRate);
    Bitmap picture(1800, spectrum + curves + rows * row, {.08f, .08f, .1f, 1});
    const auto column = [&](double seconds) { return int(seconds / length * picture.width); };
    sheets::PaintSpectrum(picture, heard, {0, 0, picture.width, spectrum});
    const auto height = [&](float decibels) { return spectrum + int(-decibels / 60 * curves); };
    for (int decibels = 0; decibels > -60; decibels -= 10)
        for (int x = 0; x < picture.width; x += 3)
            sheets::Dot(picture, x, height(decibels), {.35f, .35f, .35f});
    for (int second = 0; second < length; ++second)
        for (int y = 0; y < (second % 10 ? 5 : curves); y += second % 10 ? 1 : 2)
            sheets::Dot(picture, column(second), spectrum + y, {.6f, .6f, .6f});
    for (int lane = Ears::Lanes - 1; lane >= 0; --lane)
        for (size_t frame = 0; frame < ears.loudness.size(); ++frame)
            if (const float decibels = ears.loudness[frame][lane]; decibels > -60)
                for (int thick = 0; thick < 2; ++thick)
                    sheets::Dot(picture, column(frame / 60.), height(decibels) + thick, LaneLooks[lane].color);
    std::array<double, rows> free{};
    for (const Ears::Sound& sound : ears.sounds) {
        const auto place = std::ranges::find_if(free, [&](double since) { return since <= sound.begin; });
        if (place == free.end())
            continue;
        *place = sound.end + .1;
        const int y = spectrum + curves + (place - free.begin()) * row;
        for (int x = column(sound.begin); x <= column(sound.end); ++x)
            for (int thick = 0; thick < row - 2; ++thick)
                sheets::Dot(picture, x, y + thick, LaneLooks[sound.lane].color);
    }
    sheets::Save(name, picture);
}
}

// Records what players hear of a level that four AI players play, from its loading cover on, as a WAV file, an image and a list. `./test
// sheet hear Pong JUNGLE` lasts until the game is over and the living room has continued, `hear Board 90` lasts 90 seconds, and `hear Board
// NORMAL 90` is the board of somebody who plays alone. `seed 5` plays another game.
SHEET("hear")
{
    if (words.size() < 2)
        throw Error("arguments are missing: name a level and its world, such as: hear Pong JUNGLE");
    Log::toTerminal = false;
    Log::lines.Add([](const LogLine& line) {
        if (line.kind == LogKind::Exception)
            std::fprintf(stderr, "%s\n", line.text.c_str());
    });
    ETheme theme = ETheme::UNIVERSAL;
    double longest = 0;
    uint64_t seed = 3;
    FlowManager::PlayModeSetup board{.Mode = FlowManager::EPlayMode::BOARD_GAME};
    for (size_t i = 2; i < words.size(); ++i)
        if (const auto named = ParseEnum<ETheme>(words[i]))
            theme = *named;
        else if (const auto difficulty = ParseEnum<EDifficultyMode>(words[i]))
            board = {.Mode = FlowManager::EPlayMode::SURVIVAL, .Difficulty = *difficulty};
        else if (words[i] == "seed" && i + 1 < words.size())
            seed = std::stoull(words[++i]);
        else
            longest = std::stod(words[i]);

    const std::string name = "hear " + words[1] + " " + std::string(EnumName(theme));
    const std::string file = sheets::File(name + ".wav");
    for (const char* lasting : {"Sound", "Dialogs"}) // the winners' party shows dialogs
        Instantiate(Resources::Load<SceneObject>(std::string("persistent/") + lasting))->SurviveScenes();
    ServerPrefs::Instance().IntroSlidesShown = ServerPrefs::Instance().AfterSessionSlideShown = true;
    const bool isBoard = words[1] == "Board", isLesson = theme == ETheme::TUTORIAL;
    if (isBoard) // lessons would wait for people there
        ServerPrefs::Instance().TutorialMode = ETutorialMode::Off;
    const Ref<SceneObject> listener = New<SceneObject>("Ears");
    listener->SurviveScenes();
    const Ref<Ears> ears = listener->Add<Ears>();
    Audio::Record(file);
    const bool isAlone = board.Mode == FlowManager::EPlayMode::SURVIVAL;
    LevelRun level = isBoard ? LevelRun(words[1], board, seed, isAlone ? LevelRun::alone : LevelRun::aiPlayers)
                             : LevelRun(words[1], theme, seed, isLesson ? LevelRun::phones : LevelRun::aiPlayers);
    if (longest > 0)
        level.RunUntil(longest);
    else {
        while (level.IsRunning() && level.Played() < 300)
            level.RunUntil(level.Played() + .1);
        level.RunUntil(level.Played() + 30);
    }
    Audio::Record("");

    LineWriter line{std::ofstream(sheets::File(name + ".txt"))};
    WriteTimeline(*ears, line);
    WriteSounds(*ears, line);
    WriteHappenings(*ears, line);
    WriteTalk(*ears, line);
    Draw(*ears, *DecodeSound(file), name);
}
