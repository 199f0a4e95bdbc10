#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// Throws a copy of something in an arc onto a place.
class FloaterObjectLauncher : public BRGameObject {
public:
    void Launch(Vector3 target);
    void Launch(); // for calls in files: at what it is aimed at

    void OnDestroy() override;

private:
    Ref<SceneObject> m_ObjectToLaunch;
    Ref<Transform> m_Target; // none: only code says where to
    float m_MaxHeight = 3;   // metres above it
    float m_Gravity = 9.8f;  // of the whole level, from the first throw on

    std::optional<Vector3> m_OriginalGravity; // before its first throw

    CLASS(FloaterObjectLauncher, BRGameObject, m_ObjectToLaunch, m_Target, m_MaxHeight, m_Gravity)
};
