#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// Creates the board's surroundings during the first introduction and keeps them, so that they are ready for the board.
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
