#pragma once
#include "Mesh.h"

namespace engine {
// How many metres a mesh may deviate from an exact shape of this radius. It is invisible from the sofa, and saves scarce triangles.
inline float Tolerance(float radius) { return std::min(.0002f + .007f * radius, .0015f); }

// The number of segments for an arc that looks smooth.
inline int ArcSteps(float radius, float degrees, int least = 1)
{
    const float bend = 2 * std::acos(std::clamp(1 - Tolerance(radius) / std::max(radius, 1e-4f), .3f, .9999f)); // per segment
    return std::max(least, static_cast<int>(std::lround(std::abs(degrees) * Pi / 180 / bend * Mesh::levelOfDetail)));
}
inline int CircleSteps(float radius) { return std::clamp(ArcSteps(radius, 360), 8, 64); }

template<class V>
struct PathPoint {
    V position, tangent; // the tangent has length 1
    float along = 0;     // metres from the start
};

// A smooth path through the given points. A point given twice is a corner, where the path has two points at the same position. If the last
// point equals the first, the path is closed, without a corner there.
template<class V>
std::vector<PathPoint<V>> SmoothPath(std::span<const V> points, std::optional<V> startTangent = {}, std::optional<V> endTangent = {})
{
    const auto unit = [](V v) { return glm::length(v) > 1e-9f ? glm::normalize(v) : V(0); };
    const int count = static_cast<int>(points.size());
    const bool isClosed = count > 3 && points[0] == points[count - 1] && points[0] != points[1] && points[count - 1] != points[count - 2];

    std::vector<PathPoint<V>> path;
    float along = 0;
    for (int i = 0; i + 1 < count; ++i) {
        const V from = points[i], to = points[i + 1], chord = to - from;
        const float length = glm::length(chord);
        if (length < 1e-6f)
            continue;
        const bool startsFree = i == 0 || points[i - 1] == from, endsFree = i + 2 == count || points[i + 2] == to;
        std::optional<V> start, end;
        if (!startsFree)
            start = unit(to - points[i - 1]);
        else if (i == 0)
            start = isClosed ? unit(to - points[count - 2]) : startTangent;
        if (!endsFree)
            end = unit(points[i + 2] - from);
        else if (i + 2 == count)
            end = isClosed ? unit(points[1] - from) : endTangent;
        const V middle = chord / length;
        // A free end gets the mirrored tangent of the other end, so that the segment bends evenly.
        const V a = start ? *start
                    : end ? unit(2.f * middle - *end)
                          : middle,
                b = end     ? *end
                    : start ? unit(2.f * middle - *start)
                            : middle;

        const float bend = std::acos(std::clamp(glm::dot(a, middle), -1.f, 1.f)) + std::acos(std::clamp(glm::dot(middle, b), -1.f, 1.f));
        const int steps =
            std::clamp(static_cast<int>(std::lround(std::sqrt(length * bend / (8 * Tolerance(length / 2))) * Mesh::levelOfDetail)),
                       bend > .01f ? 2 : 1, 32);
        const bool joins = !startsFree && !path.empty();
        for (int step = joins ? 1 : 0; step <= steps; ++step) {
            const float t = static_cast<float>(step) / steps, s = 1 - t;
            PathPoint<V> point;
            point.position = from * (s * s * (1 + 2 * t)) + to * (t * t * (3 - 2 * t)) + (a * (t * s * s) - b * (t * t * s)) * length;
            point.tangent = unit((to - from) * (6 * t * s) + (a * (s * (1 - 3 * t)) + b * (t * (3 * t - 2))) * length);
            if (!path.empty())
                along += glm::length(point.position - path.back().position);
            point.along = along;
            path.push_back(point);
        }
    }
    return path;
}
}
