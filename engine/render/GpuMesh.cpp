#include "GpuMesh.h"
#include "Gl.h"

namespace engine {
namespace {
std::unordered_map<uint64_t, GpuMesh> gpuMeshes; // by the mesh's id

struct GpuVertex {
    Vector3 position;
    uint32_t normal; // 10 bits per component
    uint32_t tint;
    Vector4 look;
    Vector2 uv;
    std::array<uint8_t, 4> bones, shares;
};

uint32_t PackNormal(Vector3 n)
{
    const auto pack = [](float v) { return static_cast<uint32_t>(std::lround(std::clamp(v, -1.f, 1.f) * 511)) & 1023; };
    return pack(n.x) | pack(n.y) << 10 | pack(n.z) << 20;
}

uint32_t PackFactor(Color color)
{
    const auto pack = [](float v) { return static_cast<uint32_t>(Clamp01(v) * 255 + .5f); };
    return pack(color.r) | pack(color.g) << 8 | pack(color.b) << 16 | pack(color.a) << 24;
}

std::vector<GpuVertex> GpuVertices(const Mesh& mesh)
{
    std::vector<GpuVertex> vertices(mesh.vertices.size());
    const VertexLook plain;
    for (size_t i = 0; i < vertices.size(); ++i) {
        const VertexLook& look = i < mesh.looks.size() ? mesh.looks[i] : plain;
        GpuVertex& vertex = vertices[i];
        vertex.position = mesh.vertices[i];
        vertex.normal = PackNormal(i < mesh.normals.size() ? mesh.normals[i] : Up);
        vertex.tint = PackFactor(look.tint);
        vertex.look = {look.border, look.around, look.along, look.height};
        vertex.uv = i < mesh.uv[0].size() ? mesh.uv[0][i] : Vector2(0);
        if (i >= mesh.weights.size())
            continue;
        vertex.bones = mesh.weights[i].bones;
        int rest = 255; // shares must sum to exactly 1, or skins shrink
        for (int s = 3; s > 0; --s) {
            vertex.shares[s] = static_cast<uint8_t>(mesh.weights[i].shares[s] * 255 + .5f);
            rest -= vertex.shares[s];
        }
        vertex.shares[0] = std::max(rest, 0);
    }
    return vertices;
}

// Moves the triangles without any fur to the end of their part. An ape's skin is bare in the area of its second colour.
std::vector<uint32_t> FurryFirst(const Mesh& mesh, std::vector<uint32_t>& furry)
{
    constexpr float bare = .002f; // metres to the border of the second colour; same value as in model.glsl
    const auto isFurry = [&](const std::array<uint32_t, 3>& triangle) {
        return std::any_of(triangle.begin(), triangle.end(),
                           [&](uint32_t vertex) { return vertex < mesh.looks.size() && mesh.looks[vertex].border >= bare; });
    };
    std::vector<uint32_t> sorted;
    sorted.reserve(mesh.triangles.size());
    furry.clear();
    const auto sort = [&](size_t first, size_t count) {
        std::vector<std::array<uint32_t, 3>> triangles(count / 3);
        if (!triangles.empty())
            std::memcpy(triangles.data(), mesh.triangles.data() + first, triangles.size() * sizeof triangles[0]);
        const auto end = std::stable_partition(triangles.begin(), triangles.end(), isFurry);
        furry.push_back(3 * (end - triangles.begin()));
        for (const auto& triangle : triangles)
            sorted.insert(sorted.end(), triangle.begin(), triangle.end());
    };
    if (mesh.parts.empty())
        sort(0, mesh.triangles.size());
    for (const auto& part : mesh.parts) {
        if (part.first != sorted.size()) { // parts that share triangles or leave some out stay as they are
            furry.assign(mesh.parts.size(), std::numeric_limits<uint32_t>::max());
            return mesh.triangles;
        }
        sort(part.first, part.count);
    }
    sorted.insert(sorted.end(), mesh.triangles.begin() + sorted.size(), mesh.triangles.end());
    return sorted;
}

void Upload(const Mesh& mesh, GpuMesh& gpuMesh)
{
    if (!gpuMesh.array) {
        glGenVertexArrays(1, &gpuMesh.array);
        glGenBuffers(1, &gpuMesh.vertices);
        glGenBuffers(1, &gpuMesh.triangles);
    }
    const std::vector<GpuVertex> vertices = GpuVertices(mesh);
    glBindVertexArray(gpuMesh.array);
    glBindBuffer(GL_ARRAY_BUFFER, gpuMesh.vertices);
    glBufferData(GL_ARRAY_BUFFER, vertices.size() * sizeof(GpuVertex), vertices.data(), GL_STATIC_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, gpuMesh.triangles);
    const std::vector<uint32_t> triangles = FurryFirst(mesh, gpuMesh.furry);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, triangles.size() * sizeof(uint32_t), triangles.data(), GL_STATIC_DRAW);
    const auto attribute = [](int index, int count, unsigned type, bool toOne, size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, count, type, toOne, sizeof(GpuVertex), reinterpret_cast<const void*>(offset));
    };
    attribute(0, 3, GL_FLOAT, false, offsetof(GpuVertex, position));
    attribute(1, 4, GL_INT_2_10_10_10_REV, true, offsetof(GpuVertex, normal));
    attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(GpuVertex, tint));
    attribute(3, 4, GL_FLOAT, false, offsetof(GpuVertex, look));
    attribute(4, 2, GL_FLOAT, false, offsetof(GpuVertex, uv));
    attribute(6, 4, GL_UNSIGNED_BYTE, true, offsetof(GpuVertex, shares));
    glEnableVertexAttribArray(5);
    glVertexAttribIPointer(5, 4, GL_UNSIGNED_BYTE, sizeof(GpuVertex), reinterpret_cast<const void*>(offsetof(GpuVertex, bones)));
    gpuMesh.version = mesh.version;
    gpuMesh.count = mesh.triangles.size();
    gpuMesh.isSkin = !mesh.weights.empty();
}
}

const GpuMesh& GpuMeshes::Get(Mesh& mesh)
{
    mesh.Prepare();
    GpuMesh& gpuMesh = gpuMeshes[mesh.id];
    if (!gpuMesh.array || gpuMesh.version != mesh.version)
        Upload(mesh, gpuMesh);
    return gpuMesh;
}

void GpuMeshes::FreeDestroyed()
{
    std::erase_if(gpuMeshes, [](const auto& entry) {
        if (Object::Exists(entry.first))
            return false;
        const GpuMesh& gpuMesh = entry.second;
        glDeleteVertexArrays(1, &gpuMesh.array);
        glDeleteBuffers(1, &gpuMesh.vertices);
        glDeleteBuffers(1, &gpuMesh.triangles);
        return true;
    });
}
}
