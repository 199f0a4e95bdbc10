#pragma once
#include "game/characters/RubberArm.h"
#include "game/foundation/BRMonoBehaviour.h"

class SwingPlayer;

// What one sees of an ape that swings. Nothing here moves it.

// Its left arm, which shoots out like a frog's tongue, holds the sling, or grasps at nothing.
class SwingAimingArm : public BRGameObject {
public:
    static constexpr int order = 200; // the ragdoll has shown the ape by then

    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    std::optional<Vector3> Target() const; // none: the arm hangs as it likes

    Ref<SwingPlayer> m_Player;
    RubberArm m_Arm;

    CLASS(SwingAimingArm, BRGameObject)
};

// What it leaves behind in the air: an arc while it whirls, a tail while it flies.
class SwingWake : public BRGameObject {
public:
    static constexpr int order = 200;

    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    void ShowWhirl();
    void ShowFlight();

    Ref<SceneObject> m_Whirl, m_Flight;

    Ref<SwingPlayer> m_Player;

    CLASS(SwingWake, BRGameObject, m_Whirl, m_Flight)
};
