#pragma once
#include "engine/physics/Joints.h"
#include "game/characters/RubberArm.h"
#include "game/foundation/BRMonoBehaviour.h"

class MuricanPlayer;

// A stick on a springy wrist: it swings when the player turns, and is knocked aside by what it hits. At first it is a child of its player,
// in the pose in which it is held.
class MuricanStick : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void Hold(Ref<SceneObject> player, float longestAway); // `longestAway`: metres from the hand beyond which it returns there
    void BackIntoHand();

    void OnPhysicsStep() override;
    void OnAfterFrame() override;
    void OnContactStart(const Contact& contact) override;

private:
    float m_SpringStrength = 60, m_Damper = 3; // of the wrist
    float m_MostAside = 5;                     // degrees

    Ref<Transform> m_Hand;
    Ref<HingeJoint> m_Wrist;
    Vector3 m_LocalPos{0};
    Quaternion m_LocalRotation;
    float m_LongestAway = 0;
    Ref<MuricanPlayer> m_Player;
    RubberArm m_Upper, m_Lower; // the arms whose hands hold its upper and lower part

    CLASS(MuricanStick, BRGameObject, m_SpringStrength, m_Damper, m_MostAside)
};
