#include "FurScripts.h"

REGISTER(SwingingFur)
REGISTER(fur_script)
REGISTER(fur_scriptV2)
REGISTER(fur_scriptV2_mesh)
REGISTER(fur_scriptV3)
REGISTER(hair_script)
REGISTER(hair_script_hack)

static float FrameTime() { return static_cast<float>(Time::delta); }

// Swinging

void SwingingFur::UploadStrands(const FurStrands& strands, ComputeShader& kernel)
{
    m_ForceBuffer = MakeDoubleBuffer();
    kernel.Set("_VertexParent", Upload(strands.parents));
}

void SwingingFur::SetValues(ComputeShader& kernel)
{
    SetDoubleBuffer("_InputForce", "_OutputForce", m_ForceBuffer);
    kernel.Set("_MaxAngle", m_MaxAngle);
}

void fur_script::UploadVertexData(Mesh& mesh, ComputeShader& kernel)
{
    UploadStrands(FurStrands(mesh, StrandsByColor(mesh, m_InvertVertexColor), m_MinDistanceToRoot), kernel);
}

void fur_script::SetValues(ComputeShader& kernel)
{
    SwingingFur::SetValues(kernel);
    kernel.Set("_StiffnessFrictionPullDt", Vector4(m_Stiffness, m_Friction, m_PullForce, FrameTime()));
    kernel.Set("_GravityExtensionScale", Vector4(m_Gravity, m_Extension, Size()));
}

FurSimulation::Kernel fur_scriptV2::FindKernel() const
{
    return {IsSkinned() ? "QZ5Only/fur_computeV2" : "QZ5Only/fur_computeV2_mesh", "Failed to locate fur_compute.compute shader"};
}

// The painted textures are used only if both are set.
FurStrands::Body fur_scriptV2::Body() const
{
    const bool isPainted = m_StiffnessFrictionPull && m_ExtensionGravity;
    return isPainted ? FurStrands::Body{m_BodyMesh, m_StiffnessFrictionPull, m_ExtensionGravity, {}} : FurStrands::Body();
}

void fur_scriptV2::UploadVertexData(Mesh& mesh, ComputeShader& kernel)
{
    const FurStrands strands(mesh, Body());
    UploadStrands(strands, kernel);
    kernel.Set("_VertexUV", Upload(strands.uv));
    kernel.Set("_FurProperties", Upload(strands.properties));
    m_VertexNormalBuffer = Upload(strands.tints);
}

void fur_scriptV2::SetValues(ComputeShader& kernel)
{
    SwingingFur::SetValues(kernel);
    const Vector3 position = transform().Position(), before = m_Initialize ? position : prevPosition;
    prevPosition = position;
    kernel.Set("_deltaPos", Vector4(before - position, 0));
    kernel.Set("_minDistanceToRoot", m_MinDistanceToRoot);
    kernel.Set("_DeltaTime", FrameTime());
    kernel.Set("_Scale", Size());
    kernel.Set("_StiffnessFrictionPull", Vector4(m_Stiffness, m_Friction, m_PullForce, 0));
    kernel.Set("_GravityExtension", Vector4(m_Gravity, m_Extension, 0));
}

void fur_scriptV3::SetValues(ComputeShader& kernel)
{
    fur_scriptV2::SetValues(kernel);
    kernel.Set("_Time", Vector4(static_cast<float>(Time::game)));
}

// Trees

void hair_script::UploadVertexData(Mesh& mesh, ComputeShader& kernel)
{
    const Bounds box = mesh.LocalBounds();
    std::vector<float> factors; // 1: does not move
    for (size_t i = 0; i < mesh.vertices.size(); ++i) {
        const bool isPainted = i < mesh.colors.size();
        const float factor = isPainted ? mesh.colors[i].r : 1 - InverseLerp(box.Min().y, box.Max().y, mesh.vertices[i].y);
        factors.push_back(m_InvertedColors ? 1 - factor : factor);
    }
    kernel.Set("_VertexStiffnessFactor", Upload(factors));
}

void hair_script::SetValues(ComputeShader& kernel)
{
    kernel.Set("_DeltaTime", FrameTime());
    kernel.Set("_Scale", Size());
    kernel.Set("_Stiffness", Vector4(m_Stiffness, 0, 0));
    kernel.Set("_Extension", m_Extension);
}

void hair_script_hack::UploadVertexData(Mesh& mesh, ComputeShader& kernel)
{
    kernel.Set("_VertexUV", Upload(StrandsByColor(mesh, m_InvertedColors)));
}
