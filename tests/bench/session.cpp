#include "Bench.h"
#include "engine/core/Frame.h"
#include "engine/data/Scenes.h"
#include "engine/platform/Program.h"
#include "engine/render/Display.h"
#include "game/session/FlowManager.h"
#include "game/session/PersistantLoadUI.h"
#include "tests/PlayedLevel.h"
#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;

// Runs frames until something is true. The longest of those that show nothing but the cover tells how evenly it moves.
static double RunUntil(const std::function<bool()>& isTrue)
{
    double longest = 0;
    while (!isTrue()) {
        const bool isCovered = PreparedScene::Current() == "Empty_server";
        const double start = Time::Precise();
        Frame::Run();
        if (isCovered && PreparedScene::Current() == "Empty_server")
            longest = std::max(longest, Time::Precise() - start);
    }
    return longest;
}

BENCH("from the wish for a level to its picture", "1.5 s, cover's longest frame 16 ms")
{
    Log::toTerminal = false;
    Program::port = 0;
    Display::Open({.title = "bench", .width = 1920, .height = 1080});
    PreparedScene::Read("InitScene_server")->Enter();
    const auto isThere = [] { return SceneLoader::Instance() && SceneLoader::Instance()->CurrentGameIsRunning(); };
    RunUntil([&] { return isThere() && !PersistantLoadUI::Instance(); });

    const double start = Time::Precise();
    FlowManager::Instance()->RestartGame(false);
    RunUntil([&] { return !isThere(); });
    const double longest = RunUntil(isThere);
    const double seconds = Time::Precise() - start;

    for (SceneObject* root : std::vector(SceneRoots().begin(), SceneRoots().end()))
        Destroy(root);
    Frame::Run();
    Log::toTerminal = true;
    return Format("{0:0.0} s, {1:0} ms", seconds, longest * 1000);
}

// What a level with four computer players tells. In a process of its own, which has one level.
static std::vector<double> InLevel(const std::string& level, std::vector<double> (*measure)(LevelRun& run))
{
    int ends[2];
    if (pipe(ends) != 0)
        throw Error("there is no pipe");
    if (fork() == 0) {
        Log::toTerminal = false;
        LevelRun run(level, ETheme::JUNGLE);
        const std::vector<double> figures = measure(run);
        const ssize_t size = figures.size() * sizeof(double);
        _exit(write(ends[1], figures.data(), size) == size ? 0 : 1);
    }
    close(ends[1]);
    std::vector<double> figures(10);
    const ssize_t size = read(ends[0], figures.data(), figures.size() * sizeof(double));
    figures.resize(std::max<ssize_t>(0, size) / sizeof(double));
    close(ends[0]);
    wait(nullptr);
    if (figures.empty())
        throw Error("the level does not run: " + level);
    return figures;
}

static std::vector<std::string> Games()
{
    std::vector<std::string> games;
    for (const std::string& level : LevelsWithScenes())
        if (!level.starts_with("Tut"))
            games.push_back(level);
    return games;
}

// Ten seconds of play in each game.
BENCH("a frame of each game in play, besides drawing", "4 ms, longest 16 ms")
{
    std::string figures;
    for (const std::string& level : Games()) {
        const auto frame = InLevel(level, [](LevelRun& run) {
            run.RunUntil(12); // the introduction
            std::vector<double> frames;
            for (double played = 12; played < 22; played += 1 / 60.) {
                const double start = Time::Precise();
                run.RunUntil(played + 1 / 60.);
                frames.push_back(Time::Precise() - start);
            }
            std::sort(frames.begin(), frames.end());
            return std::vector{frames[frames.size() / 2], frames.back()};
        });
        figures += Format("\n    {0} {1:0.0} ms, longest {2:0.0} ms", level, frame[0] * 1e3, frame[1] * 1e3);
    }
    return figures + "\n   ";
}

// A party: one game after the other, played by the computer.
static LevelRun StartParty(const std::vector<std::string>& games)
{
    Log::toTerminal = false;
    const Ref<GamePack> pack = New<GamePack>();
    for (const std::string& game : games) {
        const auto config = Shared<MinigameConfig>::Make(game, ETheme::JUNGLE);
        config->InstructionWithoutReady = true; // nobody is there to say so
        pack->AddMiniGame(config);
    }
    return LevelRun(games[0], {.Mode = FlowManager::EPlayMode::GAMEPACK, .Pack = pack});
}

static bool IsPlaying(int game) // of the party's, from 1 on
{
    return FlowManager::Instance()->GamesPlayedInSession() >= game && SceneLoader::Instance()->CurrentGameIsRunning();
}

// Covers, results and play. The first game is left out: it makes what all need.
BENCH("the longest frame from game to game, besides drawing", "50 ms")
{
    const std::vector<std::string> games = Games();
    LevelRun run = StartParty(games);
    std::vector<std::pair<double, std::string>> longest;
    for (int game = 2; game <= std::ssize(games); ++game) {
        longest.push_back({0, games[game - 1]});
        while (!IsPlaying(game)) {
            const double start = Time::Precise();
            run.RunUntil(run.Played() + 1 / 60.);
            longest.back().first = std::max(longest.back().first, Time::Precise() - start);
            if (run.Played() > 4000)
                throw Error("the games do not follow each other");
        }
    }
    std::sort(longest.rbegin(), longest.rend());
    return Format("{0:0} ms before {1}, {2:0} ms before {3}, median {4:0} ms", longest[0].first * 1e3, longest[0].second,
                  longest[1].first * 1e3, longest[1].second, longest[longest.size() / 2].first * 1e3);
}

// The same ten games twice: what the first round has loaded for good is there in the second.
BENCH("memory in use in the first game, after ten, after twenty", "the last two alike")
{
    constexpr int round = 10;
    const std::vector<std::string> all = Games();
    std::vector<std::string> games;
    for (int i = 0; i <= 2 * round; ++i)
        games.push_back(all[i % round]);
    LevelRun run = StartParty(games);
    std::string figures;
    for (int game = 1; game <= 2 * round + 1; game += round) {
        while (!IsPlaying(game))
            if (run.RunUntil(run.Played() + .1); run.Played() > 4000)
                throw Error("the games do not follow each other");
        run.RunUntil(run.Played() + 5);
        const struct mallinfo2 memory = mallinfo2();
        figures += Format("{0:0.0} MB  ", (memory.uordblks + memory.hblkhd) / 1048576.);
    }
    return figures;
}
