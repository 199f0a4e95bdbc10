#pragma once
#include "game/framework/level/GameRules.h"

// When everybody jumps off the couch before a session, and comes back to be celebrated after it. In seconds.
class WrapRules : public GameRules {
public:
    static constexpr const char* LevelName = "Wrap";
    static Ref<WrapRules> Instance() { return RulesOfLevel<WrapRules>(); }

    std::vector<float> PlayerJumpOffCouchDelay; // before each jump, by their order
    float StartGameDelay = 1.1f;                // after the last one
    float StartCelebrationDelay = 4;
    float DelayBetweenPlayerSpawn = .5f; // between two places

    CLASS(WrapRules, GameRules, PlayerJumpOffCouchDelay, StartGameDelay, StartCelebrationDelay, DelayBetweenPlayerSpawn)
};
