#include "MeshStore.h"
#include "Gl.h"

namespace engine {
namespace {
std::unordered_map<uint64_t, MeshOnCard> meshesOnCard; // by the mesh's id

struct CardVertex {
    Vector3 position;
    uint32_t normal; // 10 bits a number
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

std::vector<CardVertex> CardVertices(const Mesh& mesh)
{
    std::vector<CardVertex> vertices(mesh.vertices.size());
    const VertexLook plain;
    for (size_t i = 0; i < vertices.size(); ++i) {
        const VertexLook& look = i < mesh.looks.size() ? mesh.looks[i] : plain;
        CardVertex& vertex = vertices[i];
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

void Copy(const Mesh& mesh, MeshOnCard& card)
{
    if (!card.array) {
        glGenVertexArrays(1, &card.array);
        glGenBuffers(1, &card.vertices);
        glGenBuffers(1, &card.triangles);
    }
    const std::vector<CardVertex> vertices = CardVertices(mesh);
    glBindVertexArray(card.array);
    glBindBuffer(GL_ARRAY_BUFFER, card.vertices);
    glBufferData(GL_ARRAY_BUFFER, vertices.size() * sizeof(CardVertex), vertices.data(), GL_STATIC_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, card.triangles);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, mesh.triangles.size() * sizeof(uint32_t), mesh.triangles.data(), GL_STATIC_DRAW);
    const auto attribute = [](int index, int count, unsigned type, bool toOne, size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, count, type, toOne, sizeof(CardVertex), reinterpret_cast<const void*>(offset));
    };
    attribute(0, 3, GL_FLOAT, false, offsetof(CardVertex, position));
    attribute(1, 4, GL_INT_2_10_10_10_REV, true, offsetof(CardVertex, normal));
    attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(CardVertex, tint));
    attribute(3, 4, GL_FLOAT, false, offsetof(CardVertex, look));
    attribute(4, 2, GL_FLOAT, false, offsetof(CardVertex, uv));
    attribute(6, 4, GL_UNSIGNED_BYTE, true, offsetof(CardVertex, shares));
    glEnableVertexAttribArray(5);
    glVertexAttribIPointer(5, 4, GL_UNSIGNED_BYTE, sizeof(CardVertex), reinterpret_cast<const void*>(offsetof(CardVertex, bones)));
    card.version = mesh.version;
    card.count = mesh.triangles.size();
    card.isSkin = !mesh.weights.empty();
}
}

const MeshOnCard& MeshStore::Get(Mesh& mesh)
{
    mesh.Prepare();
    MeshOnCard& card = meshesOnCard[mesh.id];
    if (!card.array || card.version != mesh.version)
        Copy(mesh, card);
    return card;
}

void MeshStore::ForgetGone()
{
    std::erase_if(meshesOnCard, [](const auto& entry) {
        if (Object::Exists(entry.first))
            return false;
        const MeshOnCard& card = entry.second;
        glDeleteVertexArrays(1, &card.array);
        glDeleteBuffers(1, &card.vertices);
        glDeleteBuffers(1, &card.triangles);
        return true;
    });
}
}
