#include "PlayerConditions.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(PlayerColliderCondition)
REGISTER(PlayerColliderToggleCondition)
REGISTER(ObjectTeleportedCondition)
REGISTER(PlayerActionCondition)

// Touches

Ref<ServerPlayer> PlayerColliderCondition::CheckForCondition(const Collider& other) const
{
    const Ref<ServerPlayer> player = IsEnabled() ? other.object->InParents<ServerPlayer>() : nullptr;
    if (!player || (playerConditionType == ePlayerColliderConditionType::PlayerTrigger && other.object->tag != "PlayerTrigger") ||
        (playerConditionType == ePlayerColliderConditionType::MovableRoot && player->MovableRoot()->object != other.object))
        return {};
    return player;
}

void PlayerColliderCondition::Enter(Collider& other)
{
    const Ref<ServerPlayer> player = CheckForCondition(other);
    if (!player || !m_Inside.Add(other, player->object, ZoneOf(*object)) || m_Inside.CountOf(player->object) > 1 ||
        ColliderActionType == eColliderActionType::Exit)
        return;
    // The limb that entered first last time is still listed if it left while this component was disabled.
    std::erase(m_fulfilledList, std::exchange(m_FirstIn[player->object], other.object));
    if (m_MinimumEnterSpeed <= 0 || glm::length(player->MovableRoot()->Velocity()) >= m_MinimumEnterSpeed)
        SetConditionFulfilled(true, other.object);
}

void PlayerColliderCondition::Leave(Collider& other)
{
    if (const Ref<SceneObject> player = m_Inside.Remove(other))
        HasLeft(player, other.object);
}

void PlayerColliderCondition::HasLeft(Ref<SceneObject> player, Ref<SceneObject> limb)
{
    if (m_Inside.CountOf(player) > 0)
        return;
    if (ColliderActionType == eColliderActionType::Enter)
        SetConditionUnfulfilled(m_FirstIn[player]);
    else {
        std::erase(m_fulfilledList, m_FirstIn[player]);
        SetConditionFulfilled(false, limb);
    }
}

void PlayerColliderCondition::OnFrame()
{
    const std::vector<Ref<SceneObject>> gone = m_Inside.RemoveMissing();
    for (const Ref<SceneObject>& player : std::set(gone.begin(), gone.end())) // each player once, however many limbs
        HasLeft(player, player);
}

void PlayerColliderToggleCondition::OnTriggerEnter(Collider& other)
{
    const Ref<ServerPlayer> player = CheckForCondition(other);
    if (!player || !m_Seen.insert(player).second)
        return;
    Log::Write(LogKind::Log, "Condition fulfilled for : " + player->object->name, this);
    SetConditionFulfilled(true, other.object);
}

// Player actions

void ObjectTeleportedCondition::OnCreate()
{
    BaseCondition::OnCreate();
    if (!m_Teleport)
        m_Teleport = object->Get<GenericTeleport>();
    if (m_Teleport)
        m_Teleport->ObjectTeleportedEvent.Add(this, &ObjectTeleportedCondition::OnTeleported);
}

void PlayerActionCondition::OnCreate()
{
    BaseCondition::OnCreate();
    BREvents::AddListener(this, &PlayerActionCondition::OnPlayerAction);
}

void PlayerActionCondition::OnPlayerAction(const PlayerActionEvent& event)
{
    if (event.ActionType != m_ActionType)
        return;
    if (m_OnlyForAttachedPlayer) {
        const Ref<ServerPlayer> player = object->InParents<ServerPlayer>();
        if (!player) {
            D::CoreWarning("Player for the condition not found! Did you attach the condition to the player prefab?");
            return;
        }
        if (player->Guid() != event.PlayerGuid)
            return;
    }
    SetConditionFulfilled(true, nullptr);
}
