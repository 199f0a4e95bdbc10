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

// Apes that meet are seen one before the other, not inside each other. Whoever carries something comes first.
class SwingDepth : public BRGameObject {
public:
    static constexpr int order = 200;

    void OnFirstFrame() override { m_Player = object->Get<SwingPlayer>(); }
    void OnAfterFrame() override;

private:
    bool IsBefore(const SwingPlayer& other) const;
    float Depth() const; // metres away from whoever looks

    Ref<SwingPlayer> m_Player;

    CLASS(SwingDepth, BRGameObject)
};

// A short dotted arrow from an ape that whirls: letting go now leads to something that it wants.
class SwingAim : public BRGameObject {
public:
    static constexpr int order = 200;

    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    bool IsWorthIt(Vector3 velocity) const; // a throw with it, in metres a second

    Ref<SceneObject> m_Arrow;  // its up is the way
    float m_LooksAhead = 1;    // seconds of a flight
    float m_Near = 1.8f;       // metres by which it may miss
    float m_ForComputer = .8f; // its size at apes that nobody has to find

    Ref<SwingPlayer> m_Player;

    CLASS(SwingAim, BRGameObject, m_Arrow, m_LooksAhead, m_Near, m_ForComputer)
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
