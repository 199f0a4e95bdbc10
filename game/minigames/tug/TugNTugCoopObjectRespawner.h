#pragma once
#include "TugNTugCoopObject.h"

struct TugSpawnPoint {
    Ref<Transform> transform;
    EPlayerTeam team = EPlayerTeam::None;
    RECORD(transform, team)
};

// Makes a shared object for each team when the level begins, and puts them back to their places.
class TugNTugCoopObjectRespawner : public BRGameObject {
public:
    Ref<SceneObject> FreshSpawn(); // none: each place has its own
    void RespawnObjects();         // without players

    void OnCreate() override;

private:
    Ref<SceneObject> m_CoopObjectPrefab; // a shared object stands somewhere in it
    std::vector<TugSpawnPoint> m_SpawnPoints;

    std::vector<Ref<SceneObject>> m_SpawnedObjects; // one for each place, in that order

    CLASS(TugNTugCoopObjectRespawner, BRGameObject, m_CoopObjectPrefab, m_SpawnPoints)
};
