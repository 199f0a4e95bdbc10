#include "ContactTable.h"
#include <btBulletDynamicsCommon.h>

namespace engine {
static uint32_t CollidingLayers(int layer)
{
    static const auto table = [] {
        std::array<uint32_t, 32> touched{};
        const auto pair = [&](std::string_view one, std::initializer_list<std::string_view> others) {
            for (std::string_view other : others) {
                touched[Layer(one)] |= 1u << Layer(other);
                touched[Layer(other)] |= 1u << Layer(one);
            }
        };
        pair("Default", {"Default", "GamePlayer", "NoPlayerCollision", "GameplayGround", "Wall"});
        pair("GamePlayer", {"GamePlayer", "GameplayGround", "Wall", "PlayerTrigger", "OnlyGamePlayerCollision"});
        pair("NoPlayerCollision", {"GameplayGround", "Wall"});
        pair("GroundOnlyCollision", {"GameplayGround"});
        return touched;
    }();
    return layer >= 0 && layer < 32 ? table[layer] : 0;
}

bool World::MayTouch(const ColliderState& one, const ColliderState& other) const
{
    const BodyState *a = one.body, *b = other.body;
    if (a == b || !(CollidingLayers(one.layer) >> other.layer & 1)) // a == b: the same body, or neither collider has one
        return false;
    if (a && b && a->family && a->family == b->family)
        return false;
    if ((a && a->isUntouchable) || (b && b->isUntouchable))
        return false;
    if (!one.trigger && !other.trigger) {
        if (!(a && a->isDynamic) && !(b && b->isDynamic))
            return false;
        if (a && b && Contains(a->joined, b))
            return false;
    }
    return !std::binary_search(one.ignored.begin(), one.ignored.end(), other.component.id);
}

static std::span<ColliderState* const> CollidersOf(btCollisionObject& object, ColliderState*& one)
{
    if (object.getUserIndex() == 1)
        return static_cast<BodyState*>(object.getUserPointer())->solids;
    one = static_cast<ColliderState*>(object.getUserPointer());
    return {&one, 1};
}

bool World::MayTouch(btCollisionObject& one, btCollisionObject& other) const
{
    ColliderState *first, *second;
    for (const ColliderState* a : CollidersOf(one, first))
        for (const ColliderState* b : CollidersOf(other, second))
            if (MayTouch(*a, *b))
                return true;
    return false;
}

void World::VisitColliders(btCollisionObject& object, const std::function<void(ColliderState&)>& visit)
{
    ColliderState* one;
    for (ColliderState* collider : CollidersOf(object, one))
        visit(*collider);
}

void World::Refresh(btCollisionObject& object) { Bullet().refreshBroadphaseProxy(&object); }

void World::VisitNear(const Bounds& bounds, const std::function<void(btCollisionObject&)>& visit)
{
    struct Visit : btBroadphaseAabbCallback {
        const std::function<void(btCollisionObject&)>& visit;
        explicit Visit(const std::function<void(btCollisionObject&)>& visit) : visit(visit) {}
        bool process(const btBroadphaseProxy* proxy) override
        {
            visit(*static_cast<btCollisionObject*>(proxy->m_clientObject));
            return true;
        }
    } callback(visit);
    Broadphase().aabbTest(ToBullet(bounds.Min()), ToBullet(bounds.Max()), callback);
}

// Wakes the bodies that rested on a changed collider, or are now inside it.
void World::WakeNear(const Bounds& bounds)
{
    VisitNear({bounds.center, bounds.extents + .05f}, [](btCollisionObject& object) {
        if (object.getUserIndex() != 1)
            return;
        BodyState& body = *static_cast<BodyState*>(object.getUserPointer());
        if (body.isDynamic && !body.isHeld)
            body.Wake();
    });
}

void World::SetFamily(BodyState& body, uint64_t family)
{
    if (std::exchange(body.family, family) == family)
        return;
    body.isCenterDue = true; // a ragdoll's limbs have other sleeping thresholds and a minimum inertia
    Refresh(*body.object);
}

void World::SetUntouchable(BodyState& body, bool untouchable)
{
    if (std::exchange(body.isUntouchable, untouchable) == untouchable)
        return;
    Refresh(*body.object);
    for (ColliderState* trigger : body.triggers)
        Refresh(*trigger->object);
}

void World::WakeTouching(const BodyState& body)
{
    for (const ColliderState* collider : body.solids)
        WakeNear(WorldBounds(collider->scaledShape, collider->WorldCenter()));
}

void Physics::IgnorePair(Collider& one, Collider& other, bool ignore)
{
    if (&one == &other)
        return;
    World& world = World::Get();
    bool isNew = false;
    for (auto [own, id] : {std::pair(&one, other.id), std::pair(&other, one.id)}) {
        std::vector<uint64_t>& ignored = World::StateOf(*own).ignored;
        std::erase_if(ignored, [](uint64_t known) { return !Object::Exists(known); });
        const auto place = std::lower_bound(ignored.begin(), ignored.end(), id);
        const bool isThere = place != ignored.end() && *place == id;
        if (isThere == ignore)
            continue;
        isNew = true;
        if (ignore)
            ignored.insert(place, id);
        else
            ignored.erase(place);
    }
    if (isNew)
        for (Collider* collider : {&one, &other})
            world.RefreshContacts(World::StateOf(*collider));
}

bool Physics::AreTouching(const Collider& one, const Collider& other) { return World::Get().Contacts().Contains(one, other); }
}
