#pragma once
#include "game/foundation/ObjectPool.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/level/SceneContext.h"
#include "game/session/SceneLoader.h"
#include "SpawnManager.h"

// Which things appear at which places.
class SpawnConfig {
public:
    std::vector<Ref<SpawnManager>> m_SpawnManagers; // any of them
    std::vector<Ref<SceneObject>> m_ObjectsToSpawn; // any of them, or …
    std::vector<int> m_Pattern;                     // … those places in the list, in turn

    void Init(int numberOfItems);
    Ref<SceneObject> GetSpawnObject() const;
    void Next();

    RECORD(m_SpawnManagers, m_ObjectsToSpawn, m_Pattern)

private:
    size_t m_Current = 0; // in the pattern
};

// A rule of a level: what appears when, where and how many. Counts of −1 have no limit.
class SpawnInfo {
public:
    std::string name = "SpawnInfo";         // by which others ask for one more
    std::vector<SpawnConfig> m_SpawnConfig; // none: made from the next two
    std::vector<Ref<SpawnManager>> m_SpawnManagers;
    std::vector<Ref<SceneObject>> m_ObjectsToSpawn;
    int m_SpawnersNumberOfItems = 0; // that the spawn managers are laid out for
    bool m_CopyRotationFromPrefab = false, m_ResetObjectsRigidbody = false, m_ScaleObjects = false;
    Vector3 m_ObjectsScale{1};
    int m_MaxActiveObjectsCount = -1, m_MaxTotalObjectCount = -1; // at once; in a round

    std::vector<int> m_RoundNumbers;         // in which it applies, by the number of rounds begun before: 0 is the first. None: in all
    bool m_RepeatAfterHighestRound = false;  // … and in all after them
    std::vector<EGameMode> m_GameModes;      // none, or NONE: in all
    bool m_EnableCountsAsRoundStart = false; // of the controller
    bool m_SpawnAtRoundStart = false;
    int m_SpawnAtRoundStartCount = 0;
    bool m_SpawnAtInterval = false;
    int m_SpawnAtIntervalCount = 0;
    float m_InitialInterval = 0, m_MinInterval = 0, m_MaxInterval = 0; // seconds
    bool m_StartAtGameStart = false;                                   // else when a round's introduction ends
    bool m_StopAtEndOfGame = false;

    void Init(Ref<Transform> parent, Ref<BRPoolManager> poolManager); // none: without a pool
    bool IsActive(int roundNumber, EGameMode gameMode) const;
    void PrepareForNewRound();
    void StartNewRound();
    void EndOfGameReached();
    void Update(float deltaTime);

    void SpawnObjects(int count, Ref<SceneObject> prefab = {}); // none: its own
    void DestroyAllSpawnedObjects();
    int GetActiveObjectsCount();

    RECORD(name, m_SpawnConfig, m_SpawnManagers, m_ObjectsToSpawn, m_SpawnersNumberOfItems, m_CopyRotationFromPrefab,
           m_ResetObjectsRigidbody, m_ScaleObjects, m_ObjectsScale, m_MaxActiveObjectsCount, m_MaxTotalObjectCount, m_RoundNumbers,
           m_RepeatAfterHighestRound, m_GameModes, m_EnableCountsAsRoundStart, m_SpawnAtRoundStart, m_SpawnAtRoundStartCount,
           m_SpawnAtInterval, m_SpawnAtIntervalCount, m_InitialInterval, m_MinInterval, m_MaxInterval, m_StartAtGameStart,
           m_StopAtEndOfGame)

private:
    // An instance from a pool may be out again for somebody else: then it is no longer this one's.
    struct Spawned {
        Ref<SceneObject> object;
        Ref<BRPoolObject> link; // none: not from a pool
        int rental = 0;

        bool IsOurs() const { return object && (!link || link->TimesRented == rental); }
    };
    bool SpawnOne(Ref<SceneObject> prefab, SpawnManager& at);
    Ref<SceneObject> Make(Ref<SceneObject> prefab, const Transform& at) const;

    std::vector<Spawned> m_ActiveObjects;
    int m_TotalObjectsSpawned = 0;
    float m_TimeSinceLastSpawn = 0, m_NextSpawnTime = 0;
    bool m_IsSpawning = true;
    Ref<Transform> m_ObjectsParent;
    Ref<BRPoolManager> m_PoolManager;
};

// Fills a level with balls, bananas and obstacles, by rules for each round and mode.
class ObjectSpawnerController : public BRMonoBehaviour, public ISceneContextInjector {
public:
    struct ObjectSpawnedEvent : BRBaseEvent { // it has its place; the sender is the spawn manager's object
        Ref<SceneObject> GameObject;
    };
    struct ObjectRemovedEvent : BRBaseEvent { // it is about to go
        Ref<SceneObject> GameObject;
    };
    struct SpawnObjectEvent : BRBaseEvent { // asks all rules of that name for one object
        std::string SpawnerID;
        Ref<SceneObject> Prefab; // none: one of the rule's own
    };

    std::vector<SpawnInfo>& GetAllSpawnInfos() { return m_SpawnInfos; }
    void ChangeSpawnerID(int index, const std::string& newID); // of the rule at that place

    void OnCreate() override;
    void OnEnable() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void OnStartGame(const SceneLoader::StartGameEvent& event);
    void OnRoundIntroEnded(const GameplayEndIntroToRoundEvent& event);
    void OnRoundReset(const GameplayRoundResetEvent& event);
    void OnEnterResult(const GameplayEnterResultEvent& event);
    void OnSpawnObject(const SpawnObjectEvent& event);

    void ClearSpawners();
    void InitSpawners();
    void PrepareRound(bool onlyThoseThatStartWithUs = false);

    bool m_UsePool = false;
    Ref<BRPoolManager> m_PoolManager; // none: it makes one
    std::vector<SpawnInfo> m_SpawnInfos;

    std::vector<SpawnInfo*> m_ActiveSpawnInfos; // that take part in this round

    CLASS(ObjectSpawnerController, BRMonoBehaviour, m_UsePool, m_PoolManager, m_SpawnInfos)
};
