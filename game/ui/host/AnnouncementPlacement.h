#pragma once
#include "engine/core/Maths.h"

// Finds a position for a text on the screen: as near as possible to where it belongs, but not over faces or other texts. All in pixels.
class AnnouncementPlacement {
public:
    explicit AnnouncementPlacement(engine::Rect picture) : m_Picture(picture) {}

    void AddObstacle(engine::Rect place) { m_Obstacles.push_back(place); }
    // Prefer positions that are nearer to `own` than to `other`.
    void KeepFrom(engine::Vector2 other, engine::Vector2 own) { m_Others.push_back({other, own}); }
    engine::Rect ClampToScreen(engine::Rect place) const;
    // The best position for a text that is at `now`, belongs at `home` and may be up to `farthest` away from there.
    engine::Rect FindBest(engine::Rect now, engine::Rect home, engine::Vector2 farthest) const;

private:
    float Cost(engine::Rect place, engine::Vector2 detour) const;

    engine::Rect m_Picture;
    std::vector<engine::Rect> m_Obstacles;
    std::vector<std::pair<engine::Vector2, engine::Vector2>> m_Others; // as passed to KeepFrom: other, own
};
