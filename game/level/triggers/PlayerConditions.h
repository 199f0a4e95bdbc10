#pragma once
#include "ColliderConditions.h"
#include "game/level/hazards/Teleports.h"

// What players do in a level.

// A player comes into the zone or touches the body on its object, or leaves it. However many limbs an ape has, it counts once.
class PlayerColliderCondition : public BaseCondition {
public:
    enum class ePlayerColliderConditionType { AnyRigidBody, PlayerTrigger, MovableRoot }; // which of its colliders count
    enum class eColliderActionType { Enter /* holds while it is there */, Exit, Both };

    void OnFrame() override;
    void OnDisable() override { m_Inside.Clear(); }
    void OnTriggerEnter(Collider& other) override { Enter(other); }
    void OnTriggerExit(Collider& other) override { Leave(other); }
    void OnContactStart(const Contact& contact) override { Enter(*contact.collider); }
    void OnContactEnd(const Contact& contact) override { Leave(*contact.collider); }

protected:
    Ref<ServerPlayer> CheckForCondition(const Collider& other) const; // none: it does not count

private:
    void Enter(Collider& other);
    void Leave(Collider& other);
    void HasLeft(Ref<SceneObject> player, Ref<SceneObject> limb);

    ePlayerColliderConditionType playerConditionType = ePlayerColliderConditionType::AnyRigidBody;
    eColliderActionType ColliderActionType = eColliderActionType::Enter;
    float m_MinimumEnterSpeed = 0; // metres a second

    Occupants m_Inside;
    std::map<Ref<SceneObject>, Ref<SceneObject>> m_FirstIn; // the limb by which each player made it hold

    CLASS(PlayerColliderCondition, BaseCondition, playerConditionType, ColliderActionType, m_MinimumEnterSpeed)
};

// A player has been there.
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

// Something went through a teleport.
class ObjectTeleportedCondition : public BaseCondition {
public:
    void OnCreate() override;

private:
    void OnTeleported(Ref<SceneObject> passenger) { SetConditionFulfilled(true, passenger); }

    Ref<GenericTeleport> m_Teleport; // none: the one on its object
    CLASS(ObjectTeleportedCondition, BaseCondition, m_Teleport)
};

struct PlayerActionEvent;

// A player does what only its control mechanic can.
class PlayerActionCondition : public BaseCondition {
public:
    enum class ActionType { AIR_JUMP };

    void OnCreate() override;

private:
    void OnPlayerAction(const PlayerActionEvent& event);

    bool m_OnlyForAttachedPlayer = true; // the one on whom it is
    ActionType m_ActionType = ActionType::AIR_JUMP;
    CLASS(PlayerActionCondition, BaseCondition, m_OnlyForAttachedPlayer, m_ActionType)
};
struct PlayerActionEvent : BRBaseEvent { // raised by players that swing or are shot
    std::string PlayerGuid;
    PlayerActionCondition::ActionType ActionType = PlayerActionCondition::ActionType::AIR_JUMP;
};
