#pragma once
#include "Colliders.h"

namespace engine {
// A position and a rotation, without scale.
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

// Converts a rotation to its axis, whose length is the angle in radians, and back.
inline Vector3 RotationVector(Quaternion turn)
{
    if (turn.w < 0)
        turn = -turn;
    const Vector3 axis(turn.x, turn.y, turn.z);
    const float sine = glm::length(axis);
    return sine > 1e-8f ? axis * (2 * std::atan2(sine, turn.w) / sine) : axis * 2.f;
}
inline Quaternion FromRotationVector(Vector3 vector)
{
    const float angle = glm::length(vector);
    return angle > 1e-8f ? glm::angleAxis(angle, vector / angle) : Quaternion(1, 0, 0, 0);
}

struct TriangleTree;

// The shape of a collider, in the frame of its object.
struct ColliderShape {
    enum class Kind : uint8_t { Sphere, Capsule, Box, Mesh };
    Kind kind = Kind::Sphere;
    Axis axis = Axis::Y; // of a capsule
    Vector3 center{0};
    Vector3 size{0}; // box: edge lengths; capsule: height along its axis, with both caps; mesh: scale
    float radius = 0;
    uint64_t mesh = 0; // its id
    uint32_t meshVersion = 0;
    Bounds meshBounds{Vector3(0), Vector3(0)}; // before scaling

    bool operator==(const ColliderShape& other) const
    {
        return kind == other.kind && axis == other.axis && center == other.center && size == other.size && radius == other.radius &&
               mesh == other.mesh && meshVersion == other.meshVersion;
    }
    ColliderShape Scaled(Vector3 scale) const;
    Vector3 HalfSegment() const; // of a capsule: from its middle to the centre of a cap
    Bounds LocalBounds() const;  // relative to the centre
    float Volume() const;
    Vector3 Inertia() const; // for a mass of one kilogram, about the centre
};

Bounds WorldBounds(const ColliderShape& shape, const BodyPose& center);

// A ray, or the path of a moving sphere.
struct Sweep {
    Vector3 from, direction; // the direction has length 1
    float length = Infinity, radius = 0;
};
struct SweepHit {
    float distance = 0;
    Vector3 normal{0};
    Vector2 textureCoordinate{0};
};

// Finds where the sweep first hits the shape. It never hits a shape that it starts inside, and hits only the front of meshes.
bool FindHit(const Sweep& sweep, const ColliderShape& shape, const BodyPose& center, const TriangleTree* triangles, SweepHit& sweepHit);
// True if part of the shape lies within `radius` of the point. A mesh counts as its surface only.
bool OverlapsSphere(Vector3 point, float radius, const ColliderShape& shape, const BodyPose& center, const TriangleTree* triangles);
}
