#pragma once
#include "World.h"

class btCollisionDispatcher;
class btManifoldPoint;
struct btCollisionObjectWrapper;

namespace engine {
// Which colliders touch, and what their objects are told about it.
struct ContactTable {
    void Gather(btCollisionDispatcher& dispatcher); // after a step
    void Tell();                                    // exits, then enters, then stays
    void Forget(const ColliderState& collider);     // without an exit
    bool Has(const Collider& one, const Collider& other) const;

    // The simulation's, for each new point of contact.
    static bool OnPoint(btManifoldPoint& point, const btCollisionObjectWrapper* one, int, int, const btCollisionObjectWrapper* other, int,
                        int);

private:
    struct Touch {
        ColliderState *one = nullptr, *other = nullptr; // the older collider first
        bool isTrigger = false, isNew = true;
        int missed = 0; // steps since they last touched: points flicker for one
        int pointCount = 0;
        std::array<ContactPoint, 4> points; // normals towards the first
        Vector3 impulse{0};                 // that the first got
    };
    std::map<std::pair<uint64_t, uint64_t>, Touch> m_Touches; // by the colliders' ids

    enum class Kind { Exit, Enter, Stay };
    static void Tell(Kind kind, const Touch& touch);
    static void Tell(Kind kind, const Touch& touch, bool isFirst);
};
}
