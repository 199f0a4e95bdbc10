#pragma once
#include "SpawnManager.h"

// Spawn points for two teams: pass 0 for the first team, any other number for the second. Only `SpawnTeams` allows a third team.

// Each team gets one half of a line.
class SpawnTeamInLine : public SpawnLine {
public:
    bool InvertPositions = false; // the second team has the first half

    Ref<Transform> GetNextSpawnPoint() override { return GetNextSpawnPoint(0); }
    Ref<Transform> GetNextSpawnPoint(int team) override; // a free one if there is any
    void Reset() override { m_Taken = {}; }

private:
    Ref<Transform> GetTeamSpawnPoint(int team); // the next one, free or not

    std::array<int, 2> m_Taken{}; // next slot in each half

    CLASS(SpawnTeamInLine, SpawnLine, InvertPositions)
};

// Each team has a list of points. An empty list is filled with all descendants.
class SpawnTeamsFree : public SpawnManager {
public:
    Ref<Transform> GetNextSpawnPoint() override { return GetNextSpawnPoint(0); }
    Ref<Transform> GetNextSpawnPoint(int team) override;     // a free one if there is any
    std::vector<Ref<Transform>> GetAllSpawnPoints(int team); // one for each item
    void Reset() override { m_Next = {}; }

    void OnCreate() override;

protected:
    std::vector<Ref<Transform>> m_SpawnPointsTeamOne, m_SpawnPointsTeamTwo;

private:
    std::array<int, 2> m_Next{}; // next index in each list

    CLASS(SpawnTeamsFree, SpawnManager, m_SpawnPointsTeamOne, m_SpawnPointsTeamTwo)
};

// `SpawnTeamsFree` for a left and a right team.
class SpawnToDirection : public SpawnTeamsFree {
public:
    void OnCreate() override;

private:
    std::vector<Ref<Transform>> m_SpawnPointsLeft, m_SpawnPointsRight;

    CLASS(SpawnToDirection, SpawnTeamsFree, m_SpawnPointsLeft, m_SpawnPointsRight)
};

// Up to three teams. Returns each team's points in turn, even if they are occupied.
class SpawnTeams : public SpawnManager {
public:
    Ref<Transform> GetNextSpawnPoint() override;
    Ref<Transform> GetNextSpawnPoint(int team) override; // team 1: a point of m_TeamB, 2: of m_TeamC, else of m_TeamA
    void Reset() override { m_Taken = {}; }

private:
    std::vector<Ref<Transform>> m_TeamA, m_TeamB, m_TeamC;

    std::array<size_t, 3> m_Taken{};

    CLASS(SpawnTeams, SpawnManager, m_TeamA, m_TeamB, m_TeamC)
};
