#include "SpawnManager.h"
#include "game/debug/DebugConfig.h"
#include "game/debug/DrawArrow.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"
#include "game/session/TarvoxenSettings.h"

REGISTER(SpawnManager)
REGISTER(SpawnLine)
REGISTER(SpawnInLine)
REGISTER(SpawnToFreeChildPoint)
REGISTER(SpawnToChildPointWithOccupiedPositions)
REGISTER(SpawnToSpawners)

void SpawnManager::OnCreate()
{
    m_RaycastDirection = Normalize(m_RaycastVector);
    m_RaycastRange = glm::length(m_RaycastVector);
}

bool SpawnManager::IsPointFree(Vector3 point) const
{
    if (!FindFreeSpawnPointUsingPhysics())
        return true;
    const Vector3 from = point - m_RaycastDirection * m_RaycastStartOffset;
    const std::vector<RayHit> hits =
        m_SphereCastRadius > 0
            ? Physics::CastSphereAll(from, m_SphereCastRadius, m_RaycastDirection, m_RaycastRange, m_FreeSpawnPointLayerMask)
            : Physics::CastRayAll(from, m_RaycastDirection, m_RaycastRange, m_FreeSpawnPointLayerMask);
    const bool isFree = std::none_of(hits.begin(), hits.end(), [&](const RayHit& hit) {
        return m_FreeSpawnPointTag.empty() || hit.collider->object->tag == m_FreeSpawnPointTag;
    });
    if (!isFree)
        D::GameLog("Spawn point is not free: " + hits.front().collider->object->name);
    if (TarvoxenSettings::DebugConfig()->ShowDebugText)
        DrawArrow::ForGizmo(from, m_RaycastDirection * m_RaycastRange, .25f, 20, isFree ? Color(0, 1, 0) : Color(1, 0, 0), 5);
    return isFree;
}

int SpawnManager::FindFreeSpawnPoint(const std::vector<Ref<Transform>>& points, int from) const
{
    const int count = static_cast<int>(points.size());
    if (count == 0) {
        D::CoreWarning("No free spawnpoints.");
        return -1;
    }
    if (from < 0 || from >= count)
        from = 0;
    for (int i = 0; i < count; ++i)
        if (const int index = (from + i) % count; IsPointFree(points[index]->Position()))
            return index;
    return -1;
}

Ref<Transform> SpawnManager::TakeFreePoint(const std::vector<Ref<Transform>>& points, int& next) const
{
    const int index = FindFreeSpawnPoint(points, next);
    if (index < 0)
        return nullptr;
    next = (index + 1) % static_cast<int>(points.size());
    return points[index];
}

std::vector<Ref<Transform>> SpawnManager::AllDescendants() const
{
    std::vector<Ref<Transform>> all;
    object->Walk(false, [&](SceneObject& below) {
        if (&below != object)
            all.push_back(below.transform());
        return true;
    });
    return all;
}

Ref<Transform> SpawnManager::PointAt(Vector3 position, Quaternion rotation)
{
    const Ref<SceneObject> point = New<SceneObject>("Point");
    point->transform().SetPosition(position);
    point->transform().SetRotation(rotation);
    Destroy(point);
    return point->transform();
}

// On a line

void SpawnLine::Init(int numberOfItems)
{
    SpawnManager::Init(numberOfItems);
    if (m_UseDynamicLenght) {
        const float range = m_ItemsRange.y - m_ItemsRange.x;
        const float share = range == 0 ? 1 : (static_cast<float>(numberOfItems) - m_ItemsRange.x) / range;
        m_LineLength = Lerp(m_LineLengthRange.x, m_LineLengthRange.y, share);
    }
    if (!b_SetOffsetDirectly && numberOfItems > 0)
        m_PosOffset = m_LineLength / static_cast<float>(numberOfItems);
}

Vector3 SpawnLine::SlotPosition(int slot) const
{
    const float start = m_PosOffset / 2 - (m_UseDynamicLenght ? m_LineLength / 2 : 0);
    return transform().Position() + transform().Right() * (start + m_PosOffset * static_cast<float>(slot));
}

void SpawnInLine::Init(int numberOfItems)
{
    SpawnLine::Init(numberOfItems);
    m_SpawnPoints = GetAllSpawnPoints();
    if (m_ShufflePoints)
        Shuffle(m_SpawnPoints);
}

std::vector<Ref<Transform>> SpawnInLine::GetAllSpawnPoints()
{
    std::vector<Ref<Transform>> points;
    for (int i = 0; i < m_NumberOfItems; ++i) {
        const Ref<SceneObject> point = New<SceneObject>("Point " + std::to_string(i), transform());
        point->transform().SetPosition(SlotPosition(i));
        point->transform().SetRotation(SlotRotation());
        points.push_back(point->transform());
    }
    return points;
}

Ref<Transform> SpawnInLine::GetNextSpawnPoint() { return TakeFreePoint(m_SpawnPoints, m_index); }

Ref<Transform> SpawnInLine::GetNextSpawnPointGuaranteed()
{
    const Ref<Transform> point = GetNextSpawnPoint();
    return point ? point : RandomOf(m_SpawnPoints);
}

// On objects of the level

void SpawnToFreeChildPoint::OnCreate()
{
    SpawnManager::OnCreate();
    if (m_SpawnPoints.empty())
        m_SpawnPoints = AllDescendants();
}

void SpawnToFreeChildPoint::Init(int numberOfItems)
{
    SpawnManager::Init(numberOfItems);
    if (m_ShufflePoints)
        Shuffle(m_SpawnPoints);
}

Ref<Transform> SpawnToFreeChildPoint::GetNextSpawnPoint() { return TakeFreePoint(m_SpawnPoints, m_index); }

Ref<Transform> SpawnToFreeChildPoint::GetNextSpawnPoint(int index)
{
    const int found = FindFreeSpawnPoint(m_SpawnPoints, index);
    return found < 0 ? nullptr : m_SpawnPoints[found];
}

Ref<Transform> SpawnToFreeChildPoint::GetNextSpawnPointGuaranteed()
{
    const Ref<Transform> point = GetNextSpawnPoint();
    return point ? point : RandomOf(m_SpawnPoints);
}

// Seats

void SpawnToChildPointWithOccupiedPositions::OnCreate()
{
    SpawnManager::OnCreate();
    m_SpawnPoints = GetChildren(transform(), true);
    Reset();
}

int SpawnToChildPointWithOccupiedPositions::GetNextSpawnPointIndex(bool setOccupied)
{
    const int count = static_cast<int>(m_SpawnPoints.size()), start = m_RandomChoice ? Random::game.Range(0, count) : 0;
    for (int i = 0; i < count; ++i)
        if (const int index = (start + i) % count; m_IsSpawnPointFree[index]) {
            if (setOccupied && !m_RandomChoice)
                m_IsSpawnPointFree[index] = false;
            return index;
        }
    throw Error("No free spawning point left!");
}

void SpawnToChildPointWithOccupiedPositions::OccupeSpawnPoint(Vector3 position, float radius, bool ignoreHeight)
{
    for (size_t i = 0; i < m_SpawnPoints.size(); ++i) {
        Vector3 away = m_SpawnPoints[i]->Position() - position;
        if (ignoreHeight)
            away.y = 0;
        if (glm::length(away) < radius)
            m_IsSpawnPointFree[i] = false;
    }
}

// Positions from other spawn managers

void SpawnToSpawners::Init(int numberOfItems)
{
    SpawnManager::Init(numberOfItems);
    for (const Ref<SpawnManager>& manager : m_SpawnManagers)
        if (manager)
            manager->Init(numberOfItems);
}

Ref<Transform> SpawnToSpawners::GetNextSpawnPoint(int index)
{
    if (index < 0 || index >= static_cast<int>(m_SpawnManagers.size()))
        throw Error(Format("Index {0} not valid! Only {1} SpawnMangers exists", index, m_SpawnManagers.size()));
    return m_SpawnManagers[index]->GetNextSpawnPoint();
}

void SpawnToSpawners::Reset() { throw Error("SpawnToSpawners cannot be reset: reset its spawn managers instead"); }
