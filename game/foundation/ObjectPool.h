#pragma once
#include "game/foundation/BRMonoBehaviour.h"

class BRPoolManager;

// Keeps instances of one template ready, so that frequent objects need not be created each time. Unused ones are its inactive children.
class BRObjectPool : public BRGameObject {
public:
    int m_InitialObjectCount = 1;
    int m_MaxInstanceAmount = 500;
    bool m_ReturnWhenFull = false; // when full, takes back the instance that was rented first

    void SetObjectPrefab(Ref<SceneObject> prefab); // destroys all instances of the previous one
    Ref<SceneObject> GetObjectPrefab() const { return m_ObjectPrefab; }
    void Initialize();
    void DestroyAllObjects();

    Ref<SceneObject> RentObject(Vector3 position = Vector3(0), Quaternion rotation = Quaternion(1, 0, 0, 0), Ref<Transform> parent = {});
    bool ReturnObject(Ref<SceneObject> rented);
    void ReturnAll();
    const std::vector<Ref<SceneObject>>& RentedObjects() const { return m_RentedObjects; } // the oldest first
    bool IsObjectAvailableInPool(Ref<SceneObject> instance) const;
    bool IsObjectRentedOutFromPool(Ref<SceneObject> instance) const;

    void OnCreate() override;

private:
    bool AddObjectToPool();

    Ref<SceneObject> m_ObjectPrefab;

    std::vector<Ref<SceneObject>> m_AllObjects, m_AvailableObjects, m_RentedObjects;
    int m_InstanceAmount = 0; // created so far
    bool m_HasBeenInitialized = false;

    CLASS(BRObjectPool, BRGameObject, m_InitialObjectCount, m_MaxInstanceAmount, m_ReturnWhenFull, m_ObjectPrefab)
};

// Component of every pooled instance, with which the instance can return itself.
class BRPoolObject : public BRGameObject {
public:
    void SetOwningPool(Ref<BRObjectPool> pool) { m_OwningPool = pool; }
    void SetOwningPoolManager(Ref<BRPoolManager> manager) { m_OwningPoolManager = manager; }
    int TimesRented = 0; // distinguishes one rental from the next

    void ReturnOrDestroy();
    bool HasObjectBeenReturnedToPool() const { return m_OwningPool && m_OwningPool->IsObjectAvailableInPool(object); }

private:
    Ref<BRObjectPool> m_OwningPool;
    Ref<BRPoolManager> m_OwningPoolManager;

    CLASS(BRPoolObject, BRGameObject)
};

// Has one pool for each template. Takes instances back automatically when their duration is over.
class BRPoolManager : public BRGameObject {
public:
    void CreatePoolFromPrefab(Ref<SceneObject> prefab, int initialPoolSize, bool worldPositionStays = true);
    void RecreatePoolFromPrefab(Ref<SceneObject> prefab, int initialPoolSize);

    // Null if the template has no pool or the pool is full. Takes the instance back after `duration` seconds of game time, unless negative.
    Ref<SceneObject> RentObject(Ref<SceneObject> prefab, float duration);
    Ref<SceneObject> RentObject(Ref<SceneObject> prefab, Vector3 position, Quaternion rotation, Ref<Transform> parent, float duration);
    bool ReturnObject(Ref<SceneObject> rented);
    void PullBackAllRentedObjects();

    void OnCreate() override;
    void OnFrame() override;

private:
    struct Rental {
        Ref<SceneObject> prefab, rented;
        double endsAt; // game time; infinity: never automatically
    };
    void InitPools();

    std::vector<Ref<BRObjectPool>> m_ObjectPools; // the pools in the level's file

    std::map<Ref<SceneObject>, Ref<BRObjectPool>> m_ObjectPoolDictionary; // by template
    std::vector<Rental> m_Rentals;

    CLASS(BRPoolManager, BRGameObject, m_ObjectPools)
};

// An object whose parts can be knocked off. When none of its parts is active any more, it restores them and returns to its pool.
class CompoundedPoolObject : public BRGameObject {
public:
    void OnCreate() override;
    void OnEnable() override;

private:
    struct ObjectPartTransform {
        Ref<SceneObject> obj;
        Quaternion localRot;
        Vector3 localPos;
    };
    Routine CheckPartsCR();

    std::vector<ObjectPartTransform> m_ObjectParts;

    CLASS(CompoundedPoolObject, BRGameObject)
};

// Makes objects appear on a random lane.
class LanePoolManager : public BRPoolManager {
public:
    static Ref<LanePoolManager> Instace(); // created on demand
    Ref<SceneObject> RentInRandomLane(Ref<SceneObject> prefab);

    void OnCreate() override;

private:
    static inline Ref<LanePoolManager> m_Instance;
    std::vector<Ref<Transform>> m_Lanes;

    CLASS(LanePoolManager, BRPoolManager, m_Lanes)
};
