#include "Clip.h"
#include "engine/audio/Samples.h"
#include <array>
#include <cstdio>
#include <deque>
#include <filesystem>
#include <sndfile.h>

namespace {
// Mixes sounds. What goes beyond a loop's end continues at its start.
class Canvas {
public:
    Canvas(size_t loop, bool isWide) : m_Loop(loop), m_IsWide(isWide) { m_Clip.left.resize(loop); }

    void Add(const Track& track, double seconds, float gain, float pan = 0)
    {
        AddTo(m_Clip.left, track, seconds, m_IsWide ? gain * std::min(1.f, 1 - pan) : gain);
        if (m_IsWide)
            AddTo(m_Clip.right, track, seconds, gain * std::min(1.f, 1 + pan));
    }
    void AddRight(const Track& track, double seconds, float gain) { AddTo(m_Clip.right, track, seconds, gain); }

    Clip Take()
    {
        m_Clip.loops = m_Loop > 0;
        if (m_IsWide)
            m_Clip.right.resize(m_Clip.left.size());
        return std::move(m_Clip);
    }

private:
    void AddTo(Track& to, const Track& track, double seconds, float gain)
    {
        const size_t from = seconds * Rate;
        if (to.size() < (m_Loop ? m_Loop : from + track.size()))
            to.resize(m_Loop ? m_Loop : from + track.size());
        for (size_t i = 0; i < track.size(); ++i)
            to[m_Loop ? (from + i) % m_Loop : from + i] += gain * track[i];
    }

    const size_t m_Loop;
    const bool m_IsWide;
    Clip m_Clip;
};

std::vector<Note> NotesOf(const Layer& layer, float shift, float stretch, int softer)
{
    std::vector<Note> notes;
    for (size_t i = 0; i < layer.notes.size(); ++i) {
        const int64_t at = i * layer.every * stretch * Rate;
        for (size_t from = 0; from <= layer.notes[i].size();) {
            const size_t to = std::min(layer.notes[i].find('+', from), layer.notes[i].size());
            const std::string note = layer.notes[i].substr(from, to - from);
            if (note != ".")
                notes.push_back({at, at + int64_t(layer.hold * stretch * Rate),
                                 layer.kind == Layer::Kind::Kit ? Sampler::DrumNumber(note) : NoteNumber(note) + int(shift), 105 - softer});
            from = to + 1;
        }
    }
    return notes;
}

Track Mono(const Stereo& sound)
{
    Track mono(sound.left.size());
    for (size_t i = 0; i < mono.size(); ++i)
        mono[i] = (sound.left[i] + sound.right[i]) / 2;
    return mono;
}

// The levels of layers are relative to each other, in decibels, so each layer begins at full scale.
void ToFullScale(Track& track)
{
    float peak = 1e-6f;
    for (float value : track)
        peak = std::max(peak, std::abs(value));
    for (float& value : track)
        value /= peak;
}

class LayerPainter {
public:
    LayerPainter(const Sound& sound, const Layer& layer, int variant, Sampler& sampler, Chance& chance, Canvas& canvas)
        : m_Sound(sound),
          m_Layer(layer),
          m_Variant(variant),
          m_Vary(sound.variants < 2 ? 0 : std::array{0.f, .9f, -.9f, 1.8f, -1.8f}[variant % 5]),
          m_Sampler(sampler),
          m_Chance(chance),
          m_Canvas(canvas)
    {
    }

    // Returns the sentences if the layer is speech.
    std::vector<Sentence> Paint()
    {
        const float level = FromDecibels(m_Layer.level) * (m_Vary != 0 ? FromDecibels(m_Chance.Range(-1.5f, 1.5f)) : 1);
        if (IsAsLongAsTheLoop()) {
            m_Canvas.Add(Synthetic(0), m_Layer.at, level, m_Sound.wide ? -1 : 0);
            if (m_Sound.wide)
                m_Canvas.AddRight(Synthetic(0), m_Layer.at, level);
            return {};
        }

        const bool isSynthetic = m_Layer.kind == Layer::Kind::Tone || m_Layer.kind == Layer::Kind::Noise;
        std::vector<Sentence> sentences;
        const Track once = isSynthetic ? Track() : Recorded(sentences);
        const float over = (m_Layer.over > 0 ? m_Layer.over * m_Sound.stretch : m_Sound.loop);
        for (int i = 0; i < m_Layer.repeat; ++i) {
            const bool isMany = m_Layer.repeat > 1;
            const float at = isMany ? (i + (m_Layer.evenly ? 0 : m_Chance.Value())) / m_Layer.repeat * over : 0;
            const float shift = m_Layer.spread * m_Chance.Range(-.5f, .5f);
            const float gain = isMany ? level * FromDecibels(m_Chance.Range(m_Layer.evenly ? -2 : -7, 0)) : level;
            m_Canvas.Add(isSynthetic ? Synthetic(shift) : Resample(once, std::pow(2., shift / 12)), m_Layer.at * m_Sound.stretch + at, gain,
                         isMany ? m_Chance.Range(-.8f, .8f) : 0);
        }
        return sentences;
    }

private:
    bool IsAsLongAsTheLoop() const
    {
        return m_Sound.loop > 0 && (m_Layer.kind == Layer::Kind::Tone || m_Layer.kind == Layer::Kind::Noise) && m_Layer.repeat == 1 &&
               m_Layer.time >= m_Sound.loop;
    }

    Track Synthetic(float shift)
    {
        const size_t loopFrames = IsAsLongAsTheLoop() ? std::lround(m_Sound.loop * Rate) : 0;
        Track track = (m_Layer.kind == Layer::Kind::Tone ? MakeTone : MakeNoise)(m_Layer, m_Sound.shift + shift + m_Vary, m_Sound.stretch,
                                                                                 loopFrames, m_Chance);
        ToFullScale(track);
        return track;
    }

    Track Recorded(std::vector<Sentence>& sentences)
    {
        Track track;
        float shift = 0; // pitch shift for layers that cannot play other notes
        if (m_Layer.kind == Layer::Kind::Speech) {
            track = Speak(m_Layer.speaker, m_Layer.texts[m_Variant % m_Layer.texts.size()], &sentences);
            shift = m_Sound.shift + m_Vary / 2;
        } else {
            track =
                Mono(m_Sampler.Play(m_Layer.instrument, NotesOf(m_Layer, m_Sound.shift, m_Sound.stretch, std::abs(m_Vary) * 12), 0, false));
            if (m_Layer.kind == Layer::Kind::Kit)
                shift = m_Sound.shift + m_Vary;
        }
        ToFullScale(track);
        return Resample(track, std::pow(2., shift / 12));
    }

    const Sound& m_Sound;
    const Layer& m_Layer;
    const int m_Variant;
    const float m_Vary; // semitones
    Sampler& m_Sampler;
    Chance& m_Chance;
    Canvas& m_Canvas;
};

// Removes silence at both ends, and most of a breath before a word, because players must hear a sound as soon as they press.
void Trim(Clip& clip)
{
    const bool isSpeech = !clip.sentences.empty();
    constexpr size_t breath = Rate * 6 / 1000;
    float peak = 0;
    for (float value : clip.left)
        peak = std::max(peak, std::abs(value));
    size_t from = 0, to = clip.left.size();
    while (from < to && std::abs(clip.left[from]) < peak * (isSpeech ? .03f : .004f))
        ++from;
    if (isSpeech && from > breath) {
        from -= breath;
        for (size_t i = 0; i < breath; ++i)
            clip.left[from + i] *= i / float(breath);
    }
    while (to > from && std::abs(clip.left[to - 1]) < peak * .002f)
        --to;
    for (Track* track : {&clip.left, &clip.right})
        if (!track->empty()) {
            track->erase(track->begin() + to, track->end());
            track->erase(track->begin(), track->begin() + from);
        }
    for (Sentence& sentence : clip.sentences) {
        sentence.from = std::max(0.f, sentence.from - from / float(Rate));
        sentence.to -= from / float(Rate);
    }
}

void FadeOut(Track& track, size_t frames)
{
    frames = std::min(frames, track.size());
    for (size_t i = 0; i < frames; ++i)
        track[track.size() - 1 - i] *= i / float(frames);
}
}

void RemoveRumble(Track& track, bool loops)
{
    double low = 0;
    const double step = 6.283185307179586 * 25 / Rate;
    for (int pass = loops ? 0 : 1; pass < 2; ++pass)
        for (float& value : track) {
            low += step * (value - low);
            if (pass == 1)
                value -= low;
        }
}

Clip MakeClip(const Sound& sound, int variant, Sampler& sampler)
{
    Chance chance(sound.id + std::to_string(variant));
    Canvas canvas(std::lround(sound.loop * Rate), sound.wide);
    std::vector<Sentence> sentences;
    for (const Layer& layer : sound.layers)
        for (Sentence& sentence : LayerPainter(sound, layer, variant, sampler, chance, canvas).Paint()) {
            sentence.from += layer.at;
            sentence.to += layer.at;
            sentences.push_back(sentence);
        }
    Clip clip = canvas.Take();
    clip.sentences = sentences;
    if (!clip.loops)
        Trim(clip);
    for (Track* track : {&clip.left, &clip.right}) {
        RemoveRumble(*track, clip.loops);
        if (sound.length > 0)
            track->resize(track->empty() ? 0 : std::lround(sound.length * Rate));
        if (!clip.loops)
            FadeOut(*track, sound.length > 0 ? Rate / 40 : Rate / 200);
    }
    SetLoudness(clip, CommonLoudness - LoudnessOf(clip) + sound.level);
    return clip;
}

Loudness Listen(const Clip& clip)
{
    const bool isMono = clip.right.empty();
    Loudness loudness(isMono ? 1 : 2);
    for (size_t i = 0; i < clip.left.size(); ++i) {
        const float frame[2] = {clip.left[i], isMono ? 0 : clip.right[i]};
        loudness.Add(std::span(frame, isMono ? 1 : 2));
    }
    return loudness;
}

// Changes the loudness by `decibels`. Short peaks are limited by a third at most, so a sound with higher peaks stays softer.
void SetLoudness(Clip& clip, float decibels)
{
    const size_t count = clip.left.size();
    const bool isMono = clip.right.empty();
    const auto peakAt = [&](size_t i) { return std::max(std::abs(clip.left[i]), isMono ? 0 : std::abs(clip.right[i])); };
    float peak = 1e-6f;
    for (size_t i = 0; i < count; ++i)
        peak = std::max(peak, peakAt(i));
    const float highest = FromDecibels(HighestPeak), gain = std::min(FromDecibels(decibels), highest / peak * 1.5f);

    // The gain that each sample allows, smoothed over two milliseconds to both sides. In a loop, smoothing continues at the other end.
    const int reach = 96;
    const auto allowedAt = [&](int64_t i) {
        if (clip.loops)
            i = (i + count) % count;
        return i < 0 || i >= int64_t(count) ? 1.f : std::min(1.f, highest / (gain * peakAt(i) + 1e-9f));
    };
    std::vector<float> lowest(count + 2 * reach), smooth(count);
    std::deque<std::pair<int64_t, float>> falling; // a running minimum
    for (int64_t i = -2 * reach; i < int64_t(count) + 2 * reach; ++i) {
        const float allowed = allowedAt(i);
        while (!falling.empty() && falling.back().second >= allowed)
            falling.pop_back();
        falling.push_back({i, allowed});
        if (falling.front().first < i - 2 * reach)
            falling.pop_front();
        if (const int64_t middle = i - reach; middle >= -reach && middle < int64_t(count) + reach)
            lowest[middle + reach] = falling.front().second;
    }
    double sum = 0;
    for (int64_t i = 0; i < int64_t(lowest.size()); ++i) {
        sum += lowest[i];
        if (i >= 2 * reach) {
            if (i - 2 * reach < int64_t(count))
                smooth[i - 2 * reach] = sum / (2 * reach + 1);
            sum -= lowest[i - 2 * reach];
        }
    }
    for (size_t i = 0; i < count; ++i) {
        clip.left[i] *= gain * smooth[i];
        if (!isMono)
            clip.right[i] *= gain * smooth[i];
    }
}

void WriteClip(const Clip& clip, const std::string& path)
{
    const bool isMono = clip.right.empty();
    SF_INFO info{};
    info.samplerate = Rate;
    info.channels = isMono ? 1 : 2;
    info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
    const std::string unfinished = path + ".part";
    SNDFILE* file = sf_open(unfinished.c_str(), SFM_WRITE, &info);
    if (!file)
        throw Mistake(path + " cannot be written");
    double quality = .4;
    sf_command(file, SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
    if (clip.loops)
        sf_set_string(file, SF_STR_COMMENT, engine::LoopComment);
    const int64_t count = clip.left.size(), margin = clip.loops ? engine::LoopMargin : 0;
    std::vector<float> values;
    for (int64_t from = -margin; from < count + margin;) { // libsndfile crashes when it gets a minute at once
        const int64_t to = std::min(from + 4096, count + margin);
        values.clear();
        for (; from < to; ++from) {
            const size_t frame = (from % count + count) % count;
            values.push_back(clip.left[frame]);
            if (!isMono)
                values.push_back(clip.right[frame]);
        }
        sf_write_float(file, values.data(), values.size());
    }
    sf_close(file);
    SF_INFO written{}; // only reading the file again shows whether the disk was full
    sf_close(sf_open(unfinished.c_str(), SFM_READ, &written));
    if (written.frames != count + 2 * margin)
        throw Mistake(path + " cannot be written completely: is the disk full?");
    std::filesystem::rename(unfinished, path);
}

std::string Subtitles(const Clip& clip)
{
    const auto time = [](float seconds) {
        const int all = std::lround(seconds * 1000);
        char text[32];
        std::snprintf(text, sizeof text, "%02d:%02d:%02d,%03d", all / 3600000, all / 60000 % 60, all / 1000 % 60, all % 1000);
        return std::string(text);
    };
    std::string text;
    for (size_t i = 0; i < clip.sentences.size(); ++i)
        text += std::to_string(i + 1) + "\n" + time(clip.sentences[i].from) + " --> " + time(clip.sentences[i].to) + "\n" +
                clip.sentences[i].text + "\n\n";
    return text;
}
