#pragma once
#include "engine/render/Compute.h"
#include "engine/render/Renderer.h"
#include "game/foundation/BRMonoBehaviour.h"

// Base of the components that move hair, leaves and trees. While the model is visible, the GPU computes each vertex's position from its
// position in the last frame. Models do not move below full display quality, for instance without a GPU. See `FurScripts.h`.
class FurSimulation : public BRGameObject {
public:
    static constexpr int order = AllIsInPlace;

    void OnAfterFrame() override;
    void OnDisable() override { ResetPose(); }

protected:
    struct Kernel {
        const char *name, *missing; // `missing`: error message if the shader is not found
    };
    virtual Kernel FindKernel() const = 0;
    virtual void UploadVertexData(Mesh& mesh, ComputeShader& kernel) = 0; // called once
    virtual void SetValues(ComputeShader& kernel) = 0;                    // called in each frame

    template<class T>
    Ref<ComputeBuffer> Upload(const std::vector<T>& list)
    {
        const Ref<ComputeBuffer> buffer = MakeBuffer(list.size(), sizeof(T));
        buffer->Set(list);
        return buffer;
    }
    // Two copies of the computed values: one is read while the other is written.
    using DoubleBuffer = std::array<Ref<ComputeBuffer>, 2>;
    DoubleBuffer MakeDoubleBuffer();
    void SetDoubleBuffer(const char* input, const char* output, const DoubleBuffer& buffers);

    bool IsSkinned() const { return m_Renderer.As<SkinnedMeshRenderer>() != nullptr; }
    float Size() const; // metres

    Ref<ComputeBuffer> m_VertexNormalBuffer; // despite its name: the tint of each vertex; alpha 0: none
    bool m_Initialize = true;                // the next frame starts with the strands at rest

private:
    bool Initialize();
    void InitSkinning(const SkinnedMeshRenderer& skin, Ref<ComputeBuffer> positions);
    void SkinMesh(const SkinnedMeshRenderer& skin);
    void UpdateMesh();
    void SetVertexData(Ref<ComputeBuffer> positions) const;
    void ResetPose();
    Ref<ComputeBuffer> MakeBuffer(size_t count, size_t bytesEach);

    Ref<MeshRenderer> m_Renderer;
    std::vector<Ref<MeshRenderer>> m_Shown;                           // m_Renderer, and others that draw the same mesh at the same position
    std::unique_ptr<ComputeShader> m_ComputeShader, m_SkinningShader; // own instances, because each component sets other values
    std::vector<std::unique_ptr<ComputeBuffer>> m_Buffers;
    int m_VertexCount = 0;
    DoubleBuffer m_PositionBuffer;
    size_t m_WriteBuffer = 0;
    std::vector<Matrix4> m_Bones;
    float m_SkinSize = 0; // size of the mesh before posing; 0: it has no bones
    Ref<ComputeBuffer> m_BonesBuffer;

    CLASS(FurSimulation, BRGameObject)
};
