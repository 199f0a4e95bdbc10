#pragma once
#include "Rectangle.h"

namespace engine {
enum class Align { Left, Center, Right, Top, Bottom };

// Says where the rectangles directly below its own lie. Inactive and destroyed ones are skipped.
class Layout : public Component {
public:
    float spacing = 0;
    float paddingLeft = 0, paddingRight = 0, paddingTop = 0, paddingBottom = 0;
    Align alignment = Align::Center; // of all together along the row or column
    bool fromRight = false;          // all of it as in a mirror, for people who read that way

    struct Slot {
        const Rectangle* rectangle;
        Rect place; // from the pivot of the layout's own rectangle
    };
    // All of them, for an area of this kind. The same list is used again by the next call.
    virtual const std::vector<Slot>& Arrange(const Rect& area) const = 0;
    // What FitContent makes of the rectangle; −1 leaves that direction alone.
    virtual Vector2 ContentSize() const = 0;

protected:
    std::vector<const Rectangle*> Items() const;
    void TurnRound(std::vector<Slot>& slots, const Rect& area) const; // where it begins from the right

    CLASS(Layout, Component, spacing, paddingLeft, paddingRight, paddingTop, paddingBottom, alignment)
};

// Side by side from the left. Each keeps its own vertical place.
class Row : public Layout {
public:
    const std::vector<Slot>& Arrange(const Rect& area) const override;
    Vector2 ContentSize() const override;

    CLASS(Row, Layout)
};

// One below the other from the top. Each keeps its own horizontal place.
class Column : public Layout {
public:
    const std::vector<Slot>& Arrange(const Rect& area) const override;
    Vector2 ContentSize() const override;

    CLASS(Column, Layout)
};

// Cells of one size, filled column by column, or row by row when it says how many columns.
class Grid : public Layout {
public:
    Vector2 cellSize{100};
    int rows = 1, columns = 0;

    const std::vector<Slot>& Arrange(const Rect& area) const override;
    Vector2 ContentSize() const override;

    CLASS(Grid, Layout, cellSize, rows, columns)
};

// The size that its row or column gives it, in place of its own. −1: its own.
class LayoutElement : public Component {
public:
    float preferredWidth = -1, preferredHeight = -1;

    CLASS(LayoutElement, Component, preferredWidth, preferredHeight)
};

// Takes the size of its row, column or grid.
class FitContent : public Component {
    CLASS(FitContent, Component)
};
}
