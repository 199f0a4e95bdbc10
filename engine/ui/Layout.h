#pragma once
#include "Rectangle.h"

namespace engine {
enum class Align { Left, Center, Right, Top, Bottom };

// Positions the child rectangles of its object. Inactive and destroyed ones are skipped.
class Layout : public Component {
public:
    float spacing = 0;
    float paddingLeft = 0, paddingRight = 0, paddingTop = 0, paddingBottom = 0;
    Align alignment = Align::Center; // of all items together, along the row or column
    bool rightToLeft = false;        // mirrors rows and grids, for languages that are read from right to left

    struct Slot {
        const Rectangle* rectangle;
        Rect area; // relative to the pivot of the layout's own rectangle
    };
    // Positions all items within `area`, which is relative to the same pivot. The next call overwrites the returned list.
    virtual const std::vector<Slot>& Arrange(const Rect& area) const = 0;
    // The size that FitContent gives the rectangle; −1 leaves that direction unchanged.
    virtual Vector2 ContentSize() const = 0;

protected:
    std::vector<const Rectangle*> Items() const;
    void Mirror(std::vector<Slot>& slots, const Rect& area) const; // mirrors the slots if rightToLeft is set

    CLASS(Layout, Component, spacing, paddingLeft, paddingRight, paddingTop, paddingBottom, alignment)
};

// Places items side by side from the left. Each keeps its own vertical position.
class Row : public Layout {
public:
    const std::vector<Slot>& Arrange(const Rect& area) const override;
    Vector2 ContentSize() const override;

    CLASS(Row, Layout)
};

// Places items one below the other from the top. Each keeps its own horizontal position.
class Column : public Layout {
public:
    const std::vector<Slot>& Arrange(const Rect& area) const override;
    Vector2 ContentSize() const override;

    CLASS(Column, Layout)
};

// Places items in cells of equal size, column by column, or row by row if `columns` is set.
class Grid : public Layout {
public:
    Vector2 cellSize{100};
    int rows = 1, columns = 0;

    const std::vector<Slot>& Arrange(const Rect& area) const override;
    Vector2 ContentSize() const override;

    CLASS(Grid, Layout, cellSize, rows, columns)
};

// The size that a Row or Column uses instead of the rectangle's own size. −1: the rectangle's own.
class LayoutElement : public Component {
public:
    float preferredWidth = -1, preferredHeight = -1;

    CLASS(LayoutElement, Component, preferredWidth, preferredHeight)
};

// Resizes its rectangle to fit the content of the Row, Column or Grid on the same object.
class FitContent : public Component {
    CLASS(FitContent, Component)
};
}
