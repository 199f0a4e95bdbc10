#include "AISteering.h"

REGISTER(AISteering)
REGISTER(AISteerByTarget)
REGISTER(AISteerToTarget)
REGISTER(AISteerToEvasion)

Vector3 AISteerByTarget::TargetPosition()
{
    m_LeftTimeToNextPosition -= Time::delta;
    if (m_LeftTimeToNextPosition <= 0 && Target) {
        m_TargetPosition = Target->Position();
        m_LeftTimeToNextPosition = TimeToNextPosition;
    }
    return m_TargetPosition;
}

Vector3 AISteerToEvasion::Force()
{
    const Vector3 seen = TargetPosition();
    if (!Target || glm::distance(Target->Position(), transform().Position()) > SafetyDistance)
        return {};
    return seen - transform().Position();
}
