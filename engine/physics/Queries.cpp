#include "World.h"
#include <btBulletDynamicsCommon.h>

namespace engine {
namespace {
constexpr float farAway = 1e6f; // metres; nothing lies beyond

struct Filter {
    LayerMask layers;
    Triggers triggers;
    bool Accepts(const ColliderState& collider) const
    {
        return layers.Has(collider.component.object->layer) && !(triggers == Triggers::Ignore && collider.component.trigger);
    }
};

// Visits the colliders of every object whose bounds the sweep crosses.
void VisitAlong(World& world, const Sweep& sweep, const std::function<void(ColliderState&)>& visit)
{
    struct Visit : btBroadphaseRayCallback {
        const std::function<void(ColliderState&)>& visit;
        explicit Visit(const std::function<void(ColliderState&)>& visit) : visit(visit) {}
        bool process(const btBroadphaseProxy* proxy) override
        {
            World::VisitColliders(*static_cast<btCollisionObject*>(proxy->m_clientObject), visit);
            return true;
        }
    } callback(visit);
    const float length = std::min(sweep.length, farAway);
    for (int i = 0; i < 3; ++i) {
        callback.m_rayDirectionInverse[i] = sweep.direction[i] == 0 ? btScalar(BT_LARGE_FLOAT) : 1 / sweep.direction[i];
        callback.m_signs[i] = callback.m_rayDirectionInverse[i] < 0;
    }
    callback.m_lambda_max = length;
    const btVector3 thick(sweep.radius, sweep.radius, sweep.radius);
    world.Broadphase().rayTest(ToBullet(sweep.from), ToBullet(sweep.from + sweep.direction * length), callback, -thick, thick);
}

bool HitsCollider(const Sweep& sweep, ColliderState& collider, RayHit& hit)
{
    SweepHit sweepHit;
    if (!FindHit(sweep, collider.scaledShape, collider.WorldCenter(), collider.triangles.get(), sweepHit))
        return false;
    const Vector3 center = sweep.from + sweep.direction * sweepHit.distance;
    hit = {collider.component, center - sweepHit.normal * sweep.radius, sweepHit.normal, sweepHit.distance, sweepHit.textureCoordinate};
    return true;
}

// Of two equally near hits, the older collider comes first. The order in the broadphase tree depends on earlier movements.
bool IsBefore(const RayHit& one, const RayHit& other)
{
    return one.distance != other.distance ? one.distance < other.distance : one.collider < other.collider;
}

// Returns false if the sweep has no direction or an invalid value.
bool NormalizeDirection(Sweep& sweep)
{
    sweep.direction = Normalize(sweep.direction);
    return sweep.direction != Vector3(0) && IsFinite(sweep.from) && sweep.length > 0 && sweep.radius >= 0;
}

bool Nearest(Sweep sweep, Filter filter, RayHit& hit)
{
    if (!NormalizeDirection(sweep))
        return false;
    World& world = World::Get();
    world.SyncForQuery();
    bool isAny = false;
    VisitAlong(world, sweep, [&](ColliderState& collider) {
        RayHit one;
        if (!filter.Accepts(collider) || !HitsCollider(sweep, collider, one) || (isAny && !IsBefore(one, hit)))
            return;
        hit = one;
        isAny = true;
        sweep.length = one.distance;
    });
    return isAny;
}

std::vector<RayHit> All(Sweep sweep, Filter filter)
{
    std::vector<RayHit> hits;
    if (!NormalizeDirection(sweep))
        return hits;
    World& world = World::Get();
    world.SyncForQuery();
    VisitAlong(world, sweep, [&](ColliderState& collider) {
        RayHit one;
        if (filter.Accepts(collider) && HitsCollider(sweep, collider, one))
            hits.push_back(one);
    });
    std::sort(hits.begin(), hits.end(), IsBefore);
    return hits;
}

std::vector<Ref<Collider>> Inside(const Bounds& bounds, Filter filter, const std::function<bool(ColliderState&)>& isInside)
{
    World& world = World::Get();
    world.SyncForQuery();
    std::vector<Ref<Collider>> found;
    world.VisitNear(bounds, [&](btCollisionObject& object) {
        World::VisitColliders(object, [&](ColliderState& collider) {
            if (filter.Accepts(collider) && isInside(collider))
                found.push_back(collider.component);
        });
    });
    std::sort(found.begin(), found.end());
    return found;
}
}

bool Physics::CastRay(Vector3 origin, Vector3 direction, RayHit& hit, float length, LayerMask layers, Triggers triggers)
{
    return Nearest({origin, direction, length}, {layers, triggers}, hit);
}
bool Physics::CastLine(Vector3 from, Vector3 to, RayHit& hit, LayerMask layers, Triggers triggers)
{
    return Nearest({from, to - from, glm::distance(from, to)}, {layers, triggers}, hit);
}
bool Physics::CastSphere(Vector3 origin, float radius, Vector3 direction, RayHit& hit, float length, LayerMask layers, Triggers triggers)
{
    return Nearest({origin, direction, length, radius}, {layers, triggers}, hit);
}
std::vector<RayHit> Physics::CastRayAll(Vector3 origin, Vector3 direction, float length, LayerMask layers, Triggers triggers)
{
    return All({origin, direction, length}, {layers, triggers});
}
std::vector<RayHit> Physics::CastSphereAll(Vector3 origin, float radius, Vector3 direction, float length, LayerMask layers,
                                           Triggers triggers)
{
    return All({origin, direction, length, radius}, {layers, triggers});
}

bool Physics::CastRayAt(Collider& collider, Vector3 origin, Vector3 direction, RayHit& hit, float length)
{
    Sweep sweep{origin, direction, length};
    World::Get().SyncForQuery();
    ColliderState& state = World::StateOf(collider);
    return state.isOn && NormalizeDirection(sweep) && HitsCollider(sweep, state, hit);
}

std::vector<Ref<Collider>> Physics::CollidersInSphere(Vector3 center, float radius, LayerMask layers, Triggers triggers)
{
    return Inside({center, Vector3(radius)}, {layers, triggers}, [&](ColliderState& collider) {
        return OverlapsSphere(center, radius, collider.scaledShape, collider.WorldCenter(), collider.triangles.get());
    });
}

int Physics::CollidersInSphere(Vector3 center, float radius, std::span<Ref<Collider>> buffer, LayerMask layers, Triggers triggers)
{
    const std::vector<Ref<Collider>> found = CollidersInSphere(center, radius, layers, triggers);
    const size_t count = std::min(found.size(), buffer.size());
    std::copy_n(found.begin(), count, buffer.begin());
    return count;
}

std::vector<Ref<Collider>> Physics::CollidersInBox(Vector3 center, Vector3 halfSize, Quaternion rotation, LayerMask layers,
                                                   Triggers triggers)
{
    struct Overlap : btCollisionWorld::ContactResultCallback {
        bool isAny = false;
        btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int, const btCollisionObjectWrapper*, int,
                                 int) override
        {
            isAny |= point.getDistance() < 0;
            return 0;
        }
    };
    World& world = World::Get();
    const BodyPose pose{center, rotation};
    btBoxShape box(ToBullet(glm::max(halfSize, Vector3(1e-4f))));
    btCollisionObject own, other;
    own.setCollisionShape(&box);
    own.setWorldTransform(ToBullet(pose));
    const ColliderShape shape{.kind = ColliderShape::Kind::Box, .size = halfSize * 2.f};
    return Inside(WorldBounds(shape, pose), {layers, triggers}, [&](ColliderState& collider) {
        other.setCollisionShape(collider.shape.get());
        other.setWorldTransform(ToBullet(collider.WorldCenter()));
        Overlap overlap;
        world.Bullet().contactPairTest(&own, &other, overlap);
        return overlap.isAny;
    });
}
}
