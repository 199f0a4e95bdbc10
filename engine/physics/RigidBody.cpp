#include "engine/data/Track.h"
#include "engine/data/Yaml.h"
#include "World.h"
#include <btBulletDynamicsCommon.h>

namespace engine {
REGISTER(RigidBody, Sleep, Wake, ResetCenterOfMass)

bool Read(const Yaml& from, FrozenAxes& value)
{
    FrozenAxes axes;
    for (const std::string_view word : SplitWords(from.Text())) {
        const auto axis = ParseEnum<RigidBody::FrozenAxis>(word);
        if (!axis) {
            from.Error("'" + std::string(word) + "' is not an axis; use AlongX, AlongY, AlongZ, AboutX, AboutY or AboutZ");
            return false;
        }
        axes |= *axis;
    }
    value = axes;
    return true;
}

RigidBody::RigidBody() : m_State(std::make_unique<BodyState>(*object, this)) {}
RigidBody::~RigidBody()
{
    if (m_State->object)
        World::Get().Remove(*m_State);
}
void RigidBody::OnEnable() { World::Get().Add(*m_State); }
void RigidBody::OnDisable() { World::Get().Remove(*m_State); }

BodyState& RigidBody::Now() const
{
    if (m_State->object)
        World::Get().SyncFor(*m_State);
    return *m_State;
}

Vector3 RigidBody::Position() const
{
    const BodyState& state = Now();
    return state.object ? state.now.position : transform().Position();
}
Quaternion RigidBody::Rotation() const
{
    const BodyState& state = Now();
    return state.object ? state.now.rotation : transform().Rotation();
}

void RigidBody::SetPosition(Vector3 position)
{
    BodyState& state = Now();
    if (!state.CheckFinite(IsFinite(position), "position"))
        return;
    transform().SetPosition(position);
    if (!state.object)
        return;
    Now();
    state.now.position = state.before.position = position; // all axes: Now() takes over only those on which the transform has changed
    World::Get().UpdatePose(state);
}

void RigidBody::SetRotation(Quaternion rotation)
{
    BodyState& state = Now();
    if (!state.CheckFinite(IsFinite(rotation), "rotation"))
        return;
    transform().SetRotation(rotation);
    if (!state.object)
        return;
    Now();
    state.now.rotation = state.before.rotation = glm::normalize(rotation);
    World::Get().UpdatePose(state);
}

Vector3 RigidBody::Velocity() const { return Now().Velocity(); }
Vector3 RigidBody::AngularVelocity() const { return Now().Spin(); }

void RigidBody::SetVelocity(Vector3 velocity)
{
    BodyState& state = Now();
    if (kinematic || !state.CheckFinite(IsFinite(velocity), "velocity"))
        return;
    if (velocity != Vector3(0))
        state.Wake();
    state.SetVelocity(velocity);
}
void RigidBody::SetAngularVelocity(Vector3 velocity)
{
    BodyState& state = Now();
    if (kinematic || !state.CheckFinite(IsFinite(velocity), "angular velocity"))
        return;
    if (velocity != Vector3(0))
        state.Wake();
    state.SetSpin(velocity);
}

void RigidBody::Stop()
{
    SetVelocity({});
    SetAngularVelocity({});
}

Vector3 RigidBody::WithoutFrozenAxes(Vector3 way) const
{
    for (int axis = 0; axis < 3; ++axis)
        if (constraints & AlongX << axis)
            way[axis] = 0;
    return way;
}

Vector3 RigidBody::CenterOfMass() const
{
    const BodyState& state = Now();
    return m_HasOwnCenter ? m_CenterOfMass : state.naturalCenter / state.size;
}
void RigidBody::SetCenterOfMass(Vector3 center)
{
    if (!m_State->CheckFinite(IsFinite(center), "centre of mass") || (m_HasOwnCenter && center == m_CenterOfMass))
        return;
    m_HasOwnCenter = true;
    m_CenterOfMass = center;
    m_State->isCenterDue = true;
}
void RigidBody::ResetCenterOfMass() { m_State->isCenterDue |= std::exchange(m_HasOwnCenter, false); }

void RigidBody::AddForce(Vector3 force, ForceMode mode, Space space)
{
    BodyState& state = Now();
    if (kinematic || !state.CheckFinite(IsFinite(force), "force"))
        return;
    if (space == Space::Local)
        force = Rotation() * force;
    state.Wake();
    const float weight = std::max(mass, 1e-4f);
    switch (mode) {
    case ForceMode::Force:
        state.acceleration += force / weight;
        break;
    case ForceMode::Acceleration:
        state.acceleration += force;
        break;
    case ForceMode::Impulse:
        state.push += force / weight;
        break;
    case ForceMode::VelocityChange:
        state.push += force;
        break;
    }
}

void RigidBody::AddTorque(Vector3 torque, ForceMode mode, Space space)
{
    BodyState& state = Now();
    if (kinematic || !state.CheckFinite(IsFinite(torque), "torque"))
        return;
    if (space == Space::Local)
        torque = Rotation() * torque;
    state.Wake();
    if (mode == ForceMode::Force || mode == ForceMode::Acceleration)
        torque *= Time::step;
    (mode == ForceMode::Force || mode == ForceMode::Impulse ? state.angularImpulse : state.spin) += torque;
}

void RigidBody::AddForceAt(Vector3 force, Vector3 point, ForceMode mode)
{
    BodyState& state = Now();
    if (kinematic || !state.CheckFinite(IsFinite(force) && IsFinite(point), "force"))
        return;
    AddForce(force, mode);
    const Vector3 arm = point - state.now * state.massPose.position;
    const bool isMassless = mode == ForceMode::VelocityChange || mode == ForceMode::Acceleration;
    const bool isLasting = mode == ForceMode::Force || mode == ForceMode::Acceleration;
    state.angularImpulse += glm::cross(arm, force) * (isMassless ? mass : 1) * (isLasting ? Time::step : 1);
}

// Pushes the body away from the centre, or from a point `upwards` metres below it, which also throws the body up.
void RigidBody::AddExplosion(float strength, Vector3 center, float radius, float upwards, ForceMode mode)
{
    const BodyState& state = Now();
    const Vector3 at = state.now * state.massPose.position;
    const float near = radius > 0 ? 1 - glm::distance(at, center) / radius : 1;
    if (near <= 0)
        return;
    const Vector3 away = Normalize(at - (center - Vector3(0, upwards, 0)));
    AddForceAt((away == Vector3(0) ? Up : away) * strength * near, at, mode);
}

void RigidBody::Sleep()
{
    BodyState& state = Now();
    if (kinematic)
        return;
    state.SetVelocity(Vector3(0));
    state.SetSpin(Vector3(0));
    state.push = state.spin = state.acceleration = state.angularImpulse = Vector3(0);
    state.isHeld = true;
    if (state.object) // a body that is not in the simulation yet will be asleep when it is enabled
        state.object->forceActivationState(ISLAND_SLEEPING);
}
void RigidBody::Wake() { Now().Wake(); }
bool RigidBody::IsAsleep() const
{
    const BodyState& state = Now();
    return state.isDynamic && !state.IsAwake();
}
}
