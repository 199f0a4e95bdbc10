#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// A direction in which something wants a character to go, and how much.
class AISteering : public BRGameObject {
public:
    float Weight = 1;

    virtual Vector3 Force() = 0;
    Vector3 WeighedForce() { return Force() * Weight; }

    CLASS(AISteering, BRGameObject, Weight)
};

// Looks at its target only now and then.
class AISteerByTarget : public AISteering {
public:
    Ref<Transform> Target;
    float TimeToNextPosition = 0; // seconds

protected:
    Vector3 TargetPosition(); // as it was last seen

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

// Only while the target is near.
class AISteerToEvasion : public AISteerByTarget {
public:
    float SafetyDistance = 2; // metres

    Vector3 Force() override;

    CLASS(AISteerToEvasion, AISteerByTarget, SafetyDistance)
};
