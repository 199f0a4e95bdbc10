#pragma once
#include "game/session/PlayerData.h"

class FSMState;

// Events that tell a level's objects how the game proceeds, so that they need not poll. Listed in the order in which a game raises them.

struct GameStartedEvent : BRBaseEvent { // the introduction has begun
    uint8_t LevelId = 0;
};
struct GameplayEndIntroToGameEvent : BRBaseEvent {
    FSMState* ToState = nullptr;
};
struct GameplayEndIntroToRoundEvent : BRBaseEvent { // once in each round
    FSMState* ToState = nullptr;
};
struct GameplayEnterEvent : BRBaseEvent {};         // the players can play now
struct RoundResultEnter : BRBaseEvent {};           // the round is decided
struct OnRoundResultsStartedEvent : BRBaseEvent {}; // the ROUND_RESULT state has begun
struct GameplayRoundResetEvent : BRBaseEvent {};    // another round follows
struct GameplayEnterResultEvent : BRBaseEvent {};   // the whole game is over

struct OnTeamScoredEvent : BRBaseEvent {
    EPlayerTeam Team = EPlayerTeam::None;
};
struct OnTeamWonEvent : BRBaseEvent {
    EPlayerTeam Winner = EPlayerTeam::None; // None: a draw
};

struct OnActivateBonusMode : BRBaseEvent { // a glowing drum gives this player bonus time
    std::string PlayerGuid;
};
struct OnBonusModeChanged : BRBaseEvent {
    std::string PlayerGuid;
    bool Enabled = false;
};

struct TutorialFinishedEvent : BRBaseEvent { // a player has reached the end of the course
    std::string PlayerGuid, LevelName;
};
