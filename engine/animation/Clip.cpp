#include "Clip.h"
#include "engine/data/Track.h"

namespace engine {
constexpr double AtTheEnd = std::numeric_limits<double>::max();

AnimationClip::~AnimationClip() { delete m_Mirrored; }

// Reads a value as numbers: a colour and yes or no are numbers too. Returns nothing if it is a name, such as that of an image.
static std::optional<std::vector<float>> ReadValue(std::string_view target, std::span<const std::string_view> words)
{
    if (words.size() == 1) {
        if (words[0] == "yes" || words[0] == "no")
            return std::vector<float>{words[0] == "yes" ? 1.f : 0.f};
        if (target.ends_with("olor"))
            if (const auto color = Color::Parse(words[0]))
                return std::vector<float>{color->r, color->g, color->b, color->a};
    }
    std::vector<float> numbers;
    for (std::string_view word : words) {
        const auto number = ParseNumber(word);
        if (!number)
            return {};
        numbers.push_back(*number);
    }
    return numbers;
}

static AnimationClip::Track ReadValueTrack(std::string_view key, std::string_view text, bool loops)
{
    AnimationClip::Track track;
    track.target = key;
    float time = 0;
    std::vector<float> value;
    for (const TrackKey& read : ReadTrack(text)) {
        time += read.seconds;
        if (!read.value.empty()) {
            const auto numbers = ReadValue(key, read.value);
            if (!numbers && !track.curves.empty() && track.names.empty()) {
                const auto wrong = std::find_if_not(read.value.begin(), read.value.end(), ParseNumber);
                throw Error("'" + std::string(*wrong) + "' is not a number");
            }
            if (!numbers || !track.names.empty()) {
                value = {static_cast<float>(track.names.size())};
                track.names.emplace_back(read.value[0].data(), read.value.back().data() + read.value.back().size());
            } else
                value = *numbers;
        }
        if (value.empty() || value.size() > 4 || (!track.curves.empty() && value.size() != track.curves.size()))
            throw Error("all keys need equally many numbers, from one to four");
        if (track.curves.empty()) {
            track.startsFromNow = time > 0 && !loops;
            track.curves.resize(value.size());
        }
        for (size_t i = 0; i < value.size(); ++i)
            track.curves[i].keys.push_back({time, value[i], 0, 0, track.names.empty() ? read.ease : Ease::Step});
    }
    for (ValueCurve& curve : track.curves) {
        if (loops && curve.keys.front().time > 0) // a loop starts from its own last value
            curve.keys.insert(curve.keys.begin(), {0, curve.keys.back().value});
        curve.SmoothSlopes();
    }
    return track;
}

void AnimationClip::ReadCalls(double time, std::string_view text)
{
    for (size_t at = 0; at <= text.size();) {
        const size_t end = std::min(text.find(',', at), text.size());
        const auto words = SplitWords(text.substr(at, end - at));
        if (words.empty())
            throw Error("the name of a method to call is missing");
        const std::string_view last = words.back();
        events.push_back(
            {time, std::string(words[0]), words.size() > 1 ? std::string(words[1].data(), last.data() + last.size()) : std::string()});
        at = end + 1;
    }
}

void AnimationClip::Read(const PoseLibrary& library, std::string_view key, std::string_view text)
{
    if (key == "pose")
        poses = PoseTrack::Read(library, text, loops);
    else if (key == "end")
        ReadCalls(AtTheEnd, text);
    else if (const auto time = ParseNumber(key))
        ReadCalls(*time, text);
    else
        tracks.push_back(ReadValueTrack(key, text, loops));
}

void AnimationClip::Finish()
{
    length = poses.Length();
    for (const Track& track : tracks)
        length = std::max<double>(length, track.EndTime());
    for (const Event& event : events)
        if (event.time != AtTheEnd)
            length = std::max(length, event.time);
    for (Event& event : events)
        event.time = std::min(event.time, length);
    std::stable_sort(events.begin(), events.end(), [](const Event& a, const Event& b) { return a.time < b.time; });
    if (loops && length <= 0) {
        loops = false; // it would repeat forever within one frame
        throw Error("a loop must take time: give its keys times");
    }
}

Ref<AnimationClip> AnimationClip::Mirrored()
{
    if (!m_Mirrored) {
        m_Mirrored = new AnimationClip;
        m_Mirrored->name = "~" + name;
        m_Mirrored->isFromFile = isFromFile;
        m_Mirrored->loops = loops;
        m_Mirrored->length = length;
        m_Mirrored->poses = poses.IsEmpty() ? poses : poses.Mirrored();
        m_Mirrored->tracks = tracks;
        m_Mirrored->events = events;
    }
    return m_Mirrored;
}
}
