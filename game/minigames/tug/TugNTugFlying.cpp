#include "TugNTugFlying.h"
#include "game/foundation/Extensions.h"

REGISTER(TugNTugFlying)

void TugNTugFlying::Stop()
{
    m_IsMoving = false;
    m_OldVelocity = Vector3(0);
    cachedRigidbody()->kinematic = true;
}

void TugNTugFlying::Launch(Vector3 direction)
{
    cachedRigidbody()->kinematic = false;
    m_OldVelocity = Normalize(GetZeroYNormalizedVector(direction)) * MinSpeed();
    cachedRigidbody()->SetVelocity(m_OldVelocity);
    m_IsMoving = true;
}

void TugNTugFlying::OnPhysicsStep()
{
    if (!m_IsMoving)
        return;
    constexpr float forward = .5f; // minimum share of the speed that goes along the field
    Vector3 velocity = cachedRigidbody()->Velocity();
    velocity.y = 0;
    if (velocity == Vector3(0))
        return;
    const float speed = std::max(glm::length(velocity), MinSpeed());
    Vector3 direction = Normalize(velocity);
    if (std::abs(direction.z) < forward)
        direction = {std::copysign(std::sqrt(1 - forward * forward), direction.x), 0, std::copysign(forward, direction.z)};
    m_OldVelocity = direction * speed;
    cachedRigidbody()->SetVelocity(m_OldVelocity);
    transform().SetRotation(LookRotation(direction));
}
