#include "TweenPath.h"

namespace engine {
REGISTER(TweenPath)

namespace {
// A line through several points, followed at constant speed.
class Line {
public:
    Line(std::vector<Vector3> points, bool curved, bool closed) : m_Points(std::move(points)), m_IsCurved(curved), m_IsClosed(closed)
    {
        const int pieces = Pieces() * Steps;
        m_Lengths.push_back(0);
        for (int i = 1; i <= pieces; ++i)
            m_Lengths.push_back(m_Lengths.back() + glm::distance(PointAt(i - 1), PointAt(i)));
    }

    float Length() const { return m_Lengths.back(); }

    Vector3 At(float share) const
    {
        const float length = std::clamp(share, 0.f, 1.f) * Length();
        const size_t to =
            std::clamp<size_t>(std::lower_bound(m_Lengths.begin(), m_Lengths.end(), length) - m_Lengths.begin(), 1, m_Lengths.size() - 1);
        return PointAt(to - 1 + InverseLerp(m_Lengths[to - 1], m_Lengths[to], length));
    }

private:
    static constexpr int Steps = 12; // segments per piece between two points

    int Pieces() const { return std::max<int>(1, m_Points.size() - (m_IsClosed ? 0 : 1)); }
    Vector3 Corner(int i) const
    {
        const int count = m_Points.size();
        return m_Points[m_IsClosed ? (i + count) % count : std::clamp(i, 0, count - 1)];
    }
    Vector3 PointAt(float step) const
    {
        const int piece = std::min<int>(step / Steps, Pieces() - 1);
        const float t = step / Steps - piece;
        const Vector3 a = Corner(piece), b = Corner(piece + 1);
        if (!m_IsCurved)
            return a + (b - a) * t;
        const Vector3 before = Corner(piece - 1), after = Corner(piece + 2), slopeA = (b - before) * .5f, slopeB = (after - a) * .5f;
        const float t2 = t * t, t3 = t2 * t;
        return a * (2 * t3 - 3 * t2 + 1) + slopeA * (t3 - 2 * t2 + t) + b * (3 * t2 - 2 * t3) + slopeB * (t3 - t2);
    }

    std::vector<Vector3> m_Points;
    bool m_IsCurved, m_IsClosed;
    std::vector<float> m_Lengths; // length of the line up to each step
};

bool Has(Axes axes, int axis) { return static_cast<int>(axes) >> axis & 1; }

struct Follow : TweenStep {
    Ref<Transform> target;
    Axes lockedPosition, lockedRotation;
    bool faceAhead;
    Line line;

    Follow(Transform& target, const Path& path, Line line)
        : target(target),
          lockedPosition(path.lockedPosition),
          lockedRotation(path.lockedRotation),
          faceAhead(path.faceAhead),
          line(std::move(line))
    {
    }

    void Begin() override {}
    void Apply(float progress) override
    {
        Vector3 place = line.At(progress);
        for (int axis = 0; axis < 3; ++axis)
            if (Has(lockedPosition, axis))
                place[axis] = target->Position()[axis];
        target->SetPosition(place);
        if (!faceAhead)
            return;
        const float from = std::min(progress, .98f);
        const Quaternion ahead = LookRotation(line.At(from + .02f) - line.At(from), Up, target->Rotation());
        Vector3 angles = EulerAngles(ahead);
        const Vector3 kept = target->EulerAngles();
        for (int axis = 0; axis < 3; ++axis)
            if (Has(lockedRotation, axis))
                angles[axis] = kept[axis];
        target->SetEulerAngles(angles);
    }
};

std::map<uint64_t, Tween> activePaths; // current path tween of each object, by ID
}

Tween FollowPath(Transform& target, const Path& path)
{
    const Vector3 start = target.Position();
    std::vector<Vector3> points{start};
    for (Vector3 point : path.waypoints)
        points.push_back(path.relative ? start + point : point);
    Line line(std::move(points), path.curved, path.closed);
    const float seconds = path.speedBased ? line.Length() / path.duration : path.duration;

    std::erase_if(activePaths, [](const auto& entry) { return !entry.second.IsActive(); });
    Tween& tween = activePaths[target.id];
    tween.Kill();
    tween = Tween(Ref<Transform>(target), seconds, std::make_unique<Follow>(target, path, std::move(line)));
    return tween.SetEase(path.ease).SetDelay(path.delay).SetLoops(path.loops);
}
}
