#pragma once
#include "engine/core/Maths.h"

// Where words go in the picture: as near as can be to where they belong, but over no face and no other words. All in pixels.
class FreePlaces {
public:
    explicit FreePlaces(engine::Rect picture) : m_Picture(picture) {}

    void Take(engine::Rect place) { m_Taken.push_back(place); }
    engine::Rect Inside(engine::Rect place) const; // the picture
    // For words that are now at a place, and may go so far from where they belong.
    engine::Rect NearestTo(engine::Rect now, engine::Rect home, engine::Vector2 farthest) const;

private:
    float Cost(engine::Rect place, engine::Vector2 detour) const;

    engine::Rect m_Picture;
    std::vector<engine::Rect> m_Taken;
};
