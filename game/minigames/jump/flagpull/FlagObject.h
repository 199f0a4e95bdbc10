#pragma once
#include "engine/render/Renderer.h"
#include "FlagPull.h"

// A ring that hangs beside each leg of the mast. An ape that clings there holds the ring and pulls it down, which hoists the ape's flag.
class FlagRing : public Component {
public:
    void GiveTo(Ref<FlagPullPlayer> player); // null: the ring swings back to its rest position
    Ref<FlagPullPlayer> Holder() const { return m_Holder; }
    Vector3 Pulley() const { return transform().Position(); } // over which its rope runs
    Vector3 Knot() const { return m_Knot; }                   // where the rope is tied to it
    Vector3 Middle() const { return (Ring->Position() + m_Knot) * .5f; }

    void OnAfterFrame() override;

private:
    Vector3 Hand() const;
    Vector3 BesideMast(Vector3 hand) const;

    Ref<Transform> Ring;
    Ref<LineRenderer> Line;   // its rope, while nobody pulls at it
    float m_RestDepth = 1.5f; // metres below its pulley, while nobody holds it

    Ref<FlagPullPlayer> m_Holder;
    Vector3 m_Knot{0}, m_From{0}; // m_From: position of its lower rim when it was last taken or released
    float m_Moved = 1;            // 0 to 1: progress of its movement from m_From

    CLASS(FlagRing, Component, Ring, Line, m_RestDepth)
};

// The rope on which a flag hangs from the yard. While the flag's owner holds a ring, the rope has the owner's colour, and runs from the
// hand to the flag.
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
    Ref<FlagRing> m_Ring; // null: its owner holds no ring

    CLASS(FlagRope, Component, Line)
};

// The star above a flag: it shows what the flag earns at the top. The star is small while the owner does not pull.
class FlagGoal : public Component {
public:
    void OnCreate() override { m_Size = transform().LocalScale(); }
    void ShowWorth(float pull, bool isDoubled); // pull: 0 to 1

private:
    Ref<SceneObject> Once, Twice;

    Vector3 m_Size{1}; // scale while the owner pulls

    CLASS(FlagGoal, Component, Once, Twice)
};

// A player's flag. It rises while its owner slides down, then rests, and then falls.
class FlagObject : public Component {
public:
    Delegate<FlagObject&> AtTop;

    void Configure(Ref<FlagPullPlayer> player, Ref<FlagPullPole> pole);
    Ref<FlagPullPlayer> Owner() const { return m_Owner; }
    void Rise(float metres);
    void Rest() { Pull(false); }
    void Wail(); // looks sad for a moment, because its owner was thrown off
    bool IsMoving() const { return m_IsMoving; }
    void Triumph();            // celebrates, then is destroyed
    void AppearAfterTriumph(); // appears after the previous flag has celebrated, as a player has only one flag

    void OnPhysicsStep() override;
    void OnAfterFrame() override;

private:
    void Pull(bool isPulled);
    void ShowPull();
    void ShowMood();
    void Tremble();
    Routine TriumphCR();

    Ref<Transform> FlagParent;         // the cloth; the parts below are optional
    Ref<SceneObject> Pulled;           // shown around the cloth while it rises
    Ref<SceneObject> Smiling, Wailing; // its mouth
    Ref<FlagRope> Rope;

    Ref<FlagPullPlayer> m_Owner;
    Ref<FlagPullPole> m_Pole;
    Ref<FlagGoal> m_Goal;
    bool m_IsMoving = false, m_HasWon = false;
    float m_TargetHeight = 0;     // metres
    float m_Grown = 0;            // 1: large, as while it rises; 0: small, as at rest
    float m_DropDelayCounter = 0; // seconds that it has rested
    double m_WailsUntil = 0;      // game time

    CLASS(FlagObject, Component, FlagParent, Pulled, Smiling, Wailing, Rope)
};
