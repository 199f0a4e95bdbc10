#include "Curve.h"

std::vector<Vector3> Curve::MappedPoints(const Matrix4* transform) const
{
    std::vector<Vector3> points = controlPoints;
    if (transform)
        for (Vector3& point : points) {
            const Vector4 mapped = *transform * Vector4(point, 1);
            point = Vector3(mapped) / mapped.w;
        }
    return points;
}

std::vector<Vector3> CurveLinear::Build(const Matrix4* transform) const
{
    std::vector<Vector3> points = MappedPoints(transform);
    if (isClosed && !points.empty())
        points.push_back(Vector3(points.front()));
    return points;
}

std::vector<Vector3> CurveSpline::Build(const Matrix4* transform) const
{
    return GenerateVerts(MappedPoints(transform), numSegments, isClosed);
}
