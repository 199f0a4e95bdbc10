#pragma once

// What the television announces on the board.
enum class EAnnouncementType {
    START_BOARD_GAME, // names the game of the first space
    PLAY_SPECIFIC_GAME,
    PLAY_RANDOM_GAME,
    LAST_PLAYER_ROLLS,
    PLAYER_ROLL_THE_DIE,
    RANDOM_PLAYER_ROLL_THE_DIE, // several players share the last place
    PLAYER_MOVEMENT,
    PLAYER_ROLLED_HAMMER,
    PLAYER_ROLLED_ZAP,
    PLAYER_SWAP,
    PLAYER_BUMP_AHEAD, // a piece lands on another one and hops one space further
    SURVIVAL_GAME_OVER,
    SURVIVAL_CHECKPOINT,
    PLAYER_ROLLED_ONE,
    PLAYER_ROLLED_TWO,
    PLAYER_ROLLED_THREE,
    PLAYER_ROLLED_FOUR,
    PLAYER_MOVEMENT_SPRING_POSITIVE,
    PLAYER_MOVEMENT_SPRING_NEGATIVE,
    END_BOARD_GAME
};

// How an announcement is shown.
enum class EDisplayType {
    HINT_TEXT,
    PLAYER_RANDOMIZER, // a reel of faces spins and stops at one
    GAME_RANDOMIZER,
    GAME_DISPLAY,
    FLOATING_TEXT,
    FLOATING_BIG_TEXT
};
