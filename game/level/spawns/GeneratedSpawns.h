#pragma once
#include "SpawnManager.h"

// Places that are worked out anew for each question. The index counts only where it says so.

// On a circle, one after the other.
class SpawnInCircle : public SpawnManager {
public:
    void Init(int numberOfItems) override;
    Ref<Transform> GetNextSpawnPoint() override;
    Ref<Transform> GetNextSpawnPoint(int) override { return GetNextSpawnPoint(); }
    void Reset() override { m_CurAngle = 0; }

private:
    float m_SpawnRadius = 10;          // metres
    float m_SpawnPositionRadius = .5f; // share of it at which they stand
    float m_Offset = 0;                // where the first one stands, in half turns
    bool b_FaceOutwards = false;
    bool b_UseSpawnerPosition = false; // else round the world's middle

    float m_AngleDelta = 2 * Pi, m_CurAngle = 0; // radians

    CLASS(SpawnInCircle, SpawnManager, m_SpawnRadius, m_SpawnPositionRadius, m_Offset, b_FaceOutwards, b_UseSpawnerPosition)
};

// In the cells of a box.
class SpawnOnGrid : public SpawnManager {
public:
    Ref<Transform> GetNextSpawnPoint() override;
    Ref<Transform> GetNextSpawnPoint(int) override { return GetNextSpawnPoint(); }
    void Reset() override {}

private:
    Vector3 RandomCell() const;

    Vector3 m_BoxExtent{0}, m_GridSize{0}; // metres: the whole box, and one cell

    CLASS(SpawnOnGrid, SpawnManager, m_BoxExtent, m_GridSize)
};

// Anywhere in a box.
class SpawnRandomPosInsideBox : public SpawnManager {
public:
    Ref<Transform> GetNextSpawnPoint() override;
    Ref<Transform> GetNextSpawnPoint(int) override { return GetNextSpawnPoint(); }
    void Reset() override {}

protected:
    Quaternion Facing() const;

private:
    Vector3 m_BoxExtent{0};         // metres
    bool m_OverrideForward = false; // they look where the spawner looks
    Vector3 m_NewForward{0};        // else there

    CLASS(SpawnRandomPosInsideBox, SpawnManager, m_BoxExtent, m_OverrideForward, m_NewForward)
};

// Anywhere in one of several boxes: objects, each a cube of its own size and turn.
class SpawnRandomPosInsideBoxes : public SpawnRandomPosInsideBox {
public:
    Ref<Transform> GetNextSpawnPoint() override;

private:
    std::vector<Ref<Transform>> m_Boxes;

    CLASS(SpawnRandomPosInsideBoxes, SpawnRandomPosInsideBox, m_Boxes)
};

// Anywhere in a ring round the spawner.
class SpawnRandomPosInsideRadius : public SpawnManager {
public:
    void SetRadius(float newRadius) { m_SpawnRadius = newRadius; } // until it is reset
    Ref<Transform> GetNextSpawnPoint() override;
    Ref<Transform> GetNextSpawnPoint(int) override { return GetNextSpawnPoint(); }
    void Reset() override { m_SpawnRadius = m_InitialSpawnRadius; }

    void OnCreate() override;

private:
    Vector3 RandomPlace() const;
    bool IsPointAvailable(Vector3 place) const;

    float m_MinSpawnRadius = 0, m_SpawnRadius = 10; // metres
    bool b_FaceOutwards = false;
    bool b_AddRandomHeightOffset = false;
    float m_MinimumOffset = 0, m_MaximumOffset = 0; // metres upwards
    float m_AvoidanceRadius = 0;                    // metres without anything; 0: as its base looks

    float m_InitialSpawnRadius = 10;

    CLASS(SpawnRandomPosInsideRadius, SpawnManager, m_MinSpawnRadius, m_SpawnRadius, b_FaceOutwards, b_AddRandomHeightOffset,
          m_MinimumOffset, m_MaximumOffset, m_AvoidanceRadius)
};

// In cells of an upright grid, or at points, that are taken until they are released. Asked with the number of what will stand there.
class ManualGridSpawnManager : public SpawnManager {
public:
    Ref<Transform> GetNextSpawnPoint() override { return GetNextSpawnPoint(0); }
    Ref<Transform> GetNextSpawnPoint(int itemId) override; // none: all are taken
    void ReleasePosition(int itemId);
    void Reset() override {}

private:
    static constexpr int Free = -1;
    struct PositionInGrid {
        Vector3 position;     // in the world; of a grid from the spawner
        Ref<Transform> point; // none: of a grid
        int itemId = Free;
    };
    void MakeCells(); // on first use: spawners that ask them may wake earlier

    Vector3 m_BoxExtent{0};        // metres
    float m_PositionVariation = 0; // metres that they may stand beside
    int m_HorizontalSize = 0, m_VerticalSize = 0;
    bool m_UseSpawnPoints = false;
    std::vector<Ref<Transform>> m_SpawnPoints; // none: all below it

    std::vector<PositionInGrid> m_PositionGrid;

    CLASS(ManualGridSpawnManager, SpawnManager, m_BoxExtent, m_PositionVariation, m_HorizontalSize, m_VerticalSize, m_UseSpawnPoints,
          m_SpawnPoints)
};
