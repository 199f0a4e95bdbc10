// Boxes, floors and marks: shapes with flat sides and soft edges.
#include "Shapes.h"
#include "SmoothPath.h"

namespace engine {
namespace {
// A step across one side of a box. `position` is the vertex's position on the side without its rounded edges. `lean` is how far the surface
// bends towards the neighbouring side, as the tangent of the angle, -1 … 1.
struct BoxStep {
    float position, lean;
};

std::vector<BoxStep> StepsAcross(float half, float radius, float bulge)
{
    std::vector<BoxStep> steps;
    const float inner = half - radius;
    const int arc = radius > 0 ? ArcSteps(radius, 45) : 0;
    for (int i = 0; i < arc; ++i)
        steps.push_back({-inner, -std::tan(Pi / 4 * (arc - i) / arc)});
    const int middle = bulge != 0 ? std::max(2, static_cast<int>(5 * Mesh::levelOfDetail)) : 1;
    for (int i = 0; i <= middle; ++i)
        steps.push_back({inner * (2.f * i / middle - 1), 0});
    for (int i = 1; i <= arc; ++i)
        steps.push_back({inner, std::tan(Pi / 4 * i / arc)});
    return steps;
}

// Bulges the middle of each side, like a cushion.
Vector3 Bulge(Vector3 p, Vector3 half, float bulge)
{
    const Vector3 q = p / half, room = glm::max(Vector3(1) - q * q, Vector3(0));
    return p + q * Vector3(room.y * room.z, room.z * room.x, room.x * room.y) * bulge;
}

// A point of a flat outline around the origin.
struct OutlinePoint {
    Vector2 position, normal; // x and z
};

std::vector<OutlinePoint> RoundedRectangle(Vector2 size, float radius)
{
    radius = std::clamp(radius, 1e-4f, std::min(size.x, size.y) / 2);
    const Vector2 inner = size * .5f - Vector2(radius);
    const int steps = ArcSteps(radius, 90);
    std::vector<OutlinePoint> outline;
    for (int corner = 0; corner < 4; ++corner) {
        const Vector2 middle = inner * Vector2(corner == 0 || corner == 3 ? 1 : -1, corner < 2 ? 1 : -1);
        for (int step = 0; step <= steps; ++step) {
            const float angle = Pi / 2 * (corner + static_cast<float>(step) / steps);
            const Vector2 normal(std::cos(angle), std::sin(angle));
            outline.push_back({middle + normal * radius, normal});
        }
    }
    return outline;
}

// Texture coordinates of an image that is upright when seen from above by a viewer in front of the model.
Vector2 ImageFromAbove(Vector2 position, Vector2 least, Vector2 most)
{
    const Vector2 part = (most - position) / glm::max(most - least, Vector2(1e-6f));
    return glm::clamp(part, Vector2(0), Vector2(1));
}

// For each corner of an outline that runs from z to x: the outward offset that moves both adjacent sides by 1.
std::vector<Vector2> CornerOffsets(std::span<const Vector2> outline)
{
    const size_t count = outline.size();
    std::vector<Vector2> outwards(count);
    for (size_t i = 0; i < count; ++i) {
        const Vector2 before = glm::normalize(outline[i] - outline[(i + count - 1) % count]);
        const Vector2 behind = glm::normalize(outline[(i + 1) % count] - outline[i]), along = glm::normalize(before + behind);
        outwards[i] = Vector2(-along.y, along.x) / std::max(glm::dot(along, before), .3f);
    }
    return outwards;
}
}

Surface MakeBox(Vector3 size, float edgeRadius, float bulge)
{
    const Vector3 half = size * .5f;
    const float radius = std::clamp(edgeRadius, 0.f, std::min({half.x, half.y, half.z}));
    const auto bend = [&](Vector3 p) { return Bulge(p, half, bulge); };
    Surface box;
    for (int axis = 0; axis < 3; ++axis)
        for (const float sign : {1.f, -1.f}) {
            Vector3 out(0), up = axis == 1 ? -Forward : Up;
            out[axis] = sign;
            const Vector3 across = glm::cross(up, out); // points left when this side is seen from outside
            const auto halfOf = [&](Vector3 direction) { return std::abs(glm::dot(direction, half)); };
            const std::vector<BoxStep> columns = StepsAcross(halfOf(across), radius, bulge), rows = StepsAcross(halfOf(up), radius, bulge);
            box.AddGrid(columns.size(), rows.size(), [&](size_t i, size_t j) {
                const BoxStep &column = columns[i], &row = rows[j];
                const Vector3 normal = Normalize(out + across * column.lean + up * row.lean);
                const Vector3 inner = across * column.position + up * row.position + out * (halfOf(out) - radius);
                const Vector3 position = inner + normal * radius;
                const Vector2 image(.5f - glm::dot(position, across) / halfOf(across) / 2, .5f + glm::dot(position, up) / halfOf(up) / 2);
                return Surface::Vertex{bulge ? bend(position) : position, bulge ? BentNormal(position, normal, bend) : normal, image};
            });
        }
    return box;
}

Surface MakeSlab(Vector2 size, float cornerRadius, float height, float edgeRadius)
{
    const float edge = std::clamp(edgeRadius, 0.f, std::min(height / 2, std::min(size.x, size.y) / 4));
    const std::vector<OutlinePoint> outline = RoundedRectangle(size, std::max(cornerRadius, edge));
    struct Ring {
        float inset, height, lean; // lean: how far the normal points up, in radians
    };
    std::vector<Ring> rings;
    const int steps = ArcSteps(edge, 90);
    for (int step = 0; step <= steps; ++step) {
        const float angle = Pi / 2 * (static_cast<float>(step) / steps - 1);
        rings.push_back({edge * (1 - std::cos(angle)), -height + edge * (1 + std::sin(angle)), angle});
    }
    for (int step = 0; step <= steps; ++step) {
        const float angle = Pi / 2 * step / steps;
        rings.push_back({edge * (1 - std::cos(angle)), -edge * (1 - std::sin(angle)), angle});
    }
    const Vector2 half = size * .5f;
    const auto vertex = [&](size_t column, const Ring& ring) {
        const OutlinePoint& point = outline[column % outline.size()];
        const Vector2 position = point.position - point.normal * ring.inset;
        const Vector3 outwards(point.normal.x, 0, point.normal.y);
        return Surface::Vertex{{position.x, ring.height, position.y},
                               Normalize(outwards * std::cos(ring.lean) + Up * std::sin(ring.lean)),
                               ImageFromAbove(position, -half, half)};
    };
    Surface slab;
    // The outline runs from x to z, so the columns are reversed to make the sides face outwards.
    slab.AddGrid(outline.size() + 1, rings.size(), [&](size_t column, size_t row) { return vertex(outline.size() - column, rings[row]); });
    slab.AddGrid(outline.size() + 1, 2, [&](size_t column, size_t row) {
        return row ? Surface::Vertex{{0, 0, 0}, Up, {.5f, .5f}} : vertex(outline.size() - column, rings.back());
    });
    slab.AddGrid(outline.size() + 1, 2, [&](size_t column, size_t row) {
        return row ? vertex(outline.size() - column, rings.front()) : Surface::Vertex{{0, -height, 0}, -Up, {.5f, .5f}};
    });
    return slab;
}

Surface MakeFlat(std::span<const Vector2> corners, float soft, float plump, int rings)
{
    const size_t count = corners.size();
    const auto cross = [](Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; };
    float area = 0;
    Vector2 middle(0);
    for (size_t i = 0; i < count; ++i) {
        const Vector2 a = corners[i], b = corners[(i + 1) % count];
        area += cross(a, b) / 2;
        middle += (a + b) * (cross(a, b) / 6);
    }
    middle = middle / (std::abs(area) > 1e-9f ? area : 1);

    const std::vector<Vector2> outwards = plump > 0 ? CornerOffsets(corners) : std::vector<Vector2>(count);
    struct EdgePoint {
        Vector2 position, inner; // inner: where the rounded edge of a plump shape ends
    };
    std::vector<EdgePoint> outline;
    for (size_t i = 0; i < count; ++i) {
        const Vector2 corner = corners[i], toLast = corners[(i + count - 1) % count] - corner, toNext = corners[(i + 1) % count] - corner;
        const Vector2 inwards = outwards[i] * (area > 0 ? plump : -plump);
        if (soft <= 0) {
            outline.push_back({corner, corner + inwards});
            continue;
        }
        const Vector2 from = corner + toLast * std::min(.5f, soft / std::max(glm::length(toLast), 1e-6f));
        const Vector2 to = corner + toNext * std::min(.5f, soft / std::max(glm::length(toNext), 1e-6f));
        const int steps = std::max(2, ArcSteps(soft, 180 - Angle(Vector3(toLast, 0), Vector3(toNext, 0))));
        for (int step = 0; step <= steps; ++step) {
            const float t = static_cast<float>(step) / steps;
            const Vector2 position = from * ((1 - t) * (1 - t)) + corner * (2 * t * (1 - t)) + to * (t * t);
            if (outline.empty() || glm::distance(outline.back().position, position) > 1e-5f)
                outline.push_back({position, position + inwards});
        }
    }
    if (area > 0)
        std::ranges::reverse(outline); // so that it faces up
    std::vector<Vector2> edge;
    Vector2 least = outline[0].position, most = outline[0].position;
    for (const EdgePoint& point : outline) {
        edge.push_back(point.position);
        least = glm::min(least, point.position);
        most = glm::max(most, point.position);
    }
    Surface flat;
    if (plump > 0) { // the edge curves up and inwards
        const std::vector<Vector2> sides = CornerOffsets(edge);
        const int steps = std::max(2, ArcSteps(plump, 90));
        flat.AddGrid(outline.size() + 1, steps + 1, [&](size_t column, size_t row) {
            const EdgePoint& point = outline[column % outline.size()];
            const float lean = Pi / 2 * row / steps;
            const Vector2 position = glm::mix(point.position, point.inner, 1 - std::cos(lean));
            const Vector2 side = glm::normalize(sides[column % outline.size()]) * std::cos(lean);
            return Surface::Vertex{
                {position.x, plump * std::sin(lean), position.y}, {side.x, std::sin(lean), side.y}, ImageFromAbove(position, least, most)};
        });
    }
    flat.AddGrid(outline.size() + 1, rings + 1, [&](size_t column, size_t row) {
        const Vector2 position = glm::mix(outline[column % outline.size()].inner, middle, static_cast<float>(row) / rings);
        return Surface::Vertex{{position.x, plump, position.y}, Up, ImageFromAbove(position, least, most)};
    });
    return flat;
}

Surface MakeSurface(const Shape& shape)
{
    const std::vector<float>& n = shape.numbers;
    const auto number = [&](size_t i) { return i < n.size() ? n[i] : 0.f; };
    const auto vector = [&](size_t i) { return Vector3(number(i), number(i + 1), number(i + 2)); };
    const auto pairs = [&] {
        std::vector<Vector2> points;
        for (size_t i = 0; i + 1 < n.size(); i += 2)
            points.emplace_back(n[i], n[i + 1]);
        return points;
    };
    const auto path = [&](size_t first) {
        std::vector<Vector3> points;
        for (size_t i = first; i + 2 < n.size(); i += 3)
            points.push_back(vector(i));
        return points;
    };

    const int rings = shape.options.empty() || shape.options.back().kind != Shape::Option::Kind::On ? 1 : 5;

    switch (shape.kind) {
    case Shape::Kind::Box:
        return MakeBox(vector(0), number(3), number(4));
    case Shape::Kind::Egg: {
        Surface egg = MakeEgg(vector(3));
        for (Surface::Vertex& vertex : egg.vertices)
            vertex.position += vector(0);
        return egg;
    }
    case Shape::Kind::Limb:
        return MakeLimb(vector(0), vector(3), number(6), number(7));
    case Shape::Kind::Lathe:
        return MakeLathe(pairs());
    case Shape::Kind::Tube:
        return MakeTube(path(1), n[0], shape.endRadius >= 0 ? shape.endRadius : n[0]);
    case Shape::Kind::Leaf:
        return MakeLeaf(path(2), n[0], n[1]);
    case Shape::Kind::Slab:
        return MakeSlab({n[0], n[1]}, n[2], n[3], n[4]);
    case Shape::Kind::Flat:
        if (n.size() == 1) { // a disc
            std::vector<Vector2> circle;
            const int steps = CircleSteps(n[0]);
            for (int i = 0; i < steps; ++i)
                circle.emplace_back(std::cos(2 * Pi * i / steps) * n[0], std::sin(2 * Pi * i / steps) * n[0]);
            return MakeFlat(circle, 0, shape.plump, rings);
        }
        if (n.size() == 2)
            return MakeFlat(
                std::array{Vector2(n[0], n[1]) * .5f, Vector2(-n[0], n[1]) * .5f, Vector2(n[0], n[1]) * -.5f, Vector2(n[0], -n[1]) * .5f},
                shape.soft, shape.plump, rings);
        return MakeFlat(pairs(), shape.soft, shape.plump, rings);
    case Shape::Kind::Text:
        break; // letters are always part of a blob mesh
    }
    return {};
}
}
