#pragma once
#include "game/foundation/BREvents.h"
#include "game/foundation/ETheme.h"

// What players have chosen on the menu. The hub starts it, once everybody is dressed.
struct StartBoardGameEvent : BRBaseEvent {
    bool QuickMode = false;
};
struct StartSurvivalModeEvent : BRBaseEvent {
    bool QuickMode = false;
    std::string PlayerGuid; // who wants to
    EDifficultyMode Difficulty = EDifficultyMode::NONE;
};
struct StartCustomGameModeEvent : BRBaseEvent {
    std::vector<std::string> GamesArray; // "JUNGLE_Pong"
};
struct WrapClearQueuedGameEvent : BRBaseEvent {}; // they have changed their minds
struct CelebrationContinueEvent : BRBaseEvent {};
struct AfterSessionSlideContinueEvent : BRBaseEvent {};

// "TryAgain" or "Exit", after the board game for one.
struct RemoteUIButtonPressed : BRBaseEvent {
    std::string ItemId;
    explicit RemoteUIButtonPressed(std::string itemId) : ItemId(std::move(itemId)) {}
};
