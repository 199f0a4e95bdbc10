#pragma once
#include "engine/data/Skeleton.h"

namespace engine {
// The pose of a character: the rotation of every bone in degrees, the shift of the pelvis, and whether the character stands. All x
// values are stored first, then all y, then all z, so that many are computed at once.
struct Pose {
    std::vector<float> values; // x, y and z of all bones, the pelvis's shift, and `air` (1: does not stand on the floor)
    uint64_t bones = 0;        // bit mask of the bones that the pose names

    static size_t ValueCount(const Skeleton& skeleton) { return skeleton.bones.size() * 3 + 4; }
    Pose Mirrored(const Skeleton& skeleton) const;
};

// Poses by name, as files write them: `wave: stand  armR 10 115  elbowR 0 40  air`.
class PoseLibrary {
public:
    PoseLibrary() = default;
    explicit PoseLibrary(Ref<Skeleton> skeleton) : m_Skeleton(skeleton) {}

    void Add(std::string name, std::string text); // the text may name other poses, even ones that are added later
    Pose Read(std::span<const std::string_view> words) const;
    Ref<Skeleton> GetSkeleton() const { return m_Skeleton; }

private:
    const Pose* Find(std::string_view name) const;

    struct Entry {
        std::string text;
        mutable std::optional<Pose> pose;
        mutable bool isBeingRead = false;
    };
    Ref<Skeleton> m_Skeleton;
    std::map<std::string, Entry, std::less<>> m_Entries;
};

// A sequence of poses over time.
class PoseTrack {
public:
    // `stand, wave in .22, hold .5` or `cycle .8 contact, passing`.
    static PoseTrack Read(const PoseLibrary& library, std::string_view text, bool& loops);

    bool IsEmpty() const { return m_Keys.empty(); }
    float Length() const { return m_Keys.empty() ? 0 : m_Keys.back().time; }
    uint64_t Bones() const { return m_Bones; }
    const Ref<Skeleton>& GetSkeleton() const { return m_Skeleton; }
    // If the first key has a time, the track starts by blending from the pose that is shown, for this many seconds.
    float StartTime() const { return m_Keys.empty() ? 0 : m_Keys.front().time; }
    Ease StartEase() const { return m_Keys.empty() ? Ease::Smooth : m_Keys.front().ease; }

    void Evaluate(float time, float* values) const; // writes all values, in the order of Pose::values
    PoseTrack Mirrored() const;

private:
    struct Key {
        float time;
        Ease ease;
        Pose pose;
        std::vector<float> slopes;
    };
    void Smooth(bool loops);

    Ref<Skeleton> m_Skeleton;
    std::vector<Key> m_Keys;
    uint64_t m_Bones = 0;
};
}
