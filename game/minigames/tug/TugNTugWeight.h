#pragma once
#include "game/characters/RubberArm.h"
#include "game/foundation/SpringValue.h"
#include "TugNTug.h"

class TugNTugPlayer;

// Weight, for the eyes only: nothing here moves what balls bounce off or computer players measure from.

// How an ape hangs on its grip: it jumps into its own pull, is dragged along by its partner's and wobbles when that ends, and staggers when
// something strikes.
class TugNTugSway : public BRGameObject {
public:
    void Pull();
    void Stagger(float speed) { m_Back.speed += speed; } // metres a second, away from the field
    void LeapTo(Vector3 place);                          // to cheer before all eyes, until it takes hold again

    void OnFrame() override;

private:
    void Leap(Transform& looks);

    float m_Beside = .45f, m_Behind = .3f; // metres: further from the middle than its object, and from the field
    float m_Widest = Infinity;             // metres from the middle of the court: there is its wall
    float m_Turn = 25;                     // degrees towards the camera: faces are the best of it

    SpringValue m_Out{200, 16}, m_Back{170, 12}, m_Tilt{90, 6};
    Vector3 m_Stage{0};      // where it cheers
    bool m_IsCalled = false; // there
    float m_Leapt = 0;       // of the way

    CLASS(TugNTugSway, BRGameObject, m_Beside, m_Behind, m_Widest, m_Turn)
};

// On what one sees of a shared object: gives way where something strikes it, and lunges when both pull. The field is at its -z.
class TugNTugGive : public BRGameObject {
public:
    void Hit(Vector3 where, float speed);
    void Lunge();

    void OnFrame() override;

private:
    SpringValue m_Back{260, 13}, m_Turn{220, 11}; // metres, degrees

    CLASS(TugNTugGive, BRGameObject)
};

// Where a player's hand holds a shared object: the nearer hand stays there however the ape sways, and its arm stretches like rubber. It
// lets go while the ape cheers or wails.
class TugNTugRope : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void AttachPlayer(Ref<TugNTugPlayer> player);
    void ReleasePlayer() { m_AttachedPlayer = nullptr; }

    void OnAfterFrame() override;

private:
    bool m_IsRight = false; // whose grip it is

    Ref<TugNTugPlayer> m_AttachedPlayer;
    RubberArm m_Arm;
    float m_Hold = 0; // 0 … 1

    CLASS(TugNTugRope, BRGameObject, m_IsRight)
};
