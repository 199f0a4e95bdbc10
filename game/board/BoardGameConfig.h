#pragma once
#include "game/session/EnabledGames.h"

// What a space does with whoever's turn ends on it.
enum class EBoardTileType {
    START,
    GAME,
    FINISH,
    RANDOM_GAME, // one that is drawn only then
    SPRING       // throws them on, or back
};

// One space of the board.
struct BoardTile {
    EBoardTileType TileType = EBoardTileType::GAME;
    std::string GameToPlay;                            // a level; "": dealt when the board begins
    ECoreMechanic Mechanic = ECoreMechanic::UNIVERSAL; // of that game; UNIVERSAL: any
    ETheme Theme = ETheme::UNIVERSAL;                  // in which it is played, if it knows it, and of the die that is rolled here
    bool ExcludeTeamGames = false;                     // it never gives one
    std::vector<std::string> ExcludeGames;             // levels that it never gives
    int32_t SpringShift = 0;                           // spaces; below 0: back
    std::vector<int32_t> SpringShiftPossibilities;     // one of them when the board begins
    std::vector<int32_t> SpringShiftFlipPossibilities; // … and whenever it has thrown somebody
    bool SurvivalBobCheckpoint = false;                // whoever gets here makes the orangutan faster

    std::string ToString() const;

    RECORD(TileType, GameToPlay, Mechanic, Theme, ExcludeTeamGames, ExcludeGames, SpringShift, SpringShiftPossibilities,
           SpringShiftFlipPossibilities, SurvivalBobCheckpoint)
};

// A board: its spaces and its dice. Sessions play on a copy, whose spaces change.
class BoardGameConfig : public Asset {
public:
    enum class ETheDieFaces {
        NONE,
        ONE_STAR,
        TWO_STARS,
        THREE_STARS,
        FOUR_STARS,
        OPPONENTS_MINUS_ONE = 10, // the zap: all others go back one
        LEADER_MINUS_THREE,       // the hammer
        SWAP                      // changes places with somebody
    };
    using enum ETheDieFaces;

    struct TheDieConfig {
        ETheme Theme = ETheme::UNIVERSAL; // of the spaces on which it is rolled
        std::vector<ETheDieFaces> Faces;
        float ChanceOfSpecial = .5f;          // after a special face
        float ChanceOfSpecialIncrement = .1f; // … and so much more after every other
        RECORD(Theme, Faces, ChanceOfSpecial, ChanceOfSpecialIncrement)
    };

    float GameDuration = 60; // seconds
    std::vector<TheDieConfig> Dice;
    std::vector<Shared<BoardTile>> BoardTiles; // in the order in which they are walked
    int32_t OrangutanStartingSpeed = 1;        // spaces a turn

    TheDieConfig GetTheDieConfigForTheme(ETheme theme) const; // an ordinary one when there is none

    CLASS(BoardGameConfig, Asset, GameDuration, Dice, BoardTiles, OrangutanStartingSpeed)
};

struct ETheDieFacesExtensions {
    static bool IsFaceSpecial(BoardGameConfig::ETheDieFaces face) { return face >= BoardGameConfig::OPPONENTS_MINUS_ONE; }
};
