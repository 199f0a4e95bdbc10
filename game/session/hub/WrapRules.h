#pragma once
#include "game/framework/level/GameRules.h"

// Timing of the jump off the couch before a session, and of the celebration after it. All values are in seconds.
class WrapRules : public GameRules {
public:
    static constexpr const char* LevelName = "Wrap";
    static Ref<WrapRules> Instance() { return RulesOfLevel<WrapRules>(); }

    std::vector<float> PlayerJumpOffCouchDelay; // before the first jump, the second jump, …
    float StartGameDelay = 1.1f;                // after the last jump
    float StartCelebrationDelay = 4;
    float DelayBetweenPlayerSpawn = .5f; // between players with different final positions

    CLASS(WrapRules, GameRules, PlayerJumpOffCouchDelay, StartGameDelay, StartCelebrationDelay, DelayBetweenPlayerSpawn)
};
