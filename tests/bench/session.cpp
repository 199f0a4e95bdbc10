#include "Bench.h"
#include "engine/core/Frame.h"
#include "engine/render/Display.h"
#include "game/session/FlowManager.h"
#include "tests/watch/PlayedLevel.h"
#include "Work.h"
#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;

// Calls `measure` with a level that four AI players play. Runs in a process of its own, because a process can play only one level.
static std::vector<double> MeasuredIn(const std::string& level, std::vector<double> (*measure)(LevelRun& run))
{
    int ends[2];
    if (pipe(ends) != 0)
        throw Error("cannot create a pipe to the level's process");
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
        throw Error("the level's process has failed: " + level);
    return figures;
}

static void StartDrawing()
{
    Display::Open({.title = "bench", .width = 640, .height = 360});
    Display::draws = true;
    bench::LeaveOutDrawing();
}

static double WorkOfFrame(LevelRun& run)
{
    const double start = bench::Worked();
    run.RunUntil(run.Played() + 1 / 60.);
    return bench::Worked() - start;
}

static std::vector<std::string> Games()
{
    std::vector<std::string> games;
    for (const std::string& level : LevelsWithScenes())
        if (!level.starts_with("Tut"))
            games.push_back(level);
    return games;
}

// Three seconds of play in each game, after its introduction.
BENCH("a frame of each game during play", "4 ms, longest 16 ms")
{
    std::string figures;
    for (const std::string& level : Games()) {
        const auto frame = MeasuredIn(level, [](LevelRun& run) {
            run.RunUntil(12);
            StartDrawing();
            run.RunUntil(12.1); // the first frame creates what all others reuse
            std::vector<double> frames;
            while (run.Played() < 15)
                frames.push_back(WorkOfFrame(run));
            std::sort(frames.begin(), frames.end());
            return std::vector{frames[frames.size() / 2], frames.back()};
        });
        figures += Format("\n    {0} {1:0.0} ms, longest {2:0.0} ms", level, frame[0] * 1e3, frame[1] * 1e3);
    }
    return figures + "\n   ";
}

// Starts a party: AI players play these games one after the other.
static LevelRun StartParty(const std::vector<std::string>& games)
{
    Log::toTerminal = false;
    const Ref<GamePack> pack = New<GamePack>();
    for (const std::string& game : games) {
        const auto config = Shared<MinigameConfig>::Make(game, ETheme::JUNGLE);
        config->InstructionWithoutReady = true; // there are no human players who could say that they are ready
        pack->AddMiniGame(config);
    }
    return LevelRun(games[0], {.Mode = FlowManager::EPlayMode::GAMEPACK, .Pack = pack});
}

static bool IsPlaying(int game) // its number in the party, starting at 1
{
    return FlowManager::Instance()->GamesPlayedInSession() >= game && SceneLoader::Instance()->CurrentGameIsRunning();
}

// Measures loading covers, results, play and each game's first frames. The first game is left out, because it creates what all games reuse.
BENCH("the longest frame from game to game", "50 ms")
{
    const std::vector<std::string> games = Games();
    const double most = PreparedScene::secondsPerFrame;
    LevelRun run = StartParty(games);
    PreparedScene::secondsPerFrame = most; // prepares the next level in small steps, as a television does
    StartDrawing();
    run.RunUntil(run.Played() + .1);
    std::vector<std::pair<double, std::string>> longest;
    for (int game = 2; game <= std::ssize(games); ++game) {
        longest.push_back({0, games[game - 1]});
        for (int shown = 0; shown < 5; shown += IsPlaying(game)) {
            Display::draws = PreparedScene::Current().starts_with(games[game - 1]);
            longest.back().first = std::max(longest.back().first, WorkOfFrame(run));
            if (run.Played() > 4000)
                throw Error("the games do not follow each other");
        }
    }
    std::sort(longest.rbegin(), longest.rend());
    return Format("{0:0} ms before {1}, {2:0} ms before {3}, median {4:0} ms", longest[0].first * 1e3, longest[0].second,
                  longest[1].first * 1e3, longest[1].second, longest[longest.size() / 2].first * 1e3);
}

// Plays the same ten games twice. Assets that stay in memory are loaded in the first round, so the second one must not need more.
BENCH("memory in use in the first game, after ten, after twenty", "the last two equal")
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
