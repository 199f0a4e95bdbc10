/*
 * Scales collider shapes, computes their bounds, volume and inertia, and tests them against rays,
 * moving spheres and resting spheres. FindHit and OverlapsSphere first turn their input into the
 * shape's own space. There a moving sphere becomes a line, and its radius is added to the shape's
 * instead. Meshes go through a TriangleTree, which passes candidate triangles to a callback that
 * does the exact test. The functions for single shapes report the distance along the line, and
 * FindHit turns the result back into a world normal and a distance from the start of the sweep.
 */
#include "ColliderShape.h"
#include "TriangleTree.h"

namespace engine {
// Returns a scaled copy. A sphere has to stay round, so its radius takes the largest factor: a
// scale of (1, -3, 2) triples it. A capsule's radius takes the larger of the two factors across
// its axis.
ColliderShape ColliderShape::Scaled(Vector3 scale) const
{
    ColliderShape shape = *this;
    shape.center *= scale;
    shape.size *= scale;
    const Vector3 by = glm::abs(scale);
    if (kind == Kind::Sphere)
        shape.radius *= std::max({by.x, by.y, by.z});
    if (kind == Kind::Capsule) {
        const int along = static_cast<int>(axis);
        shape.radius *= std::max(by[(along + 1) % 3], by[(along + 2) % 3]);
    }
    // A mesh keeps the signs, because its size is a scale that may mirror it, and LocalBounds
    // needs them to place the center.
    if (kind != Kind::Mesh)
        shape.size = glm::abs(shape.size);
    return shape;
}

// The size along the axis includes the caps: height 2 and radius 0.5 give 0.5. A height below
// twice the radius gives 0, and the capsule acts as a sphere.
Vector3 ColliderShape::HalfSegment() const
{
    Vector3 half(0);
    const int along = static_cast<int>(axis);
    half[along] = std::max(0.f, size[along] / 2 - radius);
    return half;
}

Bounds ColliderShape::LocalBounds() const
{
    switch (kind) {
    case Kind::Sphere:
        return {Vector3(0), Vector3(radius)};
    case Kind::Capsule:
        return {Vector3(0), HalfSegment() + radius};
    case Kind::Box:
        return {Vector3(0), size / 2.f};
    case Kind::Mesh:
        break;
    }
    return {meshBounds.center * size, meshBounds.extents * glm::abs(size)};
}

float ColliderShape::Volume() const
{
    const float ball = 4 / 3.f * Pi * radius * radius * radius;
    switch (kind) {
    case Kind::Sphere:
        return ball;
    case Kind::Capsule:
        return ball + Pi * radius * radius * 2 * glm::length(HalfSegment());
    default:
        // A mesh counts as its bounding box, here and in Inertia.
        const Vector3 all = LocalBounds().Size();
        return all.x * all.y * all.z;
    }
}

// The moments are for a mass of 1 around the shape's own axes, so they must be multiplied by the
// mass.
Vector3 ColliderShape::Inertia() const
{
    const float square = radius * radius;
    if (kind == Kind::Sphere)
        return Vector3(.4f * square);
    if (kind == Kind::Capsule) {
        const float length = 2 * glm::length(HalfSegment());
        // The volumes of the ball and the cylinder relate as 4 * radius to 3 * length. Radius 0.5
        // and length 1 give the caps 2 / 5 = 0.4 and the middle 0.6.
        const float caps = 4 * radius / (4 * radius + 3 * length), middle = 1 - caps; // shares of the mass
        // The terms with length in the second line are there because the caps sit away from the
        // center. The numbers above give 0.3025 across the axis and 0.115 along it.
        Vector3 inertia(middle * (length * length / 12 + square / 4) +
                        caps * (.4f * square + length * length / 4 + .375f * length * radius));
        inertia[static_cast<int>(axis)] = middle * square / 2 + caps * .4f * square;
        return inertia;
    }
    const Vector3 all = LocalBounds().Size(), squares = all * all;
    return Vector3(squares.y + squares.z, squares.x + squares.z, squares.x + squares.y) / 12.f;
}

Bounds WorldBounds(const ColliderShape& shape, const BodyPose& center)
{
    const Bounds local = shape.LocalBounds();
    if (shape.kind == ColliderShape::Kind::Sphere)
        return {center.position, local.extents};
    const glm::mat3 turn = glm::mat3_cast(center.rotation);
    Vector3 extents;
    // Only the segment turns, as the radius reaches equally far in every direction. Turning the
    // local box instead would give looser bounds.
    if (shape.kind == ColliderShape::Kind::Capsule)
        extents = glm::abs(turn * shape.HalfSegment()) + shape.radius;
    else
        extents = glm::abs(turn[0]) * local.extents.x + glm::abs(turn[1]) * local.extents.y + glm::abs(turn[2]) * local.extents.z;
    return {center * local.center, extents};
}

// Each of these functions finds where a line enters a shape from outside. `from` must be near the shape: far away, floats lose precision.
namespace {
// The direction must have length 1: EntersSphere relies on it, and distances are measured in it.
struct Line {
    Vector3 from, direction;
};

bool EntersSphere(const Line& line, Vector3 center, float radius, float& at)
{
    const Vector3 from = line.from - center;
    const float middle = -glm::dot(from, line.direction);
    const Vector3 nearest = from + line.direction * middle;
    const float left = radius * radius - glm::dot(nearest, nearest);
    if (left < 0)
        return false;
    // Go back half a chord from the nearest point. Starting 5 away and heading straight at a
    // radius of 1, this is 5 - 1 = 4. A start inside gives a negative value, which is no hit.
    at = middle - std::sqrt(left);
    return at >= 0;
}

// Tests the curved side only. EntersCapsule closes the ends with spheres, so a line parallel to
// the axis can be rejected here before the division by speed.
bool EntersCylinder(const Line& line, Vector3 a, Vector3 b, float radius, float& at)
{
    const float length = glm::distance(a, b);
    if (length < 1e-7f)
        return false;
    const Vector3 axis = (b - a) / length, from = line.from - a;
    const Vector3 across = line.direction - axis * glm::dot(line.direction, axis), offset = from - axis * glm::dot(from, axis);
    const float speed = glm::dot(across, across);
    if (speed < 1e-12f)
        return false;
    const float middle = -glm::dot(offset, across) / speed;
    const Vector3 nearest = offset + across * middle;
    const float left = radius * radius - glm::dot(nearest, nearest);
    if (left < 0)
        return false;
    // The half chord is measured across the axis, and the division converts it to a distance along
    // the line. At 45 degrees speed is 0.5, so 1 becomes 1.41.
    at = middle - std::sqrt(left / speed);
    const float along = glm::dot(from + line.direction * at, axis);
    return at >= 0 && along >= 0 && along <= length;
}

bool EntersCapsule(const Line& line, Vector3 a, Vector3 b, float radius, float& at)
{
    float nearest = Infinity, one;
    if (EntersCylinder(line, a, b, radius, one))
        nearest = one;
    for (Vector3 end : {a, b})
        if (EntersSphere(line, end, radius, one))
            nearest = std::min(nearest, one);
    at = nearest;
    return nearest < Infinity;
}

bool EntersBox(const Line& line, Vector3 half, float& at, int& side)
{
    float enter = -Infinity, leave = Infinity;
    for (int i = 0; i < 3; ++i) {
        // A line parallel to these two faces would divide by zero. It either stays between them or
        // misses the box.
        if (line.direction[i] == 0) {
            if (std::abs(line.from[i]) > half[i])
                return false;
            continue;
        }
        float first = (-half[i] - line.from[i]) / line.direction[i], second = (half[i] - line.from[i]) / line.direction[i];
        if (first > second)
            std::swap(first, second);
        // The line is inside once it has passed the near face on every axis, so the last entry
        // counts and side is its axis. A start inside the box leaves enter negative, which is no
        // hit.
        if (first > enter) {
            enter = first;
            side = i;
        }
        leave = std::min(leave, second);
    }
    at = enter;
    return enter >= 0 && enter <= leave;
}

// A box with round edges: three boxes, each longer in one direction, and twelve capsules.
bool EntersRoundedBox(const Line& line, Vector3 half, float radius, float& at)
{
    float nearest = Infinity, one;
    int side;
    for (int i = 0; i < 3; ++i) {
        Vector3 longer = half;
        longer[i] += radius;
        if (EntersBox(line, longer, one, side))
            nearest = std::min(nearest, one);
    }
    if (nearest == Infinity && !EntersBox(line, half + radius, one, side))
        return false;
    for (int i = 0; i < 3; ++i)
        for (int edge = 0; edge < 4; ++edge) {
            // The two bits of edge choose the signs on the other two axes. For i = 0 and edge = 1,
            // the capsule runs from (x, y, -z) to (-x, y, -z).
            Vector3 a = half;
            a[(i + 1) % 3] *= edge & 1 ? 1 : -1;
            a[(i + 2) % 3] *= edge & 2 ? 1 : -1;
            Vector3 b = a;
            b[i] = -b[i];
            if (EntersCapsule(line, a, b, radius, one))
                nearest = std::min(nearest, one);
        }
    at = nearest;
    return nearest < Infinity;
}

// Barycentric coordinates of the triangle's point that is nearest to p.
Vector3 NearestIn(const std::array<Vector3, 3>& t, Vector3 p)
{
    const Vector3 ab = t[1] - t[0], ac = t[2] - t[0], ap = p - t[0], bp = p - t[1], cp = p - t[2];
    const float d1 = glm::dot(ab, ap), d2 = glm::dot(ac, ap), d3 = glm::dot(ab, bp), d4 = glm::dot(ac, bp), d5 = glm::dot(ab, cp),
                d6 = glm::dot(ac, cp);
    // Keep the order of corners, edges and inner area: the last division is meant for points that
    // failed all earlier tests.
    if (d1 <= 0 && d2 <= 0)
        return {1, 0, 0};
    if (d3 >= 0 && d4 <= d3)
        return {0, 1, 0};
    if (d6 >= 0 && d5 <= d6)
        return {0, 0, 1};
    const float vc = d1 * d4 - d3 * d2, vb = d5 * d2 - d1 * d6, va = d3 * d6 - d5 * d4;
    if (vc <= 0 && d1 >= 0 && d3 <= 0) {
        // If ab is 2 long and p lies 0.5 along it, d1 is 1 and d3 is -3, so v is 0.25.
        const float v = d1 / (d1 - d3);
        return {1 - v, v, 0};
    }
    if (vb <= 0 && d2 >= 0 && d6 <= 0) {
        const float w = d2 / (d2 - d6);
        return {1 - w, 0, w};
    }
    if (va <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0) {
        const float w = (d4 - d3) / (d4 - d3 + d5 - d6);
        return {0, 1 - w, w};
    }
    const float sum = va + vb + vc;
    return {va / sum, vb / sum, vc / sum};
}
Vector3 PointOf(const std::array<Vector3, 3>& t, Vector3 weights) { return t[0] * weights[0] + t[1] * weights[1] + t[2] * weights[2]; }

bool EntersTriangle(const Line& line, const std::array<Vector3, 3>& t, float radius, float& at)
{
    const Vector3 normal = Normalize(glm::cross(t[1] - t[0], t[2] - t[0]));
    const float speed = -glm::dot(normal, line.direction);
    if (speed <= 0) // parallel to the triangle, or from behind
        return false;
    // A sphere that overlaps the triangle at the start does not enter it. The capsule tests below
    // also need a start outside.
    if (radius > 0 && glm::distance(line.from, PointOf(t, NearestIn(t, line.from))) < radius)
        return false;
    // Intersect the triangle's plane, moved towards the sphere by the sphere's radius.
    const float plane = (glm::dot(normal, line.from - t[0]) - radius) / speed;
    // The flat side comes first. A sphere that misses it, or starts beyond the moved plane, can
    // still hit an edge or a corner, which the capsules below find.
    if (plane >= 0) {
        const Vector3 touch = line.from + line.direction * plane - normal * radius;
        bool isInside = true;
        for (int i = 0; i < 3; ++i) {
            const Vector3 edge = t[(i + 1) % 3] - t[i];
            isInside &= glm::dot(glm::cross(edge, touch - t[i]), normal) >= -1e-6f * glm::dot(edge, edge); // no gap along shared edges
        }
        if (isInside) {
            at = plane;
            return true;
        }
    }
    if (radius == 0)
        return false;
    float nearest = Infinity, one;
    for (int i = 0; i < 3; ++i)
        if (EntersCapsule(line, t[i], t[(i + 1) % 3], radius, one))
            nearest = std::min(nearest, one);
    at = nearest;
    return nearest < Infinity;
}

// Candidates need not come in order of distance, so the callback overwrites the hit only for a
// nearer one. Without a hit the distance is Infinity.
bool FindMeshHit(const Line& line, float length, const Sweep& sweep, const ColliderShape& shape, const TriangleTree& triangles,
                 SweepHit& sweepHit)
{
    const Vector3 to = line.from + line.direction * length;
    float nearest = Infinity;
    triangles.AlongLine(line.from, to, sweep.radius, shape.size, [&](const TriangleTree::Triangle& triangle) {
        float at;
        if (!EntersTriangle(line, triangle.corners, sweep.radius, at) || at > length || at >= nearest)
            return;
        nearest = at;
        const Vector3 center = line.from + line.direction * at, weights = NearestIn(triangle.corners, center);
        // A ray ends on the triangle itself, where the vector from the nearest point is about
        // zero, so it takes the normal of the face.
        sweepHit.normal = sweep.radius > 0
                              ? Normalize(center - PointOf(triangle.corners, weights))
                              : Normalize(glm::cross(triangle.corners[1] - triangle.corners[0], triangle.corners[2] - triangle.corners[0]));
        sweepHit.textureCoordinate = triangles.TextureCoordinate(triangle.number, weights);
    });
    sweepHit.distance = nearest;
    return nearest < Infinity;
}
}

static Vector3 Core(const ColliderShape& shape)
{
    return shape.kind == ColliderShape::Kind::Box       ? shape.size / 2.f
           : shape.kind == ColliderShape::Kind::Capsule ? shape.HalfSegment()
                                                        : Vector3(0);
}

// The sweep's direction must have length 1. Use sweepHit only if this returns true, because failed
// tests may write to it too.
bool FindHit(const Sweep& sweep, const ColliderShape& shape, const BodyPose& center, const TriangleTree* triangles, SweepHit& sweepHit)
{
    const Quaternion back = glm::conjugate(center.rotation);
    Line line{back * (sweep.from - center.position), back * sweep.direction};

    // Test only the part of the line that is near the shape.
    const Bounds bounds = shape.LocalBounds();
    // For a ray, a box with half extents of 1 and middle = 100, reach is about 1.83. The test then
    // starts at 98.17 and covers at most 3.66.
    const float reach = glm::length(bounds.extents) + sweep.radius + .1f, middle = glm::dot(bounds.center - line.from, line.direction);
    const float skipped = std::max(0.f, middle - reach), length = std::min(sweep.length, middle + reach) - skipped;
    if (length <= 0)
        return false;
    line.from += line.direction * skipped;

    // Every shape except a mesh is a core (a point, a segment or a box) with a radius around it.
    const float radius = shape.radius + sweep.radius;
    const Vector3 core = Core(shape);
    bool isHit = false;
    int side = 0;
    // A start that already overlaps is no hit; OverlapsSphere is the test for that. A mesh without
    // triangles is not hit either.
    if (shape.kind == ColliderShape::Kind::Mesh)
        isHit = triangles && FindMeshHit(line, length, sweep, shape, *triangles, sweepHit);
    else if (radius == 0)
        isHit = EntersBox(line, core, sweepHit.distance, side);
    else if (glm::distance(line.from, glm::clamp(line.from, -core, core)) < radius)
        return false;
    else if (shape.kind == ColliderShape::Kind::Sphere)
        isHit = EntersSphere(line, Vector3(0), radius, sweepHit.distance);
    else if (shape.kind == ColliderShape::Kind::Capsule)
        isHit = EntersCapsule(line, -core, core, radius, sweepHit.distance);
    else
        isHit = EntersRoundedBox(line, core, radius, sweepHit.distance);
    if (!isHit || sweepHit.distance > length)
        return false;

    const Vector3 touch = line.from + line.direction * sweepHit.distance;
    // Here the touched point lies on the core, so the vector used below would be about zero. The
    // normal comes from the entered side and points against the line.
    if (shape.kind != ColliderShape::Kind::Mesh && radius == 0) {
        sweepHit.normal = Vector3(0);
        sweepHit.normal[side] = line.direction[side] > 0 ? -1 : 1;
    } else if (shape.kind != ColliderShape::Kind::Mesh)
        sweepHit.normal = Normalize(touch - glm::clamp(touch, -core, core));
    sweepHit.normal = center.rotation * sweepHit.normal;
    // Add the skipped part last, since touch needs the distance from the shortened line's start.
    sweepHit.distance += skipped;
    return true;
}

// Shapes that just touch do not overlap. A mesh is only a surface, so a small sphere deep inside a
// closed one overlaps nothing.
bool OverlapsSphere(Vector3 point, float radius, const ColliderShape& shape, const BodyPose& center, const TriangleTree* triangles)
{
    const Vector3 local = glm::conjugate(center.rotation) * (point - center.position);
    if (shape.kind != ColliderShape::Kind::Mesh) {
        const Vector3 core = Core(shape);
        return glm::distance(local, glm::clamp(local, -core, core)) < radius + shape.radius;
    }
    bool isNear = false;
    // The box around the sphere only selects candidates, and the exact distance decides. After the
    // first near triangle the distance is no longer computed.
    if (triangles)
        triangles->InBox({local, Vector3(radius)}, shape.size, [&](const TriangleTree::Triangle& triangle) {
            isNear = isNear || glm::distance(local, PointOf(triangle.corners, NearestIn(triangle.corners, local))) < radius;
        });
    return isNear;
}
}
