#pragma once
#include "BasePuppetBehaviour.h"

// An ape's arm that reaches as far as it must. It is posed anew in every frame, after the ragdoll has shown the ape (`AllHaveMoved`).
class RubberArm {
public:
    RubberArm() = default;
    RubberArm(const BasePuppetBehaviour& puppet, bool isLeft);

    Vector3 Shoulder() const { return m_Upper->Position(); }
    Vector3 Hand() const { return m_Hand->Position(); }
    float Length() const { return 2 * glm::distance(Shoulder(), m_Lower->Position()); } // relaxed
    void Reach(Vector3 place, float part = 1, Vector3 bendsTo = -Up);                   // 0: as the ape is posed … 1: the hand is there
    void Grip(Vector3 place, Vector3 along); // its fist closes around a bar there, along which it points
    void TurnHand(Quaternion turn) { m_Hand->SetLocalRotation(m_Hand->LocalRotation() * turn); } // from how it is posed
    void SetScale(float scale) { m_Scale = scale; }                                              // of all of it, when it reaches next
    void SetHandScale(float scale) { m_HandScale = scale; }
    void Relax(); // as long as it is

private:
    Ref<Transform> m_Upper, m_Lower, m_Hand; // the visible bones
    float m_Scale = 1, m_HandScale = 1;
};
