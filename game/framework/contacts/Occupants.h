#pragma once
#include "engine/physics/Colliders.h"

using namespace engine;

// The colliders inside a zone and their owners. A collider that is destroyed or disabled inside the zone sends no exit event, so the zone
// must call RemoveMissing() once per frame.
class Occupants {
public:
    // Returns false if the collider is already inside. A zone made of several colliders gets an enter and an exit event from each of them.
    // Pass all of them as `zone`: a collider then leaves only when it touches no enabled collider of the zone.
    bool Add(Collider& collider, Ref<SceneObject> owner, std::vector<Ref<Collider>> zone = {});
    // Returns the collider's owner, or null if the collider was not inside, or still touches another collider of the zone.
    Ref<SceneObject> Remove(const Collider& collider);
    std::vector<Ref<SceneObject>> RemoveMissing(); // returns the owner of each removed collider; null if the owner is destroyed
    void Clear() { m_Inside.clear(); }

    bool IsEmpty() const { return m_Inside.empty(); }
    size_t CountOf(const Ref<SceneObject>& owner) const;
    std::vector<Ref<SceneObject>> Owners() const; // each owner once, in the order of entering

private:
    struct Inside {
        Ref<Collider> collider;
        Ref<SceneObject> owner;
    };
    bool TouchesZone(const Collider& collider) const; // true: an enabled collider of the zone touches it

    std::vector<Inside> m_Inside;
    std::vector<Ref<Collider>> m_Zone;
};

// The colliders whose contacts are reported to an object's components: its own, and those of its rigid body.
std::vector<Ref<Collider>> ZoneOf(const SceneObject& object);
