#pragma once
#include "engine/animation/Animator.h"
#include "engine/physics/Physics.h"
#include "TugNTug.h"

// Small parts of a shared object.

// Shows who pulls in which direction: jumps when its player pulls. Its animator has the triggers "Active" and "Inactive".
class TugNTugArrow : public BRGameObject {
public:
    void OnCreate() override { m_Place = transform().LocalPosition(); }
    void OnFrame() override;
    void SetColor(Color playerColor, float deltaAlpha); // deltaAlpha: subtracted from its alpha while its player does not pull
    void SetState(bool pulls);

private:
    void Paint() const;

    Ref<Animator> m_Animator;       // null: the one on this object, if any
    Ref<SceneObject> m_Exclamation; // visible only while its player pulls; may be null
    float m_Widest = Infinity;      // metres from the middle of the court: the arrow stays within this distance, to be visible

    Color m_Active, m_Inactive;
    bool m_State = false;
    Vector3 m_Place{0}; // local position, beside the shared object

    CLASS(TugNTugArrow, BRGameObject, m_Animator, m_Exclamation, m_Widest)
};

// Component for the body of a shared object: pulls it back to the middle of its rail, more strongly the further away it is. Without this,
// players whose partner never pulls, or mashes the button, could not get the object away from a wall.
class TugNTugSpring : public BRGameObject {
public:
    void OnFirstFrame() override { m_Middle = transform().Position(); }
    void OnPhysicsStep() override;

private:
    float m_Strength = 15; // metres per second squared, for each metre of distance

    std::optional<Vector3> m_Middle;

    CLASS(TugNTugSpring, BRGameObject, m_Strength)
};

// Component for the body of a shared object that can leave the ground: pulls move the object only while it touches the ground.
class TugNTugGrounded : public BRGameObject, public ITugNTugSceneContextInjector {
public:
    bool IsGrounded();

    void OnCreate() override { Inject(tugNTugSceneContext, *object); }
    void OnContactStart(const Contact& contact) override;
    void OnContactEnd(const Contact& contact) override;

private:
    // Own colliders, also those of its players, each with the ground collider that it touches
    std::vector<std::pair<Ref<Collider>, Ref<Collider>>> m_Touching;

    CLASS(TugNTugGrounded, BRGameObject)
};

// Paints its children in the colour of the player who holds a handle. Used for halves of shields and goals.
class TugNTugHolderColor : public BRGameObject {
public:
    void OnCreate() override { BREvents::AddListener(this, &TugNTugHolderColor::OnBothPlayers); }

private:
    void OnBothPlayers(const TugNTugCoopBothPlayersInitialized& event);

    EPlayerTeam m_Team = EPlayerTeam::None; // None: the team of the shared object in its parents
    bool m_IsRight = false;

    CLASS(TugNTugHolderColor, BRGameObject, m_Team, m_IsRight)
};
