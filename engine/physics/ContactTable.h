#pragma once
#include "World.h"

class btCollisionDispatcher;
class btManifoldPoint;
struct btCollisionObjectWrapper;

namespace engine {
// Tracks which colliders touch, and sends contact and trigger events to their objects.
struct ContactTable {
    void Collect(btCollisionDispatcher& dispatcher); // after a step
    void SendEvents();                               // exits, then enters, then stays
    void Forget(const ColliderState& collider);      // sends no exit event
    bool Contains(const Collider& one, const Collider& other) const;

    // Bullet calls this for each new contact point.
    static bool OnContactPoint(btManifoldPoint& point, const btCollisionObjectWrapper* one, int, int, const btCollisionObjectWrapper* other,
                               int, int);

private:
    struct ContactPair {
        ColliderState *one = nullptr, *other = nullptr; // the older collider first
        bool isTrigger = false, isNew = true;
        int missed = 0; // steps since they last touched; contact points may vanish for a single step
        int pointCount = 0;
        std::array<ContactPoint, 4> points; // normals point to `one`
        Vector3 impulse{0};                 // newton seconds, received by `one`
    };
    std::map<std::pair<uint64_t, uint64_t>, ContactPair> m_Pairs; // by the colliders' ids

    enum class Kind { Exit, Enter, Stay };
    static void SendEvents(Kind kind, const ContactPair& touch);
    static void SendEvents(Kind kind, const ContactPair& touch, bool isFirst);
};
}
