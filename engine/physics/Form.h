#pragma once
#include "Colliders.h"

namespace engine {
// A place and a turn, without size.
struct BodyPose {
    Vector3 position{0};
    Quaternion rotation{1, 0, 0, 0};

    BodyPose operator*(const BodyPose& inner) const { return {position + rotation * inner.position, rotation * inner.rotation}; }
    Vector3 operator*(Vector3 point) const { return position + rotation * point; }
    BodyPose Inverse() const
    {
        const Quaternion back = glm::conjugate(rotation);
        return {back * -position, back};
    }
    bool operator==(const BodyPose&) const = default;
};

// A turn as its axis, as long as its angle in radians; and back.
inline Vector3 TurnVector(Quaternion turn)
{
    if (turn.w < 0)
        turn = -turn;
    const Vector3 axis(turn.x, turn.y, turn.z);
    const float sine = glm::length(axis);
    return sine > 1e-8f ? axis * (2 * std::atan2(sine, turn.w) / sine) : axis * 2.f;
}
inline Quaternion TurnBy(Vector3 vector)
{
    const float angle = glm::length(vector);
    return angle > 1e-8f ? glm::angleAxis(angle, vector / angle) : Quaternion(1, 0, 0, 0);
}

struct TriangleTree;

// The shape of a collider, in the frame of its object.
struct ColliderForm {
    enum class Kind : uint8_t { Sphere, Capsule, Box, Mesh };
    Kind kind = Kind::Sphere;
    Axis axis = Axis::Y; // of a capsule
    Vector3 center{0};
    Vector3 size{0}; // of a box; of a capsule along its axis, with both caps; of a mesh, how much it is stretched
    float radius = 0;
    uint64_t mesh = 0; // its id
    uint32_t meshVersion = 0;
    Bounds meshBounds{Vector3(0), Vector3(0)}; // before it is stretched

    bool operator==(const ColliderForm& other) const
    {
        return kind == other.kind && axis == other.axis && center == other.center && size == other.size && radius == other.radius &&
               mesh == other.mesh && meshVersion == other.meshVersion;
    }
    ColliderForm Scaled(Vector3 scale) const;
    Vector3 HalfSegment() const; // of a capsule: from its middle to the centre of a cap
    Bounds LocalBounds() const;  // about the centre
    float Volume() const;
    Vector3 Inertia() const; // of one kilogram, about the centre
};

Bounds WorldBounds(const ColliderForm& form, const BodyPose& center);

// A ray, or the way of a ball.
struct Sweep {
    Vector3 from, direction; // of length 1
    float length = Infinity, radius = 0;
};
struct Strike {
    float distance = 0;
    Vector3 normal{0};
    Vector2 textureCoordinate{0};
};

// Where the sweep first meets the form from outside. What it starts in, it never hits; of meshes it hits the front only.
bool Meets(const Sweep& sweep, const ColliderForm& form, const BodyPose& center, const TriangleTree* triangles, Strike& strike);
// Some of the form, or of a mesh's surface, lies within the radius.
bool IsNear(Vector3 point, float radius, const ColliderForm& form, const BodyPose& center, const TriangleTree* triangles);
}
