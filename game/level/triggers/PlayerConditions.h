#pragma once
#include "ColliderConditions.h"
#include "game/level/hazards/Teleports.h"

// Conditions for what players do in a level.

// A player enters the zone on its object, touches the body on it, or leaves. Each player counts once, however many limbs are inside.
class PlayerColliderCondition : public BaseCondition {
public:
    enum class ePlayerColliderConditionType { AnyRigidBody, PlayerTrigger, MovableRoot }; // which of the player's colliders count
    enum class eColliderActionType { Enter /* fulfilled while the player is there */, Exit, Both };

    void OnFrame() override;
    void OnDisable() override { m_Inside.Clear(); }
    void OnTriggerEnter(Collider& other) override { Enter(other); }
    void OnTriggerExit(Collider& other) override { Leave(other); }
    void OnContactStart(const Contact& contact) override { Enter(*contact.collider); }
    void OnContactEnd(const Contact& contact) override { Leave(*contact.collider); }

protected:
    Ref<ServerPlayer> CheckForCondition(const Collider& other) const; // null: the collider does not count

private:
    void Enter(Collider& other);
    void Leave(Collider& other);
    void HasLeft(Ref<SceneObject> player, Ref<SceneObject> limb);

    ePlayerColliderConditionType playerConditionType = ePlayerColliderConditionType::AnyRigidBody;
    eColliderActionType ColliderActionType = eColliderActionType::Enter;
    float m_MinimumEnterSpeed = 0; // metres per second

    Occupants m_Inside;
    std::map<Ref<SceneObject>, Ref<SceneObject>> m_FirstIn; // for each player, the limb that entered first

    CLASS(PlayerColliderCondition, BaseCondition, playerConditionType, ColliderActionType, m_MinimumEnterSpeed)
};

// A player has entered the zone on its object. Stays fulfilled, and notifies its actions once for each player.
class PlayerColliderToggleCondition : public PlayerColliderCondition {
public:
    void OnFrame() override {}
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider&) override {}
    void OnContactStart(const Contact&) override {}
    void OnContactEnd(const Contact&) override {}

private:
    std::set<Ref<ServerPlayer>> m_Seen;
    CLASS(PlayerColliderToggleCondition, PlayerColliderCondition)
};

// An object went through a teleport.
class ObjectTeleportedCondition : public BaseCondition {
public:
    void OnCreate() override;

private:
    void OnTeleported(Ref<SceneObject> passenger) { SetConditionFulfilled(true, passenger); }

    Ref<GenericTeleport> m_Teleport; // null: the one on its object
    CLASS(ObjectTeleportedCondition, BaseCondition, m_Teleport)
};

struct PlayerActionEvent;

// A player does something that only some control mechanics allow, such as an air jump.
class PlayerActionCondition : public BaseCondition {
public:
    enum class ActionType { AIR_JUMP };

    void OnCreate() override;

private:
    void OnPlayerAction(const PlayerActionEvent& event);

    bool m_OnlyForAttachedPlayer = true; // only the player to whom its object belongs
    ActionType m_ActionType = ActionType::AIR_JUMP;
    CLASS(PlayerActionCondition, BaseCondition, m_OnlyForAttachedPlayer, m_ActionType)
};
struct PlayerActionEvent : BRBaseEvent { // raised by players who swing or are shot
    std::string PlayerGuid;
    PlayerActionCondition::ActionType ActionType = PlayerActionCondition::ActionType::AIR_JUMP;
};
