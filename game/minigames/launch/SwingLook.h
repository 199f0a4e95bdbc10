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

// What its button does next, as a dotted arrow: where it flies if it lets go now, or which sling it would catch.
class SwingAim : public BRGameObject {
public:
    static constexpr int order = 200;

    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    std::vector<Vector3> Flight() const; // from the ape itself to where the head is; none: nothing to show
    std::vector<Vector3> WayToSling() const;

    std::vector<Ref<SceneObject>> m_Dots;
    Ref<SceneObject> m_Head;                  // its up is the way
    float m_FirstDot = .15f, m_EachDot = .1f; // seconds of the flight
    float m_Apart = .6f;                      // metres between two on the way to a sling

    Ref<SwingPlayer> m_Player;

    CLASS(SwingAim, BRGameObject, m_Dots, m_Head, m_FirstDot, m_EachDot, m_Apart)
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
