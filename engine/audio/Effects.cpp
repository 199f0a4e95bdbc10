#include "Effects.h"

namespace engine {
namespace {
constexpr float FramesPerMs = MixRate / 1000.f;

float FromDecibels(float decibels) { return std::pow(10.f, decibels / 20); }

// The recent past of a voice's sound. Write a whole block before reading, unless the delay is longer than a block.
class DelayLine {
public:
    explicit DelayLine(float longest) : m_Values(std::bit_ceil<size_t>(std::max(0.f, longest) + 2 * BlockFrames)) {}

    int Longest() const { return m_Values.size() - 2 * BlockFrames; }
    void Write(const float* block)
    {
        for (int i = 0; i < BlockFrames; ++i)
            At(i) = block[i];
    }
    float& At(int frame) { return m_Values[(m_Now + frame) & (m_Values.size() - 1)]; }
    // The value `back` frames earlier, interpolated between two frames.
    float At(int frame, float back)
    {
        const int whole = back;
        const float later = At(frame - whole), part = back - whole;
        return later + part * (At(frame - whole - 1) - later);
    }
    void NextBlock() { m_Now += BlockFrames; }

private:
    std::vector<float> m_Values;
    size_t m_Now = 0;
};

// A low-pass or high-pass filter with 12 dB per octave; both use the same circuit. It moves to new settings gradually, to avoid clicks.
class CutoffFilter : public Effect {
public:
    CutoffFilter(bool isHighPass, int channels) : m_IsHighPass(isHighPass), m_Channels(channels) {}

    void Process(Block& sound, const EffectValues& values) override
    {
        if (m_IsHighPass ? !values.highPass : !values.lowPass)
            return;
        const float wanted = std::clamp(m_IsHighPass ? values.highPass->cutoffFrequency : values.lowPass->cutoffFrequency, 10.f, 22000.f);
        const float resonance = m_IsHighPass ? values.highPass->highpassResonanceQ : values.lowPass->lowpassResonanceQ;
        m_Frequency = m_Frequency > 0 ? m_Frequency + .4f * (wanted - m_Frequency) : wanted;

        const float g = std::tan(3.14159265f * m_Frequency / MixRate);
        const float damping = 1.41421356f / std::clamp(resonance, .1f, 10.f);
        const float a1 = 1 / (1 + g * (g + damping)), a2 = g * a1, a3 = g * a2;
        for (int channel = 0; channel < m_Channels; ++channel) {
            float* values = channel ? sound.right : sound.left;
            float one = m_One[channel], two = m_Two[channel];
            for (int i = 0; i < BlockFrames; ++i) {
                const float difference = values[i] - two;
                const float band = a1 * one + a2 * difference;
                const float low = two + a2 * one + a3 * difference;
                one = 2 * band - one;
                two = 2 * low - two;
                values[i] = m_IsHighPass ? values[i] - damping * band - low : low;
            }
            m_One[channel] = one;
            m_Two[channel] = two;
        }
    }

private:
    const bool m_IsHighPass;
    const int m_Channels;
    float m_Frequency = 0;
    float m_One[2] = {}, m_Two[2] = {};
};

class Chorus : public Effect {
public:
    Chorus(const ChorusValues& values, int channels) : m_Past(channels, DelayLine(Delay(values) * 2)) {}

    int LongestDelay() const override { return m_Past[0].Longest(); }

    void Process(Block& sound, const EffectValues& values) override
    {
        if (!values.chorus)
            return;
        const ChorusValues& chorus = *values.chorus;
        const float delay = std::min(Delay(chorus), m_Past[0].Longest() / 2.f), swing = delay * std::clamp(chorus.depth, 0.f, 1.f);
        const float turn = 6.2831853f * std::clamp(chorus.rate, 0.f, 20.f) * BlockFrames / MixRate;
        const float levels[3] = {chorus.wetMix1, chorus.wetMix2, chorus.wetMix3};

        for (size_t channel = 0; channel < m_Past.size(); ++channel) {
            float* values = channel ? sound.right : sound.left;
            DelayLine& past = m_Past[channel];
            past.Write(values);
            for (int i = 0; i < BlockFrames; ++i)
                values[i] *= chorus.dryMix;
            for (int tap = 0; tap < 3; ++tap) {
                if (levels[tap] == 0)
                    continue;
                const float angle = m_Angle - tap * 1.5707963f;
                const float from = delay + swing * std::sin(angle), to = delay + swing * std::sin(angle + turn);
                const int whole = std::min(from, to);
                for (int i = 0; i < BlockFrames; ++i)
                    values[i] += levels[tap] * past.At(i - whole, from - whole + (to - from) * i / BlockFrames);
            }
            past.NextBlock();
        }
        m_Angle = std::fmod(m_Angle + turn, 6.2831853f);
    }

private:
    static float Delay(const ChorusValues& values) { return std::clamp(values.delay, .1f, 100.f) * FramesPerMs; }

    std::vector<DelayLine> m_Past;
    float m_Angle = 0;
};

class Distortion : public Effect {
public:
    explicit Distortion(int channels) : m_Channels(channels) {}

    void Process(Block& sound, const EffectValues& values) override
    {
        if (!values.distortion)
            return;
        const float level = std::clamp(values.distortion->distortionLevel, 0.f, .99f), bend = 2 * level / (1 - level);
        for (int channel = 0; channel < m_Channels; ++channel) {
            float* values = channel ? sound.right : sound.left;
            for (int i = 0; i < BlockFrames; ++i)
                values[i] *= (1 + bend) / (1 + bend * std::abs(values[i]));
        }
    }

private:
    const int m_Channels;
};

class Echo : public Effect {
public:
    Echo(const EchoValues& values, int channels) : m_Past(channels, DelayLine(Delay(values))) {}

    int LongestDelay() const override { return m_Past[0].Longest(); }

    void Process(Block& sound, const EffectValues& values) override
    {
        if (!values.echo)
            return;
        const EchoValues& echo = *values.echo;
        const int delay = std::min<int>(Delay(echo), m_Past[0].Longest());
        const float decay = std::clamp(echo.decayRatio, 0.f, 1.f);
        for (size_t channel = 0; channel < m_Past.size(); ++channel) {
            float* values = channel ? sound.right : sound.left;
            DelayLine& past = m_Past[channel];
            for (int i = 0; i < BlockFrames; ++i) { // `before` is from an earlier block, because a delay is longer than a block
                const float before = past.At(i - delay);
                past.At(i) = values[i] + decay * before;
                values[i] = echo.dryMix * values[i] + echo.wetMix * before;
            }
            past.NextBlock();
        }
    }

private:
    static float Delay(const EchoValues& values) { return std::round(std::clamp(values.delay, 10.f, 5000.f) * FramesPerMs); }

    std::vector<DelayLine> m_Past;
};

// An all-pass filter: spreads a short sound over time, all frequencies equally.
class AllPass {
public:
    explicit AllPass(int delay) : m_Past(delay) {}

    float operator()(float in)
    {
        float& past = m_Past[m_At];
        m_At = m_At + 1 == m_Past.size() ? 0 : m_At + 1;
        const float out = past - .6f * in;
        past = in + .6f * out;
        return out;
    }

private:
    std::vector<float> m_Past;
    size_t m_At = 0;
};

// The reverberation of a room: eight delay lines that feed each other, each attenuated so that all fall by 60 dB within the decay time.
class Reverb : public Effect {
public:
    explicit Reverb(int channels) : m_Channels(channels), m_Input(.1f * MixRate)
    {
        for (int length : Lengths)
            m_Lines.emplace_back(length);
    }

    int LongestDelay() const override { return m_Input.Longest() + Lengths[7]; }

    void Process(Block& sound, const EffectValues& values) override
    {
        if (!values.reverb)
            return;
        const ReverbValues& reverb = *values.reverb;
        if (reverb.decayTime != m_DecayTime || reverb.decayHFRatio != m_HighRatio)
            SetDecay(reverb.decayTime, reverb.decayHFRatio);
        const float dry = FromDecibels(reverb.dryLevel / 100);
        const float wet = FromDecibels((reverb.room + reverb.reverbLevel) / 100) * m_Gain;
        const int delay = std::clamp(reverb.reverbDelay, 0.f, .1f) * MixRate;

        const bool isStereo = m_Channels == 2;
        for (int i = 0; i < BlockFrames; ++i) {
            m_Input.At(i) = isStereo ? (sound.left[i] + sound.right[i]) / 2 : sound.left[i];
            float in = m_Input.At(i - delay);
            for (AllPass& allPass : m_AllPasses)
                in = allPass(in);

            float lines[8], left = 0, right = 0;
            for (int line = 0; line < 8; ++line) {
                const float value = m_Lines[line].At(i - Lengths[line]) * m_Feedback[line];
                m_Soft[line] = value + m_Damping[line] * (m_Soft[line] - value);
                lines[line] = m_Soft[line];
            }
            for (int line = 0; line < 8; line += 2) {
                left += line & 2 ? -lines[line] : lines[line];
                right += line & 2 ? -lines[line + 1] : lines[line + 1];
            }
            MixLines(lines);
            for (int line = 0; line < 8; ++line)
                m_Lines[line].At(i) = lines[line] + in;

            if (isStereo) {
                sound.left[i] = dry * sound.left[i] + wet * 1.41421356f * left;
                sound.right[i] = dry * sound.right[i] + wet * 1.41421356f * right;
            } else
                sound.left[i] = dry * sound.left[i] + wet * (left + right);
        }
        m_Input.NextBlock();
        for (DelayLine& line : m_Lines)
            line.NextBlock();
    }

private:
    static constexpr int Lengths[8] = {1433, 1601, 1867, 2053, 2251, 2399, 2617, 2797}; // frames, without common factors

    // Mixes every line into every other one, without losing or adding energy.
    static void MixLines(float (&lines)[8])
    {
        for (int apart = 1; apart < 8; apart *= 2)
            for (int line = 0; line < 8; ++line)
                if (!(line & apart)) {
                    const float one = lines[line], other = lines[line + apart];
                    lines[line] = one + other;
                    lines[line + apart] = one - other;
                }
        for (float& line : lines)
            line *= .35355339f;
    }

    void SetDecay(float seconds, float highRatio)
    {
        m_DecayTime = seconds;
        m_HighRatio = highRatio;
        seconds = std::clamp(seconds, .1f, 20.f);
        highRatio = std::clamp(highRatio, .1f, 1.f);
        float kept = 0;
        for (int line = 0; line < 8; ++line) {
            const float trips = seconds * MixRate / Lengths[line];
            m_Feedback[line] = FromDecibels(-60 / trips);
            kept += m_Feedback[line] * m_Feedback[line] / 8;
            // High frequencies decay faster: a low-pass filter adds the loss at 5 kHz that m_Feedback does not cover.
            const float high = FromDecibels(-60 / trips * (1 / highRatio - 1)), square = high * high;
            const float a = 1 - square, b = 1 - square * std::cos(6.2831853f * 5000 / MixRate);
            m_Damping[line] = a > 1e-5f ? (b - std::sqrt(b * b - a * a)) / a : 0;
        }
        m_Gain = std::sqrt((1 - kept) / kept / 8); // keeps the output as loud as the input, whatever the decay time
    }

    const int m_Channels;
    DelayLine m_Input;
    AllPass m_AllPasses[4] = {AllPass(149), AllPass(211), AllPass(347), AllPass(557)};
    std::vector<DelayLine> m_Lines;
    float m_Feedback[8] = {}, m_Damping[8] = {}, m_Soft[8] = {};
    float m_DecayTime = 0, m_HighRatio = 0, m_Gain = 0;
};
}

std::vector<std::unique_ptr<Effect>> MakeEffects(const EffectValues& values, int channels)
{
    std::vector<std::unique_ptr<Effect>> effects;
    if (values.lowPass)
        effects.push_back(std::make_unique<CutoffFilter>(false, channels));
    if (values.highPass)
        effects.push_back(std::make_unique<CutoffFilter>(true, channels));
    if (values.chorus)
        effects.push_back(std::make_unique<Chorus>(*values.chorus, channels));
    if (values.distortion)
        effects.push_back(std::make_unique<Distortion>(channels));
    if (values.echo)
        effects.push_back(std::make_unique<Echo>(*values.echo, channels));
    if (values.reverb)
        effects.push_back(std::make_unique<Reverb>(channels));
    return effects;
}
}
