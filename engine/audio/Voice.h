#pragma once
#include "Effects.h"
#include "Stream.h"

namespace engine {
// How much of each channel reaches each ear: its own share, and a share of both channels together for placed sounds.
struct Gains {
    float left = 1, right = 1;
    float leftOfBoth = 0, rightOfBoth = 0;
};

// One play of a clip, from its first sample to its last echo. The mixer's; the game touches it only while it holds the mixer's lock.
class Voice {
public:
    static constexpr int64_t Never = std::numeric_limits<int64_t>::max();

    // What the game wants. Times are frames of the mixing clock; those that have passed mean the next block's beginning.
    struct Orders {
        int64_t start = 0, end = Never;
        bool isPaused = false, isStopped = false, loop = false;
        float pitch = 1;
        Gains gains;
        EffectValues effects; // which are on was settled when the voice was made
    };
    Orders orders;

    Voice(std::shared_ptr<const Samples> samples, const EffectValues& effects, double position);

    const std::shared_ptr<Stream>& Rest() const { return m_Rest; }
    bool HasEffects() const { return !m_Effects.empty(); }
    double Position() const { return m_Position; } // in frames of the clip
    bool HasEnded() const { return m_HasEnded; }   // nothing more comes from the clip
    bool IsOver() const { return m_IsOver; }       // and all echoes have died away
    void Mix(Block& sum, int64_t clock);           // adds the block that begins at `clock`

private:
    bool Read(Block& sound, int64_t clock);
    int ReadClip(Block& sound, int from);
    Stretch Around(int64_t frame) const;
    float Value(int64_t frame, int channel) const;
    void Fade(Block& sound, int from, int fadeAt);
    void ListenForEchoes(const Block& sound);
    void Place(const Block& sound, Block& sum);

    const std::shared_ptr<const Samples> m_Samples; // a share: the clip may be unloaded meanwhile
    const std::shared_ptr<Stream> m_Rest;           // of a long sound
    const int64_t m_Frames;
    std::vector<std::unique_ptr<Effect>> m_Effects;
    double m_Position;
    float m_Level = 1; // falls to 0 over a block's length when it pauses or ends, so that nothing clicks
    Gains m_Gains;
    int m_Memory = 0, m_Quiet = 0, m_Ringing = 0; // frames
    bool m_HasStarted = false, m_HasEnded = false, m_IsOver = false;
};
}
