#pragma once
#include "game/minigames/jump/RunNJumpAI.h"
#include "TreadmillPlayer.h"

// AI player that scans its lane at several heights. It jumps up to one of the bananas there, or over an obstacle in its way.
class TreadmillAI : public RunNJumpAI {
protected:
    Routine RandomPressActionButton() override;

private:
    enum class EItemType { Nothing, Pickup, Trampoline, Avoid };
    int ChooseLevel() const; // −1: no jump is needed
    EItemType LookAlong(float height) const;
    Routine DoJump(int level);
    Routine Press();

    int levels = 3;
    float lowest = .4f, levelYSeparation = 0;                             // metres above its feet, and from one level to the next
    int levelForDoubleJump = 3;                                           // the lowest level that needs a double jump, counted from 1
    float checkRayLength = 3;                                             // metres
    int scanFrequency = 0;                                                // times per second; 0: in every frame
    RandomSpan jumpRandomDelay{0, .25f}, doubleJumpRandomDelay{.3f, .6f}; // seconds
    float singleJumpDelay = .3f;
    std::vector<std::string> pickupTags{"Collectible"}, avoidTags{"TreadmillObstacle"};

    CLASS(TreadmillAI, RunNJumpAI, levels, lowest, levelYSeparation, levelForDoubleJump, checkRayLength, scanFrequency, jumpRandomDelay,
          doubleJumpRandomDelay, singleJumpDelay, pickupTags, avoidTags)
};
