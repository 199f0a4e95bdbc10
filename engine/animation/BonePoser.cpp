#include "BonePoser.h"

namespace engine {
BonePoser::BonePoser(Ref<Bones> bones) : m_Bones(bones), m_Skeleton(bones->skeleton), m_Count(m_Skeleton->bones.size())
{
    if (m_Count == 0 || m_Count > MaxBones || bones->bones.size() != m_Count)
        throw Error("the character's bones do not match its skeleton");
    m_All = m_Count == 64 ? ~uint64_t(0) : (uint64_t(1) << m_Count) - 1;
    m_Values.resize(Pose::ValueCount(*m_Skeleton));
    m_Layer = m_Values;
    m_Rotations.assign(m_Count, Quaternion(1, 0, 0, 0));
    m_From = m_Rotations;
    m_LayerOf.resize(m_Count);
    m_ReachesGround.resize(m_Count);
    for (const Skeleton::GroundPoint& point : m_Skeleton->ground)
        for (int bone = point.bone; bone >= 0; bone = m_Skeleton->bones[bone].parent)
            m_ReachesGround[bone] = 1;
}

void BonePoser::Clear() { std::fill(m_Values.begin(), m_Values.end(), 0.f); }

void BonePoser::AddLayer(const PoseTrack& track, float time, bool isFirst)
{
    if (isFirst) {
        track.Evaluate(time, m_Values.data());
        return;
    }
    track.Evaluate(time, m_Layer.data());
    for (uint64_t left = track.Bones(); left; left &= left - 1)
        for (size_t i = std::countr_zero(left); i < 3 * m_Count; i += m_Count)
            m_Values[i] = m_Layer[i];
}

void BonePoser::StartBlend(uint64_t bones, int layer)
{
    for (uint64_t left = bones; left; left &= left - 1) {
        const int bone = std::countr_zero(left);
        m_From[bone] = m_Rotations[bone];
        m_LayerOf[bone] = layer;
    }
    if (bones & 1)
        m_StanceFrom = m_Stance;
}

// Converts the angles of all bones to rotations about y, x and z. Half angles are reduced to ±90°: beyond that, all signs of the quaternion
// change together, which is the same rotation.
void BonePoser::ComputeRotations()
{
    float sine[3 * MaxBones], cosine[3 * MaxBones];
    const size_t count = 3 * m_Count;
    const float* degrees = m_Values.data();
    for (size_t i = 0; i < count; ++i) {
        const float turns = degrees[i] * (1 / 360.f), nearest = (turns + 12582912.f) - 12582912.f; // rounds to a whole number
        const float x = (turns - nearest) * Pi, x2 = x * x;                                        // −π/2 … π/2
        sine[i] = x * (1 + x2 * (-1 / 6.f + x2 * (1 / 120.f + x2 * (-1 / 5040.f + x2 * (1 / 362880.f - x2 / 39916800.f)))));
        cosine[i] = 1 + x2 * (-1 / 2.f + x2 * (1 / 24.f + x2 * (-1 / 720.f + x2 * (1 / 40320.f - x2 / 3628800.f))));
    }
    const float *sx = sine, *sy = sine + m_Count, *sz = sine + 2 * m_Count, *cx = cosine, *cy = cosine + m_Count,
                *cz = cosine + 2 * m_Count;
    for (size_t i = 0; i < m_Count; ++i) {
        const float a = cy[i] * cx[i], b = cy[i] * sx[i], c = sy[i] * cx[i], d = -sy[i] * sx[i];
        m_Rotations[i] = Quaternion(a * cz[i] - d * sz[i], b * cz[i] + c * sz[i], c * cz[i] - b * sz[i], d * cz[i] + a * sz[i]);
    }
}

// Height of the point `p`, given in the local space of an object with rotation `q`, above that object's origin.
static float HeightOf(const Quaternion& q, const Vector3& p)
{
    return 2 * (q.x * q.y + q.w * q.z) * p.x + (1 - 2 * (q.x * q.x + q.z * q.z)) * p.y + 2 * (q.y * q.z - q.w * q.x) * p.z;
}

void BonePoser::Apply(std::span<const float> weights)
{
    ComputeRotations();
    for (size_t i = 0; i < m_Count; ++i)
        if (const float u = weights[m_LayerOf[i]]; u < 1) {
            const Quaternion& from = m_From[i];
            const float sign = glm::dot(from, m_Rotations[i]) < 0 ? -(1 - u) : 1 - u;
            m_Rotations[i] = glm::normalize(from * sign + m_Rotations[i] * u);
        }
    for (int i = 0; i < 4; ++i) {
        const float u = std::min(1.f, weights[m_LayerOf[0]]);
        m_Stance[i] = m_StanceFrom[i] + (m_Values[3 * m_Count + i] - m_StanceFrom[i]) * u;
    }
    WriteBones();
}

void BonePoser::WriteBones()
{
    const auto& bones = m_Skeleton->bones;
    Quaternion rotations[MaxBones]; // relative to the character's root
    float heights[MaxBones];        // above the pelvis
    rotations[0] = m_Rotations[0];
    heights[0] = 0;
    for (size_t i = 1; i < m_Count; ++i)
        if (m_ReachesGround[i]) {
            const int parent = bones[i].parent;
            rotations[i] = rotations[parent] * m_Rotations[i];
            heights[i] = heights[parent] + HeightOf(rotations[parent], bones[i].offset);
        }
    float lowest = m_Skeleton->ground.empty() ? -bones[0].offset.y : Infinity;
    for (const Skeleton::GroundPoint& point : m_Skeleton->ground)
        lowest = std::min(lowest, heights[point.bone] + HeightOf(rotations[point.bone], point.point));

    Vector3 pelvis = bones[0].offset;
    pelvis.y = -lowest + (pelvis.y + lowest) * m_Stance[3];
    pelvis += Vector3(m_Stance[0], m_Stance[1], m_Stance[2]);
    for (size_t i = 0; i < m_Count; ++i)
        if (Transform* bone = m_Bones->bones[i].Get()) {
            bone->SetLocalPosition(i == 0 ? pelvis : bones[i].offset);
            bone->SetLocalRotation(m_Rotations[i]);
        }
}
}
