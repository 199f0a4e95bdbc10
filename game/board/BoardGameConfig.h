#pragma once
#include "game/session/EnabledGames.h"

// What a space does when a player's turn ends on it.
enum class EBoardTileType {
    START,
    GAME,
    FINISH,
    RANDOM_GAME, // the game is chosen only when a turn ends here
    SPRING       // throws the piece forwards or backwards
};

// One space of the board.
struct BoardTile {
    EBoardTileType TileType = EBoardTileType::GAME;
    std::string GameToPlay;                            // a level; "": chosen when the board game begins
    ECoreMechanic Mechanic = ECoreMechanic::UNIVERSAL; // of that game; UNIVERSAL: any
    ETheme Theme = ETheme::UNIVERSAL;                  // of the game, if the game has this theme, and of the die that is rolled here
    bool ExcludeTeamGames = false;                     // a team game is never chosen
    std::vector<std::string> ExcludeGames;             // levels that are never chosen
    int32_t SpringShift = 0;                           // spaces; negative: backwards
    std::vector<int32_t> SpringShiftPossibilities;     // `SpringShift` is chosen from these when the board game begins
    std::vector<int32_t> SpringShiftFlipPossibilities; // `SpringShift` is chosen from these after each throw
    bool SurvivalBobCheckpoint = false;                // the orangutan gets faster each time a player's position is set to this space

    std::string ToString() const;

    RECORD(TileType, GameToPlay, Mechanic, Theme, ExcludeTeamGames, ExcludeGames, SpringShift, SpringShiftPossibilities,
           SpringShiftFlipPossibilities, SurvivalBobCheckpoint)
};

// A board: its spaces and its dice. Each session plays on its own copy, because the spaces change.
class BoardGameConfig : public Asset {
public:
    enum class ETheDieFaces {
        NONE,
        ONE_STAR,
        TWO_STARS,
        THREE_STARS,
        FOUR_STARS,
        OPPONENTS_MINUS_ONE = 10, // zap: moves all other players back one space
        LEADER_MINUS_THREE,       // hammer: moves the leader back three spaces
        SWAP                      // swaps positions with a random player
    };
    using enum ETheDieFaces;

    struct TheDieConfig {
        ETheme Theme = ETheme::UNIVERSAL; // of the spaces on which it is rolled
        std::vector<ETheDieFaces> Faces;
        float ChanceOfSpecial = .5f;          // 0 to 1: chance that the roll after a special face is special again
        float ChanceOfSpecialIncrement = .1f; // added to the chance after every ordinary face
        RECORD(Theme, Faces, ChanceOfSpecial, ChanceOfSpecialIncrement)
    };

    float GameDuration = 60; // seconds
    std::vector<TheDieConfig> Dice;
    std::vector<Shared<BoardTile>> BoardTiles; // in the order of the path
    int32_t OrangutanStartingSpeed = 1;        // spaces per turn

    TheDieConfig GetTheDieConfigForTheme(ETheme theme) const; // a standard die if the theme has none

    CLASS(BoardGameConfig, Asset, GameDuration, Dice, BoardTiles, OrangutanStartingSpeed)
};

struct ETheDieFacesExtensions {
    static bool IsFaceSpecial(BoardGameConfig::ETheDieFaces face) { return face >= BoardGameConfig::OPPONENTS_MINUS_ONE; }
};
