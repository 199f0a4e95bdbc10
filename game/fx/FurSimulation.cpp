#include "FurSimulation.h"
#include "engine/data/Bones.h"
#include "engine/data/Resources.h"
#include "engine/render/Display.h"

REGISTER(fur_scriptV3)

static constexpr int Group = 64; // vertices

template<class T>
static Ref<ComputeBuffer> Upload(const std::vector<T>& list)
{
    const Ref<ComputeBuffer> buffer = New<ComputeBuffer>(static_cast<int>(list.size()), static_cast<int>(sizeof(T)));
    buffer->Set(list);
    return buffer;
}

bool fur_scriptV3::Initialize()
{
    if (m_Renderer)
        return m_ComputeShader && m_VertexCount > 0;
    m_Renderer = object->Get<MeshRenderer>();
    const Ref<SkinnedMeshRenderer> skin = m_Renderer.As<SkinnedMeshRenderer>();
    m_ComputeShader = Resources::Load<ComputeShader>(skin ? "QZ5Only/fur_computeV2" : "QZ5Only/fur_computeV2_mesh");
    if (!m_ComputeShader)
        Log::Write(LogKind::Error, "Failed to locate fur simulation compute shader", this);
    Mesh& mesh = *m_Renderer->mesh;
    const FurStrands strands(mesh, {m_BodyMesh, m_StiffnessFrictionPull, m_ExtensionGravity, m_Tint});
    m_VertexCount = static_cast<int>(mesh.vertices.size());
    if (!m_ComputeShader || m_VertexCount == 0)
        return false;
    for (auto* copies : {&m_PositionBuffer, &m_ForceBuffer})
        for (Ref<ComputeBuffer>& copy : *copies)
            copy = New<ComputeBuffer>(m_VertexCount, static_cast<int>(sizeof(Vector4)));
    m_VertexPositionBuffer = Upload(mesh.vertices);
    m_VertexParentBuffer = Upload(strands.parents);
    m_VertexUVBuffer = Upload(strands.uv);
    m_FurPropertiesBuffer = Upload(strands.properties);
    m_VertexNormalBuffer = Upload(strands.tints);
    if (skin && skin->bones() && !mesh.bindPoses.empty())
        InitSkinning(*skin);
    return true;
}

// Skins

void fur_scriptV3::InitSkinning(const SkinnedMeshRenderer& skin)
{
    struct vertex_skin_t {
        Vector4 position, boneWeights;
        std::array<int32_t, 4> boneIndex;
    };
    const Mesh& mesh = *skin.mesh;
    std::vector<vertex_skin_t> vertices;
    for (size_t i = 0; i < mesh.vertices.size(); ++i) {
        const BoneWeights weights = i < mesh.weights.size() ? mesh.weights[i] : BoneWeights();
        const auto& [a, b, c, d] = weights.shares;
        vertices.push_back({Vector4(mesh.vertices[i], 1), {a, b, c, d}, {}});
        std::copy(weights.bones.begin(), weights.bones.end(), vertices.back().boneIndex.begin());
    }
    m_SkinningShader = Resources::Load<ComputeShader>("QZ5Only/skinning");
    m_SkinningInputBuffer = Upload(vertices);
    m_Bones.resize(mesh.bindPoses.size(), Matrix4(1));
    m_BonesBuffer = Upload(m_Bones);
}

void fur_scriptV3::SkinMesh(const SkinnedMeshRenderer& skin)
{
    const std::vector<Ref<Transform>>& bones = skin.bones()->bones;
    const Matrix4 toHere = glm::inverse(transform().ToWorld());
    for (size_t i = 0; i < std::min(m_Bones.size(), bones.size()); ++i)
        if (const Transform* bone = bones[i].Get())
            m_Bones[i] = toHere * bone->ToWorld() * skin.mesh->bindPoses[i];
    m_BonesBuffer->Set(m_Bones);
    m_SkinningShader->Set("_Input", m_SkinningInputBuffer);
    m_SkinningShader->Set("_BonesTx", m_BonesBuffer);
    m_SkinningShader->Set("_Output", m_VertexPositionBuffer);
    m_SkinningShader->Set("_VertexCount", m_VertexCount);
    m_SkinningShader->Dispatch((m_VertexCount + Group - 1) / Group, 1, 1);
}

// Each frame

void fur_scriptV3::OnAfterFrame()
{
    if (!Display::draws)
        return;
    if (Display::quality == Display::Quality::Full && Initialize() && m_Renderer->IsVisible())
        UpdateMesh();
    else
        Rest();
}

void fur_scriptV3::UpdateMesh()
{
    const Vector3 position = transform().Position();
    if (m_Initialize)
        prevPosition = position;
    if (m_SkinningInputBuffer)
        SkinMesh(*m_Renderer.As<SkinnedMeshRenderer>());

    ComputeShader& kernel = *m_ComputeShader;
    kernel.Set("_VertexPos", m_VertexPositionBuffer);
    kernel.Set("_VertexUV", m_VertexUVBuffer);
    kernel.Set("_VertexParent", m_VertexParentBuffer);
    kernel.Set("_FurProperties", m_FurPropertiesBuffer);
    kernel.Set("_Input", m_PositionBuffer[1 - m_WriteBuffer]);
    kernel.Set("_InputForce", m_ForceBuffer[1 - m_WriteBuffer]);
    kernel.Set("_Output", m_PositionBuffer[m_WriteBuffer]);
    kernel.Set("_OutputForce", m_ForceBuffer[m_WriteBuffer]);
    kernel.Set("_initialize", m_Initialize ? 1 : 0);
    kernel.Set("_VertexCount", m_VertexCount);
    kernel.Set("_minDistanceToRoot", m_MinDistanceToRoot);
    kernel.Set("_DeltaTime", static_cast<float>(Time::delta));
    kernel.Set("_MaxAngle", m_MaxAngle);
    kernel.Set("_Scale", glm::length(m_Renderer->WorldBounds().extents));
    kernel.Set("_StiffnessFrictionPull", Vector4(m_Stiffness, m_Friction, m_PullForce, 0));
    kernel.Set("_GravityExtension", Vector4(m_Gravity, m_Extension, 0));
    kernel.Set("_deltaPos", Vector4(prevPosition - position, 0));
    kernel.Set("_Time", Vector4(static_cast<float>(Time::game)));
    const Matrix4 toWorld = transform().ToWorld();
    kernel.SetMatrix("_objectToWorld", std::span<const float, 16>(&toWorld[0][0], 16));
    kernel.Dispatch((m_VertexCount + Group - 1) / Group, 1, 1);

    Show();
    prevPosition = position;
    m_WriteBuffer = 1 - m_WriteBuffer;
    m_Initialize = false;
}

void fur_scriptV3::Show() const
{
    m_Renderer->propertyBlock.Set("VertexData", m_PositionBuffer[m_WriteBuffer]);
    m_Renderer->propertyBlock.Set("VertexNormals", m_VertexNormalBuffer);
}

// As the model stands, until they are seen again.
void fur_scriptV3::Rest()
{
    if (m_Renderer && !std::exchange(m_Initialize, true))
        m_Renderer->propertyBlock.Set("VertexData", Ref<ComputeBuffer>());
}

void fur_scriptV3::OnDestroy()
{
    for (const Ref<ComputeBuffer>& buffer :
         {m_PositionBuffer[0], m_PositionBuffer[1], m_ForceBuffer[0], m_ForceBuffer[1], m_VertexPositionBuffer, m_VertexParentBuffer,
          m_VertexUVBuffer, m_FurPropertiesBuffer, m_VertexNormalBuffer, m_SkinningInputBuffer, m_BonesBuffer})
        if (buffer)
            buffer->Release();
    BRGameObject::OnDestroy();
}
