#pragma once
#include "game/foundation/BRMonoBehaviour.h"
#include "game/foundation/Extensions.h"

// Holds the bodies in its children together: they may rotate, but never drift apart.
class RagJointRestore : public Component {
public:
    void OnCreate() override;
    void OnAfterFrame() override;

private:
    std::vector<Ref<RigidBody>> m_RigidBodies; // without that of its own object
    std::vector<Vector3> m_Positions;

    CLASS(RagJointRestore, Component)
};

// Restores the positions and rotations of all its children after they fell apart. The object itself stays where it is.
class TransformRestorer : public BRGameObject {
public:
    void CacheHierrarchy();                       // also called when it is created
    void RestoreHierrarchy(bool tryResetPhysics); // true: also stops the bodies
    void RestoreHierrarchyTest() { RestoreHierrarchy(true); }

    void OnCreate() override;

private:
    struct TransformCache {
        Ref<::Transform> Transform;
        TransformValues Values;
        Ref<RigidBody> Body;
    };
    std::vector<TransformCache> m_CachedTransfromValues; // parents first
    TransformValues m_RootTransformWhenCached;

    CLASS(TransformRestorer, BRGameObject)
};
