#include "Occupants.h"
#include "engine/physics/Physics.h"

std::vector<Ref<Collider>> ZoneOf(const SceneObject& object)
{
    std::vector<Ref<Collider>> zone = object.AllInChildren<Collider>(true);
    std::erase_if(zone, [&](const Ref<Collider>& one) {
        const Ref<RigidBody> body = one->Body();
        return one->object != &object && (!body || body->object != &object);
    });
    return zone;
}

// While an object is being deactivated, components that have not been told yet still report that they are enabled.
static bool IsOn(const Ref<Collider>& collider) { return collider && collider->IsActiveAndEnabled() && collider->object->IsActive(); }

// A disabled zone sends no exit events, so check each of its colliders.
bool Occupants::TouchesZone(const Collider& collider) const
{
    return std::ranges::any_of(m_Zone, [&](const Ref<Collider>& part) { return IsOn(part) && Physics::AreTouching(*part, collider); });
}

bool Occupants::Add(Collider& collider, Ref<SceneObject> owner, std::vector<Ref<Collider>> zone)
{
    m_Zone = std::move(zone);
    if (std::ranges::any_of(m_Inside, [&](const Inside& one) { return one.collider == &collider; }))
        return false;
    m_Inside.push_back({collider, owner});
    return true;
}

Ref<SceneObject> Occupants::Remove(const Collider& collider)
{
    const auto found = std::ranges::find_if(m_Inside, [&](const Inside& one) { return one.collider == &collider; });
    if (found == m_Inside.end() || TouchesZone(collider))
        return {};
    const Ref<SceneObject> owner = found->owner;
    m_Inside.erase(found);
    return owner;
}

std::vector<Ref<SceneObject>> Occupants::RemoveMissing()
{
    std::vector<Ref<SceneObject>> gone;
    std::erase_if(m_Inside, [&](const Inside& one) {
        if (IsOn(one.collider) && (m_Zone.empty() || TouchesZone(*one.collider)))
            return false;
        gone.push_back(one.owner);
        return true;
    });
    return gone;
}

size_t Occupants::CountOf(const Ref<SceneObject>& owner) const
{
    return std::ranges::count_if(m_Inside, [&](const Inside& one) { return one.owner == owner; });
}

std::vector<Ref<SceneObject>> Occupants::Owners() const
{
    std::vector<Ref<SceneObject>> owners;
    for (const Inside& one : m_Inside)
        if (!Contains(owners, one.owner))
            owners.push_back(one.owner);
    return owners;
}
