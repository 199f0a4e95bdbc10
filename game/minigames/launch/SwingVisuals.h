#pragma once
#include "engine/ui/Rectangle.h"
#include "game/characters/RubberArm.h"
#include "game/foundation/BRMonoBehaviour.h"

class SwingPlayer;
class SwingSling;

// The visuals of an ape that swings. Nothing in this file moves its physical body.

// The ape's left arm, which holds the sling or reaches for the next one. If the arm is too short, a lasso bridges the gap. An ape that
// waits to the right of its sling uses its right arm instead.
class SwingAimingArm : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    Vector3 Rim(const SwingSling& sling) const;
    std::optional<Vector3> Target() const; // no value: the arm hangs loosely
    void Choose(bool left);

    Ref<SwingPlayer> m_Player;
    RubberArm m_Arm;
    bool m_IsLeft = true;

    CLASS(SwingAimingArm, BRGameObject)
};

// Draws the ape's body at an offset from its physical body. Heads are soft, so without the offset they would sink into the ground. An ape
// that waits is drawn beside its sling to show the arm that holds it. Straight below, it would look like a head on a rope.
class SwingVisualOffset : public BRGameObject {
public:
    static constexpr int order = CharactersAreShown;

    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    float ToGround() const, ToCeiling() const; // metres: the least and the most by which to raise the body

    Ref<SwingPlayer> m_Player;
    float m_Waits = 1;        // 0 to 1: how far it is drawn beside its sling; 0 in play
    bool m_IsOnRight = false; // it started to the right of its sling, as seen by the camera

    CLASS(SwingVisualOffset, BRGameObject)
};

// Dotted arrow that previews the flight of a player who lets go on seeing it, so it allows for their reaction time. If the flight leads to
// one of the player's goals, the arrow is large and reaches up to that goal. An ape that hangs still has no arrow: it would only drop.
class SwingFlightPreview : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void OnFirstFrame() override;
    void OnPhysicsStep() override; // measures how dangers move, to predict where they will be
    void OnAfterFrame() override;

private:
    struct Flight {
        Vector3 place{0}, velocity{0}; // metres, metres per second
        void Advance(float seconds);
    };
    struct Danger : Flight {
        Ref<Transform> thing;
        Vector3 acceleration{0}; // metres per second squared
    };
    bool IsDangerous(Vector3 place, float seconds) const; // something that throws apes back will be there in so many seconds
    std::optional<Flight> Begin() const;                  // no value: not whirled round, or input is disabled
    std::optional<Vector3> Target(Flight flight) const;   // the goal that the flight leads to, if any
    std::vector<Flight> Way(Flight flight, std::optional<Vector3> target) const; // one for each dot, the last for the arrow head
    static void Show(SceneObject& mark, const Flight& at, float size);

    Ref<SwingPlayer> m_Player;
    std::vector<Danger> m_Dangers;
    Ref<SceneObject> m_Head, m_Pointer;   // arrow heads with and without a goal; they point along their up axis
    std::vector<Ref<SceneObject>> m_Dots; // the nearest first
    size_t m_MarksWithoutGoal = 3;        // including the arrow head
    float m_Small = .85f, m_Large = 1.2f; // scale of the marks without and with a goal
    float m_Apart = .5f, m_Clear = 1.1f;  // metres between two dots, and kept free around the ape and the goal
    float m_LooksAhead = 1;               // seconds of flight that it predicts
    float m_Near = 1.5f;                  // metres by which a flight may miss a goal and still count
    float m_ReactionTime = .3f;           // seconds from seeing the arrow to letting go

    CLASS(SwingFlightPreview, BRGameObject, m_Head, m_Pointer, m_Dots, m_MarksWithoutGoal, m_Small, m_Large, m_Apart, m_Clear, m_LooksAhead,
          m_Near, m_ReactionTime)
};

// Arrow from the ape to a target position, on its own canvas. It grows when it is shown. Each ape has one if the rules set
// SlingArrowPrefab, hidden until the game shows it.
class SwingSlingArrow : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void Init(Ref<SwingPlayer> player);
    void SetTargetPos(Vector3 position) { m_TargetPos = position; }

    void OnEnable() override { m_TimeStarted = Time::game; }
    void OnAfterFrame() override;

private:
    void SetRotation(Vector3 way);
    void SetSize(Vector3 way);

    Ref<Rectangle> m_ArrowPivot; // rotates
    Ref<Rectangle> m_ArrowImage; // child of the pivot, along its x axis

    Ref<SwingPlayer> m_Player;
    Vector3 m_TargetPos{0};
    double m_TimeStarted = 0; // game time

    CLASS(SwingSlingArrow, BRGameObject, m_ArrowPivot, m_ArrowImage)
};
