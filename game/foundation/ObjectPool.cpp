#include "ObjectPool.h"
#include "engine/data/Resources.h"
#include "engine/physics/Colliders.h"
#include "game/foundation/D.h"

REGISTER(BRObjectPool)
REGISTER(BRPoolObject, ReturnOrDestroy)
REGISTER(BRPoolManager, PullBackAllRentedObjects)
REGISTER(CompoundedPoolObject)
REGISTER(LanePoolManager)

void BRObjectPool::OnCreate()
{
    BRGameObject::OnCreate();
    Initialize();
}

void BRObjectPool::Initialize()
{
    if (m_HasBeenInitialized || !m_ObjectPrefab)
        return;
    m_HasBeenInitialized = true;
    for (int i = 0; i < m_InitialObjectCount; ++i)
        AddObjectToPool();
}

void BRObjectPool::SetObjectPrefab(Ref<SceneObject> prefab)
{
    m_ObjectPrefab = prefab;
    DestroyAllObjects();
    m_HasBeenInitialized = false;
    Initialize();
}

void BRObjectPool::DestroyAllObjects()
{
    for (const Ref<SceneObject>& instance : m_AllObjects)
        Destroy(instance);
    m_AllObjects.clear();
    m_AvailableObjects.clear();
    m_RentedObjects.clear();
}

static bool IsGone(const Ref<SceneObject>& instance) { return !instance; } // destroyed by other code

bool BRObjectPool::AddObjectToPool()
{
    if (m_InstanceAmount >= m_MaxInstanceAmount) {
        std::erase_if(m_RentedObjects, IsGone);
        if (m_ReturnWhenFull && !m_RentedObjects.empty())
            ReturnObject(Ref<SceneObject>(m_RentedObjects.front()));
        return false;
    }
    const Ref<SceneObject> instance = Instantiate(m_ObjectPrefab, Ref<Transform>(transform()));
    instance->Add<BRPoolObject>()->SetOwningPool(*this);
    instance->name += "_" + std::to_string(m_InstanceAmount++);
    instance->SetActive(false);
    m_AllObjects.push_back(instance);
    m_AvailableObjects.push_back(instance);
    return true;
}

Ref<SceneObject> BRObjectPool::RentObject(Vector3 position, Quaternion rotation, Ref<Transform> parent)
{
    const bool areDestroyed = std::erase_if(m_AvailableObjects, IsGone) > 0;
    if (m_AvailableObjects.empty())
        AddObjectToPool();
    if (m_AvailableObjects.empty()) {
        if (areDestroyed) // a full pool alone is not an error
            Log::Write(LogKind::Error, "Failed to add new object to pool '" + object->name + "'! This should not happen! Return null.",
                       object);
        return {};
    }
    const Ref<SceneObject> rented = m_AvailableObjects.front();
    m_AvailableObjects.erase(m_AvailableObjects.begin());
    m_RentedObjects.push_back(rented);
    ++rented->Get<BRPoolObject>()->TimesRented;
    rented->transform().SetPosition(position);
    rented->transform().SetRotation(rotation);
    if (parent)
        rented->transform().SetParent(parent);
    rented->SetActive(true);
    return rented;
}

bool BRObjectPool::ReturnObject(Ref<SceneObject> rented)
{
    if (!rented)
        return true;
    if (!std::erase(m_RentedObjects, rented)) {
        Log::Write(LogKind::Log, object->name + " does not contain " + rented->name, object);
        return false;
    }
    m_AvailableObjects.push_back(rented);
    rented->transform().SetParent(transform());
    rented->transform().SetLocalPosition(Vector3(0));
    rented->transform().SetLocalRotation(Quaternion(1, 0, 0, 0));
    rented->SetActive(false);
    return true;
}

void BRObjectPool::ReturnAll()
{
    std::erase_if(m_RentedObjects, IsGone);
    while (!m_RentedObjects.empty())
        ReturnObject(Ref<SceneObject>(m_RentedObjects.front()));
}

bool BRObjectPool::IsObjectAvailableInPool(Ref<SceneObject> instance) const { return Contains(m_AvailableObjects, instance); }
bool BRObjectPool::IsObjectRentedOutFromPool(Ref<SceneObject> instance) const { return Contains(m_RentedObjects, instance); }

void BRPoolObject::ReturnOrDestroy()
{
    if (m_OwningPoolManager)
        m_OwningPoolManager->ReturnObject(object);
    else if (m_OwningPool)
        m_OwningPool->ReturnObject(object);
    else
        Destroy(object);
}

void BRPoolManager::OnCreate()
{
    BRGameObject::OnCreate();
    InitPools();
}

void BRPoolManager::InitPools()
{
    for (const Ref<BRObjectPool>& pool : m_ObjectPools)
        if (pool && !pool->object->IsDestroyed())
            m_ObjectPoolDictionary.emplace(pool->GetObjectPrefab(), pool);
}

void BRPoolManager::CreatePoolFromPrefab(Ref<SceneObject> prefab, int initialPoolSize, bool worldPositionStays)
{
    InitPools(); // the caller may have been created before this manager
    if (!prefab || m_ObjectPoolDictionary.contains(prefab))
        return;
    const Ref<SceneObject> holder = New<SceneObject>(prefab->name + "_ObjectPool");
    holder->transform().SetParent(transform(), worldPositionStays);
    const Ref<BRObjectPool> pool = holder->Add<BRObjectPool>();
    pool->m_InitialObjectCount = initialPoolSize;
    pool->SetObjectPrefab(prefab);
    m_ObjectPoolDictionary[prefab] = pool;
}

void BRPoolManager::RecreatePoolFromPrefab(Ref<SceneObject> prefab, int initialPoolSize)
{
    if (!prefab)
        return;
    if (const auto found = m_ObjectPoolDictionary.find(prefab); found != m_ObjectPoolDictionary.end()) {
        if (found->second) {
            found->second->ReturnAll();
            Destroy(found->second->object);
        }
        m_ObjectPoolDictionary.erase(found);
    } else
        Log::Write(LogKind::Warning, "No pool exist for prefab '" + prefab->name + "'! Creating a clean one.", object);
    CreatePoolFromPrefab(prefab, initialPoolSize, true);
}

Ref<SceneObject> BRPoolManager::RentObject(Ref<SceneObject> prefab, float duration)
{
    return RentObject(prefab, Vector3(0), Quaternion(1, 0, 0, 0), {}, duration);
}

Ref<SceneObject> BRPoolManager::RentObject(Ref<SceneObject> prefab, Vector3 position, Quaternion rotation, Ref<Transform> parent,
                                           float duration)
{
    if (!m_ObjectPoolDictionary.contains(prefab))
        return {};
    if (!m_ObjectPoolDictionary[prefab])
        RecreatePoolFromPrefab(prefab, 3);
    const Ref<SceneObject> rented = m_ObjectPoolDictionary[prefab]->RentObject(position, rotation, parent);
    if (!rented)
        return {};
    std::erase_if(m_Rentals, [&](const Rental& rental) { return rental.rented == rented; }); // a full pool has reclaimed the object itself
    m_Rentals.push_back({prefab, rented, duration < 0 ? std::numeric_limits<double>::infinity() : Time::game + duration});
    if (const auto link = rented->Get<BRPoolObject>())
        link->SetOwningPoolManager(*this);
    return rented;
}

void BRPoolManager::OnFrame()
{
    for (size_t i = m_Rentals.size(); i-- > 0;)
        if (i < m_Rentals.size() && Time::delta > 0 && Time::game >= m_Rentals[i].endsAt)
            ReturnObject(Ref<SceneObject>(m_Rentals[i].rented));
}

bool BRPoolManager::ReturnObject(Ref<SceneObject> rented)
{
    const auto found = std::find_if(m_Rentals.begin(), m_Rentals.end(), [&](const Rental& rental) { return rental.rented == rented; });
    if (found == m_Rentals.end())
        return false;
    const Ref<BRObjectPool> pool = m_ObjectPoolDictionary[found->prefab];
    m_Rentals.erase(found);
    if (pool)
        pool->ReturnObject(rented);
    return true;
}

void BRPoolManager::PullBackAllRentedObjects()
{
    for (const Rental& rental : std::vector(m_Rentals))
        if (rental.rented)
            ReturnObject(rental.rented);
    m_Rentals.clear();
}

void CompoundedPoolObject::OnCreate()
{
    BRGameObject::OnCreate();
    for (const Ref<Collider>& part : object->AllInChildren<Collider>())
        m_ObjectParts.push_back({part->object, part->transform().LocalRotation(), part->transform().LocalPosition()});
}
void CompoundedPoolObject::OnEnable() { StartRoutine(CheckPartsCR()); }

Routine CompoundedPoolObject::CheckPartsCR()
{
    const auto isThere = [](const ObjectPartTransform& part) { return part.obj && part.obj->IsActive(); };
    do
        co_await Seconds(.1f);
    while (std::any_of(m_ObjectParts.begin(), m_ObjectParts.end(), isThere));
    for (const ObjectPartTransform& part : m_ObjectParts)
        if (part.obj) {
            part.obj->SetActive(true);
            part.obj->transform().SetLocalRotation(part.localRot);
            part.obj->transform().SetLocalPosition(part.localPos);
        }
    object->Get<BRPoolObject>()->ReturnOrDestroy();
}

void LanePoolManager::OnCreate()
{
    m_Instance = *this;
    BRPoolManager::OnCreate();
}
Ref<LanePoolManager> LanePoolManager::Instace()
{
    if (!m_Instance && !Frame::IsClosing())
        New<SceneObject>("LanePoolManager")->Add<LanePoolManager>();
    return m_Instance;
}
Ref<SceneObject> LanePoolManager::RentInRandomLane(Ref<SceneObject> prefab)
{
    if (m_Lanes.empty())
        return {};
    const Ref<Transform> lane = m_Lanes[Random::game.Range(0, static_cast<int>(m_Lanes.size()))];
    const Ref<SceneObject> rented = RentObject(prefab, -1);
    if (rented)
        rented->transform().SetPosition(lane->Position());
    else
        D::CoreError("Rented null!");
    return rented;
}
