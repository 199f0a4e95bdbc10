#include "Voice.h"

namespace engine {
namespace {
constexpr float Inaudible = 1e-5f;
constexpr int LongestEcho = 20 * MixRate; // an echo that does not decay would sound for ever

// Smooths volumes, which change only once a frame: each block covers 40 % of the remaining difference.
float Smooth(float from, float to) { return std::abs(to - from) < 1e-4f ? to : from + .4f * (to - from); }

// Interpolates between `b` and `c`, on a curve through all four values.
float Interpolate(float a, float b, float c, float d, float t)
{
    return b + .5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
}

constexpr float Unit = 1 / Samples::FullScale;

template<int channels>
void Resample(const int16_t* values, float position, float speed, float* to, int count)
{
    for (int i = 0; i < count; ++i) {
        const float place = position + i * speed;
        const int frame = place;
        const int16_t* at = values + frame * channels;
        to[i] = Unit * Interpolate(at[-channels], at[0], at[channels], at[2 * channels], place - frame);
    }
}

void AddRamp(const float* sound, float* sum, float from, float to)
{
    if (from == 0 && to == 0)
        return;
    const float step = (to - from) / BlockFrames;
    for (int i = 0; i < BlockFrames; ++i)
        sum[i] += sound[i] * (from + step * i);
}
}

Voice::Voice(std::shared_ptr<const Samples> samples, const EffectValues& effects, double position)
    : m_Samples(std::move(samples)),
      m_Stream(m_Samples->IsWhole() ? nullptr : std::make_shared<Stream>(*m_Samples, position)),
      m_Frames(m_Samples->IsWhole() ? m_Samples->Frames() : m_Samples->framesInFile),
      m_Effects(MakeEffects(effects, m_Samples->channels)),
      m_Position(position),
      m_Level(position > 0 ? 0 : 1)
{
    for (const auto& effect : m_Effects)
        m_LongestDelay += effect->LongestDelay();
    m_SilentFrames = m_LongestDelay + 1;
}

void Voice::Mix(Block& sum, int64_t clock)
{
    Block sound;
    const bool isSounding = Read(sound, clock);
    if (isSounding)
        m_SilentFrames = 0;
    if (isSounding || m_SilentFrames <= m_LongestDelay) {
        for (const auto& effect : m_Effects)
            effect->Process(sound, settings.effects);
        MixInto(sound, sum);
        if (!isSounding)
            MeasureSilence(sound);
    }
    m_IsOver = m_HasEnded && (m_SilentFrames > m_LongestDelay || m_EchoFrames > LongestEcho + MixRate / 10);
}

// Reads the clip's sound for this block. Returns false if there is none.
bool Voice::Read(Block& sound, int64_t clock)
{
    if (m_HasEnded)
        return false;
    const int64_t end = std::max(settings.end, clock);
    int from = 0;
    if (!m_HasStarted) {
        const int64_t start = std::max(settings.start, clock);
        if (settings.isStopped || (end <= start && end < clock + BlockFrames)) { // don't start a sound only to fade it out
            m_HasEnded = true;
            return false;
        }
        if (settings.isPaused || start >= clock + BlockFrames)
            return false;
        from = start - clock;
        m_HasStarted = true;
        m_Gains = settings.gains;
    }

    const int fadeAt = settings.isPaused || settings.isStopped ? from : std::clamp<int64_t>(end - clock, from, BlockFrames);
    if (m_Level == 0 && fadeAt == from) {
        m_HasEnded = settings.isStopped || end <= clock;
        return false;
    }
    const int until = ReadClip(sound, from);
    Fade(sound, from, fadeAt);
    m_HasEnded = until < BlockFrames || (!settings.loop && m_Position >= m_Frames) ||
                 (m_Level == 0 && (settings.isStopped || end < clock + BlockFrames));
    return true;
}

// Returns the frame within the block at which the clip ends, or the block's length.
int Voice::ReadClip(Block& sound, int from)
{
    const int channels = m_Samples->channels;
    const double speed = std::max(0.f, settings.pitch) * (m_Samples->rate / static_cast<double>(MixRate));
    for (int i = from; i < BlockFrames;) {
        if (m_Position >= m_Frames) {
            if (!settings.loop || m_Frames == 0)
                return i;
            m_Position = std::fmod(m_Position, m_Frames);
        }
        const int64_t frame = m_Position;
        const int room = BlockFrames - i;
        const FrameRange near = FindRange(frame);
        if (!near.values) { // not loaded in time: stay silent, but keep the timing
            m_Position += room * speed;
            break;
        }
        const int16_t* values = near.values + (frame - near.from) * channels;
        if (speed == 1 && frame == m_Position) { // the usual case: original pitch and sample rate
            const int count = std::min<int64_t>(room, near.to - frame);
            if (channels == 1)
                for (int k = 0; k < count; ++k)
                    sound.left[i + k] = Unit * values[k];
            else
                for (int k = 0; k < count; ++k) {
                    sound.left[i + k] = Unit * values[2 * k];
                    sound.right[i + k] = Unit * values[2 * k + 1];
                }
            i += count;
            m_Position += count;
            continue;
        }

        if (frame > near.from && frame + 3 < near.to) { // other pitches and rates, if the range contains all neighbouring frames
            const double left = near.to - 3 - m_Position;
            const int count = speed * room < left ? room : std::max<int>(1, left / speed);
            const float part = m_Position - frame;
            if (channels == 1)
                Resample<1>(values, part, speed, sound.left + i, count);
            else {
                Resample<2>(values, part, speed, sound.left + i, count);
                Resample<2>(values + 1, part, speed, sound.right + i, count);
            }
            i += count;
            m_Position += count * speed;
            continue;
        }
        for (int channel = 0; channel < channels; ++channel)
            (channel ? sound.right : sound.left)[i] =
                Interpolate(SampleAt(frame - 1, channel), SampleAt(frame, channel), SampleAt(frame + 1, channel),
                            SampleAt(frame + 2, channel), m_Position - frame);
        m_Position += speed;
        ++i;
    }
    if (m_Stream)
        m_Stream->SetPosition(m_Position);
    return BlockFrames;
}

FrameRange Voice::FindRange(int64_t frame) const
{
    return m_Stream && frame >= m_Samples->Frames() ? m_Stream->FindRange(frame)
                                                    : FrameRange{m_Samples->values.data(), 0, m_Samples->Frames()};
}

// The value of a frame, which may also be before the clip's start or after its end.
float Voice::SampleAt(int64_t frame, int channel) const
{
    if (settings.loop)
        frame = (frame + m_Frames) % m_Frames;
    if (frame < 0 || frame >= m_Frames)
        return 0;
    const FrameRange near = FindRange(frame);
    return near.values ? Unit * near.values[(frame - near.from) * m_Samples->channels + channel] : 0;
}

// Fades the sound in up to the frame `fadeAt`, and out from there on.
void Voice::Fade(Block& sound, int from, int fadeAt)
{
    if (m_Level == 1 && fadeAt == BlockFrames)
        return;
    constexpr float step = 1.f / BlockFrames;
    for (int i = from; i < BlockFrames; ++i) {
        m_Level = i < fadeAt ? std::min(1.f, m_Level + step) : std::max(0.f, m_Level - step);
        sound.left[i] *= m_Level;
        sound.right[i] *= m_Level;
    }
}

void Voice::MeasureSilence(const Block& sound)
{
    float loudest = 0;
    for (int i = 0; i < BlockFrames; ++i)
        loudest = std::max({loudest, std::abs(sound.left[i]), std::abs(sound.right[i])});
    m_SilentFrames = loudest < Inaudible ? m_SilentFrames + BlockFrames : 0;
    m_EchoFrames = m_HasEnded ? m_EchoFrames + BlockFrames : 0;
}

void Voice::MixInto(const Block& sound, Block& sum)
{
    const Gains wanted = m_EchoFrames > LongestEcho ? Gains{0, 0, 0, 0} : settings.gains;
    const Gains next{Smooth(m_Gains.left, wanted.left), Smooth(m_Gains.right, wanted.right), Smooth(m_Gains.monoToLeft, wanted.monoToLeft),
                     Smooth(m_Gains.monoToRight, wanted.monoToRight)};
    if (m_Samples->channels == 1) {
        AddRamp(sound.left, sum.left, m_Gains.left + m_Gains.monoToLeft, next.left + next.monoToLeft);
        AddRamp(sound.left, sum.right, m_Gains.right + m_Gains.monoToRight, next.right + next.monoToRight);
    } else {
        AddRamp(sound.left, sum.left, m_Gains.left + m_Gains.monoToLeft / 2, next.left + next.monoToLeft / 2);
        AddRamp(sound.right, sum.left, m_Gains.monoToLeft / 2, next.monoToLeft / 2);
        AddRamp(sound.right, sum.right, m_Gains.right + m_Gains.monoToRight / 2, next.right + next.monoToRight / 2);
        AddRamp(sound.left, sum.right, m_Gains.monoToRight / 2, next.monoToRight / 2);
    }
    m_Gains = next;
}
}
