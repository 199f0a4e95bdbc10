#pragma once
#include "engine/core/Maths.h"

// Where words go in the picture: as near as can be to where they belong, but over no face and no other words. All in pixels.
class FreePlaces {
public:
    explicit FreePlaces(engine::Rect picture) : m_Picture(picture) {}

    void Take(engine::Rect place) { m_Taken.push_back(place); }
    void KeepFrom(engine::Vector2 other, engine::Vector2 own) { m_Others.push_back({other, own}); } // rather nearer to its own
    engine::Rect Inside(engine::Rect place) const;                                                  // the picture
    // For words that are now at a place, and may go so far from where they belong.
    engine::Rect NearestTo(engine::Rect now, engine::Rect home, engine::Vector2 farthest) const;

private:
    float Cost(engine::Rect place, engine::Vector2 detour) const;

    engine::Rect m_Picture;
    std::vector<engine::Rect> m_Taken;
    std::vector<std::pair<engine::Vector2, engine::Vector2>> m_Others; // where it would be about another, and where it belongs
};
