#pragma once
#include "game/foundation/BRMonoBehaviour.h"
#include "game/foundation/Extensions.h"

// Holds the bodies below it together: they may turn, but never drift apart.
class RagJointRestore : public Component {
public:
    void OnCreate() override;
    void OnAfterFrame() override;

private:
    std::vector<Ref<RigidBody>> m_RigidBodies; // without its own
    std::vector<Vector3> m_Positions;

    CLASS(RagJointRestore, Component)
};

// Puts everything below it back as it stood, after it fell apart. The object itself stays where it is.
class TransformRestorer : public BRGameObject {
public:
    void CacheHierrarchy();                       // done when it is created too
    void RestoreHierrarchy(bool tryResetPhysics); // at rest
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
