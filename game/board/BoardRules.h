#pragma once
#include "BoardAnnouncementTypes.h"
#include "BoardGameConfig.h"
#include "game/framework/level/GameRules.h"

// Settings of the board game: how pieces and die move, and what is announced.
class BoardRules : public GameRules {
public:
    using ETheDieFaces = BoardGameConfig::ETheDieFaces;
    using Sounds = AudioList::Sounds;
    static constexpr const char* LevelName = "Board";
    static Ref<BoardRules> Instance() { return RulesOfLevel<BoardRules>(); }

    struct TheDieResultFX {
        ETheDieFaces Face = ETheDieFaces::NONE;
        Sounds Sound = Sounds::NONE, VO = Sounds::NONE;
        RECORD(Face, Sound, VO)
    };
    struct BoardTileIcon {
        std::string Name; // a level, "RANDOM_GAME" or "Spring+2"
        Ref<Sprite> Texture;
        RECORD(Name, Texture)
    };
    struct AnnouncementSetup {
        EAnnouncementType Type = EAnnouncementType::START_BOARD_GAME;
        EDisplayType DisplayType = EDisplayType::HINT_TEXT;
        std::string Text;    // a text key, or "one/many": the first for a roll of 1, else the second with the number
        float Duration = -1; // seconds; −1: until it is replaced or hidden
        Sounds SFX = Sounds::NONE;
        RECORD(Type, DisplayType, Text, Duration, SFX)
    };

    // Pieces
    float OneTileMovingTime = .5f;  // seconds per hop
    float NormalJumpHeight = 0;     // metres
    float BumpAheadJumpHeight = 0;  // metres, for a hop off another piece
    bool BumpAheadAtFinish = false; // false: pieces can share a finish space, so several players can win
    float OrangutanOneTileMovingTime = .8f;

    // The die
    float RollingAnimationduration = 2; // seconds
    float RollDiceTimeOut = 10;         // seconds until the die rolls by itself
    float ShowTimeOutInLast = 5;        // seconds at the end of `RollDiceTimeOut` with a visible countdown
    Vector3 RotationTheDieOnCamera{-27, 0, 0};
    std::vector<TheDieResultFX> TheDieResultFXs;

    std::vector<BoardTileIcon> BoardTileIcons;
    std::vector<AnnouncementSetup> Announcements;

    Ref<Sprite> GetTextureForGame(const std::string& name) const; // null if there is none; ignores case
    const TheDieResultFX* GetFxForTheDieFace(ETheDieFaces face) const;
    const AnnouncementSetup* GetAnnouncementSetupByType(EAnnouncementType type) const;

    CLASS(BoardRules, GameRules, OneTileMovingTime, NormalJumpHeight, BumpAheadJumpHeight, BumpAheadAtFinish, OrangutanOneTileMovingTime,
          RollingAnimationduration, RollDiceTimeOut, ShowTimeOutInLast, RotationTheDieOnCamera, TheDieResultFXs, BoardTileIcons,
          Announcements)
};
