// Shapes that are round around an axis or a path.
#include "Shapes.h"
#include "SmoothPath.h"

namespace engine {
void Surface::AddGrid(size_t columns, size_t rows, const std::function<Vertex(size_t column, size_t row)>& vertex)
{
    const size_t first = vertices.size();
    for (size_t row = 0; row < rows; ++row)
        for (size_t column = 0; column < columns; ++column)
            vertices.push_back(vertex(column, row));
    const auto add = [&](size_t a, size_t b, size_t c) {
        const Vector3 &pa = vertices[a].position, &pb = vertices[b].position, &pc = vertices[c].position;
        // Skip the empty triangles at poles.
        if (glm::distance(pa, pb) > 1e-6f && glm::distance(pb, pc) > 1e-6f && glm::distance(pc, pa) > 1e-6f)
            for (size_t corner : {a, b, c})
                triangles.push_back(static_cast<uint32_t>(corner));
    };
    for (size_t row = 0; row + 1 < rows; ++row)
        for (size_t column = 0; column + 1 < columns; ++column) {
            const size_t a = first + row * columns + column, b = a + 1, c = a + columns, d = c + 1;
            add(a, b, d);
            add(a, d, c);
        }
}

namespace {
struct ProfilePoint {
    float radius, height;
    Vector2 normal; // outwards, up
    float along;
};

// Rotates a profile around the y axis. The seam is at the back.
Surface Revolve(const std::vector<ProfilePoint>& profile)
{
    float widest = 0;
    for (const ProfilePoint& point : profile)
        widest = std::max(widest, point.radius);
    const int steps = CircleSteps(widest);
    const float girth = 2 * Pi * std::max(widest, 1e-4f), length = std::max(profile.back().along, 1e-4f);
    Surface surface;
    surface.AddGrid(steps + 1, profile.size(), [&](size_t column, size_t row) {
        const float part = static_cast<float>(column) / steps;
        // The last column lies exactly on the first.
        const float angle = column == static_cast<size_t>(steps) ? -Pi : (part * 2 - 1) * Pi;
        const ProfilePoint& point = profile[row];
        const Vector3 outwards(std::sin(angle), 0, std::cos(angle));
        return Surface::Vertex{outwards * point.radius + Up * point.height,
                               Normalize(outwards * point.normal.x + Up * point.normal.y),
                               {1 - part, point.along / length},
                               part,
                               point.along / girth};
    });
    return surface;
}

// A cross-section of a shape along a path.
struct CrossSection {
    Vector3 middle, normal, other; // `normal` and `other` span the cross-section
    float along = 0;
};

std::vector<CrossSection> CrossSectionsOf(std::span<const Vector3> points)
{
    const std::vector<PathPoint<Vector3>> path = SmoothPath(points);
    std::vector<CrossSection> sections;
    Vector3 normal;
    for (size_t i = 0; i < path.size(); ++i) {
        const Vector3 tangent = path[i].tangent;
        if (i == 0) { // the first normal points up
            const Vector3 up = std::abs(tangent.y) < .9f ? Up : Forward;
            normal = Normalize(up - tangent * glm::dot(up, tangent));
        } else
            normal = Normalize(FromToRotation(path[i - 1].tangent, tangent) * normal);
        normal = Normalize(normal - tangent * glm::dot(normal, tangent));
        sections.push_back({path[i].position, normal, glm::cross(tangent, normal), path[i].along});
    }
    return sections;
}
}

Surface MakeLathe(std::span<const Vector2> points)
{
    // Where the profile meets the axis, the surface is horizontal.
    const auto level = [&](size_t end, size_t next) {
        const bool isPole = points[end].x == 0 && points[next].x != 0;
        return isPole ? std::optional(Vector2(end < next ? 1 : -1, 0)) : std::nullopt;
    };
    std::vector<ProfilePoint> profile;
    for (const PathPoint<Vector2>& point : SmoothPath(points, level(0, 1), level(points.size() - 1, points.size() - 2)))
        profile.push_back({std::max(point.position.x, 0.f), point.position.y, {point.tangent.y, -point.tangent.x}, point.along});
    return Revolve(profile);
}

Surface MakeEgg(Vector3 radii)
{
    const float largest = std::max({radii.x, radii.y, radii.z});
    const int rows = std::clamp(ArcSteps(largest, 180), 4, 48);
    std::vector<ProfilePoint> profile;
    for (int row = 0; row <= rows; ++row) {
        const float angle = (static_cast<float>(row) / rows - .5f) * Pi;
        const float radius = row == 0 || row == rows ? 0 : std::cos(angle);
        profile.push_back({radius * largest, std::sin(angle) * largest, {radius, std::sin(angle)}, (angle + Pi / 2) * largest});
    }
    Surface ball = Revolve(profile);
    for (Surface::Vertex& vertex : ball.vertices) {
        vertex.position = vertex.position / largest * radii;
        vertex.normal = Normalize(vertex.normal / radii);
    }
    return ball;
}

Surface MakeLimb(Vector3 from, Vector3 to, float fromRadius, float toRadius)
{
    const float length = glm::distance(from, to), slope = (fromRadius - toRadius) / std::max(length, 1e-6f);
    if (std::abs(slope) >= 1) { // one end's ball contains the other's
        Surface ball = MakeEgg(Vector3(std::max(fromRadius, toRadius)));
        for (Surface::Vertex& vertex : ball.vertices)
            vertex.position += fromRadius > toRadius ? from : to;
        return ball;
    }
    const float middle = std::asin(slope); // where the round ends meet the side
    std::vector<ProfilePoint> profile;
    const auto addEnd = [&](float height, float radius, float first, float last) {
        const int steps = std::max(2, ArcSteps(radius, (last - first) * 180 / Pi));
        for (int step = 0; step <= steps; ++step) {
            const float angle = first + (last - first) * step / steps;
            const bool isPole = std::abs(std::abs(angle) - Pi / 2) < 1e-4f;
            const Vector2 normal(isPole ? 0 : std::cos(angle), std::sin(angle));
            const float side = normal.x * radius, up = height + normal.y * radius;
            const float along =
                profile.empty() ? 0 : profile.back().along + std::hypot(side - profile.back().radius, up - profile.back().height);
            profile.push_back({side, up, normal, along});
        }
    };
    addEnd(0, fromRadius, -Pi / 2, middle);
    addEnd(length, toRadius, middle, Pi / 2);

    Surface limb = Revolve(profile);
    const Quaternion turn = FromToRotation(Up, to - from);
    for (Surface::Vertex& vertex : limb.vertices) {
        vertex.position = from + turn * vertex.position;
        vertex.normal = turn * vertex.normal;
    }
    return limb;
}

Surface MakeTube(std::span<const Vector3> points, float fromRadius, float toRadius)
{
    const std::vector<CrossSection> sections = CrossSectionsOf(points);
    const bool isClosed = points.size() > 3 && points.front() == points.back();
    const float length = std::max(sections.back().along, 1e-4f), girth = 2 * Pi * std::max({fromRadius, toRadius, 1e-4f});

    struct Ring {
        const CrossSection* section;
        float radius, ahead; // ahead: how far the ring's centre is ahead of its section
        float lean;          // how far the normals point forward, in radians
        float along;
    };
    std::vector<Ring> rings;
    const auto addCap = [&](const CrossSection& section, float radius, float first, float last) {
        const int steps = std::max(2, ArcSteps(radius, 90));
        for (int step = 0; step <= steps; ++step) {
            const float angle = first + (last - first) * step / steps;
            const bool isPole = std::abs(std::abs(angle) - Pi / 2) < 1e-4f;
            rings.push_back(
                {&section, isPole ? 0 : std::cos(angle) * radius, std::sin(angle) * radius, angle, section.along + angle * radius});
        }
    };
    const float taper = std::atan((fromRadius - toRadius) / length);
    if (!isClosed)
        addCap(sections.front(), fromRadius, -Pi / 2, 0);
    for (size_t i = isClosed ? 0 : 1; i + (isClosed ? 0 : 1) < sections.size(); ++i)
        rings.push_back({&sections[i], glm::mix(fromRadius, toRadius, sections[i].along / length), 0, taper, sections[i].along});
    if (!isClosed)
        addCap(sections.back(), toRadius, 0, Pi / 2);

    const int steps = std::clamp(ArcSteps(std::max(fromRadius, toRadius), 360), 6, 64);
    Surface tube;
    tube.isStrand = !isClosed;
    tube.AddGrid(steps + 1, rings.size(), [&](size_t column, size_t row) {
        const Ring& ring = rings[row];
        const float part = static_cast<float>(column % steps) / steps, angle = part * 2 * Pi;
        const CrossSection& at = *ring.section;
        const Vector3 ahead = glm::cross(at.normal, at.other), outwards = at.normal * std::cos(angle) + at.other * std::sin(angle);
        const float round = static_cast<float>(column) / steps;
        return Surface::Vertex{at.middle + outwards * ring.radius + ahead * ring.ahead,
                               Normalize(outwards * std::cos(ring.lean) + ahead * std::sin(ring.lean)),
                               {round, ring.along / length},
                               round,
                               ring.along / girth};
    });
    return tube;
}

Surface MakeLeaf(std::span<const Vector3> points, float width, float thickness)
{
    const std::vector<PathPoint<Vector3>> path = SmoothPath(points);
    const float length = std::max(path.back().along, 1e-4f);
    const auto at = [&](float along) {
        size_t i = 1;
        while (i + 1 < path.size() && path[i].along < along)
            ++i;
        const PathPoint<Vector3>&from = path[i - 1], &to = path[i];
        const float t = to.along > from.along ? (along - from.along) / (to.along - from.along) : 0;
        return PathPoint<Vector3>{glm::mix(from.position, to.position, t), Normalize(glm::mix(from.tangent, to.tangent, t)), along};
    };

    struct Cut {
        PathPoint<Vector3> point;
        float share; // of the full width
    };
    std::vector<Cut> cuts;
    const int steps = std::max(static_cast<int>(14 * Mesh::levelOfDetail), static_cast<int>(path.size()));
    for (int step = 0; step <= steps; ++step) {
        const float t = (1 - std::cos(Pi * step / steps)) / 2; // close together at the pointed ends
        cuts.push_back({at(t * length), step == 0 || step == steps ? 0 : std::pow(std::sin(t * Pi), .7f)});
    }

    const int round = std::max(8, static_cast<int>(12 * Mesh::levelOfDetail));
    const float girth = 4 * width;
    Surface leaf;
    leaf.isStrand = true;
    leaf.AddGrid(round + 1, cuts.size(), [&](size_t column, size_t row) {
        const auto& [point, share] = cuts[row];
        // However its path bends, a leaf keeps its upper side up.
        const Vector3 side = Normalize(glm::cross(point.tangent, std::abs(point.tangent.y) < .999f ? Up : Forward));
        const Vector3 up = glm::cross(side, point.tangent);
        const float turn = static_cast<float>(column) / round, angle = static_cast<float>(column % round) / round * 2 * Pi;
        const float across = std::sin(angle), above = std::cos(angle);
        // Where the leaf gets narrower, its normals lean forward.
        const Cut &before = cuts[row > 0 ? row - 1 : 0], &after = cuts[std::min(row + 1, cuts.size() - 1)];
        const float narrows = (before.share - after.share) / std::max(after.point.along - before.point.along, 1e-5f);
        const Vector3 outwards = side * (across * thickness) + up * (above * width);
        const float lean = narrows * width * thickness / glm::length(outwards);
        return Surface::Vertex{point.position + (side * (across * width) + up * (above * thickness)) * share,
                               Normalize(Normalize(outwards) + point.tangent * lean),
                               {1 - turn, point.along / length},
                               turn,
                               point.along / girth};
    });
    return leaf;
}
}
