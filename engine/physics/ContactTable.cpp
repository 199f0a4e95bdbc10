#include "ContactTable.h"
#include <btBulletDynamicsCommon.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>

namespace engine {
static constexpr float touchingDistance = .001f; // metres
static constexpr int stepsUntilExit = 2;

static const ColliderState* ColliderBehind(const btCollisionObjectWrapper* wrapper)
{
    for (; wrapper; wrapper = wrapper->m_parent) // a triangle doesn't know its collider, but the shape around it does
        if (wrapper->m_shape->getUserPointer())
            return static_cast<const ColliderState*>(wrapper->m_shape->getUserPointer());
    return nullptr;
}

// A body that rolls or slides over a seam touches the next tile's edge slightly before its face, and the edge's normal would throw it up.
// So a contact normal that is close to the face's normal is replaced by the face's.
static void FlattenSeam(btManifoldPoint& point, const ColliderState& collider, const btCollisionObjectWrapper* wrapper)
{
    constexpr float nearlyFace = .97f;
    btVector3& normal = point.m_normalWorldOnB;
    if (wrapper->m_shape->getShapeType() == BOX_SHAPE_PROXYTYPE) {
        const btMatrix3x3& turn = wrapper->getWorldTransform().getBasis();
        for (int i = 0; i < 3; ++i)
            if (const btVector3 face = turn.getColumn(i); std::abs(face.dot(normal)) > nearlyFace)
                normal = face.dot(normal) > 0 ? face : -face;
    } else if (wrapper->m_shape->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE) {
        btVector3 face;
        static_cast<const btTriangleShape*>(wrapper->m_shape)->calcNormal(face);
        face = wrapper->getWorldTransform().getBasis() * face;
        if (std::abs(face.dot(normal)) > nearlyFace)
            normal = face.dot(normal) > 0 ? face : -face;
    }
}

bool ContactTable::OnContactPoint(btManifoldPoint& point, const btCollisionObjectWrapper* one, int, int,
                                  const btCollisionObjectWrapper* other, int, int)
{
    const ColliderState *a = ColliderBehind(one), *b = ColliderBehind(other);
    if (!a || !b)
        return false;
    point.m_index0 = a->number;
    point.m_index1 = b->number;
    // Skip triggers: nothing slides over them, and when they overlap deeply, a changed normal would end the contact.
    if (!a->trigger && !b->trigger) {
        FlattenSeam(point, *a, one);
        FlattenSeam(point, *b, other);
    }
    point.m_combinedFriction = std::sqrt(a->friction * b->friction);
    point.m_combinedRestitution = std::max(a->bounce, b->bounce);
    return true;
}

void ContactTable::Collect(btCollisionDispatcher& dispatcher)
{
    for (auto& [ids, touch] : m_Pairs)
        ++touch.missed;
    const std::vector<ColliderState*>& colliders = World::Get().colliders;
    const auto find = [&](int number) { return number >= 0 && number < static_cast<int>(colliders.size()) ? colliders[number] : nullptr; };

    for (int m = 0; m < dispatcher.getNumManifolds(); ++m) {
        const btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(m);
        for (int p = 0; p < manifold.getNumContacts(); ++p) {
            const btManifoldPoint& point = manifold.getContactPoint(p);
            ColliderState *a = find(point.m_index0), *b = find(point.m_index1);
            if (point.getDistance() > touchingDistance || !a || !b)
                continue;
            const bool isSwapped = a->component.id > b->component.id;
            if (isSwapped)
                std::swap(a, b);
            ContactPair& touch = m_Pairs[{a->component.id, b->component.id}];
            if (touch.missed > 0 || !touch.one) {
                touch.missed = 0;
                touch.one = a;
                touch.other = b;
                touch.isTrigger = a->trigger || b->trigger;
                touch.pointCount = 0;
                touch.impulse = Vector3(0);
            }
            const float sign = isSwapped ? -1 : 1; // Bullet's normal points towards its first collider
            const btVector3 impulse = point.m_normalWorldOnB * point.m_appliedImpulse +
                                      point.m_lateralFrictionDir1 * point.m_appliedImpulseLateral1 +
                                      point.m_lateralFrictionDir2 * point.m_appliedImpulseLateral2;
            touch.impulse += FromBullet(impulse) * sign;
            if (touch.pointCount < static_cast<int>(touch.points.size()))
                touch.points[touch.pointCount++] = {FromBullet(point.getPositionWorldOnB()), FromBullet(point.m_normalWorldOnB) * sign};
        }
    }
}

void ContactTable::SendEvents()
{
    // Copy the contacts first: handlers may disable colliders, which changes the table.
    std::vector<ContactPair> exits, enters, stays;
    for (auto it = m_Pairs.begin(); it != m_Pairs.end();) {
        ContactPair& touch = it->second;
        if (touch.missed >= stepsUntilExit) {
            exits.push_back(touch);
            it = m_Pairs.erase(it);
            continue;
        }
        (touch.isNew ? enters : stays).push_back(touch);
        touch.isNew = false;
        ++it;
    }
    for (const ContactPair& touch : exits)
        SendEvents(Kind::Exit, touch);
    for (const ContactPair& touch : enters)
        SendEvents(Kind::Enter, touch);
    for (const ContactPair& touch : stays)
        SendEvents(Kind::Stay, touch);
}

void ContactTable::SendEvents(Kind kind, const ContactPair& touch)
{
    SendEvents(kind, touch, true);
    SendEvents(kind, touch, false);
}

void ContactTable::SendEvents(Kind kind, const ContactPair& touch, bool isFirst)
{
    ColliderState &own = isFirst ? *touch.one : *touch.other, &other = isFirst ? *touch.other : *touch.one;
    if (!own.isOn || !other.isOn)
        return;

    SceneObject* const ownObject = own.component.object;
    SceneObject* const bodyObject = own.body ? &own.body->sceneObject : ownObject;
    std::vector<Ref<Component>> receivers(ownObject->Components().begin(), ownObject->Components().end());
    if (bodyObject != ownObject)
        receivers.insert(receivers.end(), bodyObject->Components().begin(), bodyObject->Components().end());

    Contact contact;
    std::array<ContactPoint, 4> points = touch.points;
    if (!touch.isTrigger) {
        const auto speed = [](const ColliderState& collider) { return collider.body ? collider.body->velocityBefore : Vector3(0); };
        const float sign = isFirst ? 1 : -1;
        for (ContactPoint& point : points)
            point.normal *= sign;
        contact = {.own = own.component,
                   .collider = other.component,
                   .body = other.body ? other.body->component : nullptr,
                   .object = other.body ? &other.body->sceneObject : other.component.object,
                   .relativeVelocity = speed(other) - speed(own),
                   .impulse = touch.impulse * sign,
                   .points = {points.data(), static_cast<size_t>(touch.pointCount)}};
    }
    static constexpr const char* names[2][3] = {{"OnContactEnd", "OnContactStart", "OnContactStay"},
                                                {"OnTriggerExit", "OnTriggerEnter", "OnTriggerStay"}};
    for (const Ref<Component>& receiver : receivers) {
        if (!own.isOn || !other.isOn) // an earlier receiver has disabled it: ten limbs collect a banana only once
            return;
        Guard(receiver.Get(), names[touch.isTrigger][static_cast<int>(kind)], [&] {
            Component& component = *receiver;
            if (touch.isTrigger)
                switch (kind) {
                case Kind::Exit:
                    return component.OnTriggerExit(other.component);
                case Kind::Enter:
                    return component.OnTriggerEnter(other.component);
                case Kind::Stay:
                    return component.OnTriggerStay(other.component);
                }
            switch (kind) {
            case Kind::Exit:
                return component.OnContactEnd(contact);
            case Kind::Enter:
                return component.OnContactStart(contact);
            case Kind::Stay:
                return component.OnContactStay(contact);
            }
        });
    }
}

void ContactTable::Forget(const ColliderState& collider)
{
    std::erase_if(m_Pairs, [&](const auto& entry) { return entry.second.one == &collider || entry.second.other == &collider; });
}

bool ContactTable::Contains(const Collider& one, const Collider& other) const { return m_Pairs.contains(std::minmax(one.id, other.id)); }
}
