#pragma once
#include "engine/data/Registry.h"
#include "engine/physics/Physics.h"

using namespace engine;

// Returns the next spawn point for a player, ball or banana. Some subclasses create a temporary point for each call and destroy it at the
// end of the frame, so callers must copy its position and rotation immediately.
class SpawnManager : public Component {
public:
    bool m_ShufflePoints = false; // when Init is called

    virtual void Init(int numberOfItems) { m_NumberOfItems = numberOfItems; } // number of objects that will be placed
    virtual Ref<Transform> GetNextSpawnPoint() = 0;                           // null: all are taken
    virtual Ref<Transform> GetNextSpawnPoint(int index) = 0;                  // each subclass defines what the index means
    virtual void Reset() = 0;
    bool IsPointFree(Vector3 point) const; // no object occupies the point

    bool FindFreeSpawnPointUsingPhysics() const { return m_FreeSpawnPointLayerMask.bits != 0; }

    void OnCreate() override;

protected:
    // Index of the first free point, searching from `from` and wrapping around; −1: none is free.
    int FindFreeSpawnPoint(const std::vector<Ref<Transform>>& points, int from) const;
    // Returns the first free point from `next` on, and sets `next` to the index after it. Null: none is free.
    Ref<Transform> TakeFreePoint(const std::vector<Ref<Transform>>& points, int& next) const;
    std::vector<Ref<Transform>> AllDescendants() const;
    static Ref<Transform> PointAt(Vector3 position, Quaternion rotation = Quaternion(1, 0, 0, 0)); // destroyed at the end of the frame

    int m_NumberOfItems = 0;
    LayerMask m_FreeSpawnPointLayerMask; // layers that can occupy a point; empty: every point is free

private:
    std::string m_FreeSpawnPointTag; // only objects with this tag occupy a point; empty: all
    float m_SphereCastRadius = 0;    // metres; 0: cast a ray instead of a sphere
    Vector3 m_RaycastVector{0, -5, 0};
    float m_RaycastStartOffset = 2; // metres before the point, against the ray's direction

    Vector3 m_RaycastDirection{0, -1, 0};
    float m_RaycastRange = 5;

    CLASS(SpawnManager, Component, m_FreeSpawnPointLayerMask, m_FreeSpawnPointTag, m_SphereCastRadius, m_RaycastVector,
          m_RaycastStartOffset, m_ShufflePoints)
};

// Points side by side, on a line along the spawner's right axis.
class SpawnLine : public SpawnManager {
public:
    void Init(int numberOfItems) override;
    float LineLength() const { return m_LineLength; }

protected:
    Vector3 SlotPosition(int slot) const;
    Quaternion SlotRotation() const { return transform().Rotation() * Euler(m_RotOffset); }

private:
    float m_LineLength = 10;         // metres
    bool m_UseDynamicLenght = false; // the line gets longer with more items, and is centred
    Vector2 m_LineLengthRange{0}, m_ItemsRange{0};
    bool b_SetOffsetDirectly = false;
    float m_PosOffset = 0; // metres between two points
    Vector3 m_RotOffset{0};

    CLASS(SpawnLine, SpawnManager, m_LineLength, m_UseDynamicLenght, m_LineLengthRange, m_ItemsRange, b_SetOffsetDirectly, m_PosOffset,
          m_RotOffset)
};

// Returns the free points on a line, one after the other.
class SpawnInLine : public SpawnLine {
public:
    void Init(int numberOfItems) override;
    Ref<Transform> GetNextSpawnPoint() override;
    Ref<Transform> GetNextSpawnPoint(int) override { return GetNextSpawnPoint(); }
    Ref<Transform> GetNextSpawnPointGuaranteed();    // a random point if none is free
    std::vector<Ref<Transform>> GetAllSpawnPoints(); // creates new points
    void Reset() override { m_index = 0; }

private:
    std::vector<Ref<Transform>> m_SpawnPoints;
    int m_index = 0;

    CLASS(SpawnInLine, SpawnLine)
};

// Returns free points placed in the level: the listed ones, or all its descendants if none are listed.
class SpawnToFreeChildPoint : public SpawnManager {
public:
    void Init(int numberOfItems) override;
    Ref<Transform> GetNextSpawnPoint() override;
    Ref<Transform> GetNextSpawnPoint(int index) override; // searches from this index on
    Ref<Transform> GetNextSpawnPointGuaranteed();         // a random point if none is free
    const std::vector<Ref<Transform>>& GetAllSpawnPoints() const { return m_SpawnPoints; }
    void Reset() override { m_index = 0; }

    void OnCreate() override;

private:
    std::vector<Ref<Transform>> m_SpawnPoints;

    int m_index = 0;

    CLASS(SpawnToFreeChildPoint, SpawnManager, m_SpawnPoints)
};

// Seats: each child object stays taken until it is freed.
class SpawnToChildPointWithOccupiedPositions : public SpawnManager {
public:
    Ref<Transform> GetNextSpawnPoint() override { return m_SpawnPoints.at(GetNextSpawnPointIndex(true)); }
    Ref<Transform> GetNextSpawnPoint(int) override { return GetNextSpawnPoint(); }
    Ref<Transform> GetSpawnPoint(int index) const { return m_SpawnPoints.at(index); }
    int GetNextSpawnPointIndex(bool setOccupied); // throws when none is free
    void FreeSpawnPoint(int index) { m_IsSpawnPointFree.at(index) = true; }
    void OccupeSpawnPoint(Vector3 position, float radius, bool ignoreHeight); // marks all points within the radius as taken
    void Reset() override { m_IsSpawnPointFree.assign(m_SpawnPoints.size(), true); }

    void OnCreate() override;

private:
    bool m_RandomChoice = false; // return a random free point, without marking it as taken

    std::vector<Ref<Transform>> m_SpawnPoints;
    std::vector<bool> m_IsSpawnPointFree;

    CLASS(SpawnToChildPointWithOccupiedPositions, SpawnManager, m_RandomChoice)
};

// Returns the points of other spawn managers.
class SpawnToSpawners : public SpawnManager {
public:
    void Init(int numberOfItems) override;
    Ref<Transform> GetNextSpawnPoint() override { return GetNextSpawnPoint(0); }
    Ref<Transform> GetNextSpawnPoint(int index) override; // next point of the spawn manager at that index
    void Reset() override;

private:
    std::vector<Ref<SpawnManager>> m_SpawnManagers;

    CLASS(SpawnToSpawners, SpawnManager, m_SpawnManagers)
};
