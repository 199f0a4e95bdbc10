#pragma once
#include "game/session/PlayerData.h"

class FSMState;

// What a level's things hear about the game, so that they need not ask: in the order in which a game raises them.

struct GameStartedEvent : BRBaseEvent { // its introduction has begun
    uint8_t LevelId = 0;
};
struct GameplayEndIntroToGameEvent : BRBaseEvent {
    FSMState* ToState = nullptr;
};
struct GameplayEndIntroToRoundEvent : BRBaseEvent { // once in each round
    FSMState* ToState = nullptr;
};
struct GameplayEnterEvent : BRBaseEvent {};         // the players play
struct RoundResultEnter : BRBaseEvent {};           // the round is decided
struct OnRoundResultsStartedEvent : BRBaseEvent {}; // … and over
struct GameplayRoundResetEvent : BRBaseEvent {};    // another one follows
struct GameplayEnterResultEvent : BRBaseEvent {};   // the whole game is over

struct OnTeamScoredEvent : BRBaseEvent {
    EPlayerTeam Team = EPlayerTeam::None;
};
struct OnTeamWonEvent : BRBaseEvent {
    EPlayerTeam Winner = EPlayerTeam::None; // None: they are level
};

struct OnActivateBonusMode : BRBaseEvent { // a drum glows for this player
    std::string PlayerGuid;
};
struct OnBonusModeChanged : BRBaseEvent {
    std::string PlayerGuid;
    bool Enabled = false;
};

struct TutorialFinishedEvent : BRBaseEvent { // a player has reached the end of the course
    std::string PlayerGuid, LevelName;
};
