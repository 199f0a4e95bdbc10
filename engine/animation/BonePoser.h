#pragma once
#include "engine/data/Bones.h"
#include "Pose.h"

namespace engine {
// Puts the bones of a character where its clips want them, and its pelvis so high that the lowest ground point touches the floor. So a walk
// bobs by itself, and no blend sinks.
class BonePoser {
public:
    explicit BonePoser(Ref<Bones> bones);

    uint64_t All() const { return m_All; }
    const Ref<Skeleton>& BonesOf() const { return m_Skeleton; }

    void Clear();                                               // to rest
    void Lay(const PoseTrack& track, float time, bool isFirst); // over what is there; above the first only the bones it names

    // From now on these bones come from where they are shown; how far they are says `shares` of that layer.
    void ComeFromShown(uint64_t bones, int layer);
    void Show(std::span<const float> shares);

private:
    void Turn();
    void Stand();

    static constexpr size_t Most = 64;
    Ref<Bones> m_Bones;
    Ref<Skeleton> m_Skeleton;
    size_t m_Count;
    uint64_t m_All;
    std::vector<float> m_Values, m_Layer; // as in Pose
    std::vector<Quaternion> m_Turns;      // shown
    std::vector<Quaternion> m_From;
    std::vector<uint8_t> m_LayerOf;                // whose blend each bone follows
    std::array<float, 4> m_Place{}, m_PlaceFrom{}; // shift and `air`
    std::vector<uint8_t> m_Carries;                // a ground point, or a bone that does
};
}
