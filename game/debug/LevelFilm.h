#pragma once
#include "game/session/FlowManager.h"

// A piece of a real game that four computer players play, as a film for the loading cover: it shows what one does and what for, without
// scores and clock, and goes over into its first picture, with which it begins anew. Without any length it is that picture alone. A process
// makes one.
struct LevelFilm {
    static constexpr int width = 1024, height = 576; // as large as the cover shows it on a television
    static constexpr int frameRate = 30;

    std::string level;
    FlowManager::PlayModeSetup session; // that begins with it
    uint64_t seed = 3;                  // another game
    double from = 0, to = 0;            // seconds after the level was shown; the board, after its first game

    void Make(const std::string& path) const;
};
