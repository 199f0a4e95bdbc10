#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// Throws a copy of an object in an arc to a target position.
class FloaterObjectLauncher : public BRGameObject {
public:
    void Launch(Vector3 target);
    void Launch(); // to m_Target; for calls from content files

    void OnDestroy() override;

private:
    Ref<SceneObject> m_ObjectToLaunch;
    Ref<Transform> m_Target; // null: only code chooses the target
    float m_MaxHeight = 3;   // height of the arc above the launcher, in metres
    float m_Gravity = 9.8f;  // replaces the whole level's gravity from the first throw until the launcher is destroyed

    std::optional<Vector3> m_OriginalGravity; // the level's gravity before the first throw

    CLASS(FloaterObjectLauncher, BRGameObject, m_ObjectToLaunch, m_Target, m_MaxHeight, m_Gravity)
};
