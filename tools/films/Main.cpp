// filmmaker LEVEL WORLD SEED FROM TO FILE: films a game that four AI players play. FROM and TO are seconds since the level appeared.
// BOARD_GAME or SURVIVAL instead of a world films the board when it returns after the first game of such a session.
#include "game/debug/LevelFilm.h"
#include "game/debug/LevelRun.h"

using namespace engine;

static LevelFilm Read(std::span<char* const> words)
{
    if (words.size() != 5)
        throw Error("the arguments must be LEVEL WORLD SEED FROM TO FILE");
    LevelFilm film{.seed = std::stoull(words[2]), .from = std::stod(words[3]), .to = std::stod(words[4])};
    if (const auto theme = ParseEnum<ETheme>(words[1])) {
        film.level = words[0];
        film.session = LevelRun::Only(film.level, *theme);
    } else if (const auto mode = ParseEnum<FlowManager::EPlayMode>(words[1])) {
        film.level = "Board";
        film.session = {.Mode = *mode, .Difficulty = EDifficultyMode::NORMAL};
    } else
        throw Error(std::string(words[1]) + " is neither a world nor BOARD_GAME or SURVIVAL");
    return film;
}

int main(int count, char** words)
{
    Log::toTerminal = false;
    try {
        Read({words + 1, words + std::max(count - 1, 1)}).Make(words[count - 1]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "Cannot film %s: %s\n", count > 1 ? words[1] : "a minigame", error.what());
        return 1;
    }
}
