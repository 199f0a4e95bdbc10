#pragma once
#include "engine/animation/Animator.h"
#include "engine/physics/Physics.h"
#include "TugNTug.h"

// Small parts of a shared object.

// Shows who pulls where: jumps when its player does. Its animator knows "Active" and "Inactive".
class TugNTugArrow : public BRGameObject {
public:
    void OnCreate() override { m_Place = transform().LocalPosition(); }
    void OnFrame() override;
    void SetColor(Color playerColor, float deltaAlpha); // … by which it is paler while nobody pulls
    void SetState(bool pulls);

private:
    void Paint() const;

    Ref<Animator> m_Animator;       // else its own, if it has one
    Ref<SceneObject> m_Exclamation; // there only while somebody pulls. None: the arrow is enough
    float m_Widest = Infinity;      // metres from the middle of the court: farther out nobody would see it

    Color m_Active, m_Inactive;
    bool m_State = false;
    Vector3 m_Place{0}; // beside the shared object

    CLASS(TugNTugArrow, BRGameObject, m_Animator, m_Exclamation, m_Widest)
};

// On the body of a shared object: draws it back to the middle of its rail, the more the farther it is. Whoever pulls alone, beside somebody
// who does not, could never get it off a wall, and beside whoever drums it would stay there.
class TugNTugSpring : public BRGameObject {
public:
    void OnFirstFrame() override { m_Middle = transform().Position(); }
    void OnPhysicsStep() override;

private:
    float m_Strength = 15; // metres a second squared, for each metre

    std::optional<Vector3> m_Middle;

    CLASS(TugNTugSpring, BRGameObject, m_Strength)
};

// On the body of a shared object that may leave the ground: it is driven only while it touches it.
class TugNTugGrounded : public BRGameObject, public ITugNTugSceneContextInjector {
public:
    bool IsGrounded();

    void OnCreate() override { Inject(tugNTugSceneContext, *object); }
    void OnContactStart(const Contact& contact) override;
    void OnContactEnd(const Contact& contact) override;

private:
    std::vector<std::pair<Ref<Collider>, Ref<Collider>>> m_Touching; // its own colliders, players' too, and the ground below each

    CLASS(TugNTugGrounded, BRGameObject)
};

// Gives what is below it the colour of whoever holds a grip: halves of shields and goals.
class TugNTugHolderColor : public BRGameObject {
public:
    void OnCreate() override { BREvents::AddListener(this, &TugNTugHolderColor::OnBothPlayers); }

private:
    void OnBothPlayers(const TugNTugCoopBothPlayersInitialized& event);

    EPlayerTeam m_Team = EPlayerTeam::None; // none: of the shared object above it
    bool m_IsRight = false;

    CLASS(TugNTugHolderColor, BRGameObject, m_Team, m_IsRight)
};
