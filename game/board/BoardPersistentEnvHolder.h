#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// Keeps a hidden copy of the board's surroundings from the board's first loading screen on, so that their assets are loaded before the
// board shows them.
class BoardPersistentEnvHolder : public BRGameObject {
public:
    static Ref<BoardPersistentEnvHolder> Instance() { return s_Instance; }

    void LoadEnvironment(); // only once

    void OnCreate() override { s_Instance = this; }

private:
    static inline Ref<BoardPersistentEnvHolder> s_Instance;

    Ref<SceneObject> m_Prefab;

    Ref<SceneObject> m_EnvInstance; // hidden

    CLASS(BoardPersistentEnvHolder, BRGameObject, m_Prefab)
};
