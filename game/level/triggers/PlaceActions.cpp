#include "PlaceActions.h"
#include "engine/data/Resources.h"

REGISTER(InstantiateGameObjectAction)
REGISTER(ReturnToPoolManagerAction)
REGISTER(TeleportAction)

// Creating objects

void InstantiateGameObjectAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    const Transform& triggering = triggeringObject ? triggeringObject->transform() : transform();
    for (int i = 0; i < m_InstantiateCount; ++i) {
        CreateObject(m_InstantiateObject, triggering);
        if (m_CloneTriggeringObject)
            CreateObject(triggeringObject, triggering);
    }
}

void InstantiateGameObjectAction::CreateObject(Ref<SceneObject> original, const Transform& triggering) const
{
    if (!original)
        return;
    Ref<SceneObject> made = m_UsePool && m_PoolManager ? m_PoolManager->RentObject(original, -1) : nullptr;
    if (!made)
        made = Instantiate(original, original->transform().Position(), original->transform().Rotation());
    UpdateTransform(made->transform(), triggering);
}

void InstantiateGameObjectAction::UpdateTransform(Transform& made, const Transform& triggering) const
{
    made.SetParent(m_UseTriggeringObjectParent ? triggering.Parent() : m_NewParent);
    Place(made, triggering);
    switch (m_ObjectOrientation) {
    case EObjectOrientation::WORLD_ROTATION:
        made.SetEulerAngles(m_WorldRotation);
        break;
    case EObjectOrientation::LOCAL_ROTATION:
        made.SetLocalEulerAngles(m_LocalRotation);
        break;
    case EObjectOrientation::TRIGGERING_OBJECT_ROTATION:
        made.SetRotation(triggering.Rotation());
        break;
    case EObjectOrientation::SPAWN_OBJECT_ROTATION:
        if (m_ObjectPos)
            made.SetRotation(m_ObjectPos->Rotation());
        break;
    }
}

void InstantiateGameObjectAction::Place(Transform& made, const Transform& triggering) const
{
    switch (m_ObjectPositioning) {
    case EObjectPositioning::OBJECT_POSITION:
        if (m_ObjectPos)
            made.SetLocalPosition(m_ObjectPos->Position()); // levels rely on this: for an object with a parent, it is an offset
        break;
    case EObjectPositioning::WORLD_POSITION:
        made.SetPosition(m_WorldPos);
        break;
    case EObjectPositioning::LOCAL_POSITION:
        made.SetLocalPosition(m_LocalPos);
        break;
    case EObjectPositioning::TRIGGER_POSITION: {
        const Vector3 middle = transform().Position() + m_TriggerPosOffset;
        const Vector3 towards = (triggering.Position() - middle) * Vector3(1, 0, 1);
        made.SetPosition(middle + Normalize(towards) * std::min(glm::length(towards), m_TriggerPosRadius));
        break;
    }
    case EObjectPositioning::TRIGGERING_OBJECT_POSITION:
        made.SetPosition(triggering.Position() + m_TriggeringObjectPosOffset);
        break;
    }
}

// Returning objects to the pool

void ReturnToPoolManagerAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    if (!triggeringObject)
        return;
    Ref<BRPoolObject> link = triggeringObject->InChildren<BRPoolObject>();
    if (!link)
        link = triggeringObject->InParents<BRPoolObject>();
    if (link)
        link->ReturnOrDestroy();
}

// Teleporting

void TeleportAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    m_EnterPosition = m_TeleportTarget->Position();
    Teleport(triggeringObject, *m_EnterPosition);
}

void TeleportAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    if (m_EnterPosition)
        Teleport(triggeringObject, *m_EnterPosition);
}

void TeleportAction::Teleport(Ref<SceneObject> triggeringObject, Vector3 to) const
{
    const Ref<SceneObject> passenger = m_TeleportCollidingObject ? triggeringObject
                                       : m_TeleportObject        ? m_TeleportObject->object
                                                                 : Ref<SceneObject>();
    if (!passenger)
        return;
    const auto tell = [&](const char* method) {
        passenger->Walk(true, [=](SceneObject& part) {
            Call(part, method);
            return true;
        });
    };
    if (m_ParticleOnTeleport) {
        m_ParticleOnTeleport->transform().SetPosition(passenger->transform().Position());
        m_ParticleOnTeleport->Play();
    }
    tell("PrepareTeleport");
    passenger->transform().SetPosition(to);
    tell("WasTeleported");
}
