#pragma once
#include "Asset.h"

namespace engine {
// The bones of a character, the points with which it stands, and the bodies of its ragdoll. At rest no bone is turned: it stands upright,
// arms hanging. x is its right side, y up, z its front; the root lies on the floor between its feet.
class Skeleton : public Asset {
public:
    struct Bone {
        std::string name;          // "head"; bones on both sides end with L or R: "armL", "armR"
        std::string object, joint; // what the animated object and the ragdoll's joint object are called
        int parent = -1;           // parents stand before their children; -1: the root
        int side = 0;              // -1 left, 1 right, 0 in the middle
        int other = 0;             // the same bone on the other side; in the middle, itself
        Vector3 offset;            // from the parent
        Vector3 atRest;            // from the root
        float forward = 1;         // swinging forward turns it about x by plus or minus
        Vector3 skinPose;          // degrees about x, y, z in which the skin is made: limbs stand off the body, or they would grow together
    };
    std::vector<Bone> bones;
    size_t kind = 0; // the same for all with these bones in this order, however long: clips for one fit the others

    // Points that may touch the floor, in the bone's frame.
    struct GroundPoint {
        int bone;
        Vector3 point;
    };
    std::vector<GroundPoint> ground;

    // A body of the ragdoll. In the order in which the game counts them: the pelvis is first, the left lower arm is the ninth.
    struct Muscle {
        enum class Shape { Capsule, Sphere };
        int bone = 0;
        std::string group; // Hips, Spine, Head, Arm, Hand, Leg, Foot
        float mass = 1;    // kilograms
        Shape shape = Shape::Capsule;
        int axis = 1;                  // along which a capsule lies: 0 x, 1 y, 2 z
        float radius = 0, length = 0;  // with its round ends
        Vector3 center;                // from the bone
        std::array<Vector2, 3> limits; // least and most turn about x, y, z against the parent, degrees; the first has none
    };
    std::vector<Muscle> muscles;

    int Find(std::string_view bone) const;                 // by its name, its object's or its joint's; -1: there is none
    std::vector<int> FindAll(std::string_view name) const; // "arm" means both sides
};
}
