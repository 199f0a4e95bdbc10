#pragma once
#include "engine/core/Core.h"

namespace engine {
// Text as a solid: plump upright letters, centred on the origin and readable from the front.
class SolidText {
public:
    SolidText(std::string_view words, float size, float depth); // size: line height
    float Distance(Vector3 position) const;                     // to the surface; negative inside
    Vector3 HalfSize() const { return m_HalfSize; }

private:
    float OutlineDistance(Vector2 position) const; // 2D distance to the letters' outlines; negative inside

    Vector3 m_HalfSize;
    float m_Edge = 0; // radius of the rounded edges
    float m_Cell = 1; // cell size of the distance grid
    int m_Columns = 0, m_Rows = 0;
    std::vector<float> m_Distances;
};
}
