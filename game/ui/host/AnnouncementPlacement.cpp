#include "AnnouncementPlacement.h"

using namespace engine;

static Vector2 Corner(Rect place) { return {place.x, place.y}; } // lower left corner

Rect AnnouncementPlacement::ClampToScreen(Rect place) const
{
    const Vector2 least = Corner(m_Picture), most = glm::max(least, least + m_Picture.Size() - place.Size());
    const Vector2 corner = glm::clamp(Corner(place), least, most);
    return {corner.x, corner.y, place.width, place.height};
}

Rect AnnouncementPlacement::FindBest(Rect now, Rect home, Vector2 farthest) const
{
    // The nearest free position is either the current one or touches an obstacle, so only these are tested.
    std::vector<float> columns{now.x}, rows{now.y};
    for (const Rect& taken : m_Obstacles) {
        columns.insert(columns.end(), {taken.x - now.width, taken.x + taken.width});
        rows.insert(rows.end(), {taken.y - now.height, taken.y + taken.height});
    }
    const Vector2 middle = Corner(ClampToScreen(home));
    Rect nearest = now;
    float lowest = Infinity;
    for (const float x : columns)
        for (const float y : rows) {
            const Vector2 near = glm::clamp(Vector2(x, y), middle - farthest, middle + farthest);
            const Rect place = ClampToScreen({near.x, near.y, now.width, now.height});
            const float cost = Cost(place, Corner(place) - Corner(now));
            if (cost < lowest)
                lowest = cost, nearest = place;
        }
    return nearest;
}

// Cost of a position, as a distance in pixels: covering an obstacle is as bad as moving at least `covering` pixels. This distance grows
// with the plate's width, because a wide plate must move farther to get beside an obstacle.
float AnnouncementPlacement::Cost(Rect place, Vector2 detour) const
{
    // Factors for sideways and downward movement: upwards is cheapest. Overlaps of up to `touching` pixels are ignored.
    constexpr float aside = 1.4f, down = 5, touching = .5f;
    const float covering = std::max(400.f, place.width);
    float cost = glm::length(detour * Vector2(aside, detour.y < 0 ? down : 1));
    for (const Rect& taken : m_Obstacles) {
        const Vector2 common =
            glm::min(Corner(place) + place.Size(), Corner(taken) + taken.Size()) - glm::max(Corner(place), Corner(taken));
        if (common.x > touching && common.y > touching)
            cost += covering * (1 + common.x * common.y / (taken.width * taken.height));
    }
    constexpr float mistaken = 600; // pixels: a position nearer to another player is worse than covering an obstacle a little
    for (const auto& [other, own] : m_Others)
        if (glm::distance(place.Center(), other) < glm::distance(place.Center(), own))
            cost += mistaken;
    return cost;
}
