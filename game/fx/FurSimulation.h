#pragma once
#include "engine/render/Compute.h"
#include "engine/render/Renderer.h"
#include "game/foundation/BRMonoBehaviour.h"

// What moves hair and leaves: the graphics card works out where each vertex goes from where it was in the last frame, while they are seen.
// On machines without one they stand still. The kinds are in `FurScripts.h`.
class FurSimulation : public BRGameObject {
public:
    static constexpr int order = AllIsInPlace;

    void OnAfterFrame() override;
    void OnDisable() override { Rest(); }

protected:
    struct Kernel {
        const char *name, *missing; // what the log says without it
    };
    virtual Kernel FindKernel() const = 0;
    virtual void Describe(Mesh& mesh, ComputeShader& kernel) = 0; // once: what it must know of each vertex
    virtual void SetValues(ComputeShader& kernel) = 0;            // in each frame

    template<class T>
    Ref<ComputeBuffer> Upload(const std::vector<T>& list)
    {
        const Ref<ComputeBuffer> buffer = MakeBuffer(list.size(), sizeof(T));
        buffer->Set(list);
        return buffer;
    }
    // What it works out, twice: one is read, the other written.
    using Copies = std::array<Ref<ComputeBuffer>, 2>;
    Copies MakeCopies();
    void SetCopies(const char* input, const char* output, const Copies& copies);

    bool IsSkin() const { return m_Renderer.As<SkinnedMeshRenderer>() != nullptr; }
    float Size() const; // metres

    Ref<ComputeBuffer> m_VertexNormalBuffer; // tints, if there are any
    bool m_Initialize = true;                // they begin at rest

private:
    bool Initialize();
    void InitSkinning(const SkinnedMeshRenderer& skin, Ref<ComputeBuffer> places);
    void SkinMesh(const SkinnedMeshRenderer& skin);
    void UpdateMesh();
    void Show(Ref<ComputeBuffer> places) const;
    void Rest();
    Ref<ComputeBuffer> MakeBuffer(size_t count, size_t bytesEach);

    Ref<MeshRenderer> m_Renderer;
    std::vector<Ref<MeshRenderer>> m_Shown;                           // and whatever else draws the same in the same place
    std::unique_ptr<ComputeShader> m_ComputeShader, m_SkinningShader; // its own: others tell the same kernel something else
    std::vector<std::unique_ptr<ComputeBuffer>> m_Buffers;
    int m_VertexCount = 0;
    Copies m_PositionBuffer;
    size_t m_WriteBuffer = 0;
    std::vector<Matrix4> m_Bones;
    float m_SkinSize = 0; // at rest
    Ref<ComputeBuffer> m_BonesBuffer;

    CLASS(FurSimulation, BRGameObject)
};
