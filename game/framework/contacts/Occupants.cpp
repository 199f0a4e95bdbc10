#include "Occupants.h"

bool Occupants::Add(Collider& collider, Ref<SceneObject> owner, int zoneColliders)
{
    const auto found = std::ranges::find_if(m_Inside, [&](const Inside& one) { return one.collider == &collider; });
    if (found == m_Inside.end()) {
        m_Inside.push_back({collider, owner});
        return true;
    }
    found->times = std::min(found->times + 1, zoneColliders); // one that was off and is on again tells of it anew
    return false;
}

Ref<SceneObject> Occupants::Remove(const Collider& collider)
{
    const auto found = std::ranges::find_if(m_Inside, [&](const Inside& one) { return one.collider == &collider; });
    if (found == m_Inside.end() || --found->times > 0)
        return {};
    const Ref<SceneObject> owner = found->owner;
    m_Inside.erase(found);
    return owner;
}

std::vector<Ref<SceneObject>> Occupants::RemoveMissing()
{
    std::vector<Ref<SceneObject>> gone;
    std::erase_if(m_Inside, [&](const Inside& one) {
        if (one.collider && one.collider->IsActiveAndEnabled())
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
