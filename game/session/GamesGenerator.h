#pragma once
#include "MinigameConfig.h"

// Generates lists of levels when players do not pick each one, and adds tutorials to the levels that players picked.
class GamesGenerator : public Asset {
public:
    using Levels = std::vector<Shared<MinigameConfig>>;
    using Condition = std::function<bool(const MinigameConfig&)>;

    struct GamePackGeneratorSetup {
        int32_t Duration = 60;                 // seconds
        int32_t GameCount = 10;                // −1: all available games
        bool ExcludeTeamGamesContidion = true; // no team games when only one person plays
    };

    // Every game in every theme.
    Levels GenerateAllAvailableMinigames(float duration, bool excludeTeamGamesContidion, bool showGameLoadingScreen) const;
    // A quick mix: one game of each mechanic, in different themes as far as possible, then games that are not in the list yet. The last one
    // is not a team game.
    Levels GenerateBlitzGames(int count) const;
    Ref<GamePack> GenerateGamePack(GamePackGeneratorSetup& setup) const;
    // `clientData`: the games chosen on a phone, as keys such as "JUNGLE_Pong". Keys that name no game are dropped.
    Ref<GamePack> GenerateGamepackFromClientData(const std::vector<std::string>& clientData) const;

    // Moves the first level that meets the condition from `cleanFrom` to `addTo`. Returns false if there is none.
    static bool AddAndClean(Levels& addTo, Levels& cleanFrom, const Condition& condition);

private:
    int32_t DefaultGameDuration = 60; // seconds per game in a quick mix; 0: as the game's rules say

    CLASS(GamesGenerator, Asset, DefaultGameDuration)
};
