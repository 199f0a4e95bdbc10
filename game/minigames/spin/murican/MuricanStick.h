#pragma once
#include "engine/physics/Joints.h"
#include "game/characters/RubberArm.h"
#include "game/foundation/BRMonoBehaviour.h"

class MuricanPlayer;

// A stick on a springy wrist: turning swings it, and what it hits knocks it aside. It starts below its player, in the pose in which it is
// held.
class MuricanStick : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void Hold(Ref<SceneObject> player, float longestAway); // metres beyond which it comes back into the hand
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
    RubberArm m_Upper, m_Lower; // both hands are on it

    CLASS(MuricanStick, BRGameObject, m_SpringStrength, m_Damper, m_MostAside)
};
