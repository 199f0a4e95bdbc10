#include "Clip.h"
#include "Loudness.h"
#include <map>

namespace {
constexpr int64_t StepFrames = Rate * 15 / 100; // 100 beats per minute, 4 steps per beat: the same for all songs, so that they fit together
constexpr int64_t BarFrames = 16 * StepFrames;

constexpr int Major[7] = {0, 2, 4, 5, 7, 9, 11}, Minor[7] = {0, 2, 3, 5, 7, 8, 10};

// Struck instruments ring until the line's next note. All others hold their notes as written.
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
        size_t sounding = 0; // number of notes that began last, and that '-' holds
        for (int step = 0; step < bars * 16; ++step) {
            const char sign = m_Line.steps[step % m_Line.steps.size()];
            // Random offset, because nobody plays exactly on the beat.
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

// Plays the line twice and keeps the second pass, so that notes that still ring at the end are heard at the beginning.
Stereo PlayLoop(const Song& song, const Line& line, Sampler& sampler)
{
    const int bars = song.chords.size();
    const int64_t loopFrames = bars * BarFrames, blend = Rate / 20;
    const std::vector<Note> notes = LinePlayer(song, line).Notes(2 * bars);
    const Stereo twice = sampler.Play(IsDrum(line.instrument) ? "kit" : line.instrument, notes, 2 * loopFrames, true);
    Stereo once;
    for (auto [from, to] : {std::pair{&twice.left, &once.left}, std::pair{&twice.right, &once.right}}) {
        to->assign(from->begin() + loopFrames, from->end());
        for (int64_t i = 0; i < blend; ++i) { // cross-fades the end into what preceded the start
            const float part = (i + 1) / float(blend);
            float& value = (*to)[loopFrames - blend + i];
            value += part * ((*from)[loopFrames - blend + i] - value);
        }
    }
    return once;
}

// Instruments are recorded at different volumes, so the loudness of each line is set from its velocity and level.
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

// Drums, bass and the first melody are in the centre, the others are panned to both sides.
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

// Mixes one part from its lines.
Clip PlayPart(const Song& song, const Part& part, std::map<std::string, Stereo>& played, Sampler& sampler)
{
    Clip clip;
    clip.loops = true;
    clip.left.resize(song.chords.size() * BarFrames);
    clip.right.resize(clip.left.size());
    for (const Line& line : song.lines)
        if (std::find(part.lines.begin(), part.lines.end(), line.name) != part.lines.end()) {
            Stereo& sound = played[line.name + std::to_string(song.chords.size())]; // kept, because most lines are in several parts
            if (sound.left.empty()) {
                sound = PlayLoop(song, line, sampler);
                RemoveRumble(sound.left, true); // some instruments were recorded with a DC offset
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

// Decibels above the limit for music, by its loudest moment or by its mean, whichever is more. Without the limit for the mean, a song that
// is always full would mask more than one with room between its notes.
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
    // A part with few instruments stays a little softer than the whole band. Otherwise its instruments would get softer when the others
    // join in.
    for (Clip& clip : clips)
        SetLoudness(clip, -std::min(loudest, TooLoud(clip) + 2));
    return clips;
}
