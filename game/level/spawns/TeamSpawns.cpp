#include "TeamSpawns.h"
#include "game/foundation/D.h"

REGISTER(SpawnTeamInLine)
REGISTER(SpawnTeamsFree)
REGISTER(SpawnToDirection)
REGISTER(SpawnTeams)

// Halves of a line

Ref<Transform> SpawnTeamInLine::GetTeamSpawnPoint(int team)
{
    const int slots = std::max(1, m_NumberOfItems / 2), half = (team != 0) != InvertPositions;
    int& taken = m_Taken[half];
    const int slot = taken % slots + half * slots;
    taken = (taken + 1) % slots;
    return PointAt(SlotPosition(slot), SlotRotation());
}

Ref<Transform> SpawnTeamInLine::GetNextSpawnPoint(int team)
{
    Ref<Transform> point = GetTeamSpawnPoint(team);
    for (int i = 0; !IsPointFree(point->Position()); ++i) {
        if (i >= m_NumberOfItems) {
            Log::Write(LogKind::Warning, "No free spawn point!", this);
            break;
        }
        const Vector3 place = point->Position();
        Log::Write(LogKind::Warning, Format("Point not free ({0:F2}, {1:F2}, {2:F2})", place.x, place.y, place.z), this);
        point = GetTeamSpawnPoint(team);
    }
    return point;
}

// Lists

void SpawnTeamsFree::OnCreate()
{
    SpawnManager::OnCreate();
    for (std::vector<Ref<Transform>>* points : {&m_SpawnPointsTeamOne, &m_SpawnPointsTeamTwo})
        if (points->empty())
            *points = AllDescendants();
}

Ref<Transform> SpawnTeamsFree::GetNextSpawnPoint(int team)
{
    const std::vector<Ref<Transform>>& points = team == 0 ? m_SpawnPointsTeamOne : m_SpawnPointsTeamTwo;
    int& next = m_Next[team != 0];
    int index = FindFreeSpawnPoint(points, next);
    if (points.empty())
        return {};
    const int count = static_cast<int>(points.size());
    if (index < 0) {
        Log::Write(LogKind::Warning, "No free spawn point!", this);
        index = (next + count - 1) % count;
    }
    next = (index + 1) % count;
    return points[index];
}

std::vector<Ref<Transform>> SpawnTeamsFree::GetAllSpawnPoints(int team)
{
    std::vector<Ref<Transform>> points;
    for (int i = 0; i < m_NumberOfItems; ++i)
        if (const Ref<Transform> point = GetNextSpawnPoint(team))
            points.push_back(point);
    return points;
}

void SpawnToDirection::OnCreate()
{
    m_SpawnPointsTeamOne = m_SpawnPointsLeft;
    m_SpawnPointsTeamTwo = m_SpawnPointsRight;
    SpawnTeamsFree::OnCreate();
}

// In turn

Ref<Transform> SpawnTeams::GetNextSpawnPoint() { throw Error("SpawnTeams needs a team: call GetNextSpawnPoint(team)"); }

Ref<Transform> SpawnTeams::GetNextSpawnPoint(int team)
{
    if (team != 1 && team != 2)
        team = 0;
    const std::vector<Ref<Transform>>& points = team == 0 ? m_TeamA : team == 1 ? m_TeamB : m_TeamC;
    if (points.empty()) {
        D::CoreWarning("No free spawnpoints.");
        return {};
    }
    return points[m_Taken[team]++ % points.size()];
}
