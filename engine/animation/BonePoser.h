#pragma once
#include "engine/data/Bones.h"
#include "Pose.h"

namespace engine {
// Poses the bones of a character according to its clips, and sets the pelvis height so that the lowest ground point touches the floor. So a
// walking character bobs by itself, and its feet never sink into the floor while poses blend.
class BonePoser {
public:
    explicit BonePoser(Ref<Bones> bones);

    uint64_t All() const { return m_All; }
    const Ref<Skeleton>& GetSkeleton() const { return m_Skeleton; }

    void Clear();                                                    // back to the rest pose
    void AddLayer(const PoseTrack& track, float time, bool isFirst); // the first layer sets all bones, later ones only those in the track

    // Starts blending these bones from the rotations in which they are shown now. How far the blend is, 0 … 1, is the layer's value in the
    // `weights` of Apply.
    void StartBlend(uint64_t bones, int layer);
    void Apply(std::span<const float> weights);

private:
    void ComputeRotations();
    void WriteBones();

    static constexpr size_t MaxBones = 64;
    Ref<Bones> m_Bones;
    Ref<Skeleton> m_Skeleton;
    size_t m_Count;
    uint64_t m_All;
    std::vector<float> m_Values, m_Layer; // in the order of Pose::values
    std::vector<Quaternion> m_Rotations;  // as last shown
    std::vector<Quaternion> m_From;
    std::vector<uint8_t> m_LayerOf;                  // the layer whose blend each bone follows
    std::array<float, 4> m_Stance{}, m_StanceFrom{}; // the pelvis's shift, and `air`
    std::vector<uint8_t> m_ReachesGround;            // 1 for bones that have a ground point, and for all bones above them
};
}
