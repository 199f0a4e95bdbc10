#include "Model.h"
#include "AssetFolder.h"
#include "BlobMesher.h"
#include "Resources.h"
#include "SolidText.h"
#include <glm/gtc/matrix_inverse.hpp>

namespace engine {
namespace {
const Matrix4 mirror = glm::scale(Matrix4(1), {-1, 1, 1});

// The matrix of each bone in the pose in which the skin is built.
std::vector<Matrix4> BindPoses(const Skeleton& skeleton)
{
    std::vector<Matrix4> poses;
    for (const Skeleton::Bone& bone : skeleton.bones)
        poses.push_back((bone.parent < 0 ? Matrix4(1) : poses[bone.parent]) * glm::translate(Matrix4(1), bone.offset) *
                        glm::mat4_cast(Euler(bone.bindRotation)));
    return poses;
}

// Puts the shapes of a model into a mesh, material by material.
class MeshMaker {
public:
    MeshMaker(const Model& model, Mesh& mesh) : m_Model(model), m_Mesh(mesh)
    {
        if (model.skeleton)
            m_Poses = BindPoses(*model.skeleton);
    }

    void Make()
    {
        m_Mesh.parts.clear();
        std::vector<std::vector<Blob>> blobs; // of each material
        for (size_t i = 0; i < m_Model.groups.size();) {
            m_Mesh.parts.push_back({m_Model.groups[i].material});
            blobs.emplace_back();
            for (; i < m_Model.groups.size() && m_Model.groups[i].material == m_Mesh.parts.back().material; ++i)
                AddPrimitives(m_Model.groups[i], blobs.back());
        }
        std::vector<BlobPrimitive> all;
        for (const std::vector<Blob>& ofMaterial : blobs)
            for (const Blob& blob : ofMaterial)
                all.insert(all.end(), blob.primitives.begin(), blob.primitives.end());
        const BlobMesher allBlobs(all);

        size_t group = 0;
        for (size_t part = 0; part < blobs.size(); ++part) {
            m_Mesh.parts[part].first = static_cast<uint32_t>(m_Mesh.triangles.size());
            for (; group < m_Model.groups.size() && m_Model.groups[group].material == m_Mesh.parts[part].material; ++group)
                AddSurfaces(m_Model.groups[group]);
            for (const Blob& blob : blobs[part]) {
                const size_t first = m_Mesh.vertices.size();
                BlobMesher(blob.primitives).AddSurfaceTo(m_Mesh, blob.cell);
                SetHeights(first);
                for (size_t i = first; m_Model.skeleton && i < m_Mesh.vertices.size(); ++i)
                    m_Mesh.weights.push_back(allBlobs.BoneWeightsAt(m_Mesh.vertices[i]));
            }
            m_Mesh.parts[part].count = static_cast<uint32_t>(m_Mesh.triangles.size()) - m_Mesh.parts[part].first;
        }
        m_Mesh.uv[0].resize(m_Mesh.vertices.size());
        if (!m_Mesh.uv[1].empty())
            m_Mesh.uv[1].resize(m_Mesh.vertices.size());
        for (const Matrix4& pose : m_Poses)
            m_Mesh.bindPoses.push_back(glm::inverse(pose));
        m_Mesh.skeleton = m_Model.skeleton;
    }

private:
    struct Blob {
        int number;
        float cell;
        std::vector<BlobPrimitive> primitives;
    };
    struct BonePose {
        Matrix4 matrix;
        int bone;
    };

    std::vector<BonePose> BonePosesOf(const Model::Group& group) const
    {
        if (group.bone < 0)
            return {{Matrix4(1), -1}};
        std::vector<BonePose> poses{{m_Poses[group.bone], group.bone}};
        if (group.isOnBothSides)
            poses.push_back({mirror * m_Poses[group.bone], m_Model.skeleton->bones[group.bone].opposite});
        return poses;
    }

    void AddPrimitives(const Model::Group& group, std::vector<Blob>& blobs) const
    {
        for (const Shape& shape : group.shapes) {
            if (shape.blobCell <= 0)
                continue;
            auto blob = std::ranges::find(blobs, shape.blob, &Blob::number);
            if (blob == blobs.end())
                blob = blobs.insert(blob, {shape.blob, shape.blobCell, {}});
            BlobPrimitive primitive = PrimitiveOf(shape);
            for (const BonePose& pose : BonePosesOf(group))
                for (const ShapeInstance& instance : InstancesOf(shape)) {
                    primitive.matrix = pose.matrix * (instance.isMirrored ? mirror * instance.matrix : instance.matrix);
                    primitive.bone = pose.bone;
                    blob->primitives.push_back(primitive);
                }
        }
    }

    static BlobPrimitive PrimitiveOf(const Shape& shape)
    {
        BlobPrimitive primitive;
        primitive.soft = shape.soft >= 0 ? shape.soft : .05f;
        primitive.role = shape.tint ? BlobPrimitive::Role::Tint : shape.isSecond ? BlobPrimitive::Role::Second : BlobPrimitive::Role::Solid;
        primitive.tint = shape.tint.value_or(Color());
        const std::vector<float>& n = shape.numbers;
        switch (shape.kind) {
        case Shape::Kind::Limb:
            primitive.kind = BlobPrimitive::Kind::Limb;
            primitive.radius = n[6];
            primitive.endRadius = n[7];
            break;
        case Shape::Kind::Box:
            primitive.kind = BlobPrimitive::Kind::Box;
            primitive.b = {n[0], n[1], n[2]};
            primitive.radius = n.size() > 3 ? n[3] : 0;
            return primitive;
        case Shape::Kind::Text:
            primitive.kind = BlobPrimitive::Kind::Text;
            primitive.text = std::make_shared<SolidText>(shape.text, n[0], n[1]);
            return primitive;
        default:
            break;
        }
        primitive.a = {n[0], n[1], n[2]};
        primitive.b = {n[3], n[4], n[5]};
        return primitive;
    }

    void AddSurfaces(const Model::Group& group)
    {
        for (const Shape& shape : group.shapes) {
            if (shape.blobCell > 0)
                continue;
            const Surface surface = MakeSurface(shape);
            for (const BonePose& pose : BonePosesOf(group))
                for (const ShapeInstance& instance : InstancesOf(shape))
                    Add(surface, instance, pose);
        }
    }

    void Add(const Surface& surface, const ShapeInstance& instance, const BonePose& pose)
    {
        const Matrix4 after = instance.isMirrored ? pose.matrix * mirror : pose.matrix;
        const glm::mat3 turn = glm::inverseTranspose(glm::mat3(instance.matrix)), turnAfter = glm::inverseTranspose(glm::mat3(after));
        const auto lay = [&](Vector3 p) { return instance.on ? Vector3(p.x, p.y, p.z + FrontOf(*instance.on, p)) : p; };

        const size_t first = m_Mesh.vertices.size();
        for (const Surface::Vertex& vertex : surface.vertices) {
            const Vector3 at(instance.matrix * Vector4(vertex.position, 1));
            Vector3 normal = Normalize(turn * vertex.normal);
            if (instance.on)
                normal = BentNormal(at, normal, lay);
            m_Mesh.vertices.emplace_back(after * Vector4(lay(at), 1));
            m_Mesh.normals.push_back(Normalize(turnAfter * normal));
            m_Mesh.uv[0].resize(m_Mesh.vertices.size() - 1);
            m_Mesh.uv[0].push_back(vertex.uv);
            if (surface.isStrand) {
                m_Mesh.uv[1].resize(m_Mesh.vertices.size() - 1);
                m_Mesh.uv[1].emplace_back(vertex.uv.x, std::max(vertex.uv.y, 0.f));
            }
            VertexLook look;
            look.around = vertex.around;
            look.along = vertex.along;
            m_Mesh.looks.push_back(look);
            if (m_Model.skeleton) {
                m_Mesh.weights.emplace_back();
                m_Mesh.weights.back().bones[0] = static_cast<uint8_t>(std::max(pose.bone, 0));
            }
        }
        const bool turnsRound = glm::determinant(glm::mat3(after)) * glm::determinant(glm::mat3(instance.matrix)) < 0;
        for (size_t i = 0; i < surface.triangles.size(); i += 3)
            for (const int corner : turnsRound ? std::array{0, 2, 1} : std::array{0, 1, 2})
                m_Mesh.triangles.push_back(static_cast<uint32_t>(first) + surface.triangles[i + corner]);
        SetHeights(first);
    }

    // The z coordinate of an egg's front surface at the x and y of `p`.
    static float FrontOf(const std::array<float, 6>& egg, Vector3 p)
    {
        const float x = (p.x - egg[0]) / egg[3], y = (p.y - egg[1]) / egg[4];
        return egg[2] + egg[5] * std::sqrt(std::max(1 - x * x - y * y, 0.f));
    }

    void SetHeights(size_t first)
    {
        float lowest = Infinity;
        for (size_t i = first; i < m_Mesh.vertices.size(); ++i)
            lowest = std::min(lowest, m_Mesh.vertices[i].y);
        for (size_t i = first; i < m_Mesh.vertices.size(); ++i)
            m_Mesh.looks[i].height = m_Mesh.vertices[i].y - lowest;
    }

    const Model& m_Model;
    Mesh& m_Mesh;
    std::vector<Matrix4> m_Poses;
};
}

void Model::MakeMesh(Mesh& mesh) const { MeshMaker(*this, mesh).Make(); }

ModelName::ModelName(std::string_view words) : mesh(Resources::Load<Mesh>(words))
{
    const size_t last = words.rfind(' ');
    if (mesh || last == words.npos)
        return;
    mesh = Resources::Load<Mesh>(words.substr(0, last));
    color = words.substr(last + 1);
}

namespace {
// A material contains a list of shapes or, if the skin follows bones, one list for each bone name.
void ReadMaterial(Model& model, std::string_view material, const Yaml& shapes, std::string_view fileName)
{
    const auto read = [](const Yaml& list, float melt) {
        return ReadShapes(list.Text(), melt, [&](std::string wrong) { list.Error(wrong); });
    };
    if (!shapes.IsMap()) {
        model.groups.push_back({std::string(material), -1, false, read(shapes, 0)});
        return;
    }
    const std::string_view character = fileName.substr(0, fileName.find('/'));
    if (!model.skeleton)
        model.skeleton = Resources::Load<Skeleton>(character);
    if (!model.skeleton) {
        shapes.Error("there are no bones: skeletons/" + std::string(character) + ".yaml is missing");
        return;
    }
    float melt = 0;
    for (const auto [name, list] : shapes) {
        if (name == "melt") {
            list.Read(melt);
            continue;
        }
        const bool isOnBothSides = name.ends_with('*');
        const std::vector<int> bones = model.skeleton->FindAll(name.substr(0, name.size() - isOnBothSides));
        if (bones.empty() || (bones.size() == 2 && !isOnBothSides)) {
            list.Error("there is no bone '" + std::string(name) +
                       (bones.empty() ? "'" : "'; for both sides write " + std::string(name) + "*"));
            continue;
        }
        model.groups.push_back({std::string(material), bones.back(), isOnBothSides, read(list, melt)});
    }
}

void AddModel(const Yaml& place, std::string_view name, std::string_view fileName)
{
    const auto model = std::make_shared<Model>();
    for (const auto [material, shapes] : place)
        ReadMaterial(*model, material, shapes, fileName);
    if (model->skeleton)
        std::erase_if(model->groups, [&](const Model::Group& group) {
            if (group.bone < 0)
                place.Find(group.material)
                    .Error("the shapes of '" + group.material + "' must be listed by bone, like those of the other materials");
            return group.bone < 0;
        });
    Mesh& mesh = AddAsset<Mesh>(place, name);
    for (const Model::Group& group : model->groups)
        if (mesh.parts.empty() || mesh.parts.back().material != group.material)
            mesh.parts.push_back({group.material});
    mesh.skeleton = model->skeleton; // set now, because renderers need it before the triangles exist
    mesh.recipe = [model](Mesh& made) { model->MakeMesh(made); };
}

// A file contains either one model, or several, each under `model Name:`.
void ReadModels(const Yaml& file, std::string_view fileName)
{
    constexpr std::string_view title = "model ";
    bool hasMany = false;
    for (const auto [key, value] : file)
        hasMany |= key.starts_with(title);
    if (!hasMany)
        return AddModel(file, fileName, fileName);
    for (const auto [key, value] : file)
        if (key.starts_with(title))
            AddModel(value, std::string(fileName) + "/" + std::string(key.substr(title.size())), fileName);
        else
            value.Error("'" + std::string(key) + "' is outside the models of this file: put it below a 'model Name:'");
}

const AssetFolder<Mesh> models("models", ReadModels);
}
}
