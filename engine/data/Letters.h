#pragma once
#include "engine/core/Core.h"

namespace engine {
// Words as a solid: plump letters that stand upright about their middle and are read from the front.
class Letters {
public:
    Letters(std::string_view words, float size, float depth); // size: from one line to the next
    float Distance(Vector3 place) const;                      // to their surface; negative inside
    Vector3 HalfSize() const { return m_HalfSize; }

private:
    float Flat(Vector2 place) const; // to the outlines in their plane

    Vector3 m_HalfSize;
    float m_Edge = 0; // its radius
    float m_Cell = 1; // of the grid of distances
    int m_Columns = 0, m_Rows = 0;
    std::vector<float> m_Distances;
};
}
