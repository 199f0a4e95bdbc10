#include "OneWayCollider.h"
#include "engine/physics/Physics.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(OneWayCollider)

static bool IsPelvis(const Collider& limb, const ServerPlayer& player)
{
    return player.Puppet && limb.object == player.Puppet->Pelvis()->object;
}

Ref<ServerPlayer> OneWayCollider::PlayerOf(const Collider& limb) const
{
    return m_TagName.empty() || limb.object->tag == m_TagName ? limb.object->InParents<ServerPlayer>() : nullptr;
}

void OneWayCollider::IgnoreCollision(Ref<Collider> collider, bool ignore)
{
    if (!collider)
        return;
    if (ignore)
        m_Passing.insert(collider);
    else
        m_Passing.erase(collider);
    for (const Ref<Collider>& own : m_Colliders)
        if (own)
            Physics::IgnorePair(*own, *collider, ignore);
}

void OneWayCollider::OnDisable()
{
    for (const Ref<Collider>& collider : std::set(m_Passing))
        IgnoreCollision(collider, false);
}

void OneWayCollider::OnTriggerStay(Collider& other)
{
    const Ref<ServerPlayer> player = PlayerOf(other);
    if (!player)
        return;
    IgnoreCollision(other, true);
    bool& pelvisExited = m_PelvisExited[player];
    if (IsPelvis(other, *player))
        pelvisExited = false;
}

// Limbs that have left collide with the platform again, except for the pelvis: only the player's capsule stands on the platform.
void OneWayCollider::OnTriggerExit(Collider& other)
{
    const Ref<ServerPlayer> player = PlayerOf(other);
    if (!player)
        return;
    const auto [known, isNew] = m_PelvisExited.try_emplace(player, false);
    if (isNew)
        return;
    if (IsPelvis(other, *player))
        known->second = true;
    else if (known->second)
        IgnoreCollision(other, false);
    else
        RemoveIgnoredCOllider(other);
}

void OneWayCollider::RemoveIgnoredCOllider(Ref<Collider> collider) { StartRoutine(RemoveIgnoredCR(collider)); }

Routine OneWayCollider::RemoveIgnoredCR(Ref<Collider> collider)
{
    constexpr float moment = .2f; // seconds; the rest of the ape is still passing through
    co_await Seconds(moment);
    IgnoreCollision(collider, false);
}
