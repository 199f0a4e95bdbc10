#pragma once
#include "engine/physics/Colliders.h"

using namespace engine;

// The colliders in a zone, by whose they are. What is destroyed or switched off inside never leaves by itself: the zone asks for it once a
// frame.
class Occupants {
public:
    // False: it is in already. A zone of several colliders hears of it from each: one that names them is left with the last, also when some
    // are switched off meanwhile.
    bool Add(Collider& collider, Ref<SceneObject> owner, std::vector<Ref<Collider>> zone = {});
    Ref<SceneObject> Remove(const Collider& collider); // whose it was; none: it was not in, or still is
    std::vector<Ref<SceneObject>> RemoveMissing();     // whose have gone, one for each collider. Destroyed ones read as none
    void Clear() { m_Inside.clear(); }

    bool IsEmpty() const { return m_Inside.empty(); }
    size_t CountOf(const Ref<SceneObject>& owner) const;
    std::vector<Ref<SceneObject>> Owners() const; // each once, in the order of coming

private:
    struct Inside {
        Ref<Collider> collider;
        Ref<SceneObject> owner;
    };
    bool IsFelt(const Collider& collider) const; // by a part of the zone

    std::vector<Inside> m_Inside;
    std::vector<Ref<Collider>> m_Zone;
};

// By which the components of an object feel others: its own colliders, and those of its body.
std::vector<Ref<Collider>> ZoneOf(const SceneObject& object);
