#include "FurStrands.h"
#include "game/foundation/D.h"

// For each corner of a triangle, the two other corners.
static constexpr int others[3][2] = {{1, 2}, {0, 2}, {0, 1}};

std::vector<Vector2> StrandCoordinates(const Mesh& fur)
{
    std::vector<Vector2> grown = fur.uv[1].empty() && !fur.colors.empty() ? StrandsByColor(fur, false) : fur.uv[1];
    grown.resize(fur.vertices.size());
    return grown;
}

std::vector<Vector2> StrandsByColor(const Mesh& fur, bool isInverted)
{
    if (fur.colors.empty())
        return StrandCoordinates(fur);
    std::vector<Vector2> painted;
    for (const Color& color : fur.colors)
        painted.emplace_back(color.r, isInverted ? 1 - color.g : color.g);
    painted.resize(fur.vertices.size());
    return painted;
}

FurStrands::FurStrands(Mesh& fur, const Body& body)
{
    fur.Prepare();
    uv = StrandCoordinates(fur);
    CreateVertexParentBuffer(fur);
    properties.resize(uv.size());
    tints.resize(uv.size(), Vector4(0));
    if (!body.mesh)
        return;
    body.mesh->Prepare();
    ReadBodyTextures(body, GetFurStrands(fur));
    CopyFromRoots();
}

FurStrands::FurStrands(Mesh& fur, std::vector<Vector2> coordinates, float rootsEnd) : uv(std::move(coordinates))
{
    CreateVertexParentBuffer(fur, rootsEnd);
}

// Parents

void FurStrands::CreateVertexParentBuffer(const Mesh& fur, float rootsEnd)
{
    parents.assign(uv.size(), -1);
    std::vector<float> nearest(uv.size(), 1e6f);
    const auto forEachCorner = [&](auto visit) {
        for (size_t first = 0; first + 2 < fur.triangles.size(); first += 3)
            for (int corner = 0; corner < 3; ++corner)
                visit(fur.triangles[first + corner],
                      std::array{fur.triangles[first + others[corner][0]], fur.triangles[first + others[corner][1]]});
    };
    forEachCorner([&](uint32_t vertex, std::array<uint32_t, 2> neighbours) {
        for (const uint32_t other : neighbours) {
            const float far = glm::distance(fur.vertices[vertex], fur.vertices[other]);
            if (uv[vertex].y <= std::max(rootsEnd, 1e-6f) || uv[other].y >= uv[vertex].y || far >= nearest[vertex])
                continue;
            parents[vertex] = static_cast<int32_t>(other);
            nearest[vertex] = far;
        }
    });
    // A vertex without a parent takes over the parent of a neighbour, unless that is the vertex itself.
    forEachCorner([&](uint32_t vertex, std::array<uint32_t, 2> neighbours) {
        if (uv[vertex].y <= rootsEnd || parents[vertex] >= 0)
            return;
        for (const uint32_t other : neighbours)
            if (parents[other] >= 0 && parents[other] != static_cast<int32_t>(vertex))
                parents[vertex] = parents[other];
    });
}

// The body

std::vector<FurStrand> FurStrands::GetFurStrands(const Mesh& fur) const
{
    const auto isRoot = [&](uint32_t vertex) { return uv[vertex].y < .0001f; };
    std::vector<FurStrand> strands;
    for (size_t first = 0; first + 2 < fur.triangles.size(); first += 3) {
        const uint32_t* corners = &fur.triangles[first];
        for (const auto& [a, b, tip] : {std::array{0, 1, 2}, std::array{0, 2, 1}, std::array{1, 2, 0}}) {
            const uint32_t from = corners[a], other = corners[b], to = corners[tip];
            if (!isRoot(from) || !isRoot(other))
                continue;
            const uint32_t start = glm::distance(uv[other], uv[to]) < glm::distance(uv[from], uv[to]) ? other : from;
            strands.push_back({static_cast<int>(from), static_cast<int>(other), (fur.vertices[from] + fur.vertices[other]) * .5f,
                               Normalize(fur.vertices[to] - fur.vertices[start])});
            break;
        }
    }
    return strands;
}

bool FurStrands::Intersect(Vector3 p1, Vector3 p2, Vector3 p3, const FurStrand& line, Vector3& barycentric, float& t)
{
    const Vector3 e1 = p2 - p1, e2 = p3 - p1, p = glm::cross(line.direction, e2);
    const float det = glm::dot(e1, p);
    if (std::abs(det) < .0001f)
        return false;
    const Vector3 s = line.position - p1, q = glm::cross(s, e1);
    const float u = glm::dot(s, p) / det, v = glm::dot(line.direction, q) / det;
    if (u < 0 || u > 1 || v < 0 || u + v > 1)
        return false;
    barycentric = {u, v, 1 - u - v};
    t = glm::dot(e2, q) / det;
    return true;
}

// Returns the body's texture coordinates at the root of the strand.
static std::optional<Vector2> FindBodyUV(const Mesh& body, const FurStrand& strand)
{
    std::optional<Vector2> found;
    float nearest = 1000;
    for (size_t first = 0; first + 2 < body.triangles.size(); first += 3) {
        const uint32_t a = body.triangles[first], b = body.triangles[first + 1], c = body.triangles[first + 2];
        Vector3 weights;
        float t = 0;
        if (!FurStrands::Intersect(body.vertices[a], body.vertices[b], body.vertices[c], strand, weights, t) || std::abs(t) >= nearest)
            continue;
        nearest = std::abs(t);
        found = body.uv[0][a] * weights.z + body.uv[0][b] * weights.x + body.uv[0][c] * weights.y;
    }
    return found;
}

// An image that can be sampled between pixels.
class SampledImage {
public:
    explicit SampledImage(Ref<Texture> texture)
    {
        if (texture)
            m_Bitmap = texture->Read();
    }
    explicit operator bool() const { return m_Bitmap.width > 0 && m_Bitmap.height > 0; }

    Vector3 At(Vector2 uv) const
    {
        const Vector2 at = Vector2(uv.x * m_Bitmap.width, (1 - uv.y) * m_Bitmap.height) - .5f, low = glm::floor(at), part = at - low;
        const auto pixel = [&](int x, int y) {
            const Color color = m_Bitmap.Pixel(std::clamp(static_cast<int>(low.x) + x, 0, m_Bitmap.width - 1),
                                               std::clamp(static_cast<int>(low.y) + y, 0, m_Bitmap.height - 1));
            return Vector3(color.r, color.g, color.b);
        };
        return glm::mix(glm::mix(pixel(0, 0), pixel(1, 0), part.x), glm::mix(pixel(0, 1), pixel(1, 1), part.x), part.y);
    }

private:
    Bitmap m_Bitmap{0, 0};
};

void FurStrands::ReadBodyTextures(const Body& body, const std::vector<FurStrand>& strands)
{
    const SampledImage forces(body.stiffnessFrictionPull), lengths(body.extensionGravity), colors(body.tint);
    int failed = 0;
    for (const FurStrand& strand : strands) {
        const std::optional<Vector2> skin = FindBodyUV(*body.mesh, strand);
        if (!skin) {
            ++failed;
            continue;
        }
        for (const int root : {strand.root0, strand.root1}) {
            FurProperties& own = properties[root];
            if (forces) {
                const Vector3 painted = forces.At(*skin);
                own.stiffness = painted.r * 10;
                own.friction = painted.g;
                own.pullForce = painted.b * 10;
            }
            if (lengths) {
                const Vector3 painted = lengths.At(*skin);
                own.extension = {painted.r, painted.g};
                own.gravity = painted.b * 10;
            }
            if (colors)
                tints[root] = Vector4(colors.At(*skin), 1);
        }
    }
    D::CoreLog(Format("Failed: {0}/{1}", failed, static_cast<int>(strands.size())));
}

// Copies the properties from the roots to the tips.
void FurStrands::CopyFromRoots()
{
    for (size_t i = 0; i < parents.size(); ++i) {
        size_t root = i;
        for (size_t step = 0; step < parents.size() && parents[root] >= 0; ++step)
            root = parents[root];
        properties[i] = properties[root];
        tints[i] = tints[root];
    }
}
