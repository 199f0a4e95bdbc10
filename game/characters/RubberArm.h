#pragma once
#include "BasePuppetBehaviour.h"

// An ape's arm that stretches as far as necessary. Pose it again in every frame, after the ragdoll has posed the ape (`AllHaveMoved`).
class RubberArm {
public:
    RubberArm() = default;
    RubberArm(const BasePuppetBehaviour& puppet, bool isLeft);

    Vector3 Shoulder() const { return m_Upper->Position(); }
    Vector3 Hand() const { return m_Hand->Position(); }
    float Length() const { return 2 * glm::distance(Shoulder(), m_Lower->Position()); } // relaxed
    void Reach(Vector3 place, float part = 1, Vector3 bendsTo = -Up); // part: 0 = as the ape is posed … 1 = the hand is at `place`
    void Grip(Vector3 place, Vector3 along);                          // closes its fist around a bar at `place` that points along `along`
    void TurnHand(Quaternion turn) { m_Hand->SetLocalRotation(m_Hand->LocalRotation() * turn); } // relative to its current pose
    void SetScale(float scale) { m_Scale = scale; } // of the whole arm, from the next `Reach` or `Relax` on
    void SetHandScale(float scale) { m_HandScale = scale; }
    void Relax(); // back to its natural length

private:
    Ref<Transform> m_Upper, m_Lower, m_Hand; // the visible bones
    float m_Scale = 1, m_HandScale = 1;
};
