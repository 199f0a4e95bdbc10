#include "Clip.h"
#include "Loudness.h"
#include <map>

namespace {
constexpr int64_t StepFrames = Rate * 15 / 100; // a hundred beats a minute, four steps a beat: all songs fit onto each other
constexpr int64_t BarFrames = 16 * StepFrames;

constexpr int Major[7] = {0, 2, 4, 5, 7, 9, 11}, Minor[7] = {0, 2, 3, 5, 7, 8, 10};

// What is struck rings until the line's next note; all else is held as written.
bool Rings(std::string_view instrument)
{
    for (std::string_view name : {"marimba", "kalimba", "celesta", "glockenspiel", "vibes", "xylophone", "steeldrum", "musicbox", "bells",
                                  "harp", "crystal", "timpani", "taiko"})
        if (instrument == name)
            return true;
    return false;
}

class LinePlayer {
public:
    LinePlayer(const Song& song, const Line& line) : m_Song(song), m_Line(line), m_Chance(song.name + line.name) {}

    std::vector<Note> Notes(int bars)
    {
        const bool isDrum = IsDrum(m_Line.instrument);
        std::vector<Note> notes;
        size_t sounding = 0; // the notes that began last
        for (int step = 0; step < bars * 16; ++step) {
            const char sign = m_Line.steps[step % m_Line.steps.size()];
            // Nobody plays quite on the beat.
            const int64_t at = std::max<int64_t>(0, step * StepFrames + int64_t(m_Chance.Range(-.003f, .005f) * Rate));
            if (sign == '-') {
                for (size_t i = notes.size() - sounding; i < notes.size(); ++i)
                    notes[i].until = (step + 1) * StepFrames - Rate / 100;
                continue;
            }
            if (sign == '.')
                continue;
            if (Rings(m_Line.instrument))
                for (size_t i = notes.size() - sounding; i < notes.size(); ++i)
                    notes[i].until = std::min(at - Rate / 200, notes[i].at + 3 * Rate / 2);
            const int64_t until = Rings(m_Line.instrument) ? at + 3 * Rate / 2 : (step + 1) * StepFrames - Rate / 50;
            const std::vector<int> numbers = isDrum ? std::vector{Sampler::DrumNumber(m_Line.instrument)} : Numbers(sign, step / 16);
            for (int number : numbers)
                notes.push_back({at, until, number, Velocity(step)});
            sounding = numbers.size();
        }
        return notes;
    }

private:
    // The steps of the scale are counted from the chord's root, which lies near the key.
    std::vector<int> Numbers(char sign, int bar) const
    {
        if (m_Line.isMelody && sign != 'c')
            return {m_Song.key + 12 * m_Line.octave + 12 * ((sign - '1') / 7) + (m_Song.isMinor ? Minor : Major)[(sign - '1') % 7]};
        const int root = m_Song.chords[bar % m_Song.chords.size()] - '1';
        const int lowest = m_Song.key + 12 * m_Line.octave - (root > 3 ? 12 : 0);
        const auto number = [&](int step) { return lowest + 12 * (step / 7) + (m_Song.isMinor ? Minor : Major)[step % 7]; };
        if (sign == 'c')
            return {number(root), number(root + 2), number(root + 4)};
        return {number(root + sign - '1')};
    }

    int Velocity(int step)
    {
        const int accent = step % 16 == 0 ? 6 : step % 4 == 0 ? 2 : step % 2 == 0 ? -3 : -9;
        return m_Line.velocity + accent + int(m_Chance.Range(-4, 4));
    }

    const Song& m_Song;
    const Line& m_Line;
    Chance m_Chance;
};

// Plays it twice and keeps the second time, so that what still rings at the end is heard at the beginning.
Stereo PlayRound(const Song& song, const Line& line, Sampler& sampler)
{
    const int bars = song.chords.size();
    const int64_t round = bars * BarFrames, blend = Rate / 20;
    const std::vector<Note> notes = LinePlayer(song, line).Notes(2 * bars);
    const Stereo twice = sampler.Play(IsDrum(line.instrument) ? "kit" : line.instrument, notes, 2 * round, true);
    Stereo once;
    for (auto [from, to] : {std::pair{&twice.left, &once.left}, std::pair{&twice.right, &once.right}}) {
        to->assign(from->begin() + round, from->end());
        for (int64_t i = 0; i < blend; ++i) { // the last moments go over into what preceded the start
            const float part = (i + 1) / float(blend);
            float& value = (*to)[round - blend + i];
            value += part * ((*from)[round - blend + i] - value);
        }
    }
    return once;
}

// Instruments are recorded at all volumes, so each line is brought to one that follows from how hard it is played.
void Balance(Stereo& sound, const Line& line, float pan)
{
    const float wanted = 40 * std::log10(line.velocity / 100.f) + line.level;
    const float gain = FromDecibels(wanted - LoudnessOf({sound.left, sound.right, true, {}}));
    const float left = gain * std::sqrt(1 - pan), right = gain * std::sqrt(1 + pan);
    for (float& value : sound.left)
        value *= left;
    for (float& value : sound.right)
        value *= right;
}

// Drums, bass and the first tune stay in the middle; the others sit to both sides.
float PlaceOnStage(const Song& song, const Line& line)
{
    int others = 0;
    for (const Line& one : song.lines) {
        const bool isInTheMiddle = one.name == "bass" || one.name == "tune" || one.name == "kick" || one.name == "pad";
        if (&one == &line)
            return isInTheMiddle ? 0 : others % 2 ? .6f : -.6f;
        others += !isInTheMiddle;
    }
    return 0;
}

// One part, as loud as its lines are.
Clip PlayPart(const Song& song, const Part& part, std::map<std::string, Stereo>& played, Sampler& sampler)
{
    Clip clip;
    clip.loops = true;
    clip.left.resize(song.chords.size() * BarFrames);
    clip.right.resize(clip.left.size());
    for (const Line& line : song.lines)
        if (std::find(part.lines.begin(), part.lines.end(), line.name) != part.lines.end()) {
            Stereo& sound = played[line.name + std::to_string(song.chords.size())]; // most parts share it
            if (sound.left.empty()) {
                sound = PlayRound(song, line, sampler);
                RemoveRumble(sound.left, true); // some instruments were recorded with an offset
                RemoveRumble(sound.right, true);
                Balance(sound, line, PlaceOnStage(song, line));
            }
            for (size_t i = 0; i < clip.left.size(); ++i) {
                clip.left[i] += sound.left[i];
                clip.right[i] += sound.right[i];
            }
        }
    return clip;
}
}

// How far it is above what music may be: in its loudest moment, and altogether. A song that is full all the time would else cover more
// than one with room between its notes.
static float TooLoud(const Clip& clip)
{
    constexpr float commonMean = -23; // dB
    const Loudness loudness = Listen(clip);
    return std::max(loudness.Decibels() - CommonLoudness, loudness.Mean() - commonMean);
}

std::vector<Clip> MakeSong(const Song& song, Sampler& sampler)
{
    std::map<std::string, Stereo> played;
    std::vector<Clip> clips;
    float loudest = -100;
    for (const Part& part : song.parts) {
        Song asLong = song;
        if (part.bars)
            asLong.chords.resize(part.bars);
        clips.push_back(PlayPart(asLong, part, played, sampler));
        loudest = std::max(loudest, TooLoud(clips.back()));
    }
    // A part with few instruments stays a little softer than the whole band: they must not shrink when the others come in.
    for (Clip& clip : clips)
        SetLoudness(clip, -std::min(loudest, TooLoud(clip) + 2));
    return clips;
}
