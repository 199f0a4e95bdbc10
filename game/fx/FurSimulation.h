#pragma once
#include "engine/render/Compute.h"
#include "engine/render/Renderer.h"
#include "FurStrands.h"
#include "game/foundation/BRMonoBehaviour.h"

// Beside the renderer of hair or leaves: they stay behind when what they grow on moves, and lean in the breeze. The graphics card works it
// out, while they are seen; on machines without one they stand still. The tubes and leaves of a model are its strands.
class fur_scriptV3 : public BRGameObject {
public:
    static constexpr int order = 400; // when all have moved

    void OnAfterFrame() override;
    void OnDisable() override { Rest(); }
    void OnDestroy() override;

private:
    bool Initialize();
    void InitSkinning(const SkinnedMeshRenderer& skin);
    void SkinMesh(const SkinnedMeshRenderer& skin);
    void UpdateMesh();
    void Show() const;
    void Rest();

    float m_Stiffness = 30, m_Friction = .5f; // friction 1: it comes back without swinging
    float m_PullForce = 10;                   // of the air
    float m_MinDistanceToRoot = .5f;          // the part of each strand that does not bend
    float m_Gravity = 0;                      // of the world's
    float m_MaxAngle = .7f;                   // radians, at the tip
    Vector2 m_Extension{.6f, 1.5f};           // least and most of its length
    Ref<Mesh> m_BodyMesh;                     // on which it grows; the rest is painted on that
    Ref<Texture> m_StiffnessFrictionPull, m_ExtensionGravity, m_Tint;

    Ref<MeshRenderer> m_Renderer;
    Ref<ComputeShader> m_ComputeShader, m_SkinningShader;
    int m_VertexCount = 0;
    std::array<Ref<ComputeBuffer>, 2> m_PositionBuffer, m_ForceBuffer; // one is read, the other written
    Ref<ComputeBuffer> m_VertexPositionBuffer, m_VertexParentBuffer, m_VertexUVBuffer, m_FurPropertiesBuffer, m_VertexNormalBuffer;
    Ref<ComputeBuffer> m_SkinningInputBuffer, m_BonesBuffer;
    std::vector<Matrix4> m_Bones;
    size_t m_WriteBuffer = 0;
    bool m_Initialize = true; // they begin at rest
    Vector3 prevPosition{0};

    CLASS(fur_scriptV3, BRGameObject, m_Stiffness, m_Friction, m_PullForce, m_MinDistanceToRoot, m_Gravity, m_MaxAngle, m_Extension,
          m_BodyMesh, m_StiffnessFrictionPull, m_ExtensionGravity, m_Tint)
};
