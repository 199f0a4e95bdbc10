#pragma once
#include "SpawnManager.h"

// Spawn managers that compute a new point for each call. They ignore the index, except for `ManualGridSpawnManager`.

// Points on a circle, one after the other.
class SpawnInCircle : public SpawnManager {
public:
    void Init(int numberOfItems) override;
    Ref<Transform> GetNextSpawnPoint() override;
    Ref<Transform> GetNextSpawnPoint(int) override { return GetNextSpawnPoint(); }
    void Reset() override { m_CurAngle = 0; }

private:
    float m_SpawnRadius = 10;          // metres
    float m_SpawnPositionRadius = .5f; // fraction of m_SpawnRadius at which the points lie
    float m_Offset = 0;                // angle of the first point, in half turns
    bool b_FaceOutwards = false;
    bool b_UseSpawnerPosition = false; // centre of the circle; false: the world's origin

    float m_AngleDelta = 2 * Pi, m_CurAngle = 0; // radians

    CLASS(SpawnInCircle, SpawnManager, m_SpawnRadius, m_SpawnPositionRadius, m_Offset, b_FaceOutwards, b_UseSpawnerPosition)
};

// Random cells of a box.
class SpawnOnGrid : public SpawnManager {
public:
    Ref<Transform> GetNextSpawnPoint() override;
    Ref<Transform> GetNextSpawnPoint(int) override { return GetNextSpawnPoint(); }
    void Reset() override {}

private:
    Vector3 RandomCell() const;

    Vector3 m_BoxExtent{0}, m_GridSize{0}; // metres; m_GridSize is the size of one cell

    CLASS(SpawnOnGrid, SpawnManager, m_BoxExtent, m_GridSize)
};

// Random points in a box.
class SpawnRandomPosInsideBox : public SpawnManager {
public:
    Ref<Transform> GetNextSpawnPoint() override;
    Ref<Transform> GetNextSpawnPoint(int) override { return GetNextSpawnPoint(); }
    void Reset() override {}

protected:
    Quaternion Facing() const;

private:
    Vector3 m_BoxExtent{0};         // metres
    bool m_OverrideForward = false; // face the spawner's forward direction
    Vector3 m_NewForward{0};        // facing direction when m_OverrideForward is false

    CLASS(SpawnRandomPosInsideBox, SpawnManager, m_BoxExtent, m_OverrideForward, m_NewForward)
};

// Random points in one of several boxes. Each box is a unit cube with the position, rotation and scale of its object.
class SpawnRandomPosInsideBoxes : public SpawnRandomPosInsideBox {
public:
    Ref<Transform> GetNextSpawnPoint() override;

private:
    std::vector<Ref<Transform>> m_Boxes;

    CLASS(SpawnRandomPosInsideBoxes, SpawnRandomPosInsideBox, m_Boxes)
};

// Random points in a ring around the spawner.
class SpawnRandomPosInsideRadius : public SpawnManager {
public:
    void SetRadius(float newRadius) { m_SpawnRadius = newRadius; } // until Reset is called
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
    float m_AvoidanceRadius = 0;                    // metres around a point that must be free; 0: use IsPointFree

    float m_InitialSpawnRadius = 10;

    CLASS(SpawnRandomPosInsideRadius, SpawnManager, m_MinSpawnRadius, m_SpawnRadius, b_FaceOutwards, b_AddRandomHeightOffset,
          m_MinimumOffset, m_MaximumOffset, m_AvoidanceRadius)
};

// Cells of a vertical grid, or placed points. Each stays taken until it is released. The index is the id of the item that takes the point.
class ManualGridSpawnManager : public SpawnManager {
public:
    Ref<Transform> GetNextSpawnPoint() override { return GetNextSpawnPoint(0); }
    Ref<Transform> GetNextSpawnPoint(int itemId) override; // null: all are taken
    void ReleasePosition(int itemId);
    void Reset() override {}

private:
    static constexpr int Free = -1;
    struct PositionInGrid {
        Vector3 position;     // in world space; for a grid cell, relative to the spawner
        Ref<Transform> point; // null for a grid cell
        int itemId = Free;
    };
    void MakeCells(); // called on first use, because other components may need a point before OnCreate has run here

    Vector3 m_BoxExtent{0};        // metres
    float m_PositionVariation = 0; // metres; maximum random offset along x and y
    int m_HorizontalSize = 0, m_VerticalSize = 0;
    bool m_UseSpawnPoints = false;
    std::vector<Ref<Transform>> m_SpawnPoints; // empty: all its descendants

    std::vector<PositionInGrid> m_PositionGrid;

    CLASS(ManualGridSpawnManager, SpawnManager, m_BoxExtent, m_PositionVariation, m_HorizontalSize, m_VerticalSize, m_UseSpawnPoints,
          m_SpawnPoints)
};
