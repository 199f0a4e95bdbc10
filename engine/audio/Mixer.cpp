#include "Mixer.h"
#ifdef __SSE__
#include <xmmintrin.h>
#endif

namespace engine {
namespace {
constexpr float Loudest = .95f;

// Treats denormal numbers as zero while this object exists. Fading echoes end in such tiny numbers, which take many times as long.
class FlushDenormals {
#ifdef __SSE__
public:
    FlushDenormals() : m_Before(_mm_getcsr()) { _mm_setcsr(m_Before | 0x8040); }
    ~FlushDenormals() { _mm_setcsr(m_Before); }

private:
    const unsigned m_Before;
#endif
};
}

void Limiter::Process(Block& sound)
{
    float peak = 0;
    for (int i = 0; i < BlockFrames; ++i)
        peak = std::max({peak, std::abs(sound.left[i]), std::abs(sound.right[i])});
    const float allowed = peak > Loudest ? Loudest / peak : 1;

    // Lower the gain immediately, but take about half a second to raise it again.
    float next = std::min({m_Allowed, allowed, m_Gain + .02f * (1 - m_Gain)});
    if (next > .9999f)
        next = 1; // otherwise the gain would never quite reach 1
    const float step = (next - m_Gain) / BlockFrames;
    for (int i = 0; i < BlockFrames; ++i) {
        const float gain = m_Gain + step * i;
        m_Waiting.left[i] *= gain;
        m_Waiting.right[i] *= gain;
    }
    std::swap(m_Waiting, sound);
    m_Gain = next;
    m_Allowed = allowed;
    m_IsAtRest = peak == 0 && next == 1;
}

void Mixer::Fill(float* stereo, int frames)
{
    const LockGuard hold(lock);
    [[maybe_unused]] const FlushDenormals fast;
    const bool isRecording = recorded.size() + 2 * frames <= recorded.capacity();
    for (int done = 0; done < frames;) {
        if (m_ReadyPosition == BlockFrames)
            MixBlock();
        const int count = std::min(frames - done, BlockFrames - m_ReadyPosition);
        for (int i = 0; i < count; ++i) {
            stereo[2 * (done + i)] = m_Ready.left[m_ReadyPosition + i];
            stereo[2 * (done + i) + 1] = m_Ready.right[m_ReadyPosition + i];
        }
        m_ReadyPosition += count;
        done += count;
    }
    if (isRecording)
        recorded.insert(recorded.end(), stereo, stereo + 2 * frames);
}

void Mixer::DecodeAhead()
{
    std::vector<std::shared_ptr<Stream>> streams; // shared ownership, as their voices may end meanwhile
    {
        const LockGuard hold(lock);
        for (const Voice* voice : voices)
            if (voice->GetStream())
                streams.push_back(voice->GetStream());
    }
    // Decode one piece of each stream in turn, so that no stream waits until the others are full.
    while (!streams.empty())
        std::erase_if(streams, [this](const auto& stream) { return !stream->DecodeNext(lock); });
}

void Mixer::MixBlock()
{
    m_Ready = {};
    for (Voice* voice : voices)
        voice->Mix(m_Ready, m_Clock);
    if (!voices.empty() || !m_Limiter.IsAtRest())
        m_Limiter.Process(m_Ready);
    m_Clock += BlockFrames;
    m_ReadyPosition = 0;
}
}
