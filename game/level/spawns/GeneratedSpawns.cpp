#include "GeneratedSpawns.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"

REGISTER(SpawnInCircle)
REGISTER(SpawnOnGrid)
REGISTER(SpawnRandomPosInsideBox)
REGISTER(SpawnRandomPosInsideBoxes)
REGISTER(SpawnRandomPosInsideRadius)
REGISTER(ManualGridSpawnManager)

static constexpr int Tries = 100; // attempts to find a free position before an occupied one is used

// Circle

void SpawnInCircle::Init(int numberOfItems)
{
    SpawnManager::Init(std::max(1, numberOfItems));
    m_AngleDelta = 2 * Pi / static_cast<float>(m_NumberOfItems);
    m_CurAngle = m_Offset * Pi;
}

Ref<Transform> SpawnInCircle::GetNextSpawnPoint()
{
    const Vector3 outwards(std::sin(m_CurAngle), 0, std::cos(m_CurAngle));
    m_CurAngle += m_AngleDelta;
    const Vector3 center = b_UseSpawnerPosition ? transform().Position() : Vector3(0);
    return PointAt(center + outwards * (m_SpawnRadius * m_SpawnPositionRadius), LookRotation(b_FaceOutwards ? outwards : -outwards));
}

// Boxes

Vector3 SpawnOnGrid::RandomCell() const
{
    Vector3 cell = m_GridSize * .5f - m_BoxExtent * .5f;
    for (int axis = 0; axis < 3; ++axis)
        if (m_GridSize[axis] > 0)
            cell[axis] += m_GridSize[axis] * Random::game.Range(0, static_cast<int>(std::ceil(m_BoxExtent[axis] / m_GridSize[axis])));
    return transform().Position() + cell;
}

Ref<Transform> SpawnOnGrid::GetNextSpawnPoint()
{
    Vector3 place = RandomCell();
    for (int i = 1; i < Tries && !IsPointFree(place); ++i)
        place = RandomCell();
    return PointAt(place);
}

Quaternion SpawnRandomPosInsideBox::Facing() const { return LookRotation(m_OverrideForward ? transform().Forward() : m_NewForward); }

Ref<Transform> SpawnRandomPosInsideBox::GetNextSpawnPoint()
{
    const auto within = [](float size) { return Random::game.Range(-size / 2, size / 2); };
    const Vector3 inside(within(m_BoxExtent.x), within(m_BoxExtent.y), within(m_BoxExtent.z));
    return PointAt(transform().Position() + inside, Facing());
}

Ref<Transform> SpawnRandomPosInsideBoxes::GetNextSpawnPoint()
{
    const Ref<Transform> box = RandomOf(m_Boxes);
    if (!box) {
        D::CoreWarning("No free spawnpoints.");
        return {};
    }
    const auto within = [] { return Random::game.Range(-.5f, .5f); };
    const Vector3 inside(within(), within(), within());
    return PointAt(box->ToWorldPoint(inside), Facing());
}

// Ring

void SpawnRandomPosInsideRadius::OnCreate()
{
    SpawnManager::OnCreate();
    m_InitialSpawnRadius = m_SpawnRadius;
}

Vector3 SpawnRandomPosInsideRadius::RandomPlace() const
{
    Vector3 away = Random::game.InSphere();
    away.y = 0;
    const float inner = std::abs(m_MinSpawnRadius);
    Vector3 place = transform().Position() + Normalize(away) * inner + away * (m_SpawnRadius - inner);
    if (b_AddRandomHeightOffset)
        place.y += Random::game.Range(m_MinimumOffset, m_MaximumOffset);
    return place;
}

bool SpawnRandomPosInsideRadius::IsPointAvailable(Vector3 place) const
{
    if (!FindFreeSpawnPointUsingPhysics() || m_AvoidanceRadius == 0)
        return IsPointFree(place);
    constexpr float above = 2, depth = 4; // metres
    RayHit hit;
    return !Physics::CastSphere(place + Up * (m_AvoidanceRadius + above), m_AvoidanceRadius, -Up, hit, depth, m_FreeSpawnPointLayerMask);
}

Ref<Transform> SpawnRandomPosInsideRadius::GetNextSpawnPoint()
{
    Vector3 place = RandomPlace();
    bool isFree = IsPointAvailable(place);
    for (int i = 0; i < Tries && !isFree; ++i) {
        place = RandomPlace();
        isFree = IsPointAvailable(place);
    }
    if (!isFree)
        Log::Write(LogKind::Warning, "No free spawn point - using last try!", this);
    const Vector3 inwards = transform().Position() - place;
    return PointAt(place, LookRotation(b_FaceOutwards ? -inwards : inwards));
}

// Cells

void ManualGridSpawnManager::MakeCells()
{
    if (!m_PositionGrid.empty())
        return;
    if (!m_UseSpawnPoints) {
        for (int row = 0; row < m_VerticalSize; ++row)
            for (int column = 0; column < m_HorizontalSize; ++column)
                m_PositionGrid.push_back({{m_BoxExtent.x * (static_cast<float>(column) / static_cast<float>(m_HorizontalSize) - .5f),
                                           m_BoxExtent.y * (static_cast<float>(row) / static_cast<float>(m_VerticalSize) - .5f), 0},
                                          {}});
        return;
    }
    for (const Ref<Transform>& point : m_SpawnPoints.empty() ? AllDescendants() : m_SpawnPoints)
        m_PositionGrid.push_back({point->Position(), point});
}

Ref<Transform> ManualGridSpawnManager::GetNextSpawnPoint(int itemId)
{
    MakeCells();
    std::vector<PositionInGrid*> free;
    for (PositionInGrid& cell : m_PositionGrid)
        if (cell.itemId == Free)
            free.push_back(&cell);
    PositionInGrid* const cell = RandomOf(free);
    if (!cell)
        return {};
    cell->itemId = itemId;
    const auto beside = [this] { return Random::game.Range(-m_PositionVariation, m_PositionVariation); };
    const Vector3 place = cell->position + Vector3(beside(), beside(), 0);
    return cell->point ? PointAt(place, cell->point->Rotation()) : PointAt(transform().Position() + place);
}

void ManualGridSpawnManager::ReleasePosition(int itemId)
{
    for (PositionInGrid& cell : m_PositionGrid)
        if (cell.itemId == itemId)
            cell.itemId = Free;
}
