#pragma once
#include "engine/physics/Colliders.h"

using namespace engine;

// The colliders in a zone, by whose they are. What is destroyed or switched off inside never leaves by itself: the zone asks for it once a
// frame.
class Occupants {
public:
    bool Add(Collider& collider, Ref<SceneObject> owner); // false: it is in already
    Ref<SceneObject> Remove(const Collider& collider);    // whose it was; none: it was not in
    std::vector<Ref<SceneObject>> RemoveMissing();        // whose have gone, one for each collider. Destroyed ones read as none
    void Clear() { m_Inside.clear(); }

    bool IsEmpty() const { return m_Inside.empty(); }
    size_t CountOf(const Ref<SceneObject>& owner) const;
    std::vector<Ref<SceneObject>> Owners() const; // each once, in the order of coming

private:
    struct Inside {
        Ref<Collider> collider;
        Ref<SceneObject> owner;
    };
    std::vector<Inside> m_Inside;
};
