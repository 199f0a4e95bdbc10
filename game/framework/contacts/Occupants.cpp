#include "Occupants.h"
#include "engine/physics/RigidBody.h"

std::vector<Ref<Collider>> ZoneOf(const SceneObject& object)
{
    std::vector<Ref<Collider>> zone = object.AllInChildren<Collider>(true);
    std::erase_if(zone, [&](const Ref<Collider>& one) {
        const Ref<RigidBody> body = one->Body();
        return one->object != &object && (!body || body->object != &object);
    });
    return zone;
}

// While an object is being switched off, its later components are still on.
static bool IsOn(const Ref<Collider>& collider) { return collider && collider->IsActiveAndEnabled() && collider->object->IsActive(); }

bool Occupants::Add(Collider& collider, Ref<SceneObject> owner, std::vector<Ref<Collider>> zone)
{
    m_Zone = std::move(zone);
    const auto found = std::ranges::find_if(m_Inside, [&](const Inside& one) { return one.collider == &collider; });
    if (found == m_Inside.end()) {
        m_Inside.push_back({collider, owner});
        return true;
    }
    found->times = std::min(found->times + 1, MostTimes()); // one that was off and is on again tells of it anew
    return false;
}

int Occupants::MostTimes() const { return std::max(1, static_cast<int>(std::ranges::count_if(m_Zone, IsOn))); }

Ref<SceneObject> Occupants::Remove(const Collider& collider)
{
    const auto found = std::ranges::find_if(m_Inside, [&](const Inside& one) { return one.collider == &collider; });
    if (found == m_Inside.end())
        return {};
    found->times = std::min(found->times, MostTimes()) - 1; // one that has been switched off does not tell of it
    if (found->times > 0)
        return {};
    const Ref<SceneObject> owner = found->owner;
    m_Inside.erase(found);
    return owner;
}

std::vector<Ref<SceneObject>> Occupants::RemoveMissing()
{
    const bool feelsNobody = !m_Zone.empty() && std::ranges::none_of(m_Zone, IsOn);
    std::vector<Ref<SceneObject>> gone;
    std::erase_if(m_Inside, [&](const Inside& one) {
        if (!feelsNobody && IsOn(one.collider))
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
