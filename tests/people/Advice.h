#pragma once
#include "game/framework/players/ServerPlayer.h"

// What somebody reads off phone, cover and television who knows nothing else of the game. Each way to play has its own.
class Advice {
public:
    virtual ~Advice() = default;

    // Whether they ask to press at this moment, or to go on holding. What turns, swings or comes steadily can be foreseen: it is looked at
    // as it will be in so many seconds. Signs that come without notice are not.
    virtual bool AsksToPress(float foreseen) = 0;

protected:
    // Below what one always does, their phone tells what one can do besides. Not in all games.
    static bool HasSecondLine(const ServerPlayer& player) { return player.ClientState->ActionButtonText.value_or("").empty(); }
};
