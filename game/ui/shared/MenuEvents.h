#pragma once
#include "game/foundation/BREvents.h"
#include "game/foundation/ETheme.h"

// What players have chosen on the menu. The hub starts the chosen mode once all players are ready.
struct StartBoardGameEvent : BRBaseEvent {
    bool QuickMode = false;
};
struct StartSurvivalModeEvent : BRBaseEvent {
    bool QuickMode = false;
    std::string PlayerGuid; // player who chose it
    EDifficultyMode Difficulty = EDifficultyMode::NONE;
};
struct StartCustomGameModeEvent : BRBaseEvent {
    std::vector<std::string> GamesArray; // theme and level, such as "JUNGLE_Pong"
};
struct WrapClearQueuedGameEvent : BRBaseEvent {}; // cancels a start that is waiting for players
struct CelebrationContinueEvent : BRBaseEvent {};
struct AfterSessionSlideContinueEvent : BRBaseEvent {};

// The player chose "TryAgain" or "Exit" after losing in survival mode.
struct RemoteUIButtonPressed : BRBaseEvent {
    std::string ItemId;
    explicit RemoteUIButtonPressed(std::string itemId) : ItemId(std::move(itemId)) {}
};
