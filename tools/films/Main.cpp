// filmmaker LEVEL THEME SEED FROM TO FILE: films a level, from one second after it was shown to another.
#include "game/debug/LevelFilm.h"

using namespace engine;

int main(int count, char** words)
{
    Log::toTerminal = false;
    try {
        const auto theme = count == 7 ? ParseEnum<ETheme>(words[2]) : std::nullopt;
        if (!theme)
            throw Error("say level, theme, seed, both seconds and the file");
        LevelFilm{words[1], *theme, std::stoull(words[3]), std::stod(words[4]), std::stod(words[5])}.Make(words[6]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "There is no film of %s: %s\n", count > 1 ? words[1] : "anything", error.what());
        return 1;
    }
}
