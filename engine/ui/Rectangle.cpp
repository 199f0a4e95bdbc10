#include "Rectangle.h"
#include "Canvas.h"
#include "Layout.h"

namespace engine {
REGISTER(Rectangle)

void Rectangle::SetOffsets(Vector2 min, Vector2 max)
{
    sizeDelta = max - min;
    anchoredPosition = min + sizeDelta * pivot;
}

Rect Rectangle::AreaIn(const Rect& parentArea) const
{
    const Vector2 parentSize = parentArea.Size(), size = parentSize * (anchorMax - anchorMin) + sizeDelta;
    const Vector2 anchor = parentSize * (anchorMin + (anchorMax - anchorMin) * pivot);
    const Vector2 corner = Vector2(parentArea.x, parentArea.y) + anchor + anchoredPosition - size * pivot;
    return {corner.x, corner.y, size.x, size.y};
}

Rect Rectangle::AreaInParent() const
{
    if (auto canvas = object->Get<Canvas>(); canvas && canvas->space == Canvas::Space::Screen) {
        const Vector2 size = canvas->Size();
        return {0, 0, size.x, size.y};
    }
    Rect area; // stays an empty area at the parent's origin if the parent is not a rectangle
    if (const SceneObject* parent = object->Parent())
        if (parent->transform().IsRectangle()) {
            const auto flat = static_cast<const Rectangle*>(&parent->transform());
            area = flat->Area();
            if (auto layout = parent->Get<Layout>(); layout && layout->IsEnabled())
                for (const Layout::Slot& slot : layout->Arrange(area))
                    if (slot.rectangle == this)
                        return slot.area;
        }
    return Fitted(AreaIn(area));
}

Rect Rectangle::Fitted(Rect place) const
{
    if (!object->Get<FitContent>())
        return place;
    const auto layout = object->Get<Layout>();
    const Vector2 wanted = layout ? layout->ContentSize() : Vector2(-1);
    if (wanted.x >= 0) {
        place.x += (place.width - wanted.x) * pivot.x;
        place.width = wanted.x;
    }
    if (wanted.y >= 0) {
        place.y += (place.height - wanted.y) * pivot.y;
        place.height = wanted.y;
    }
    return place;
}

Rect Rectangle::Area() const
{
    const Vector2 size = Size(), corner = -size * pivot;
    return {corner.x, corner.y, size.x, size.y};
}

Vector3 Rectangle::LayoutPosition() const
{
    const Rect place = AreaInParent();
    return {place.x + place.width * pivot.x, place.y + place.height * pivot.y, m_Position.z};
}

std::optional<Matrix4> Rectangle::OwnWorldMatrix() const
{
    const auto canvas = object->Get<Canvas>();
    if (!canvas || canvas->space != Canvas::Space::Screen)
        return {};
    const Vector2 size = canvas->Size() * pivot;
    const float scale = canvas->Scale();
    return glm::translate(glm::scale(Matrix4(1), Vector3(scale)), Vector3(size, 0));
}

void Rectangle::SetLocalPosition(Vector3 position)
{
    anchoredPosition += Vector2(position) - Vector2(LayoutPosition());
    m_Position.z = position.z;
    Changed();
}

std::array<Vector3, 4> Rectangle::WorldCorners() const
{
    const Rect area = Area();
    const Matrix4& toWorld = ToWorld();
    const auto corner = [&](float x, float y) { return Vector3(toWorld * Vector4(x, y, 0, 1)); };
    const float right = area.x + area.width, top = area.y + area.height;
    return {corner(area.x, area.y), corner(area.x, top), corner(right, top), corner(right, area.y)};
}
}
