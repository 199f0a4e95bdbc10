#pragma once
#include "engine/core/Core.h"

using namespace engine;

// A path through control points. `Build` returns its vertices, transformed by the matrix, if there is one.
class Curve {
public:
    std::vector<Vector3> controlPoints;
    bool isClosed = false; // returns from the last point to the first

    virtual ~Curve() = default;
    virtual std::vector<Vector3> Build(const Matrix4* transform = nullptr) const = 0;

protected:
    std::vector<Vector3> MappedPoints(const Matrix4* transform) const;
};

// Straight lines between the control points.
class CurveLinear : public Curve {
public:
    std::vector<Vector3> Build(const Matrix4* transform = nullptr) const override;
};

// A smooth curve through every control point.
class CurveSpline : public Curve {
public:
    int numSegments = 1; // straight segments between two control points

    std::vector<Vector3> Build(const Matrix4* transform = nullptr) const override;

    // `Point` is a vector with two, three or four components. The curve's shape between two points also depends on the points before and
    // after them. At the ends of an open curve, where one of these is missing, the end point is used instead.
    template<class Point>
    static std::vector<Point> GenerateVerts(const std::vector<Point>& points, int numSegments, bool isClosed);
};

template<class Point>
std::vector<Point> CurveSpline::GenerateVerts(const std::vector<Point>& points, int numSegments, bool isClosed)
{
    const int count = static_cast<int>(points.size()), spans = isClosed ? count : count - 1;
    if (count == 0)
        throw Error("a spline needs at least one control point");
    numSegments = std::max(1, numSegments);
    const auto at = [&](int index) { return points[isClosed ? (index % count + count) % count : std::clamp(index, 0, count - 1)]; };

    std::vector<Point> vertices;
    for (int span = 0; span < spans; ++span) {
        const Point p0 = at(span - 1), p1 = at(span), p2 = at(span + 1), p3 = at(span + 2);
        const Point b = (p2 - p0) * .5f, c = (p0 * 2.f - p1 * 5.f + p2 * 4.f - p3) * .5f, d = (p1 * 3.f - p0 - p2 * 3.f + p3) * .5f;
        for (int i = 0; i < numSegments; ++i) {
            const float t = static_cast<float>(i) / numSegments;
            vertices.push_back(p1 + b * t + c * (t * t) + d * (t * t * t));
        }
    }
    vertices.push_back(isClosed && !vertices.empty() ? vertices.front() : points.back());
    return vertices;
}
