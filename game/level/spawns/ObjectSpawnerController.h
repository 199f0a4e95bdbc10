#pragma once
#include "game/foundation/ObjectPool.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/level/SceneContext.h"
#include "game/session/SceneLoader.h"
#include "SpawnManager.h"

// Which objects appear at which spawn points.
class SpawnConfig {
public:
    std::vector<Ref<SpawnManager>> m_SpawnManagers; // one is chosen at random
    std::vector<Ref<SceneObject>> m_ObjectsToSpawn; // one is chosen at random if m_Pattern is empty
    std::vector<int> m_Pattern;                     // indices into m_ObjectsToSpawn, used in turn

    void Init(int numberOfItems);
    Ref<SceneObject> GetSpawnObject() const;
    void Next();

    RECORD(m_SpawnManagers, m_ObjectsToSpawn, m_Pattern)

private:
    size_t m_Current = 0; // index in m_Pattern
};

// A rule of a level: which objects appear, when, where and how many. A maximum of −1 means no limit.
class SpawnInfo {
public:
    std::string name = "SpawnInfo";         // used by SpawnObjectEvent to request one more object
    std::vector<SpawnConfig> m_SpawnConfig; // empty: created from the next two lists
    std::vector<Ref<SpawnManager>> m_SpawnManagers;
    std::vector<Ref<SceneObject>> m_ObjectsToSpawn;
    int m_SpawnersNumberOfItems = 0; // passed to SpawnManager::Init
    bool m_CopyRotationFromPrefab = false, m_ResetObjectsRigidbody = false, m_ScaleObjects = false;
    Vector3 m_ObjectsScale{1};
    int m_MaxActiveObjectsCount = -1, m_MaxTotalObjectCount = -1; // active: at the same time; total: in one round

    std::vector<int> m_RoundNumbers;         // rounds in which the rule applies; 0 is the first round; empty: all rounds
    bool m_RepeatAfterHighestRound = false;  // also apply the rule in all later rounds
    std::vector<EGameMode> m_GameModes;      // empty, or containing NONE: all modes
    bool m_EnableCountsAsRoundStart = false; // also prepare the rule when the controller is enabled
    bool m_SpawnAtRoundStart = false;
    int m_SpawnAtRoundStartCount = 0;
    bool m_SpawnAtInterval = false;
    int m_SpawnAtIntervalCount = 0;
    float m_InitialInterval = 0, m_MinInterval = 0, m_MaxInterval = 0; // seconds
    bool m_StartAtGameStart = false;                                   // false: start when a round's introduction ends
    bool m_StopAtEndOfGame = false;

    void Init(Ref<Transform> parent, Ref<BRPoolManager> poolManager); // null poolManager: no pool
    bool IsActive(int roundNumber, EGameMode gameMode) const;
    void PrepareForNewRound();
    void StartNewRound();
    void EndOfGameReached();
    void Update(float deltaTime);

    void SpawnObjects(int count, Ref<SceneObject> prefab = {}); // null: one of the rule's own templates
    void DestroyAllSpawnedObjects();
    int GetActiveObjectsCount();

    RECORD(name, m_SpawnConfig, m_SpawnManagers, m_ObjectsToSpawn, m_SpawnersNumberOfItems, m_CopyRotationFromPrefab,
           m_ResetObjectsRigidbody, m_ScaleObjects, m_ObjectsScale, m_MaxActiveObjectsCount, m_MaxTotalObjectCount, m_RoundNumbers,
           m_RepeatAfterHighestRound, m_GameModes, m_EnableCountsAsRoundStart, m_SpawnAtRoundStart, m_SpawnAtRoundStartCount,
           m_SpawnAtInterval, m_SpawnAtIntervalCount, m_InitialInterval, m_MinInterval, m_MaxInterval, m_StartAtGameStart,
           m_StopAtEndOfGame)

private:
    // A pooled object may have been returned and rented again by other code. Then it no longer belongs to this rule.
    struct Spawned {
        Ref<SceneObject> object;
        Ref<BRPoolObject> link; // null: not from a pool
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

// Fills a level with balls, bananas and obstacles, by rules for each round and game mode.
class ObjectSpawnerController : public BRMonoBehaviour, public ISceneContextInjector {
public:
    struct ObjectSpawnedEvent : BRBaseEvent { // raised after the object was placed; the sender is the spawn manager's object
        Ref<SceneObject> GameObject;
    };
    struct ObjectRemovedEvent : BRBaseEvent { // raised before the object is removed
        Ref<SceneObject> GameObject;
    };
    struct SpawnObjectEvent : BRBaseEvent { // requests one object from each rule with this name
        std::string SpawnerID;
        Ref<SceneObject> Prefab; // null: one of the rule's own templates
    };

    std::vector<SpawnInfo>& GetAllSpawnInfos() { return m_SpawnInfos; }
    void ChangeSpawnerID(int index, const std::string& newID); // renames the rule at that index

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
    Ref<BRPoolManager> m_PoolManager; // null: created if m_UsePool is set
    std::vector<SpawnInfo> m_SpawnInfos;

    std::vector<SpawnInfo*> m_ActiveSpawnInfos; // rules that apply in this round

    CLASS(ObjectSpawnerController, BRMonoBehaviour, m_UsePool, m_PoolManager, m_SpawnInfos)
};
