#pragma once
#include "World.h"

class btCollisionDispatcher;
class btManifoldPoint;
struct btCollisionObjectWrapper;

namespace engine {
// Tracks which colliders touch, and sends contact and trigger events to their objects.
struct ContactTable {
    void Gather(btCollisionDispatcher& dispatcher); // after a step
    void Tell();                                    // exits, then enters, then stays
    void Forget(const ColliderState& collider);     // sends no exit event
    bool Has(const Collider& one, const Collider& other) const;

    // Bullet calls this for each new contact point.
    static bool OnPoint(btManifoldPoint& point, const btCollisionObjectWrapper* one, int, int, const btCollisionObjectWrapper* other, int,
                        int);

private:
    struct Touch {
        ColliderState *one = nullptr, *other = nullptr; // the older collider first
        bool isTrigger = false, isNew = true;
        int missed = 0; // steps since they last touched; contact points may vanish for a single step
        int pointCount = 0;
        std::array<ContactPoint, 4> points; // normals point to `one`
        Vector3 impulse{0};                 // newton seconds, received by `one`
    };
    std::map<std::pair<uint64_t, uint64_t>, Touch> m_Touches; // by the colliders' ids

    enum class Kind { Exit, Enter, Stay };
    static void Tell(Kind kind, const Touch& touch);
    static void Tell(Kind kind, const Touch& touch, bool isFirst);
};
}
