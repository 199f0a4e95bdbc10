#include "Skeleton.h"
#include "AssetFolder.h"
#include "Track.h"

namespace engine {
int Skeleton::Find(std::string_view bone) const
{
    for (size_t i = 0; i < bones.size(); ++i)
        if (bones[i].name == bone || bones[i].object == bone || bones[i].joint == bone)
            return static_cast<int>(i);
    return -1;
}

std::vector<int> Skeleton::FindAll(std::string_view name) const
{
    if (const int one = Find(name); one >= 0)
        return {one};
    const int left = Find(std::string(name) + "L"), right = Find(std::string(name) + "R");
    return left >= 0 && right >= 0 ? std::vector{left, right} : std::vector<int>();
}

namespace {
// Reads a line word by word. Reports only the first word that is missing or wrong.
class LineReader {
public:
    explicit LineReader(const Yaml& line) : m_Line(line), m_Words(SplitWords(line.Text())) {}

    bool HasMore() const { return m_At < m_Words.size(); }
    std::string_view Word(std::string_view what)
    {
        if (HasMore())
            return m_Words[m_At++];
        Fail(what);
        return {};
    }
    float Number(std::string_view what)
    {
        const std::optional<float> number = HasMore() ? ParseNumber(m_Words[m_At]) : std::nullopt;
        if (!number) {
            Fail(what);
            return 0;
        }
        ++m_At;
        return *number;
    }
    Vector3 Vector(std::string_view what)
    {
        const float x = Number(what), y = Number(what), z = Number(what);
        return {x, y, z};
    }
    void Skip(std::string_view word)
    {
        if (Word(word) != word)
            Fail(word);
    }
    void Fail(std::string_view what)
    {
        if (!std::exchange(m_HasFailed, true))
            m_Line.Error("expected " + std::string(what));
    }

private:
    const Yaml& m_Line;
    std::vector<std::string_view> m_Words;
    size_t m_At = 0;
    bool m_HasFailed = false;
};

// Replaces the star by the side: files write a bone that exists on both sides as `arm*`.
std::string ForSide(std::string_view name, int side, std::string_view left, std::string_view right)
{
    std::string result(name);
    if (const size_t star = result.find('*'); star != result.npos)
        result.replace(star, 1, side < 0 ? left : side > 0 ? right : "");
    return result;
}

Vector3 MirrorPlace(Vector3 place, int side) { return side < 0 ? Vector3(-place.x, place.y, place.z) : place; }

class SkeletonReader {
public:
    SkeletonReader(const Yaml& file, Skeleton& made) : m_Made(made)
    {
        for (const auto [key, value] : file) {
            if (key == "bones")
                ForEachLine(value, [&](std::string_view name, const Yaml& line) { AddBone(name, line); });
            else if (key == "skin")
                ForEachBone(value, [&](int bone, LineReader& line) {
                    const Vector3 turn = line.Vector("a rotation about x, y and z");
                    m_Made.bones[bone].bindRotation = Side(bone) < 0 ? Vector3(turn.x, -turn.y, -turn.z) : turn;
                });
            else if (key == "ground")
                ForEachBone(value, [&](int bone, LineReader& line) {
                    while (line.HasMore())
                        m_Made.ground.push_back({bone, MirrorPlace(line.Vector("a point on the ground"), Side(bone))});
                });
            else if (key == "muscles")
                ForEachBone(value, [&](int bone, LineReader& line) { AddMuscle(bone, line); });
            else
                value.Error("skeletons have no section '" + std::string(key) + "', only bones, skin, ground and muscles");
        }
        std::string names;
        for (const Skeleton::Bone& bone : m_Made.bones)
            names += bone.name + " ";
        m_Made.layoutHash = std::hash<std::string>()(names);
    }

private:
    int Side(int bone) const { return m_Made.bones[bone].side; }

    template<class Use>
    void ForEachLine(const Yaml& lines, Use use)
    {
        for (const auto [name, line] : lines)
            use(name, line);
    }

    template<class Use>
    void ForEachBone(const Yaml& lines, Use use)
    {
        ForEachLine(lines, [&](std::string_view name, const Yaml& value) {
            const std::vector<int> bones = m_Made.FindAll(name.substr(0, name.find('*')));
            if (bones.empty())
                value.Error("there is no bone '" + std::string(name) + "'");
            for (const int bone : bones) {
                LineReader line(value);
                use(bone, line);
            }
        });
    }

    void AddBone(std::string_view name, const Yaml& value)
    {
        const bool isOnBothSides = name.ends_with('*');
        for (const int side : isOnBothSides ? std::vector{-1, 1} : std::vector{0}) {
            LineReader line(value);
            Skeleton::Bone bone;
            bone.side = side;
            bone.name = ForSide(name, side, "L", "R");
            const std::string parent = ForSide(line.Word("the parent bone"), side, "L", "R");
            bone.parent = m_Made.Find(parent);
            if (bone.parent < 0 && parent != "root")
                line.Fail("root, or a bone that is defined above");
            bone.offset = MirrorPlace(line.Vector("its position: x, y and z"), side);
            bone.restPosition = bone.offset + (bone.parent < 0 ? Vector3(0) : m_Made.bones[bone.parent].restPosition);
            const std::string_view forward = line.Word("+ or -");
            if (forward != "+" && forward != "-")
                line.Fail("+ or -");
            bone.forward = forward == "-" ? -1 : 1;
            bone.object = ForSide(line.Word("its object's name"), side, "left", "right");
            bone.joint = ForSide(line.Word("its joint's name"), side, "l", "r");
            bone.opposite = static_cast<int>(m_Made.bones.size()) - side;
            m_Made.bones.push_back(bone);
        }
    }

    void AddMuscle(int bone, LineReader& line)
    {
        Skeleton::Muscle muscle;
        muscle.bone = bone;
        muscle.group = line.Word("the muscle's group");
        muscle.mass = line.Number("its mass");
        const std::string_view shape = line.Word("capsule or sphere");
        if (shape == "capsule") {
            const std::string_view axis = line.Word("the capsule's axis");
            muscle.axis = axis == "x" ? 0 : axis == "y" ? 1 : 2;
            if (axis != "x" && axis != "y" && axis != "z")
                line.Fail("the capsule's axis: x, y or z");
        } else if (shape == "sphere")
            muscle.shape = Skeleton::Muscle::Shape::Sphere;
        else
            line.Fail("capsule or sphere");
        line.Skip("radius");
        muscle.radius = line.Number("the radius");
        if (muscle.shape == Skeleton::Muscle::Shape::Capsule) {
            line.Skip("length");
            muscle.length = line.Number("the length");
        }
        muscle.center = MirrorPlace(line.Vector("its centre: x, y and z"), Side(bone));
        for (int axis = 0; line.HasMore() && axis < 3; ++axis) {
            const float least = line.Number("the smallest angle"), most = line.Number("the largest angle");
            // On the mirrored side, rotations about y and z are reversed.
            muscle.limits[axis] = Side(bone) < 0 && axis > 0 ? Vector2(-most, -least) : Vector2(least, most);
        }
        m_Made.muscles.push_back(muscle);
    }

    Skeleton& m_Made;
};

const AssetFolder<Skeleton> skeletons("skeletons", [](const Yaml& file, Skeleton& made) { SkeletonReader(file, made); });
}
}
