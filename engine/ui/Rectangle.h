#pragma once
#include "engine/data/Registry.h"

namespace engine {
// The Transform of everything flat: an area that hangs on its parent's. y is up.
// Places are worked out when they are read, never stored: what was just made, filled or moved can be measured in the same call.
class Rectangle : public Transform {
public:
    Vector2 anchorMin{.5f}, anchorMax{.5f}; // fractions of the parent's area
    Vector2 pivot{.5f};                     // fraction of its own: the point that it turns about
    Vector2 anchoredPosition{0};            // of the pivot, from the anchors
    Vector2 sizeDelta{100};                 // beyond the anchors

    // The same place again: lower left and upper right corner from their anchors.
    Vector2 OffsetMin() const { return anchoredPosition - sizeDelta * pivot; }
    Vector2 OffsetMax() const { return anchoredPosition + sizeDelta * (Vector2(1) - pivot); }
    void SetOffsetMin(Vector2 offset) { SetOffsets(offset, OffsetMax()); }
    void SetOffsetMax(Vector2 offset) { SetOffsets(OffsetMin(), offset); }
    void SetOffsets(Vector2 min, Vector2 max);

    Vector2 Size() const { return Place().Size(); }
    Rect Area() const;                           // from the pivot: { 0, 0, … } when that is the lower left corner
    std::array<Vector3, 4> WorldCorners() const; // lower left, upper left, upper right, lower right

    void SetLocalPosition(Vector3 position) override;
    float Depth() const { return m_Position.z; }
    bool IsFlat() const final { return true; }

    // Which of the two lines that place it its file has: one without the other is a mistake.
    bool hasX = true, hasY = true;

    // Where its own numbers put it in an area around the parent's pivot. Rows and columns have their own way.
    Rect PlaceIn(const Rect& parentArea) const;
    Rect Fitted(Rect place) const; // with the size of its content if it takes that

protected:
    Vector3 PlacedPosition() const override;
    bool IsKept() const override { return false; } // it depends on its neighbours
    std::optional<Matrix4> OwnPlace() const override;
    Vector2 FlatSize() const override { return Size(); }
    void SetFlatSize(Vector2 size) override { sizeDelta += size - Size(); }

private:
    Rect Place() const; // from the parent's pivot

    CLASS(Rectangle, Transform, anchorMin, anchorMax, pivot, anchoredPosition, sizeDelta, hasX, hasY)
};
}
