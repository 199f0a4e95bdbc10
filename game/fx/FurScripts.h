#pragma once
#include "FurSimulation.h"
#include "FurStrands.h"

// Components that make hair, leaves and trees move, for the object with the model's renderer. The model's tubes and leaves are strands.

// Each strand is fixed at its root, lags behind when the root moves, and swings back.
class SwingingFur : public FurSimulation {
protected:
    void UploadStrands(const FurStrands& strands, ComputeShader& kernel);
    void SetValues(ComputeShader& kernel) override;

    float m_Stiffness = 30, m_Friction = .5f; // friction 1: returns without swinging
    float m_PullForce = 10;                   // air resistance
    float m_MinDistanceToRoot = .5f;          // share of each strand, from its root, that does not bend
    float m_Gravity = 0;                      // factor for the world's gravity
    float m_MaxAngle = .7f;                   // radians, at the tip
    Vector2 m_Extension{.6f, 1.5f};           // minimum and maximum length, relative to the strand's own

private:
    DoubleBuffer m_ForceBuffer;

    CLASS(SwingingFur, FurSimulation, m_Stiffness, m_Friction, m_PullForce, m_MinDistanceToRoot, m_Gravity, m_MaxAngle, m_Extension)
};

// All strands have the same properties. The air is still.
class fur_script : public SwingingFur {
public:
    fur_script() { m_MaxAngle = .77f; }

private:
    Kernel FindKernel() const override { return {"QZ5Only/fur_compute", "Failed to locate fur_compute.compute shader"}; }
    void UploadVertexData(Mesh& mesh, ComputeShader& kernel) override;
    void SetValues(ComputeShader& kernel) override;

    bool m_InvertVertexColor = false; // vertex colours are green at the root, not at the tip

    CLASS(fur_script, SwingingFur, m_InvertVertexColor)
};

// Textures painted on the body below set the properties of the strands, such as stiffness and length. The air is still.
class fur_scriptV2 : public SwingingFur {
protected:
    Kernel FindKernel() const override;
    void UploadVertexData(Mesh& mesh, ComputeShader& kernel) override;
    void SetValues(ComputeShader& kernel) override;
    virtual FurStrands::Body Body() const;

    Ref<Mesh> m_BodyMesh;
    Ref<Texture> m_StiffnessFrictionPull, m_ExtensionGravity;

private:
    Vector3 prevPosition{0};

    CLASS(fur_scriptV2, SwingingFur, m_BodyMesh, m_StiffnessFrictionPull, m_ExtensionGravity)
};

// `fur_scriptV2` for models without bones.
class fur_scriptV2_mesh : public fur_scriptV2 {
    CLASS(fur_scriptV2_mesh, fur_scriptV2)
};

// Like `fur_scriptV2`, but also leans in the breeze, and takes the colours that are painted on the body.
class fur_scriptV3 : public fur_scriptV2 {
    Kernel FindKernel() const override { return {fur_scriptV2::FindKernel().name, "Failed to locate fur simulation compute shader"}; }
    void SetValues(ComputeShader& kernel) override;
    FurStrands::Body Body() const override { return {m_BodyMesh, m_StiffnessFrictionPull, m_ExtensionGravity, m_Tint}; }

    Ref<Texture> m_Tint;

    CLASS(fur_scriptV3, fur_scriptV2, m_Tint)
};

// For trees: the model bends as a whole, more the higher above the ground, and sways in the breeze.
class hair_script : public FurSimulation {
protected:
    Kernel FindKernel() const override { return {"QZ5Only/hair", "Failed to locate hair.compute shader"}; }
    void UploadVertexData(Mesh& mesh, ComputeShader& kernel) override;
    void SetValues(ComputeShader& kernel) override;

    Vector2 m_Stiffness{10, 50};   // of the softest and the stiffest parts
    float m_Extension = .5f;       // how far it may lean, relative to its size
    bool m_InvertedColors = false; // inverts the vertex colours; a model without them hangs from its top

    CLASS(hair_script, FurSimulation, m_Stiffness, m_Extension, m_InvertedColors)
};

// Bends each strand separately.
class hair_script_hack : public hair_script {
    Kernel FindKernel() const override { return {"hair", "Failed to locate hair.compute shader"}; }
    void UploadVertexData(Mesh& mesh, ComputeShader& kernel) override;

    CLASS(hair_script_hack, hair_script)
};
