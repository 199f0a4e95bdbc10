#include "TugNTugCoopObjectRespawner.h"

REGISTER(TugNTugCoopObjectRespawner)

void TugNTugCoopObjectRespawner::OnCreate()
{
    while (FreshSpawn()) {}
}

Ref<SceneObject> TugNTugCoopObjectRespawner::FreshSpawn()
{
    if (m_SpawnedObjects.size() >= m_SpawnPoints.size())
        return {};
    const TugSpawnPoint& place = m_SpawnPoints[m_SpawnedObjects.size()];
    const Ref<SceneObject> made =
        Instantiate(m_CoopObjectPrefab, place.transform->Position(), place.transform->Rotation(), transform().Parent());
    const auto shared = made->InChildren<TugNTugCoopObject>();
    shared->Team = place.team;
    shared->Initialize();
    m_SpawnedObjects.push_back(made);
    return made;
}

void TugNTugCoopObjectRespawner::RespawnObjects()
{
    for (size_t i = 0; i < m_SpawnedObjects.size(); ++i) {
        m_SpawnedObjects[i]->InChildren<TugNTugCoopObject>(true)->Respawn();
        Transform& root = m_SpawnedObjects[i]->transform();
        root.SetPosition(m_SpawnPoints[i].transform->Position());
        root.SetRotation(m_SpawnPoints[i].transform->Rotation());
    }
}
