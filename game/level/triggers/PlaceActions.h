#pragma once
#include "BaseAction.h"
#include "engine/render/ParticleSystem.h"
#include "game/foundation/ObjectPool.h"

// Makes things appear, go and be elsewhere.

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
    void UpdateTransform(Transform& made, const Transform& triggering) const; // puts it where it belongs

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
    Ref<Transform> m_ObjectPos; // none: where the template stands
    Vector3 m_WorldPos{0}, m_LocalPos{0}, m_TriggerPosOffset{0}, m_TriggeringObjectPosOffset{0};
    float m_TriggerPosRadius = 0; // metres: as near to whoever caused it as it gets within them
    EObjectOrientation m_ObjectOrientation = EObjectOrientation::WORLD_ROTATION;
    Vector3 m_WorldRotation{0}, m_LocalRotation{0}; // degrees

    CLASS(InstantiateGameObjectAction, BaseAction, m_UsePool, m_PoolManager, m_InstantiateCount, m_InstantiateObject,
          m_CloneTriggeringObject, m_NewParent, m_UseTriggeringObjectParent, m_ObjectPositioning, m_ObjectPos, m_WorldPos, m_LocalPos,
          m_TriggerPosOffset, m_TriggerPosRadius, m_TriggeringObjectPosOffset, m_ObjectOrientation, m_WorldRotation, m_LocalRotation)
};

// Gives whoever caused it back to its pool.
class ReturnToPoolManagerAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;

    CLASS(ReturnToPoolManagerAction, BaseAction)
};

// Puts something elsewhere; taken back, it is put there once more. Its parts hear PrepareTeleport and WasTeleported, if they know these.
class TeleportAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    void Teleport(Ref<SceneObject> triggeringObject, Vector3 to) const;

    bool m_TeleportCollidingObject = false; // whoever caused it
    Ref<Transform> m_TeleportObject;        // else this one
    Ref<Transform> m_TeleportTarget;
    Ref<ParticleSystem> m_ParticleOnTeleport; // where it leaves

    std::optional<Vector3> m_EnterPosition; // where the last one went

    CLASS(TeleportAction, BaseAction, m_TeleportCollidingObject, m_TeleportObject, m_TeleportTarget, m_ParticleOnTeleport)
};
