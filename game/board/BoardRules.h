#pragma once
#include "BoardAnnouncementTypes.h"
#include "BoardGameConfig.h"
#include "game/framework/level/GameRules.h"

// How the board moves and what is said on it.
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
        std::string Text;    // a key; "one/many": the second with the number that was rolled
        float Duration = -1; // seconds; −1: until another one comes
        Sounds SFX = Sounds::NONE;
        RECORD(Type, DisplayType, Text, Duration, SFX)
    };

    // Pieces
    float OneTileMovingTime = .5f;  // seconds a hop
    float NormalJumpHeight = 0;     // metres
    float BumpAheadJumpHeight = 0;  // … off somebody's head
    bool BumpAheadAtFinish = false; // else several can win
    float OrangutanOneTileMovingTime = .8f;

    // The die
    float RollingAnimationduration = 2; // seconds
    float RollDiceTimeOut = 10;         // seconds after which it rolls by itself
    float ShowTimeOutInLast = 5;        // … of which the last ones are counted
    Vector3 RotationTheDieOnCamera{-27, 0, 0};
    std::vector<TheDieResultFX> TheDieResultFXs;

    std::vector<BoardTileIcon> BoardTileIcons;
    std::vector<AnnouncementSetup> Announcements;

    Ref<Sprite> GetTextureForGame(const std::string& name) const; // none when there is none; large and small letters are the same
    const TheDieResultFX* GetFxForTheDieFace(ETheDieFaces face) const;
    const AnnouncementSetup* GetAnnouncementSetupByType(EAnnouncementType type) const;

    CLASS(BoardRules, GameRules, OneTileMovingTime, NormalJumpHeight, BumpAheadJumpHeight, BumpAheadAtFinish, OrangutanOneTileMovingTime,
          RollingAnimationduration, RollDiceTimeOut, ShowTimeOutInLast, RotationTheDieOnCamera, TheDieResultFXs, BoardTileIcons,
          Announcements)
};
