#pragma once
#include "BaseAction.h"
#include "engine/render/ParticleSystem.h"
#include "game/foundation/ObjectPool.h"

// Actions that create, remove and move objects.

class InstantiateGameObjectAction : public BaseAction {
public:
    enum class EObjectPositioning {
        OBJECT_POSITION,
        WORLD_POSITION,
        LOCAL_POSITION,
        TRIGGER_POSITION, // at the action's object
        TRIGGERING_OBJECT_POSITION
    };
    enum class EObjectOrientation { WORLD_ROTATION, LOCAL_ROTATION, TRIGGERING_OBJECT_ROTATION, SPAWN_OBJECT_ROTATION };

    void PerformAction(Ref<SceneObject> triggeringObject) override;

protected:
    void UpdateTransform(Transform& made, const Transform& triggering) const; // sets parent, position and rotation

private:
    void CreateObject(Ref<SceneObject> original, const Transform& triggering) const;
    void Place(Transform& made, const Transform& triggering) const;

    bool m_UsePool = false;
    Ref<BRPoolManager> m_PoolManager;
    int m_InstantiateCount = 1;
    Ref<SceneObject> m_InstantiateObject;
    bool m_CloneTriggeringObject = false;
    Ref<Transform> m_NewParent;
    bool m_UseTriggeringObjectParent = false;
    EObjectPositioning m_ObjectPositioning = EObjectPositioning::OBJECT_POSITION;
    Ref<Transform> m_ObjectPos; // null: the template's position
    Vector3 m_WorldPos{0}, m_LocalPos{0}, m_TriggerPosOffset{0}, m_TriggeringObjectPosOffset{0};
    float m_TriggerPosRadius = 0; // metres; TRIGGER_POSITION moves the new object up to this far towards the triggering one
    EObjectOrientation m_ObjectOrientation = EObjectOrientation::WORLD_ROTATION;
    Vector3 m_WorldRotation{0}, m_LocalRotation{0}; // degrees

    CLASS(InstantiateGameObjectAction, BaseAction, m_UsePool, m_PoolManager, m_InstantiateCount, m_InstantiateObject,
          m_CloneTriggeringObject, m_NewParent, m_UseTriggeringObjectParent, m_ObjectPositioning, m_ObjectPos, m_WorldPos, m_LocalPos,
          m_TriggerPosOffset, m_TriggerPosRadius, m_TriggeringObjectPosOffset, m_ObjectOrientation, m_WorldRotation, m_LocalRotation)
};

// Returns the triggering object to its pool.
class ReturnToPoolManagerAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;

    CLASS(ReturnToPoolManagerAction, BaseAction)
};

// Moves an object to a target. `Revert` moves it to the same position again. Calls `PrepareTeleport` and `WasTeleported` on the object and
// its descendants, if they have these methods.
class TeleportAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    void Teleport(Ref<SceneObject> triggeringObject, Vector3 to) const;

    bool m_TeleportCollidingObject = false; // move the triggering object
    Ref<Transform> m_TeleportObject;        // moved if m_TeleportCollidingObject is false
    Ref<Transform> m_TeleportTarget;
    Ref<ParticleSystem> m_ParticleOnTeleport; // played at the position that the object leaves

    std::optional<Vector3> m_EnterPosition; // position to which the last object was moved

    CLASS(TeleportAction, BaseAction, m_TeleportCollidingObject, m_TeleportObject, m_TeleportTarget, m_ParticleOnTeleport)
};
