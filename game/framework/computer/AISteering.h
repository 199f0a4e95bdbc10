#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// Base of weighted steering forces for AI characters. The forces point opposite to the wanted direction: AISteerToTarget's away from its
// target, AISteerToEvasion's towards it.
class AISteering : public BRGameObject {
public:
    float Weight = 1;

    virtual Vector3 Force() = 0;
    Vector3 WeighedForce() { return Force() * Weight; }

    CLASS(AISteering, BRGameObject, Weight)
};

// Reads its target's position only every `TimeToNextPosition` seconds.
class AISteerByTarget : public AISteering {
public:
    Ref<Transform> Target;
    float TimeToNextPosition = 0; // seconds

protected:
    Vector3 TargetPosition(); // as last read

private:
    float m_LeftTimeToNextPosition = 0;
    Vector3 m_TargetPosition{0};

    CLASS(AISteerByTarget, AISteering, Target, TimeToNextPosition)
};

class AISteerToTarget : public AISteerByTarget {
public:
    Vector3 Force() override { return transform().Position() - TargetPosition(); }

    CLASS(AISteerToTarget, AISteerByTarget)
};

// The force is zero unless the target is within `SafetyDistance`.
class AISteerToEvasion : public AISteerByTarget {
public:
    float SafetyDistance = 2; // metres

    Vector3 Force() override;

    CLASS(AISteerToEvasion, AISteerByTarget, SafetyDistance)
};
