#pragma once
#include "game/framework/players/ServerPlayer.h"

// Decides when to press for a person who knows only what phone, loading cover and television say. Each core mechanic has its own subclass.
class Advice {
public:
    virtual ~Advice() = default;

    // Whether the instructions ask to press at this moment, or to keep holding. Players can predict steady movements (turning, swinging,
    // approaching), so these are judged as they will be in `foreseen` seconds. Signs that appear without notice are not predictable.
    virtual bool AsksToPress(float foreseen) = 0;

protected:
    // True if the phone shows a second line, below the main instruction, that says what else the player can do. Not all games have one.
    static bool HasSecondLine(const ServerPlayer& player) { return player.ClientState->ActionButtonText.value_or("").empty(); }
};
