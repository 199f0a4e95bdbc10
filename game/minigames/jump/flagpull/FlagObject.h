#pragma once
#include "engine/render/Renderer.h"
#include "FlagPull.h"

// Hangs beside each leg of the mast. Whoever clings there holds it, pulls it down, and so their flag goes up.
class FlagRing : public Component {
public:
    void GiveTo(Ref<FlagPullPlayer> player); // none: it swings back to its place
    Ref<FlagPullPlayer> Holder() const { return m_Holder; }
    Vector3 Pulley() const { return transform().Position(); } // over which its rope runs
    Vector3 Knot() const { return m_Knot; }                   // where the rope is tied to it
    Vector3 Middle() const { return (Ring->Position() + m_Knot) * .5f; }

    void OnAfterFrame() override;

private:
    Vector3 Hand() const;
    Vector3 BesideMast(Vector3 hand) const;

    Ref<Transform> Ring;
    Ref<LineRenderer> Line; // its rope, while nobody pulls at it
    float m_Hangs = 1.5f;   // metres below its pulley, while nobody holds it

    Ref<FlagPullPlayer> m_Holder;
    Vector3 m_Knot{0}, m_From{0}; // m_From: where its lower rim was when it was taken or left
    float m_Moved = 1;            // 1: it is where it belongs

    CLASS(FlagRing, Component, Ring, Line, m_Hangs)
};

// A flag hangs on it from the yard. While its owner holds a ring it shines in their colour, from the hand to the flag.
class FlagRope : public Component {
public:
    void Configure(Ref<FlagPullPlayer> player, Ref<FlagPullPole> pole, Ref<Transform> flag);
    void SetHeld(bool isHeld);

    void OnAfterFrame() override;

private:
    Ref<LineRenderer> Line;

    Ref<FlagPullPlayer> m_Owner;
    Ref<FlagPullPole> m_Pole;
    Ref<Transform> m_Flag;
    Ref<FlagRing> m_Ring; // none: its owner pulls at nothing

    CLASS(FlagRope, Component, Line)
};

// The star above a flag: what the flag brings its owner up there. It is small while nobody pulls.
class FlagGoal : public Component {
public:
    void OnCreate() override { m_Size = transform().LocalScale(); }
    void ShowWorth(float pull, bool isDoubled); // 0 … 1

private:
    Ref<SceneObject> Once, Twice;

    Vector3 m_Size{1}; // while somebody pulls

    CLASS(FlagGoal, Component, Once, Twice)
};

// A player's flag: rises while its owner slides, rests, and falls.
class FlagObject : public Component {
public:
    Delegate<FlagObject&> AtTop;

    void Configure(Ref<FlagPullPlayer> player, Ref<FlagPullPole> pole);
    Ref<FlagPullPlayer> Owner() const { return m_Owner; }
    void Rise(float metres);
    void Rest() { Pull(false); }
    void Wail(); // for a moment: somebody has thrown its owner off
    bool IsMoving() const { return m_IsMoving; }
    void Triumph();            // shows off, and goes
    void AppearAfterTriumph(); // of the one before it: nobody has two flags

    void OnPhysicsStep() override;
    void OnAfterFrame() override;

private:
    void Pull(bool isPulled);
    void ShowPull();
    void ShowMood();
    void Tremble();
    Routine TriumphCR();

    Ref<Transform> FlagParent;         // the cloth; it may have nothing else
    Ref<SceneObject> Pulled;           // around it, while it rises
    Ref<SceneObject> Smiling, Wailing; // its mouth
    Ref<FlagRope> Rope;

    Ref<FlagPullPlayer> m_Owner;
    Ref<FlagPullPole> m_Pole;
    Ref<FlagGoal> m_Goal;
    bool m_IsMoving = false, m_HasWon = false;
    float m_TargetHeight = 0;     // metres
    float m_Grown = 0;            // 1: as large as it is while it rises; 0: it steps back
    float m_DropDelayCounter = 0; // seconds that it has rested
    double m_WailsUntil = 0;      // game time

    CLASS(FlagObject, Component, FlagParent, Pulled, Smiling, Wailing, Rope)
};
