#include "Layout.h"

namespace engine {
REGISTER(Layout)
REGISTER(Row)
REGISTER(Column)
REGISTER(Grid)
REGISTER(LayoutElement)
REGISTER(FitContent)

std::vector<const Rectangle*> Layout::Items() const
{
    std::vector<const Rectangle*> items;
    for (const SceneObject* child : object->Children())
        if (child->OwnActive() && !child->OwnDestroyed())
            if (child->transform().IsRectangle())
                items.push_back(static_cast<const Rectangle*>(&child->transform()));
    return items;
}

void Layout::Mirror(std::vector<Slot>& slots, const Rect& area) const
{
    if (rightToLeft)
        for (Slot& slot : slots)
            slot.area.x = 2 * area.x + area.width - slot.area.x - slot.area.width;
}

// Length of an item along one axis (0: width, 1: height), before its row or column changes it.
static float LengthOf(const Rectangle& item, int direction)
{
    if (auto element = item.object->Get<LayoutElement>()) {
        const float preferred = direction ? element->preferredHeight : element->preferredWidth;
        if (preferred >= 0)
            return preferred;
    }
    return item.Fitted({0, 0, item.sizeDelta.x, item.sizeDelta.y}).Size()[direction];
}

// Offset of the first item when all items together leave this much free space.
static float Lead(Align alignment, float room)
{
    return alignment == Align::Center ? room / 2 : alignment == Align::Right || alignment == Align::Bottom ? room : 0;
}

const std::vector<Layout::Slot>& Row::Arrange(const Rect& area) const
{
    static std::vector<Slot> slots;
    const auto items = Items();
    slots.clear();
    const Rect inside{area.x + paddingLeft, area.y + paddingBottom, area.width - paddingLeft - paddingRight,
                      area.height - paddingTop - paddingBottom};
    float x = inside.x;
    for (const Rectangle* item : items) {
        const Rect own = item->AreaIn(inside);
        slots.push_back({item, {x, own.y, LengthOf(*item, 0), own.height}});
        x += slots.back().area.width + spacing;
    }
    const float lead = Lead(alignment, inside.x + inside.width - (x - spacing));
    for (Slot& slot : slots)
        slot.area.x += lead;
    Mirror(slots, area);
    return slots;
}

Vector2 Row::ContentSize() const
{
    float width = paddingLeft + paddingRight - spacing;
    const auto items = Items();
    for (const Rectangle* item : items)
        width += LengthOf(*item, 0) + spacing;
    return {items.empty() ? paddingLeft + paddingRight : width, -1};
}

const std::vector<Layout::Slot>& Column::Arrange(const Rect& area) const
{
    static std::vector<Slot> slots;
    const auto items = Items();
    slots.clear();
    const Rect inside{area.x + paddingLeft, area.y + paddingBottom, area.width - paddingLeft - paddingRight,
                      area.height - paddingTop - paddingBottom};
    float y = inside.y + inside.height;
    for (const Rectangle* item : items) {
        const Rect own = item->AreaIn(inside);
        const float height = LengthOf(*item, 1);
        slots.push_back({item, {own.x, y - height, own.width, height}});
        y -= height + spacing;
    }
    const float lead = Lead(alignment, y + spacing - inside.y);
    for (Slot& slot : slots)
        slot.area.y -= lead;
    return slots;
}

Vector2 Column::ContentSize() const
{
    float height = paddingTop + paddingBottom - spacing;
    const auto items = Items();
    for (const Rectangle* item : items)
        height += LengthOf(*item, 1) + spacing;
    return {-1, items.empty() ? paddingTop + paddingBottom : height};
}

const std::vector<Layout::Slot>& Grid::Arrange(const Rect& area) const
{
    static std::vector<Slot> slots;
    const auto items = Items();
    slots.clear();
    const int inLine = std::max(1, columns > 0 ? columns : rows);
    const float lead = Lead(alignment, area.width - ContentSize().x);
    for (size_t i = 0; i < items.size(); ++i) {
        float column = i / inLine, row = i % inLine;
        if (columns > 0)
            std::swap(column, row);
        slots.push_back({items[i],
                         {area.x + paddingLeft + lead + column * (cellSize.x + spacing),
                          area.y + area.height - paddingTop - cellSize.y - row * (cellSize.y + spacing), cellSize.x, cellSize.y}});
    }
    Mirror(slots, area);
    return slots;
}

Vector2 Grid::ContentSize() const
{
    const int count = Items().size(), inLine = std::max(1, columns > 0 ? columns : rows), lines = (count + inLine - 1) / inLine;
    const int across = columns > 0 ? std::min(count, inLine) : lines, down = columns > 0 ? lines : std::min(count, inLine);
    const auto length = [&](int cells, float size) { return cells ? cells * size + (cells - 1) * spacing : 0; };
    return {paddingLeft + paddingRight + length(across, cellSize.x), paddingTop + paddingBottom + length(down, cellSize.y)};
}
}
