#include "ObjectSpawnerController.h"
#include "engine/data/Resources.h"
#include "game/foundation/Extensions.h"
#include "game/framework/level/GameStateBase.h"

REGISTER(ObjectSpawnerController)

// What and where

void SpawnConfig::Init(int numberOfItems)
{
    for (const Ref<SpawnManager>& manager : m_SpawnManagers)
        if (manager)
            manager->Init(numberOfItems);
    m_Current = 0;
}

Ref<SceneObject> SpawnConfig::GetSpawnObject() const
{
    if (!m_Pattern.empty())
        if (const size_t wanted = m_Pattern[m_Current]; wanted < m_ObjectsToSpawn.size())
            return m_ObjectsToSpawn[wanted];
    return RandomOf(m_ObjectsToSpawn);
}

void SpawnConfig::Next()
{
    if (!m_Pattern.empty())
        m_Current = (m_Current + 1) % m_Pattern.size();
}

// A spawn rule

void SpawnInfo::Init(Ref<Transform> parent, Ref<BRPoolManager> poolManager)
{
    if (m_SpawnConfig.empty()) {
        m_SpawnConfig.resize(1);
        m_SpawnConfig[0].m_SpawnManagers = m_SpawnManagers;
        m_SpawnConfig[0].m_ObjectsToSpawn = m_ObjectsToSpawn;
    }
    for (SpawnConfig& config : m_SpawnConfig)
        config.Init(m_SpawnersNumberOfItems);
    m_TotalObjectsSpawned = 0;
    m_IsSpawning = true;
    m_ObjectsParent = parent;
    m_PoolManager = poolManager;
    constexpr int ready = 3;
    if (m_PoolManager)
        for (const Ref<SceneObject>& prefab : m_ObjectsToSpawn)
            m_PoolManager->CreatePoolFromPrefab(prefab, ready);
}

bool SpawnInfo::IsActive(int roundNumber, EGameMode gameMode) const
{
    const bool isItsRound = m_RoundNumbers.empty() || Contains(m_RoundNumbers, roundNumber) ||
                            (m_RepeatAfterHighestRound && roundNumber >= *std::max_element(m_RoundNumbers.begin(), m_RoundNumbers.end()));
    return isItsRound && (m_GameModes.empty() || Contains(m_GameModes, EGameMode::NONE) || Contains(m_GameModes, gameMode));
}

void SpawnInfo::PrepareForNewRound()
{
    DestroyAllSpawnedObjects();
    m_IsSpawning = false;
    m_TotalObjectsSpawned = 0;
    if (m_SpawnAtRoundStart)
        SpawnObjects(m_SpawnAtRoundStartCount);
}

void SpawnInfo::StartNewRound()
{
    m_IsSpawning = true;
    m_TimeSinceLastSpawn = 0;
    m_NextSpawnTime = m_InitialInterval;
}

void SpawnInfo::EndOfGameReached()
{
    if (m_StopAtEndOfGame)
        m_IsSpawning = false;
}

void SpawnInfo::Update(float deltaTime)
{
    if (!m_SpawnAtInterval || !m_IsSpawning)
        return;
    m_TimeSinceLastSpawn += deltaTime;
    if (m_TimeSinceLastSpawn <= m_NextSpawnTime)
        return;
    SpawnObjects(m_SpawnAtIntervalCount);
    m_TimeSinceLastSpawn = 0;
    m_NextSpawnTime = Random::game.Range(m_MinInterval, m_MaxInterval);
}

void SpawnInfo::SpawnObjects(int count, Ref<SceneObject> prefab)
{
    if (m_SpawnConfig.empty())
        return;
    SpawnConfig& config = m_SpawnConfig[Random::game.Range(0, static_cast<int>(m_SpawnConfig.size()))];
    const Ref<SpawnManager> at = RandomOf(config.m_SpawnManagers);
    if (!prefab)
        prefab = config.GetSpawnObject();
    if (!prefab || !at)
        return;
    int spawned = 0;
    while (spawned < count && SpawnOne(prefab, *at))
        ++spawned;
    if (spawned > 0)
        config.Next();
}

bool SpawnInfo::SpawnOne(Ref<SceneObject> prefab, SpawnManager& at)
{
    if ((m_MaxActiveObjectsCount >= 0 && GetActiveObjectsCount() >= m_MaxActiveObjectsCount) ||
        (m_MaxTotalObjectCount >= 0 && m_TotalObjectsSpawned >= m_MaxTotalObjectCount))
        return false;
    const Ref<Transform> point = at.GetNextSpawnPoint();
    const Ref<SceneObject> made = point ? Make(prefab, *point) : nullptr;
    if (!made)
        return false;
    if (m_ScaleObjects)
        made->transform().SetLocalScale(m_ObjectsScale);
    if (m_CopyRotationFromPrefab)
        made->transform().SetRotation(prefab->transform().Rotation());
    if (const Ref<RigidBody> body = made->Get<RigidBody>(); body && m_ResetObjectsRigidbody)
        body->Stop();
    const Ref<BRPoolObject> link = made->Get<BRPoolObject>();
    m_ActiveObjects.push_back({made, link, link ? link->TimesRented : 0});
    ++m_TotalObjectsSpawned;
    BREvents::Raise(ObjectSpawnerController::ObjectSpawnedEvent{{.sender = at.object}, made});
    return true;
}

Ref<SceneObject> SpawnInfo::Make(Ref<SceneObject> prefab, const Transform& at) const
{
    if (!m_PoolManager)
        return Instantiate(prefab, at.Position(), at.Rotation(), m_ObjectsParent);
    m_PoolManager->CreatePoolFromPrefab(prefab, 1); // objects requested by other code have no pool yet
    return m_PoolManager->RentObject(prefab, at.Position(), at.Rotation(), m_ObjectsParent, -1);
}

int SpawnInfo::GetActiveObjectsCount()
{
    std::erase_if(m_ActiveObjects, [](const Spawned& spawned) {
        return !spawned.IsOurs() || (spawned.link && spawned.link->HasObjectBeenReturnedToPool());
    });
    return static_cast<int>(m_ActiveObjects.size());
}

void SpawnInfo::DestroyAllSpawnedObjects()
{
    m_TimeSinceLastSpawn = m_NextSpawnTime = 0;
    for (const Spawned& spawned : std::exchange(m_ActiveObjects, {})) {
        if (!spawned.IsOurs())
            continue;
        BREvents::Raise(ObjectSpawnerController::ObjectRemovedEvent{{}, spawned.object});
        if (m_PoolManager)
            m_PoolManager->ReturnObject(spawned.object);
        else
            Destroy(spawned.object);
    }
}

// All spawn rules of a level

void ObjectSpawnerController::OnCreate()
{
    BRMonoBehaviour::OnCreate();
    Inject(sceneContext, *object);
    if (m_UsePool && !m_PoolManager)
        m_PoolManager = New<SceneObject>(object->name + "_PoolManager")->Add<BRPoolManager>();
}

void ObjectSpawnerController::OnEnable()
{
    ClearSpawners();
    InitSpawners();
    PrepareRound(true);
    BREvents::AddListener(this, &ObjectSpawnerController::OnStartGame);
    BREvents::AddListener(this, &ObjectSpawnerController::OnRoundIntroEnded);
    BREvents::AddListener(this, &ObjectSpawnerController::OnRoundReset);
    BREvents::AddListener(this, &ObjectSpawnerController::OnEnterResult);
}

// Initialises the spawners again, because some spawn points didn't exist yet while the scene was created.
void ObjectSpawnerController::OnFirstFrame()
{
    ClearSpawners();
    InitSpawners();
    BREvents::AddListener(this, &ObjectSpawnerController::OnSpawnObject);
}

void ObjectSpawnerController::OnDisable()
{
    ClearSpawners();
    BREvents::RemoveListener(this, &ObjectSpawnerController::OnStartGame);
    BREvents::RemoveListener(this, &ObjectSpawnerController::OnRoundIntroEnded);
    BREvents::RemoveListener(this, &ObjectSpawnerController::OnRoundReset);
    BREvents::RemoveListener(this, &ObjectSpawnerController::OnEnterResult);
}

void ObjectSpawnerController::OnFrame()
{
    for (SpawnInfo* info : std::vector(m_ActiveSpawnInfos))
        info->Update(Time::delta);
}

void ObjectSpawnerController::ChangeSpawnerID(int index, const std::string& newID)
{
    if (index >= 0 && index < static_cast<int>(m_SpawnInfos.size()))
        m_SpawnInfos[index].name = newID;
}

void ObjectSpawnerController::ClearSpawners()
{
    D::GameLog("ClearSpawners for " + object->name);
    m_ActiveSpawnInfos.clear();
    for (SpawnInfo& info : m_SpawnInfos)
        info.DestroyAllSpawnedObjects();
}

void ObjectSpawnerController::InitSpawners()
{
    for (SpawnInfo& info : m_SpawnInfos)
        info.Init(transform(), m_UsePool ? m_PoolManager : nullptr);
}

void ObjectSpawnerController::PrepareRound(bool onlyThoseThatStartWithUs)
{
    const Ref<GameStateBase> state = sceneContext ? sceneContext->GameState() : nullptr;
    const Shared<MinigameConfig> config = sceneContext ? sceneContext->Config() : nullptr;
    for (SpawnInfo& info : m_SpawnInfos)
        if (info.IsActive(state ? state->CurrentRound() : 0, config ? config->Mode : EGameMode::NONE) &&
            (info.m_EnableCountsAsRoundStart || !onlyThoseThatStartWithUs)) {
            m_ActiveSpawnInfos.push_back(&info);
            info.PrepareForNewRound();
        }
}

void ObjectSpawnerController::OnStartGame(const SceneLoader::StartGameEvent&)
{
    ClearSpawners();
    PrepareRound();
    for (SpawnInfo* info : m_ActiveSpawnInfos)
        if (info->m_StartAtGameStart)
            info->StartNewRound();
}

void ObjectSpawnerController::OnRoundIntroEnded(const GameplayEndIntroToRoundEvent& event)
{
    if (event.ToState && (*event.ToState == GameStateBase::GAME_RESULT || *event.ToState == GameStateBase::ROUND_RESULT))
        return;
    for (SpawnInfo* info : m_ActiveSpawnInfos)
        if (!info->m_StartAtGameStart)
            info->StartNewRound();
}

void ObjectSpawnerController::OnRoundReset(const GameplayRoundResetEvent&)
{
    ClearSpawners();
    PrepareRound();
}

void ObjectSpawnerController::OnEnterResult(const GameplayEnterResultEvent&)
{
    for (SpawnInfo* info : m_ActiveSpawnInfos)
        info->EndOfGameReached();
}

void ObjectSpawnerController::OnSpawnObject(const SpawnObjectEvent& event)
{
    for (SpawnInfo& info : m_SpawnInfos)
        if (info.name == event.SpawnerID)
            info.SpawnObjects(1, event.Prefab);
}
