#include "Pose.h"
#include "engine/data/Track.h"

namespace engine {
Pose Pose::Mirrored(const Skeleton& skeleton) const
{
    const size_t count = skeleton.bones.size();
    Pose result = *this;
    result.bones = 0;
    for (size_t i = 0; i < count; ++i) {
        const size_t other = skeleton.bones[i].opposite;
        result.values[other] = values[i];
        result.values[count + other] = -values[count + i];
        result.values[2 * count + other] = -values[2 * count + i];
        result.bones |= (bones >> i & 1) << other;
    }
    result.values[3 * count] = -values[3 * count];
    return result;
}

void PoseLibrary::Add(std::string name, std::string text)
{
    if (m_Skeleton && !m_Skeleton->FindAll(name).empty())
        throw Error("'" + name + "' is the name of a bone: give the pose another name");
    if (!m_Entries.emplace(std::move(name), Entry{std::move(text)}).second)
        throw Error("another pose has the same name");
}

const Pose* PoseLibrary::Find(std::string_view name) const
{
    const auto found = m_Entries.find(name);
    if (found == m_Entries.end())
        return nullptr;
    const Entry& entry = found->second;
    if (entry.isBeingRead)
        throw Error("the pose '" + found->first + "' contains itself");
    if (!entry.pose) {
        entry.isBeingRead = true;
        try {
            entry.pose = Read(SplitWords(entry.text));
        } catch (...) {
            entry.isBeingRead = false;
            throw;
        }
        entry.isBeingRead = false;
    }
    return &*entry.pose;
}

// Later words win: a pose overrides what earlier words set for the bones that it contains.
Pose PoseLibrary::Read(std::span<const std::string_view> words) const
{
    const Skeleton& skeleton = *m_Skeleton;
    const size_t count = skeleton.bones.size();
    Pose result;
    result.values.resize(Pose::ValueCount(skeleton));
    float* const shift = &result.values[3 * count];
    float& air = result.values[3 * count + 3];

    for (size_t at = 0; at < words.size();) {
        const std::string_view word = words[at++];
        std::vector<float> numbers;
        while (at < words.size() && ParseNumber(words[at]))
            numbers.push_back(*ParseNumber(words[at++]));
        const auto expect = [&, name = word](size_t least, size_t most) {
            if (numbers.size() < least || numbers.size() > most)
                throw Error(Format("'{0}' takes {1} to {2} numbers", name, least, most));
            numbers.resize(3);
        };

        if (word == "air") {
            expect(0, 0);
            air = 1;
        } else if (word == "lift") {
            expect(1, 1);
            shift[1] = numbers[0];
        } else if (word == "shift") {
            expect(3, 3);
            std::copy(numbers.begin(), numbers.end(), shift);
        } else if (const std::vector<int> bones = skeleton.FindAll(word); !bones.empty()) {
            expect(1, 3); // forward, out, turn
            for (int bone : bones) {
                const auto& [forward, side] = std::pair(skeleton.bones[bone].forward, skeleton.bones[bone].side);
                result.values[bone] = numbers[0] * forward;
                result.values[count + bone] = numbers[2] * (side < 0 ? -1 : 1);
                result.values[2 * count + bone] = numbers[1] * (side > 0 ? 1 : -1); // the trunk rotates the other way to lean to the right
                result.bones |= uint64_t(1) << bone;
            }
        } else if (const bool isMirrored = word.starts_with('~'); const Pose* named = Find(word.substr(isMirrored))) {
            expect(0, 0);
            const Pose mirrored = isMirrored ? named->Mirrored(skeleton) : Pose();
            const Pose& pose = isMirrored ? mirrored : *named;
            for (size_t bone = 0; bone < count; ++bone)
                if (pose.bones >> bone & 1)
                    for (size_t axis = 0; axis < 3; ++axis)
                        result.values[axis * count + bone] = pose.values[axis * count + bone];
            result.bones |= pose.bones;
            for (int i = 0; i < 3; ++i)
                if (pose.values[3 * count + i] != 0)
                    shift[i] = pose.values[3 * count + i];
            air = std::max(air, pose.values[3 * count + 3]);
        } else
            throw Error("there is no pose or bone '" + std::string(word) + "'");
    }
    return result;
}

PoseTrack PoseTrack::Read(const PoseLibrary& library, std::string_view text, bool& loops)
{
    PoseTrack track;
    track.m_Skeleton = library.GetSkeleton();
    if (!track.m_Skeleton)
        throw Error("poses need a skeleton: begin the file with `skeleton: NAME`");
    if (track.m_Skeleton->bones.size() > 64)
        throw Error("the skeleton has more than 64 bones");

    float cycle = 0;
    if (const auto words = SplitWords(text); words.size() > 2 && words[0] == "cycle") {
        cycle = ParseNumber(words[1]).value_or(0);
        if (cycle <= 0)
            throw Error("'cycle' needs its length in seconds first, as in `cycle .8 contact, passing`");
        text.remove_prefix(words[1].data() + words[1].size() - text.data());
    }
    float time = 0;
    for (const TrackKey& key : ReadTrack(text)) {
        time += key.seconds;
        track.m_Keys.push_back({time, key.ease, key.value.empty() ? track.m_Keys.back().pose : library.Read(key.value), {}});
        track.m_Bones |= track.m_Keys.back().pose.bones;
    }
    if (cycle > 0) { // the poses, then their mirror images, then the first again
        const size_t half = track.m_Keys.size();
        for (size_t i = 0; i < half; ++i)
            track.m_Keys.push_back({0, track.m_Keys[i].ease, track.m_Keys[i].pose.Mirrored(*track.m_Skeleton), {}});
        track.m_Keys.push_back(track.m_Keys.front());
        for (size_t i = 0; i < track.m_Keys.size(); ++i)
            track.m_Keys[i].time = cycle * i / (2 * half);
        track.m_Bones |= track.m_Keys[half].pose.bones;
        loops = true;
    }
    if (loops && track.m_Keys.front().time > 0) // a loop starts from its own last pose
        track.m_Keys.insert(track.m_Keys.begin(), {0, Ease::Smooth, track.m_Keys.back().pose, {}});
    track.Smooth(loops);
    return track;
}

// Lets the motion pass through the poses without stopping, except where an angle reverses its direction.
void PoseTrack::Smooth(bool loops)
{
    const size_t count = m_Keys.size(), values = m_Keys.front().pose.values.size();
    const bool isRound = loops && count > 2 && m_Keys.front().pose.values == m_Keys.back().pose.values;
    for (size_t i = 0; i < count; ++i) {
        m_Keys[i].slopes.assign(values, 0);
        const bool isSeam = i == 0 || i + 1 == count;
        if (isSeam && !isRound)
            continue;
        const Key &b = m_Keys[i], &a = i == 0 ? m_Keys[count - 2] : m_Keys[i - 1], &c = i + 1 == count ? m_Keys[1] : m_Keys[i + 1];
        const float before = i == 0 ? m_Keys[count - 1].time - a.time : b.time - a.time, after = i + 1 == count ? c.time : c.time - b.time;
        if (before <= 0 || after <= 0)
            continue;
        for (size_t v = 0; v < values; ++v) {
            const float in = (b.pose.values[v] - a.pose.values[v]) / before, out = (c.pose.values[v] - b.pose.values[v]) / after;
            if (in * out > 0) // the harmonic mean never overshoots
                m_Keys[i].slopes[v] = 2 * in * out / (in + out);
        }
    }
}

void PoseTrack::Evaluate(float time, float* values) const
{
    const size_t count = m_Keys.front().pose.values.size();
    size_t to = 0;
    while (to < m_Keys.size() && m_Keys[to].time <= time)
        ++to;
    if (to == 0 || to == m_Keys.size()) {
        const Pose& pose = m_Keys[to ? to - 1 : 0].pose;
        std::copy(pose.values.begin(), pose.values.end(), values);
        return;
    }
    const Key &a = m_Keys[to - 1], &b = m_Keys[to];
    const float length = b.time - a.time, t = (time - a.time) / length;
    const float *from = a.pose.values.data(), *end = b.pose.values.data();
    if (b.ease != Ease::Smooth) {
        const float u = Apply(b.ease, t);
        for (size_t i = 0; i < count; ++i)
            values[i] = from[i] + (end[i] - from[i]) * u;
        return;
    }
    const float t2 = t * t, t3 = t2 * t, u = 3 * t2 - 2 * t3, slopeA = (t3 - 2 * t2 + t) * length, slopeB = (t3 - t2) * length;
    const float *sa = a.slopes.data(), *sb = b.slopes.data();
    for (size_t i = 0; i < count; ++i)
        values[i] = from[i] + (end[i] - from[i]) * u + sa[i] * slopeA + sb[i] * slopeB;
}

PoseTrack PoseTrack::Mirrored() const
{
    PoseTrack result = *this;
    result.m_Bones = 0;
    for (Key& key : result.m_Keys) {
        Pose slopes{key.slopes, 0};
        key.slopes = slopes.Mirrored(*m_Skeleton).values;
        key.pose = key.pose.Mirrored(*m_Skeleton);
        result.m_Bones |= key.pose.bones;
    }
    return result;
}
}
