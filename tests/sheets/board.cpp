#include "Clothes.h"
#include "engine/data/Mesh.h"
#include "game/board/BoardGameManager.h"
#include "game/board/scene/BoardGameState.h"
#include "game/board/scene/BoardOrangutan.h"
#include "game/debug/LevelRun.h"
#include "game/session/ServerPrefs.h"
#include "Strip.h"

using namespace engine;

// The board, played by four AI players. `./test sheet board 2 0-30` films the first 30 seconds of its second appearance, `board 1 4 9`
// draws its first one at these seconds, and `board end 0-12` films how it ends. With `EASY`, `NORMAL` or `HARD`, one player plays alone
// against the orangutan.
SHEET("board")
{
    if (words.size() < 3)
        throw Error("arguments are missing: name an appearance of the board and the seconds, such as: board 2 0-30");
    Display::Open({.title = "sheet", .width = 1920, .height = 1080});
    Display::quality = Display::Quality::Full;
    Mesh::levelOfDetail = 1;
    FlowManager::PlayModeSetup session{.Mode = FlowManager::EPlayMode::BOARD_GAME};
    std::vector<std::string> moments;
    uint64_t seed = 3;
    for (size_t i = 2; i < words.size(); ++i)
        if (const auto difficulty = ParseEnum<EDifficultyMode>(words[i]))
            session = {.Mode = FlowManager::EPlayMode::SURVIVAL, .Difficulty = *difficulty};
        else if (words[i] == "seed" && i + 1 < words.size())
            seed = std::stoull(words[++i]);
        else
            moments.push_back(words[i]);

    Display::draws = false;
    ServerPrefs::Instance().TutorialMode = ETutorialMode::Off; // lessons would wait for people
    const bool isAlone = session.Mode == FlowManager::EPlayMode::SURVIVAL;
    LevelRun board("Board", session, seed, isAlone ? LevelRun::alone : LevelRun::aiPlayers);
    double shown = 0;
    Ref<BoardGameState> seen = Find<BoardGameState>();
    const bool isEnd = words[1] == "end";
    for (int times = isEnd ? 1000 : std::stoi(words[1]); times > 1;) { // the games in between are played too
        board.RunUntil(board.Played() + .1);
        if (constexpr double tooLong = 300; board.Played() - shown > tooLong)
            throw Error("the board does not appear again: a game in between has not ended");
        const Ref<BoardGameState> now = Find<BoardGameState>();
        const auto orangutan = Find<BoardOrangutan>();
        if (isEnd && now && (now->IsInState(BoardGameState::THE_END) || (orangutan && orangutan->IsWinner()))) {
            shown = board.Played();
            break;
        }
        if (!now || now == seen || !board.IsRunning())
            continue;
        seen = now;
        shown = board.Played();
        --times;
    }
    const auto picture = [&](double moment) {
        Display::draws = false;
        board.RunUntil(shown + moment);
        for (const Ref<ServerPlayer>& player : Find<ServerPlayerManager>()->Players())
            sheets::Dress(*player);
        board.RunUntil(shown + moment + 1 / 60.);
        Display::draws = true;
        board.RunUntil(shown + moment + 2 / 60.);
        return Display::Screenshot();
    };
    for (const std::string& moment : moments) {
        const std::string name = "board " + words[1] + " " + moment;
        const size_t to = moment.find('-');
        if (to == std::string::npos) {
            sheets::Save(name, picture(std::stod(moment)));
            continue;
        }
        constexpr int columns = 4, rows = 5;
        const double from = std::stod(moment), length = std::stod(moment.substr(to + 1)) - from;
        sheets::Strip strip(columns, rows, 480, 270);
        for (int i = 0; i < columns * rows; ++i)
            strip.Add(picture(from + length * i / (columns * rows - 1)));
        sheets::Save(name, strip.Picture());
    }
}
