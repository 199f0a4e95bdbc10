#pragma once
#include "game/characters/RubberArm.h"
#include "game/foundation/SpringValue.h"
#include "TugNTug.h"

class TugNTugPlayer;

// Makes weight visible. Nothing here moves the colliders that balls bounce off, or the positions from which AI players measure.

// Sways an ape at its handle: it jumps when it pulls, is dragged along when its partner pulls, wobbles when that ends, and staggers when
// something hits it or the shared object.
class TugNTugSway : public BRGameObject {
public:
    void Pull();
    void Stagger(float speed) { m_Back.speed += speed; } // metres per second, away from the field
    void LeapTo(Vector3 place);                          // to cheer there in full view, until it takes hold again

    void OnFrame() override;

private:
    void Leap(Transform& looks);

    // Metres from its handle at which the ape is shown: outwards, and away from the field
    float m_Beside = .45f, m_Behind = .3f;
    float m_Widest = Infinity; // metres from the middle of the court: stays within this distance, because of the wall
    float m_Turn = 25;         // degrees of rotation towards the camera, to show its face

    SpringValue m_Out{200, 16}, m_Back{170, 12}, m_Tilt{90, 6};
    Vector3 m_Stage{0};      // position at which it cheers
    bool m_IsCalled = false; // called to m_Stage
    float m_Leapt = 0;       // 0 … 1 of the way to m_Stage

    CLASS(TugNTugSway, BRGameObject, m_Beside, m_Behind, m_Widest, m_Turn)
};

// Component for the visible part of a shared object: yields where something hits it, and lunges when it hits a ball while both players
// pull. The field is on its -z side.
class TugNTugRecoil : public BRGameObject {
public:
    void Hit(Vector3 where, float speed);
    void Lunge();

    void OnFrame() override;

private:
    SpringValue m_Back{260, 13}, m_Turn{220, 11}; // metres, degrees

    CLASS(TugNTugRecoil, BRGameObject)
};

// The point where a player's hand holds a shared object. The ape's nearer hand stays there however the ape sways, and its arm stretches
// like rubber. The hand lets go while the ape cheers or wails.
class TugNTugRope : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void AttachPlayer(Ref<TugNTugPlayer> player);
    void ReleasePlayer() { m_AttachedPlayer = nullptr; }

    void OnAfterFrame() override;

private:
    bool m_IsRight = false; // belongs to the right handle

    Ref<TugNTugPlayer> m_AttachedPlayer;
    RubberArm m_Arm;
    float m_Hold = 0; // 0 … 1

    CLASS(TugNTugRope, BRGameObject, m_IsRight)
};
