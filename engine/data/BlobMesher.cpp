#include "BlobMesher.h"
#include "SolidText.h"
#include <map>

namespace engine {
// A primitive, prepared for many distance queries.
struct BlobMesher::Primitive {
    BlobPrimitive::Kind kind;
    glm::mat3 toLocal; // into the primitive's local space, where an egg is a ball of radius 1
    Vector3 offset;
    float scale = 1;
    Vector3 a, b; // limb: both ends in model space; box: `a` is half its size without the rounded edges
    float radius = 0, endRadius = 0;
    float least = 0; // an egg's smallest radius
    std::shared_ptr<const SolidText> text;
    Bounds bounds;

    float soft;
    Color tint;
    int bone;

    explicit Primitive(const BlobPrimitive& primitive)
        : kind(primitive.kind),
          text(primitive.text),
          soft(primitive.soft),
          tint(primitive.tint),
          bone(primitive.bone)
    {
        const glm::mat3 linear(primitive.matrix);
        scale = std::cbrt(std::abs(glm::determinant(linear)));
        radius = primitive.radius * scale;
        endRadius = primitive.endRadius * scale;
        Matrix4 toModel = primitive.matrix;
        Vector3 reach(1); // half the size in local space
        switch (kind) {
        case BlobPrimitive::Kind::Egg:
            toModel = toModel * glm::translate(Matrix4(1), primitive.a) * glm::scale(Matrix4(1), primitive.b);
            least = std::min({primitive.b.x, primitive.b.y, primitive.b.z}) * scale;
            break;
        case BlobPrimitive::Kind::Limb: {
            a = Vector3(toModel * Vector4(primitive.a, 1));
            b = Vector3(toModel * Vector4(primitive.b, 1));
            const float largest = std::max(radius, endRadius);
            bounds = Bounds::FromTo(glm::min(a, b) - largest, glm::max(a, b) + largest);
            return;
        }
        case BlobPrimitive::Kind::Box:
            reach = primitive.b * .5f;
            radius = std::min(primitive.radius, std::min({reach.x, reach.y, reach.z}));
            a = reach - radius;
            break;
        case BlobPrimitive::Kind::Text:
            reach = text->HalfSize();
            break;
        }
        const glm::mat3 axes(toModel);
        toLocal = glm::inverse(axes);
        offset = -(toLocal * Vector3(toModel[3]));
        Vector3 extents(0);
        for (int i = 0; i < 3; ++i)
            for (int axis = 0; axis < 3; ++axis)
                // An egg extends as far as the length of its matrix row, a box as far as the sum of the row's absolute values.
                extents[i] += kind == BlobPrimitive::Kind::Egg ? axes[axis][i] * axes[axis][i] : std::abs(axes[axis][i]) * reach[axis];
        bounds = {Vector3(toModel[3]), kind == BlobPrimitive::Kind::Egg ? glm::sqrt(extents) : extents};
    }

    float Distance(Vector3 p) const
    {
        switch (kind) {
        case BlobPrimitive::Kind::Egg: {
            const Vector3 q = toLocal * p + offset;
            const float length = glm::length(q);
            // One Newton step towards the ball's surface, measured in model space.
            return length > 1e-5f ? (length - 1) * length / glm::length(q * toLocal) : -least;
        }
        case BlobPrimitive::Kind::Limb:
            return LimbDistance(p);
        case BlobPrimitive::Kind::Box: {
            const Vector3 q = glm::abs(toLocal * p + offset) - a;
            return (glm::length(glm::max(q, Vector3(0))) + std::min(std::max({q.x, q.y, q.z}), 0.f) - radius) * scale;
        }
        case BlobPrimitive::Kind::Text:
            return text->Distance(toLocal * p + offset) * scale;
        }
        return 0;
    }

    // Like Distance, but never exaggerates how deep inside the primitive `p` is. Distance does so along an egg's long axes.
    float SafeDistance(Vector3 p) const
    {
        const float distance = Distance(p);
        return kind == BlobPrimitive::Kind::Egg && distance < 0 ? (glm::length(toLocal * p + offset) - 1) * least : distance;
    }

private:
    float LimbDistance(Vector3 p) const
    {
        const Vector3 ab = b - a, ap = p - a;
        const float square = glm::dot(ab, ab), narrows = radius - endRadius;
        const float side = square - narrows * narrows;
        if (side <= 1e-9f) // one end's ball contains the other's
            return radius > endRadius ? glm::length(ap) - radius : glm::distance(p, b) - endRadius;
        const float y = glm::dot(ap, ab), z = y - square;
        const Vector3 across = ap * square - ab * y;
        const float x2 = glm::dot(across, across), y2 = y * y * square, z2 = z * z * square;
        const float k = std::copysign(narrows * narrows * x2, narrows);
        if (std::copysign(side * z2, z) > k)
            return std::sqrt(x2 + z2) / square - endRadius;
        if (std::copysign(side * y2, y) < k)
            return std::sqrt(x2 + y2) / square - radius;
        return (std::sqrt(x2 * side / square) + y * narrows) / square - radius;
    }
};

namespace {
// The smaller of two distances, blended smoothly where they are nearly equal.
float SmoothMinimum(float one, float other, float soft)
{
    const float near = soft - std::abs(one - other);
    return std::min(one, other) - (near > 0 ? near * near / (4 * soft) : 0);
}
}

// Builds the mesh: one vertex in each grid cell that the surface crosses, joined by faces across the cell edges that it cuts.
class BlobMesher::SurfaceNet {
public:
    SurfaceNet(const BlobMesher& mesher, float cell) : m_Mesher(mesher), m_Cell(cell)
    {
        Vector3 least(Infinity), most(-Infinity);
        for (const Primitive& primitive : mesher.m_Solids) {
            least = glm::min(least, primitive.bounds.Min());
            most = glm::max(most, primitive.bounds.Max());
            m_Softest = std::max(m_Softest, primitive.soft);
        }
        const float room = m_Softest / 2 + 2 * cell; // soft blends bulge beyond both primitives
        m_Start = least - room;
        const Vector3 size = (most + room - m_Start) / (cell * blockSize);
        for (int i = 0; i < 3; ++i) {
            m_Blocks[i] = static_cast<int>(std::clamp(std::ceil(size[i]), 1.f, 1e5f));
            m_Cells[i] = m_Blocks[i] * blockSize;
        }
        constexpr int64_t limit = 40'000'000; // cells, so that a misplaced point cannot use up all memory
        if (int64_t(m_Cells.x) * m_Cells.y * m_Cells.z > limit)
            throw Error(Format("a blob mesh {0} m across needs cells larger than {1} m. Is one of its shapes misplaced?",
                               glm::length(Vector3(m_Cells) * cell), cell));
        m_Values.assign(static_cast<size_t>(m_Cells.x + 1) * (m_Cells.y + 1) * (m_Cells.z + 1), Infinity);
        m_VertexOfCell.assign(static_cast<size_t>(m_Cells.x) * m_Cells.y * m_Cells.z, -1);
    }

    void Make()
    {
        glm::ivec3 block;
        for (block.z = 0; block.z < m_Blocks.z; ++block.z)
            for (block.y = 0; block.y < m_Blocks.y; ++block.y)
                for (block.x = 0; block.x < m_Blocks.x; ++block.x)
                    MakeBlock(block * blockSize);
        for (const auto& [cell, vertex] : m_Found)
            Join(cell);
    }

    // Splits the triangles that the second colour's border may cross, or a round patch would have corners.
    void RefineBorder()
    {
        std::vector<float> borders;
        for (const Vector3& position : positions)
            borders.push_back(m_Mesher.BorderDistance(position));
        std::map<std::pair<uint32_t, uint32_t>, uint32_t> halves; // the vertex in the middle of each split edge
        const auto halve = [&](uint32_t a, uint32_t b) {
            const auto [half, isNew] = halves.try_emplace(std::minmax(a, b), static_cast<uint32_t>(positions.size()));
            if (!isNew)
                return;
            const Vector3 way = positions[b] - positions[a];
            const Vector3 bulge = normals[b] * glm::dot(way, normals[b]) - normals[a] * glm::dot(way, normals[a]);
            positions.push_back((positions[a] + positions[b]) / 2.f + bulge / 8.f);
            normals.push_back(Normalize(normals[a] + normals[b]));
        };
        for (size_t i = 0; i < triangles.size(); i += 3) {
            const uint32_t a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
            const auto [least, most] = std::minmax({borders[a], borders[b], borders[c]});
            const float edge = std::max(glm::distance(positions[a], positions[b]), glm::distance(positions[b], positions[c]));
            if (least > edge / 8 || most < 0)
                continue;
            halve(a, b);
            halve(b, c);
            halve(c, a);
        }
        // Neighbours of split triangles are split too, so that no gap opens.
        const std::vector<uint32_t> whole = std::exchange(triangles, {});
        for (size_t first = 0; first < whole.size(); first += 3) {
            std::vector<uint32_t> corners;
            int cuts = 0, lastCut = 0;
            for (int side = 0; side < 3; ++side) {
                const uint32_t a = whole[first + side], b = whole[first + (side + 1) % 3];
                corners.push_back(a);
                if (const auto half = halves.find(std::minmax(a, b)); half != halves.end()) {
                    lastCut = static_cast<int>(corners.size());
                    corners.push_back(half->second);
                    ++cuts;
                }
            }
            const auto add = [&](int a, int b, int c) {
                for (const int corner : {a, b, c})
                    triangles.push_back(corners[corner % corners.size()]);
            };
            if (cuts == 3) {
                add(1, 3, 5);
                add(0, 1, 5);
                add(2, 3, 1);
                add(4, 5, 3);
            } else // a fan around an edge's middle, so that no triangle has all its corners on one edge
                for (int corner = 1; corner + 1 < static_cast<int>(corners.size()); ++corner)
                    add(lastCut, lastCut + corner, lastCut + corner + 1);
        }
    }

    std::vector<Vector3> positions, normals;
    std::vector<uint32_t> triangles;

private:
    static constexpr int blockSize = 4;
    using Near = std::vector<const Primitive*>;

    size_t CornerIndex(glm::ivec3 c) const { return c.x + (m_Cells.x + 1) * (c.y + static_cast<size_t>(m_Cells.y + 1) * c.z); }
    size_t CellIndex(glm::ivec3 c) const { return c.x + m_Cells.x * (c.y + static_cast<size_t>(m_Cells.y) * c.z); }
    Vector3 PlaceOf(glm::ivec3 corner) const { return m_Start + Vector3(corner) * m_Cell; }

    static float Value(const Near& near, Vector3 p)
    {
        float value = Infinity;
        for (const Primitive* primitive : near)
            value = SmoothMinimum(value, primitive->Distance(p), primitive->soft);
        return value;
    }

    void MakeBlock(glm::ivec3 first)
    {
        const Vector3 middle = PlaceOf(first) + m_Cell * blockSize / 2;
        const float reach = m_Cell * blockSize * .87f; // from the middle to a corner
        m_Near.clear();
        float nearest = Infinity;
        for (const Primitive& primitive : m_Mesher.m_Solids) {
            const float distance = primitive.SafeDistance(middle);
            if (distance < -reach - m_Cell)
                return; // the whole block is inside
            nearest = std::min(nearest, distance);
            if (distance < reach + m_Softest + m_Cell)
                m_Near.push_back(&primitive);
        }
        if (nearest > reach + m_Softest / 2 + m_Cell)
            return; // the whole block is outside

        glm::ivec3 at;
        for (at.z = 0; at.z <= blockSize; ++at.z)
            for (at.y = 0; at.y <= blockSize; ++at.y)
                for (at.x = 0; at.x <= blockSize; ++at.x)
                    if (float& value = m_Values[CornerIndex(first + at)]; value == Infinity)
                        value = Value(m_Near, PlaceOf(first + at));
        for (at.z = 0; at.z < blockSize; ++at.z)
            for (at.y = 0; at.y < blockSize; ++at.y)
                for (at.x = 0; at.x < blockSize; ++at.x)
                    MakeVertex(first + at);
    }

    // Starts at the average of the points where the surface cuts the cell's edges, then moves onto the surface.
    void MakeVertex(glm::ivec3 cell)
    {
        std::array<float, 8> values;
        int inside = 0;
        for (int i = 0; i < 8; ++i) {
            values[i] = m_Values[CornerIndex(cell + glm::ivec3(i & 1, i >> 1 & 1, i >> 2))];
            inside += values[i] < 0;
        }
        if (inside == 0 || inside == 8)
            return;
        Vector3 sum(0);
        int cuts = 0;
        for (int i = 0; i < 8; ++i)
            for (const int axis : {1, 2, 4}) {
                const int other = i | axis;
                if (other == i || (values[i] < 0) == (values[other] < 0))
                    continue;
                const Vector3 from(i & 1, i >> 1 & 1, i >> 2), to(other & 1, other >> 1 & 1, other >> 2);
                sum += glm::mix(from, to, values[i] / (values[i] - values[other]));
                ++cuts;
            }
        const Vector3 start = PlaceOf(cell) + sum * (m_Cell / cuts);
        Vector3 position = start, normal;
        for (int pull = 0; pull < 4; ++pull) {
            // Four samples around the position give both the distance and its gradient.
            const float step = m_Cell * .1f;
            float distance = 0;
            Vector3 slope(0);
            for (const Vector3& way : {Vector3(1, -1, -1), Vector3(-1, -1, 1), Vector3(-1, 1, -1), Vector3(1, 1, 1)}) {
                const float value = Value(m_Near, position + way * step);
                distance += value / 4;
                slope += way * (value / (4 * step));
            }
            normal = Normalize(slope);
            if (pull < 3)
                position =
                    start + MoveTowards(Vector3(0), position - slope * (distance / std::max(glm::dot(slope, slope), .1f)) - start, m_Cell);
        }
        m_VertexOfCell[CellIndex(cell)] = static_cast<int>(positions.size());
        m_Found.emplace_back(cell, static_cast<int>(positions.size()));
        positions.push_back(position);
        normals.push_back(normal);
    }

    // Adds the faces across the three cell edges that begin at the cell's first corner.
    void Join(glm::ivec3 cell)
    {
        const float value = m_Values[CornerIndex(cell)];
        for (int axis = 0; axis < 3; ++axis) {
            glm::ivec3 along(0), one(0), other(0);
            along[axis] = one[(axis + 1) % 3] = other[(axis + 2) % 3] = 1;
            const float next = m_Values[CornerIndex(cell + along)];
            if ((value < 0) == (next < 0))
                continue;
            std::array<int, 4> corners;
            bool isWhole = true;
            for (int i = 0; i < 4; ++i) {
                const glm::ivec3 at = cell - (i == 1 || i == 2 ? one : glm::ivec3(0)) - (i >= 2 ? other : glm::ivec3(0));
                corners[i] = glm::any(glm::lessThan(at, glm::ivec3(0))) ? -1 : m_VertexOfCell[CellIndex(at)];
                isWhole &= corners[i] >= 0;
            }
            if (!isWhole)
                continue;
            if (value > 0)
                std::swap(corners[1], corners[3]);
            const auto add = [&](int a, int b, int c) {
                for (int i : {a, b, c})
                    triangles.push_back(corners[i]);
            };
            // Split the quad along its shorter diagonal.
            if (glm::distance(positions[corners[0]], positions[corners[2]]) <=
                glm::distance(positions[corners[1]], positions[corners[3]])) {
                add(0, 1, 2);
                add(0, 2, 3);
            } else {
                add(0, 1, 3);
                add(1, 2, 3);
            }
        }
    }

    const BlobMesher& m_Mesher;
    const float m_Cell;
    float m_Softest = 0;
    Vector3 m_Start;
    glm::ivec3 m_Blocks, m_Cells;
    std::vector<float> m_Values; // at the cells' corners
    std::vector<int> m_VertexOfCell;
    std::vector<std::pair<glm::ivec3, int>> m_Found;
    Near m_Near; // primitives that affect the current block
};

BlobMesher::BlobMesher(std::span<const BlobPrimitive> primitives)
{
    for (const BlobPrimitive& primitive : primitives)
        (primitive.role == BlobPrimitive::Role::Solid    ? m_Solids
         : primitive.role == BlobPrimitive::Role::Second ? m_Seconds
                                                         : m_Tints)
            .emplace_back(primitive);

    // Thin parts such as fingers bend at a sharp crease, thick ones such as elbows in a smooth curve.
    for (const Primitive& primitive : m_Solids)
        if (primitive.bone >= 0) {
            m_BlendDistances.resize(std::max<size_t>(m_BlendDistances.size(), primitive.bone + 1), .045f);
            const Vector3 size = primitive.bounds.extents;
            const float thinnest = primitive.kind == BlobPrimitive::Kind::Limb ? std::min(primitive.radius, primitive.endRadius)
                                                                               : std::min({size.x, size.y, size.z});
            m_BlendDistances[primitive.bone] = std::clamp(.75f * thinnest, .015f, m_BlendDistances[primitive.bone]);
        }
}

BlobMesher::~BlobMesher() = default;

void BlobMesher::AddSurfaceTo(Mesh& mesh, float cell) const
{
    if (m_Solids.empty())
        return;
    SurfaceNet surface(*this, cell / Mesh::levelOfDetail);
    surface.Make();
    // Don't refine the colour border on characters (meshes with bones): their triangles are small enough, and there are many of them. Nor
    // on slow machines, which draw coarse meshes anyway.
    if (!m_Seconds.empty() && m_BlendDistances.empty() && Mesh::levelOfDetail >= 1)
        for (int times = 0; times < 2; ++times)
            surface.RefineBorder();
    const uint32_t first = static_cast<uint32_t>(mesh.vertices.size());
    for (const uint32_t corner : surface.triangles)
        mesh.triangles.push_back(first + corner);
    for (size_t i = 0; i < surface.positions.size(); ++i) {
        const Vector3 position = surface.positions[i];
        VertexLook look;
        look.border = BorderDistance(position);
        for (const Primitive& tint : m_Tints) {
            const float share = Clamp01((tint.soft - tint.Distance(position)) / std::max(2 * tint.soft, 1e-5f));
            look.tint = look.tint * Lerp(Color(), tint.tint, share * share * (3 - 2 * share));
        }
        mesh.vertices.push_back(position);
        mesh.normals.push_back(surface.normals[i]);
        mesh.looks.push_back(look);
    }
}

float BlobMesher::BorderDistance(Vector3 position) const
{
    float border = VertexLook().border;
    for (const Primitive& second : m_Seconds)
        border = SmoothMinimum(border, second.Distance(position), second.soft);
    return border;
}

BoneWeights BlobMesher::BoneWeightsAt(Vector3 position) const
{
    std::array<std::pair<float, int>, 4> nearest; // distance and bone
    nearest.fill({Infinity, -1});
    for (const Primitive& primitive : m_Solids) {
        const float distance = primitive.Distance(position);
        // A bone that is already in the list keeps only its nearest primitive.
        auto at = std::ranges::find(nearest, primitive.bone, &std::pair<float, int>::second);
        if (at == nearest.end())
            at = nearest.end() - 1;
        if (distance >= at->first)
            continue;
        *at = {distance, primitive.bone};
        std::ranges::sort(nearest);
    }
    BoneWeights weights;
    float sum = 0;
    for (size_t i = 0; i < nearest.size(); ++i) {
        const auto [distance, bone] = nearest[i];
        const float share = bone < 0 ? 0 : std::max(0.f, 1 - (distance - nearest[0].first) / m_BlendDistances[bone]);
        weights.bones[i] = share > 0 ? static_cast<uint8_t>(bone) : 0;
        weights.shares[i] = share * share;
        sum += weights.shares[i];
    }
    for (float& share : weights.shares)
        share /= sum;
    return weights;
}
}
