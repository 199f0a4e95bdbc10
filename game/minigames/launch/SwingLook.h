#pragma once
#include "engine/ui/Rectangle.h"
#include "game/characters/RubberArm.h"
#include "game/foundation/BRMonoBehaviour.h"

class SwingPlayer;
class SwingSling;

// What one sees of an ape that swings. Nothing here moves it.

// Its left arm, which holds the sling, or reaches for the next one. Whoever is too far away throws a lasso there. On the right of its sling
// an ape waits on its right arm.
class SwingAimingArm : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    Vector3 Rim(const SwingSling& sling) const;
    std::optional<Vector3> Target() const; // none: the arm hangs as it likes
    void Choose(bool left);

    Ref<SwingPlayer> m_Player;
    RubberArm m_Arm;
    bool m_IsLeft = true;

    CLASS(SwingAimingArm, BRGameObject)
};

// Where its body is seen: heads are soft, and lie on the ground, not in it. Whoever waits hangs beside its sling, and one sees the arm
// that holds it: below a ring there would be a head on a rope.
class SwingBody : public BRGameObject {
public:
    static constexpr int order = CharactersAreShown;

    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    float ToGround() const, ToLid() const; // metres

    Ref<SwingPlayer> m_Player;
    float m_Waits = 1;        // 0: it plays
    bool m_IsOnRight = false; // of its sling, as one sees it, from the beginning

    CLASS(SwingBody, BRGameObject)
};

// A dotted arrow: the flight of whoever lets go as soon as they see it. Once that leads to something that its ape wants, the arrow is large
// and reaches as far. Whoever hangs still sees none: letting go there only drops them.
class SwingAim : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void OnFirstFrame() override;
    void OnPhysicsStep() override; // dangers go round and round, or to and fro: one sees where they will be soon
    void OnAfterFrame() override;

private:
    struct Flight {
        Vector3 place{0}, velocity{0}; // metres, metres a second
        void Advance(float seconds);
    };
    struct Danger : Flight {
        Ref<Transform> thing;
        Vector3 pull{0}; // metres a second, each second
    };
    bool IsDangerous(Vector3 place, float seconds) const;                        // somebody who throws apes back will be there then
    std::optional<Flight> Begin() const;                                         // none: it is not whirled, or may not play
    std::optional<Vector3> Target(Flight flight) const;                          // that it leads to
    std::vector<Flight> Way(Flight flight, std::optional<Vector3> target) const; // one for each dot
    static void Show(SceneObject& mark, const Flight& at, float size);

    Ref<SwingPlayer> m_Player;
    std::vector<Danger> m_Dangers;
    Ref<SceneObject> m_Head, m_Pointer;   // when it leads somewhere, and when not; their up is the way
    std::vector<Ref<SceneObject>> m_Dots; // the nearest first
    size_t m_Idle = 3;                    // so many marks when it leads nowhere, with its head
    float m_Small = .85f, m_Large = 1.2f; // their size then, and when it leads somewhere
    float m_Apart = .5f, m_Clear = 1.1f;  // metres between two dots, and from the ape and the target
    float m_LooksAhead = 1;               // seconds of a flight
    float m_Near = 1.5f;                  // metres by which it may miss
    float m_Late = .3f;                   // seconds until whoever sees it has let go

    CLASS(SwingAim, BRGameObject, m_Head, m_Pointer, m_Dots, m_Idle, m_Small, m_Large, m_Apart, m_Clear, m_LooksAhead, m_Near, m_Late)
};

// Points from its ape to a place, on a canvas of its own, and grows as soon as it is shown. Each ape has one where the rules name its
// template; it is hidden until the game shows it.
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

    Ref<Rectangle> m_ArrowPivot; // turns
    Ref<Rectangle> m_ArrowImage; // lies below it, along its x axis

    Ref<SwingPlayer> m_Player;
    Vector3 m_TargetPos{0};
    double m_TimeStarted = 0; // game time

    CLASS(SwingSlingArrow, BRGameObject, m_ArrowPivot, m_ArrowImage)
};
