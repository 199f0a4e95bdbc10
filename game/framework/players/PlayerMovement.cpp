#include "PlayerMovement.h"
#include "engine/render/Camera.h"
#include "game/foundation/D.h"

REGISTER(ForwardMovement)
REGISTER(PlayerMovementController)

// Forward

void ForwardMovement::OnCreate() { m_Rigidbody = object->Get<RigidBody>(); }

void ForwardMovement::OnDisable() { StopAllMovement(); }

static void Stop(const Ref<RigidBody>& body)
{
    if (body)
        body->Stop();
}

void ForwardMovement::StopAllMovement() { Stop(m_Rigidbody); }

void ForwardMovement::OnPhysicsStep()
{
    Vector3 velocity = m_Rigidbody->Velocity();
    if (DisplayVelocityDebug)
        D::GameLog(Format("Current velocity magnitude of {0} is {1}", object->name, glm::length(velocity)));
    if (ConstantAcceleration)
        velocity += transform().Forward() * Acceleration * Time::step;
    else
        velocity -= Vector3(velocity.x, 0, velocity.z) * m_Friction * Time::step;
    if (glm::length(velocity) > MaxSpeed)
        velocity = Normalize(velocity) * MaxSpeed;
    m_Rigidbody->SetVelocity(velocity);
}

// By two axes

void PlayerMovementController::SetActive(bool active)
{
    if (active == b_Active)
        return;
    b_Active = active;
    if (!active)
        Stop(cachedRigidbody());
}

void PlayerMovementController::StopAllMovement()
{
    SetActive(false);
    Stop(cachedRigidbody());
}

static float InSteps(float value, float count, float deadZone)
{
    if (count <= 0)
        return value;
    const float steps = value * count;
    if (std::abs(steps) < 1 && deadZone >= 0)
        return std::abs(steps) < deadZone ? 0 : std::copysign(1.f, steps) / count;
    return std::nearbyint(steps) / count;
}

Vector2 PlayerMovementController::ProcessedInput() const
{
    if (b_UseTwoAxisMovement)
        return {};
    Vector2 input(InSteps(Input.x, m_GyroAxisPartitions.x, m_PartitioningDeadzone.x),
                  InSteps(Input.y, m_GyroAxisPartitions.y, m_PartitioningDeadzone.y));
    const auto scaledTo = [](Vector2 v, float length) { return v == Vector2(0) ? v : v * (length / glm::length(v)); };
    if (B_NormalizeInput) {
        const bool isOutside = std::abs(input.x) > m_DeadzoneWhenNormalized.x || std::abs(input.y) > m_DeadzoneWhenNormalized.y;
        input = isOutside ? scaledTo(input, 1) : Vector2(0);
    }
    if (b_ScaleVelocityToInputMagnitude)
        input = scaledTo(input, glm::length(Input));
    return glm::length(input) > 1 ? scaledTo(input, 1) : input;
}

Vector3 PlayerMovementController::MovementDirection(Vector2 input) const
{
    const Transform& seenFrom = m_UseCameraAsReference ? Camera::Main()->transform() : Reference ? Reference->transform() : transform();
    Vector3 forward = seenFrom.Forward(), right = seenFrom.Right();
    if (b_LockMovementOnYPlane)
        forward.y = right.y = 0;
    return (Normalize(forward) * input.y + Normalize(right) * input.x) * (InvertControls ? -1.f : 1.f);
}

void PlayerMovementController::TurnTo(Quaternion rotation)
{
    transform().SetRotation(Slerp(transform().Rotation(), rotation, CharacterRotationLerp * Time::step * Time::scale));
}

void PlayerMovementController::TurnToGivenVector()
{
    if (B_RotateTowardsGivenVector && m_GivenVector != Vector3(0))
        TurnTo(LookRotation(m_GivenVector, Normalize(glm::cross(Vector3(1, 0, 0), m_GivenVector))));
}

Vector3 PlayerMovementController::Slowed(Vector3 velocity) const
{
    return velocity - Vector3(velocity.x, b_LockMovementOnYPlane ? 0 : velocity.y, velocity.z) * Friction * Time::step;
}

static Vector3 WithinEachAxis(Vector3 velocity, Vector3 limit) { return glm::clamp(velocity, -limit, limit); }

void PlayerMovementController::OnPhysicsStep()
{
    if (!b_Active || !Camera::Main())
        return;
    const Ref<RigidBody> body = cachedRigidbody();
    if (FrictionOnly) {
        TurnToGivenVector();
        return body->SetVelocity(Slowed(body->Velocity()));
    }
    const Vector2 input = ProcessedInput();
    const Vector3 direction = MovementDirection(input);
    if (B_RotateTowardsAccelDirection && direction != Vector3(0))
        TurnTo(LookRotation(direction));
    if (!Accelerate)
        return;
    TurnToGivenVector();

    if (b_SetVelocityToInput) {
        const Vector2 speed = input * Time::step * SpeedCoefficient;
        return body->SetVelocity({speed.x, body->Velocity().y, speed.y});
    }
    Vector3 velocity = Slowed(body->Velocity());
    velocity += (ConstantAcceleration ? transform().Forward() : direction) * Acceleration * Time::step * SpeedCoefficient;
    if (UseMaxVelocityForInput && !ConstantAcceleration)
        velocity = WithinEachAxis(velocity, MaxVelocityForInput);
    if (UseMaxVelocity)
        velocity = WithinEachAxis(velocity, MaxVelocity);
    body->SetVelocity(velocity);
}
