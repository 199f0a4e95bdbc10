#pragma once

// What the television says on the board.
enum class EAnnouncementType {
    START_BOARD_GAME, // the game of the first space
    PLAY_SPECIFIC_GAME,
    PLAY_RANDOM_GAME,
    LAST_PLAYER_ROLLS,
    PLAYER_ROLL_THE_DIE,
    RANDOM_PLAYER_ROLL_THE_DIE, // several are last
    PLAYER_MOVEMENT,
    PLAYER_ROLLED_HAMMER,
    PLAYER_ROLLED_ZAP,
    PLAYER_SWAP,
    PLAYER_BUMP_AHEAD, // off the head of whoever stands there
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

// … and how.
enum class EDisplayType {
    HINT_TEXT,
    PLAYER_RANDOMIZER, // faces whirl by, and one stays
    GAME_RANDOMIZER,
    GAME_DISPLAY,
    FLOATING_TEXT,
    FLOATING_BIG_TEXT
};
