#pragma once
#include "Effects.h"
#include "Stream.h"

namespace engine {
// Gains for the left and the right output. `left` and `right` apply to the channel of the same side. The other two apply to both channels
// mixed to mono, which positional sounds use.
struct Gains {
    float left = 1, right = 1;
    float monoToLeft = 0, monoToRight = 0;
};

// One playback of a clip, from its first sample to its last echo. Used by the mixer: the game must hold the mixer's lock to access it.
class Voice {
public:
    static constexpr int64_t Never = std::numeric_limits<int64_t>::max();

    // What the game requests. Times are in frames of the mixing clock; a time in the past means the start of the next block.
    struct Settings {
        int64_t start = 0, end = Never;
        bool isPaused = false, isStopped = false, loop = false;
        float pitch = 1;
        Gains gains;
        EffectValues effects; // only values can change: which filters are on is fixed when the voice is created
    };
    Settings settings;

    Voice(std::shared_ptr<const Samples> samples, const EffectValues& effects, double position);

    const std::shared_ptr<Stream>& GetStream() const { return m_Stream; }
    bool HasEffects() const { return !m_Effects.empty(); }
    double Position() const { return m_Position; } // in frames of the clip
    bool HasEnded() const { return m_HasEnded; }   // the clip has ended or was stopped; echoes may remain
    bool IsOver() const { return m_IsOver; }       // HasEnded, and all echoes have died away
    void Mix(Block& sum, int64_t clock);           // adds the block that begins at `clock`

private:
    bool Read(Block& sound, int64_t clock);
    int ReadClip(Block& sound, int from);
    FrameRange FindRange(int64_t frame) const;
    float SampleAt(int64_t frame, int channel) const;
    void Fade(Block& sound, int from, int fadeAt);
    void MeasureSilence(const Block& sound);
    void MixInto(const Block& sound, Block& sum);

    const std::shared_ptr<const Samples> m_Samples; // shared, because the clip may be unloaded during playback
    const std::shared_ptr<Stream> m_Stream;         // of a long sound; null for others
    const int64_t m_Frames;
    std::vector<std::unique_ptr<Effect>> m_Effects;
    double m_Position;
    float m_Level = 1; // fades to 0 over the length of a block on pause or end, to avoid clicks
    Gains m_Gains;
    // In frames: the longest silence after which an echo may still follow, the silence so far, and the time since the clip ended.
    int m_LongestDelay = 0, m_SilentFrames = 0, m_EchoFrames = 0;
    bool m_HasStarted = false, m_HasEnded = false, m_IsOver = false;
};
}
