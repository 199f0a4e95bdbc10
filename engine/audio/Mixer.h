#pragma once
#include "engine/core/Lock.h"
#include "Voice.h"

namespace engine {
// Keeps the sum of all voices below full scale. Looks a block ahead, so the volume is down before the loud part comes.
class Limiter {
public:
    void Process(Block& sound);                  // gives back the block before
    bool IsAtRest() const { return m_IsAtRest; } // silence would come out as silence

private:
    Block m_Waiting;
    float m_Allowed = 1, m_Gain = 1; // for the waiting block as a whole; at its beginning
    bool m_IsAtRest = true;
};

// Adds up the voices. One thread fills, the game's thread changes voices in between; both hold the lock while they do.
// Never allocates while it fills.
class Mixer {
public:
    Lock lock;
    std::vector<Voice*> voices;  // under the lock
    std::vector<float> recorded; // what was filled since it was last emptied, as much as its capacity holds

    void Fill(float* stereo, int frames);     // the next so many frames, left and right by turns
    void Unpack();                            // what long sounds will need next; before each filling, or all the time on a third thread
    int64_t Clock() const { return m_Clock; } // where the next block begins, in frames; under the lock

private:
    void MixBlock();

    Block m_Ready; // the block that is being handed out
    int m_HandedOut = BlockFrames;
    int64_t m_Clock = 0;
    Limiter m_Limiter;
};
}
