#pragma once
#include "Asset.h"

namespace engine {
// A character's bones, the points that touch the floor, and the bodies of its ragdoll. In the rest pose no bone is rotated: the character
// stands upright, with its arms hanging. x points to its right, y up, z forward. The root is on the floor between its feet.
class Skeleton : public Asset {
public:
    struct Bone {
        std::string name;          // "head"; bones on both sides end with L or R: "armL", "armR"
        std::string object, joint; // names of the animated object and of the ragdoll's joint object
        int parent = -1;           // index of the parent, which comes before its children in `bones`; -1: the character's root
        int side = 0;              // -1 left, 1 right, 0 in the middle
        int opposite = 0;          // the same bone on the other side; for a central bone, itself
        Vector3 offset;            // relative to the parent, in the rest pose
        Vector3 restPosition;      // relative to the character's root
        float forward = 1;         // 1 or -1: sign of the rotation about x that swings it forward
        // Rotation while the skin is made, in degrees about x, y, z. It keeps limbs away from the body, or they would merge with it.
        Vector3 bindRotation;
    };
    std::vector<Bone> bones;
    // Equal for skeletons with the same bones in the same order, even if the bones' lengths differ. Such skeletons can share clips.
    size_t layoutHash = 0;

    // A point that may touch the floor, in the local space of its bone.
    struct GroundPoint {
        int bone;
        Vector3 point;
    };
    std::vector<GroundPoint> ground;

    // A rigid body of the ragdoll. Game code relies on the order of `muscles`: the pelvis is the first, the left lower arm the ninth.
    struct Muscle {
        enum class Shape { Capsule, Sphere };
        int bone = 0;
        std::string group; // Hips, Spine, Head, Arm, Hand, Leg, Foot
        float mass = 1;    // kilograms
        Shape shape = Shape::Capsule;
        int axis = 1;                 // the capsule's axis: 0 x, 1 y, 2 z
        float radius = 0, length = 0; // the length includes the round ends
        Vector3 center;               // from the bone
        // Minimum and maximum rotation about x, y, z relative to the parent, in degrees. The first muscle has none.
        std::array<Vector2, 3> limits;
    };
    std::vector<Muscle> muscles;

    int Find(std::string_view bone) const;                 // by the name of the bone, its object or its joint; -1: not found
    std::vector<int> FindAll(std::string_view name) const; // "arm" finds both sides
};
}
