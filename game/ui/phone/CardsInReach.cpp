#include "CardsInReach.h"
#include "engine/ui/Canvas.h"

REGISTER(CardsInReach)

void CardsInReach::OnFrame()
{
    const Ref<Canvas> canvas = object->InParents<Canvas>();
    const Ref<Grid> grid = object->Get<Grid>();
    if (!canvas || !grid)
        return;
    const Vector2 screen = canvas->Size();
    const bool isSideways = screen.x > screen.y;
    grid->columns = isSideways ? 0 : m_Columns;
    const Vector2 content = grid->ContentSize();
    auto& place = static_cast<Rectangle&>(object->transform());
    place.sizeDelta.y = content.y;
    const Vector2 room = (screen - Vector2(2 * m_Margin.x, m_Margin.y)) / glm::max(content, Vector2(1));
    const float size = isSideways ? std::max(1.f, std::min(room.x, room.y)) : 1;
    place.SetLocalScale(Vector3(size));
    if (!m_PeepingApe)
        return;
    constexpr float largest = 1.7f;
    const float top = content.y * size, free = screen.y - m_Margin.y - top;
    m_PeepingApe->anchoredPosition.y = place.anchoredPosition.y + top;
    m_PeepingApe->SetLocalScale(Vector3(std::clamp(free / m_PeepingApe->sizeDelta.y, 1.f, largest)));
}
