#pragma once
#include "engine/data/Registry.h"
#include "engine/physics/Physics.h"

using namespace engine;

// Says where the next thing appears: players, balls, bananas. Kinds that make a point for each question destroy it at the frame's end, so
// callers copy its place at once.
class SpawnManager : public Component {
public:
    bool m_ShufflePoints = false; // by `Init`

    virtual void Init(int numberOfItems) { m_NumberOfItems = numberOfItems; } // how many will be placed
    virtual Ref<Transform> GetNextSpawnPoint() = 0;                           // none: all are taken
    virtual Ref<Transform> GetNextSpawnPoint(int index) = 0;                  // what the index means is up to the kind
    virtual void Reset() = 0;
    bool IsPointFree(Vector3 point) const; // nothing stands there

    bool FindFreeSpawnPointUsingPhysics() const { return m_FreeSpawnPointLayerMask.bits != 0; }

    void OnCreate() override;

protected:
    // The first free one from that place on, around the list; −1: none.
    int FindFreeSpawnPoint(const std::vector<Ref<Transform>>& points, int from) const;
    Ref<Transform> TakeFreePoint(const std::vector<Ref<Transform>>& points, int& next) const;      // the same; after it comes the next
    std::vector<Ref<Transform>> AllBelow() const;                                                  // what the level has placed there
    static Ref<Transform> PointAt(Vector3 position, Quaternion rotation = Quaternion(1, 0, 0, 0)); // until the frame ends

    int m_NumberOfItems = 0;
    LayerMask m_FreeSpawnPointLayerMask; // what can stand there; none: every point is free

private:
    std::string m_FreeSpawnPointTag; // … only things with this tag count
    float m_SphereCastRadius = 0;    // 0: looks along a line
    Vector3 m_RaycastVector{0, -5, 0};
    float m_RaycastStartOffset = 2; // metres before the point

    Vector3 m_RaycastDirection{0, -1, 0};
    float m_RaycastRange = 5;

    CLASS(SpawnManager, Component, m_FreeSpawnPointLayerMask, m_FreeSpawnPointTag, m_SphereCastRadius, m_RaycastVector,
          m_RaycastStartOffset, m_ShufflePoints)
};

// Places beside each other, on a line to the right of it.
class SpawnLine : public SpawnManager {
public:
    void Init(int numberOfItems) override;
    float LineLength() const { return m_LineLength; }

protected:
    Vector3 SlotPosition(int slot) const;
    Quaternion SlotRotation() const { return transform().Rotation() * Euler(m_RotOffset); }

private:
    float m_LineLength = 10;         // metres
    bool m_UseDynamicLenght = false; // the more items the longer, and centred
    Vector2 m_LineLengthRange{0}, m_ItemsRange{0};
    bool b_SetOffsetDirectly = false;
    float m_PosOffset = 0; // metres between two points
    Vector3 m_RotOffset{0};

    CLASS(SpawnLine, SpawnManager, m_LineLength, m_UseDynamicLenght, m_LineLengthRange, m_ItemsRange, b_SetOffsetDirectly, m_PosOffset,
          m_RotOffset)
};

// On any of them.
class SpawnInLine : public SpawnLine {
public:
    void Init(int numberOfItems) override;
    Ref<Transform> GetNextSpawnPoint() override;
    Ref<Transform> GetNextSpawnPoint(int) override { return GetNextSpawnPoint(); }
    Ref<Transform> GetNextSpawnPointGuaranteed();    // any of them when none is free
    std::vector<Ref<Transform>> GetAllSpawnPoints(); // new ones
    void Reset() override { m_index = 0; }

private:
    std::vector<Ref<Transform>> m_SpawnPoints;
    int m_index = 0;

    CLASS(SpawnInLine, SpawnLine)
};

// On objects that the level has placed: those listed, or all below it.
class SpawnToFreeChildPoint : public SpawnManager {
public:
    void Init(int numberOfItems) override;
    Ref<Transform> GetNextSpawnPoint() override;
    Ref<Transform> GetNextSpawnPoint(int index) override; // looks from that one on
    Ref<Transform> GetNextSpawnPointGuaranteed();         // any of them when none is free
    const std::vector<Ref<Transform>>& GetAllSpawnPoints() const { return m_SpawnPoints; }
    void Reset() override { m_index = 0; }

    void OnCreate() override;

private:
    std::vector<Ref<Transform>> m_SpawnPoints;

    int m_index = 0;

    CLASS(SpawnToFreeChildPoint, SpawnManager, m_SpawnPoints)
};

// Seats: each of its children is taken until it is given back.
class SpawnToChildPointWithOccupiedPositions : public SpawnManager {
public:
    Ref<Transform> GetNextSpawnPoint() override { return m_SpawnPoints.at(GetNextSpawnPointIndex(true)); }
    Ref<Transform> GetNextSpawnPoint(int) override { return GetNextSpawnPoint(); }
    Ref<Transform> GetSpawnPoint(int index) const { return m_SpawnPoints.at(index); }
    int GetNextSpawnPointIndex(bool setOccupied); // throws when none is free
    void FreeSpawnPoint(int index) { m_IsSpawnPointFree.at(index) = true; }
    void OccupeSpawnPoint(Vector3 position, float radius, bool ignoreHeight); // all near that place
    void Reset() override { m_IsSpawnPointFree.assign(m_SpawnPoints.size(), true); }

    void OnCreate() override;

private:
    bool m_RandomChoice = false; // then none is ever taken

    std::vector<Ref<Transform>> m_SpawnPoints;
    std::vector<bool> m_IsSpawnPointFree;

    CLASS(SpawnToChildPointWithOccupiedPositions, SpawnManager, m_RandomChoice)
};

// Where others say.
class SpawnToSpawners : public SpawnManager {
public:
    void Init(int numberOfItems) override;
    Ref<Transform> GetNextSpawnPoint() override { return GetNextSpawnPoint(0); }
    Ref<Transform> GetNextSpawnPoint(int index) override; // of that one
    void Reset() override;

private:
    std::vector<Ref<SpawnManager>> m_SpawnManagers;

    CLASS(SpawnToSpawners, SpawnManager, m_SpawnManagers)
};
