#pragma once
#include "game/session/FlowManager.h"

// Records part of a real game, played by four AI players, as a film for the loading cover. The film shows what players do and why, without
// scores and clock. Its end fades into its first frame, so that it loops. If `from` equals `to`, the film is that single frame. Only one
// per process.
struct LevelFilm {
    static constexpr int width = 1024, height = 576; // the film's size on a television's loading cover
    static constexpr int frameRate = 30;

    std::string level;
    FlowManager::PlayModeSetup session; // starts with this level
    uint64_t seed = 3;                  // another seed gives another game
    double from = 0, to = 0;            // seconds since the level was shown; for the board, since its return after the first game

    void Make(const std::string& path) const;
};
