#pragma once
#include "TugNTugCoopObject.h"

struct TugSpawnPoint {
    Ref<Transform> transform;
    EPlayerTeam team = EPlayerTeam::None;
    RECORD(transform, team)
};

// Creates a shared object for each team when the level starts, and can move them back to their spawn points.
class TugNTugCoopObjectRespawner : public BRGameObject {
public:
    Ref<SceneObject> FreshSpawn(); // null: every spawn point has its object already
    void RespawnObjects();         // back to their spawn points, without players

    void OnCreate() override;

private:
    Ref<SceneObject> m_CoopObjectPrefab; // contains a TugNTugCoopObject
    std::vector<TugSpawnPoint> m_SpawnPoints;

    std::vector<Ref<SceneObject>> m_SpawnedObjects; // one for each spawn point, in the same order

    CLASS(TugNTugCoopObjectRespawner, BRGameObject, m_CoopObjectPrefab, m_SpawnPoints)
};
