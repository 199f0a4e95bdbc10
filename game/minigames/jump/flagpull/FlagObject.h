#pragma once
#include "engine/render/Renderer.h"
#include "FlagPull.h"

// A flag's rope is seen from end to end: up to the yard, along it, and down again to a ring beside the mast. Whoever slides holds the ring,
// and the flag goes up by as much as the ape goes down: arrows run with the rope.
class FlagRope : public Component {
public:
    void Configure(Ref<FlagPullPlayer> player, Ref<FlagPullPole> pole, Ref<Transform> flag);
    void SetHeld(bool isHeld);

    void OnAfterFrame() override;

private:
    Vector3 Hand() const;
    void Stretch();
    void Run();
    void Invite();

    Ref<LineRenderer> Line;
    Ref<Transform> Arrows; // as many as the longest rope needs
    Ref<Transform> Ring;
    Ref<SceneObject> Invitation; // below the ring: leap up here
    float m_Hangs = 1.4f;        // metres below its pulley, while nobody holds it
    float m_Patience = 6;        // seconds until it invites its owner again

    Ref<FlagPullPlayer> m_Owner;
    Ref<FlagPullPole> m_Pole;
    Ref<Transform> m_Flag;
    bool m_IsHeld = false;
    float m_Taken = 0;           // 1: the ring is in its owner's hand
    float m_HasRun = 0;          // metres, to the next arrow
    double m_LeftAt = -Infinity; // game time; nobody has held it yet

    CLASS(FlagRope, Component, Line, Arrows, Ring, Invitation, m_Hangs, m_Patience)
};

// A player's flag: rises while its owner slides, rests, and falls.
class FlagObject : public Component {
public:
    Delegate<FlagObject&> AtTop;

    void Configure(Ref<FlagPullPlayer> player, Ref<FlagPullPole> pole);
    Ref<FlagPullPlayer> Owner() const { return m_Owner; }
    void Rise(float metres);
    void Rest();
    bool IsMoving() const { return m_IsMoving; }
    void Triumph();            // shows off, and goes
    void AppearAfterTriumph(); // of the one before it: nobody has two flags

    void OnPhysicsStep() override;
    void OnAfterFrame() override;

private:
    void ShowPull();
    void Tremble();
    Routine TriumphCR();

    Ref<Transform> FlagParent; // the cloth
    Ref<SceneObject> Pulled;   // around it, while it rises
    Ref<SceneObject> Doubled;  // on it, while it counts twice
    Ref<FlagRope> Rope;

    Ref<FlagPullPlayer> m_Owner;
    Ref<FlagPullPole> m_Pole;
    bool m_IsMoving = false, m_HasWon = false;
    float m_TargetHeight = 0;     // metres
    float m_Grown = 0;            // 1: as large as it is while it rises
    float m_DropDelayCounter = 0; // seconds that it has rested

    CLASS(FlagObject, Component, FlagParent, Pulled, Doubled, Rope)
};
