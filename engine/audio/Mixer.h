#pragma once
#include "engine/core/Lock.h"
#include "Voice.h"

namespace engine {
// Keeps the sum of all voices below full scale. Looks one block ahead, so that the volume is already down when a loud part begins.
class Limiter {
public:
    void Process(Block& sound);                  // replaces `sound` by the previous block, limited
    bool IsAtRest() const { return m_IsAtRest; } // silent input would give silent output

private:
    Block m_Waiting;
    // For `m_Waiting`, the block that is heard next: the highest gain that keeps it below the limit, and the gain at its start.
    float m_Allowed = 1, m_Gain = 1;
    bool m_IsAtRest = true;
};

// Mixes the voices. One thread calls Fill, the game's thread changes the voices between these calls; both hold the lock while they do so.
// Fill never allocates.
class Mixer {
public:
    Lock lock;
    std::vector<Voice*> voices;  // access only under the lock
    std::vector<float> recorded; // the output since this was last emptied; never grows beyond its capacity

    void Fill(float* stereo, int frames); // writes the next frames, left and right interleaved
    void DecodeAhead();                   // decodes what long sounds need next: call it before each Fill, or repeatedly on a third thread
    int64_t Clock() const { return m_Clock; } // start of the next block, in frames; call only under the lock

private:
    void MixBlock();

    Block m_Ready; // the mixed block that Fill is copying out
    int m_ReadyPosition = BlockFrames;
    int64_t m_Clock = 0;
    Limiter m_Limiter;
};
}
