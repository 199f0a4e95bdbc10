#include "FurSimulation.h"
#include "engine/data/Bones.h"
#include "engine/data/Mesh.h"
#include "engine/data/Resources.h"
#include "engine/render/Display.h"

REGISTER(FurSimulation)

static std::unique_ptr<ComputeShader> LoadKernel(const char* name)
{
    const Ref<Shader> text = Resources::Load<Shader>(name);
    return text ? std::make_unique<ComputeShader>(text) : nullptr;
}

static void DispatchForVertices(int vertices, ComputeShader& kernel)
{
    constexpr int group = 64;
    kernel.Dispatch((vertices + group - 1) / group, 1, 1);
}

bool FurSimulation::Initialize()
{
    if (m_Renderer)
        return m_VertexCount > 0;
    m_Renderer = object->Get<MeshRenderer>();
    Mesh& mesh = *m_Renderer->mesh;
    mesh.Prepare();
    const Kernel kernel = FindKernel();
    m_ComputeShader = LoadKernel(kernel.name);
    if (!m_ComputeShader)
        Log::Write(LogKind::Error, kernel.missing, this);
    if (!m_ComputeShader || mesh.vertices.empty())
        return false;

    m_VertexCount = static_cast<int>(mesh.vertices.size());
    m_PositionBuffer = MakeDoubleBuffer();
    const Ref<ComputeBuffer> positions = Upload(mesh.vertices);
    m_ComputeShader->Set("_VertexPos", positions);
    m_ComputeShader->Set("_VertexCount", m_VertexCount);
    UploadVertexData(mesh, *m_ComputeShader);
    if (!m_VertexNormalBuffer)
        m_VertexNormalBuffer = MakeBuffer(m_VertexCount, sizeof(Vector4));
    if (const auto skin = m_Renderer.As<SkinnedMeshRenderer>(); skin && skin->bones() && !mesh.bindPoses.empty())
        InitSkinning(*skin, positions);
    for (const Ref<MeshRenderer>& renderer : object->AllInChildren<MeshRenderer>(true))
        if (renderer->mesh == m_Renderer->mesh && renderer->transform().ToWorld() == transform().ToWorld())
            m_Shown.push_back(renderer);
    return true;
}

Ref<ComputeBuffer> FurSimulation::MakeBuffer(size_t count, size_t bytesEach)
{
    return m_Buffers.emplace_back(std::make_unique<ComputeBuffer>(static_cast<int>(count), static_cast<int>(bytesEach))).get();
}

FurSimulation::DoubleBuffer FurSimulation::MakeDoubleBuffer()
{
    return {MakeBuffer(m_VertexCount, sizeof(Vector4)), MakeBuffer(m_VertexCount, sizeof(Vector4))};
}

void FurSimulation::SetDoubleBuffer(const char* input, const char* output, const DoubleBuffer& buffers)
{
    m_ComputeShader->Set(input, buffers[1 - m_WriteBuffer]);
    m_ComputeShader->Set(output, buffers[m_WriteBuffer]);
}

// Skins

// The renderer's bounds are those of the whole character, and a tuft of that size would hang limp.
float FurSimulation::Size() const
{
    return m_SkinSize > 0 ? m_SkinSize * transform().WorldScale().y : glm::length(m_Renderer->WorldBounds().extents);
}

void FurSimulation::InitSkinning(const SkinnedMeshRenderer& skin, Ref<ComputeBuffer> positions)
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
    m_SkinSize = glm::length(mesh.LocalBounds().extents);
    m_Bones.resize(mesh.bindPoses.size(), Matrix4(1));
    m_BonesBuffer = Upload(m_Bones);
    m_SkinningShader = LoadKernel("QZ5Only/skinning");
    m_SkinningShader->Set("_Input", Upload(vertices));
    m_SkinningShader->Set("_BonesTx", m_BonesBuffer);
    m_SkinningShader->Set("_Output", positions);
    m_SkinningShader->Set("_VertexCount", m_VertexCount);
}

void FurSimulation::SkinMesh(const SkinnedMeshRenderer& skin)
{
    const std::vector<Ref<Transform>>& bones = skin.bones()->bones;
    const Matrix4 toHere = glm::inverse(transform().ToWorld());
    for (size_t i = 0; i < std::min(m_Bones.size(), bones.size()); ++i)
        if (const Transform* bone = bones[i].Get())
            m_Bones[i] = toHere * bone->ToWorld() * skin.mesh->bindPoses[i];
    m_BonesBuffer->Set(m_Bones);
    DispatchForVertices(m_VertexCount, *m_SkinningShader);
}

// Each frame

void FurSimulation::OnAfterFrame()
{
    if (Display::draws && Display::quality == Display::Quality::Full && Initialize() && m_Renderer->IsVisible())
        UpdateMesh();
    else
        ResetPose();
}

void FurSimulation::UpdateMesh()
{
    if (m_SkinningShader)
        SkinMesh(*m_Renderer.As<SkinnedMeshRenderer>());
    const Matrix4 toWorld = transform().ToWorld();
    m_ComputeShader->SetMatrix("_objectToWorld", std::span<const float, 16>(&toWorld[0][0], 16));
    m_ComputeShader->Set("_initialize", m_Initialize ? 1 : 0);
    SetDoubleBuffer("_Input", "_Output", m_PositionBuffer);
    SetValues(*m_ComputeShader);
    DispatchForVertices(m_VertexCount, *m_ComputeShader);

    SetVertexData(m_PositionBuffer[m_WriteBuffer]);
    m_WriteBuffer = 1 - m_WriteBuffer;
    m_Initialize = false;
}

void FurSimulation::SetVertexData(Ref<ComputeBuffer> positions) const
{
    for (const Ref<MeshRenderer>& renderer : m_Shown)
        if (renderer) {
            renderer->propertyBlock.Set("VertexData", positions);
            renderer->propertyBlock.Set("VertexNormals", m_VertexNormalBuffer);
        }
}

// Resets the strands to the model's pose until they are visible again.
void FurSimulation::ResetPose()
{
    if (!std::exchange(m_Initialize, true))
        SetVertexData({});
}
