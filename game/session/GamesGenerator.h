#pragma once
#include "MinigameConfig.h"

// Makes lists of levels when nobody picks them one by one, and puts tutorials before those that somebody picked.
class GamesGenerator : public Asset {
public:
    using Levels = std::vector<Shared<MinigameConfig>>;
    using Condition = std::function<bool(const MinigameConfig&)>;

    struct GamePackGeneratorSetup {
        int32_t Duration = 60;                 // seconds
        int32_t GameCount = 10;                // −1: all that there are
        bool ExcludeTeamGamesContidion = true; // no team games when only one person plays
    };

    // Every game in every theme.
    Levels GenerateAllAvailableMinigames(float duration, bool excludeTeamGamesContidion, bool showGameLoadingScreen) const;
    // A quick mix: a game of each mechanic in a theme of its own, then others that are not yet in it, and no team game at the end.
    Levels GenerateBlitzGames(int count) const;
    Ref<GamePack> GenerateGamePack(GamePackGeneratorSetup& setup) const;
    // What a phone chose: "JUNGLE_Pong" and the like. Keys that mean no game are dropped.
    Ref<GamePack> GenerateGamepackFromClientData(const std::vector<std::string>& clientData) const;

    // Moves the first one that fits. False when there is none.
    static bool AddAndClean(Levels& addTo, Levels& cleanFrom, const Condition& condition);

private:
    int32_t DefaultGameDuration = 60; // seconds, of a game in a quick mix; 0: as its rules say

    CLASS(GamesGenerator, Asset, DefaultGameDuration)
};
