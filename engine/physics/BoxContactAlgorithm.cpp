/*
 * Computes contact points between a box and a sphere or capsule for Bullet's dispatcher. A sphere
 * is handled as a point with a radius and a capsule as a segment with one, so a contact comes down
 * to the signed distance of a point from the box, taken in the box's own space.
 * AddBoxContactAlgorithm registers a factory for either order of the two shapes. The algorithm
 * that a factory makes holds one manifold for its whole life, and processCollision fills it.
 */
#include "BoxContactAlgorithm.h"
#include <btBulletCollisionCommon.h>
#include <BulletCollision/CollisionDispatch/btActivatingCollisionAlgorithm.h>

namespace engine {
namespace {
// Signed distance of a point from a box around the origin (negative inside), and the box's normal there.
btScalar DistanceToBox(const btVector3& point, const btVector3& half, btVector3& normal)
{
    btVector3 outside(0, 0, 0);
    int nearest = 0;
    btScalar depth = -BT_LARGE_FLOAT;
    for (int i = 0; i < 3; ++i) {
        const btScalar beyond = std::abs(point[i]) - half[i];
        if (beyond > 0)
            outside[i] = point[i] > 0 ? beyond : -beyond;
        // The largest value decides: above zero the point is outside, otherwise the least deep
        // face is the nearest. With half extents of 1, the point (0.9, 0, 0) gives -0.1, -1, -1,
        // so the x face wins.
        if (beyond > depth) {
            depth = beyond;
            nearest = i;
        }
    }
    // A point exactly on the surface has depth 0 and goes on below, which avoids a division by a
    // zero length.
    if (depth > 0) {
        const btScalar length = outside.length();
        normal = outside / length;
        return length;
    }
    normal.setZero();
    normal[nearest] = point[nearest] > 0 ? 1 : -1;
    return depth;
}

struct BoxContactAlgorithm : btActivatingCollisionAlgorithm {
    btPersistentManifold* manifold;
    const bool isBoxFirst;

    BoxContactAlgorithm(btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* one,
                        const btCollisionObjectWrapper* other, bool isBoxFirst)
        : btActivatingCollisionAlgorithm(info, one, other),
          manifold(m_dispatcher->getNewManifold(one->getCollisionObject(), other->getCollisionObject())),
          isBoxFirst(isBoxFirst)
    {
    }
    ~BoxContactAlgorithm() override { m_dispatcher->releaseManifold(manifold); }

    void processCollision(const btCollisionObjectWrapper* one, const btCollisionObjectWrapper* other, const btDispatcherInfo&,
                          btManifoldResult* result) override
    {
        result->setPersistentManifold(manifold);
        // The shape casts below rely on isBoxFirst matching the real order of the pair.
        const btCollisionObjectWrapper &boxed = isBoxFirst ? *one : *other, &rounded = isBoxFirst ? *other : *one;
        const btVector3 half = static_cast<const btBoxShape*>(boxed.getCollisionShape())->getHalfExtentsWithMargin();
        const btTransform local = boxed.getWorldTransform().inverseTimes(rounded.getWorldTransform());

        btVector3 segment(0, 0, 0);
        btScalar radius;
        if (rounded.getCollisionShape()->getShapeType() == CAPSULE_SHAPE_PROXYTYPE) {
            const auto* capsule = static_cast<const btCapsuleShape*>(rounded.getCollisionShape());
            radius = capsule->getRadius();
            // The half height leaves out the round caps, so the segment joins their centers. For a
            // sphere it stays zero.
            segment[capsule->getUpAxis()] = capsule->getHalfHeight();
        } else
            radius = static_cast<const btSphereShape*>(rounded.getCollisionShape())->getRadius();

        const btVector3 start = local * -segment, end = local * segment;
        const btScalar atStart = AddContact(start, half, radius, boxed, *result);
        if (segment.isZero()) {
            result->refreshContactPoints();
            return;
        }
        const btScalar atEnd = AddContact(end, half, radius, boxed, *result);

        // The middle of a capsule may touch an edge of the box. Search the nearest point: the distance along a line has a single minimum.
        btScalar from = 0, to = 1;
        btVector3 normal;
        // Each step drops a third of the range. After 16 steps about 0.0015 of it is left, or 3 mm
        // of a 2 m segment.
        for (int i = 0; i < 16; ++i) {
            const btScalar a = from + (to - from) / 3, b = to - (to - from) / 3;
            if (DistanceToBox(start.lerp(end, a), half, normal) < DistanceToBox(start.lerp(end, b), half, normal))
                to = b;
            else
                from = a;
        }
        const btVector3 middle = start.lerp(end, (from + to) / 2);
        // A capsule flat on a face is as near at its ends as in the middle, so the two end
        // contacts are enough. The middle must be nearer by more than 1% of the radius.
        if (DistanceToBox(middle, half, normal) < std::min(atStart, atEnd) - radius * .01f)
            AddContact(middle, half, radius, boxed, *result);
        result->refreshContactPoints();
    }

    // Returns the distance of the center even when no contact is added, because processCollision
    // compares the ends with the middle.
    btScalar AddContact(const btVector3& center, const btVector3& half, btScalar radius, const btCollisionObjectWrapper& boxed,
                        btManifoldResult& result) const
    {
        btVector3 normal;
        const btScalar distance = DistanceToBox(center, half, normal);
        if (distance - radius > manifold->getContactBreakingThreshold())
            return distance;
        const btTransform& place = boxed.getWorldTransform();
        const btVector3 away = place.getBasis() * normal;
        // Bullet expects the point on the second shape and a normal towards the first. A distance
        // of 0.4 with a radius of 0.5 is passed as -0.1, a penetration.
        if (isBoxFirst)
            result.addContactPoint(-away, place * (center - normal * radius), distance - radius);
        else
            result.addContactPoint(away, place * (center - normal * distance), distance - radius);
        return distance;
    }

    btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&, btManifoldResult*) override
    {
        return 1;
    }
    void getAllContactManifolds(btManifoldArray& manifolds) override { manifolds.push_back(manifold); }
};

struct MakeBoxContactAlgorithm : btCollisionAlgorithmCreateFunc {
    explicit MakeBoxContactAlgorithm(bool isBoxFirst) { m_swapped = isBoxFirst; }
    btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* one,
                                                   const btCollisionObjectWrapper* other) override
    {
        return new (info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(BoxContactAlgorithm)))
            BoxContactAlgorithm(info, one, other, m_swapped);
    }
};
}

void AddBoxContactAlgorithm(btCollisionDispatcher& dispatcher)
{
    // The dispatcher keeps pointers to these factories, so they must not be locals that end with
    // this call.
    static MakeBoxContactAlgorithm roundFirst(false), boxFirst(true);
    for (int round : {SPHERE_SHAPE_PROXYTYPE, CAPSULE_SHAPE_PROXYTYPE}) {
        dispatcher.registerCollisionCreateFunc(round, BOX_SHAPE_PROXYTYPE, &roundFirst);
        dispatcher.registerCollisionCreateFunc(BOX_SHAPE_PROXYTYPE, round, &boxFirst);
    }
}
}
