#pragma once
#include "engine/data/Registry.h"

namespace engine {
// The Transform of every UI object: an area anchored to its parent's area. y is up.
// Positions and sizes are computed when read, never stored: an object can be measured in the same call that created, filled or moved it.
class Rectangle : public Transform {
public:
    Vector2 anchorMin{.5f}, anchorMax{.5f}; // fractions of the parent's area
    Vector2 pivot{.5f};                     // fraction of its own area: the point that it rotates and scales about
    Vector2 anchoredPosition{0};            // of the pivot, relative to the anchors
    Vector2 sizeDelta{100};                 // size in addition to the distance between the anchors

    // The same area as offsets: the lower left corner relative to anchorMin, the upper right corner relative to anchorMax.
    Vector2 OffsetMin() const { return anchoredPosition - sizeDelta * pivot; }
    Vector2 OffsetMax() const { return anchoredPosition + sizeDelta * (Vector2(1) - pivot); }
    void SetOffsetMin(Vector2 offset) { SetOffsets(offset, OffsetMax()); }
    void SetOffsetMax(Vector2 offset) { SetOffsets(OffsetMin(), offset); }
    void SetOffsets(Vector2 min, Vector2 max);

    Vector2 Size() const { return AreaInParent().Size(); }
    Rect Area() const;                           // relative to the pivot: { 0, 0, … } if the pivot is the lower left corner
    std::array<Vector3, 4> WorldCorners() const; // lower left, upper left, upper right, lower right

    void SetLocalPosition(Vector3 position) override;
    float Depth() const { return m_Position.z; }
    bool IsRectangle() const final { return true; }

    // Whether its file has the lines `x:` and `y:`. A Graphic needs both.
    bool hasX = true, hasY = true;

    // Its area according to its own anchors and offsets, without any Layout. Both areas are relative to the parent's pivot.
    Rect AreaIn(const Rect& parentArea) const;
    Rect Fitted(Rect place) const; // `place`, resized to the content if the object has FitContent

protected:
    Vector3 LayoutPosition() const override;
    bool CanCacheWorldPose() const override { return false; } // never cached, because it depends on its neighbours
    std::optional<Matrix4> OwnWorldMatrix() const override;
    Vector2 RectangleSize() const override { return Size(); }
    void SetRectangleSize(Vector2 size) override { sizeDelta += size - Size(); }

private:
    Rect AreaInParent() const; // relative to the parent's pivot

    CLASS(Rectangle, Transform, anchorMin, anchorMax, pivot, anchoredPosition, sizeDelta, hasX, hasY)
};
}
