#pragma once
#include "engine/data/Registry.h"

namespace engine {
struct BodyState;

enum class ForceMode {
    Force = 0,          // newtons, during the next step
    Impulse = 1,        // newton seconds
    VelocityChange = 2, // metres per second, whatever the mass
    Acceleration = 5    // metres per second squared during the next step, whatever the mass
};
enum class Space { World, Local }; // the axes in which a vector is given

// Axes along which a body cannot move or about which it cannot rotate. Files write them as `AlongY AboutX`.
struct FrozenAxes {
    int bits = 0; // flags of RigidBody::FrozenAxis

    FrozenAxes(int bits = 0) : bits(bits) {}
    operator int() const { return bits; }
    FrozenAxes& operator|=(int more) { return bits |= more, *this; }
};
bool Read(const Yaml& from, FrozenAxes& value);

// Makes an object move, fall and push others. Its transform and the simulated body are kept in sync: write either at any time, and
// reading either returns the new value immediately.
//
// A kinematic body is moved by writing its transform. Forces and velocities have no effect on it. Changes to the public fields take effect
// at the next call or step.
class RigidBody : public Component {
public:
    enum FrozenAxis : uint8_t { AlongX = 2, AlongY = 4, AlongZ = 8, AboutX = 16, AboutY = 32, AboutZ = 64 }; // world axes

    float mass = 1;
    float drag = 0, angularDrag = .05f; // 1/s, rate at which speed decays: 6 to 10 for objects that are pushed over a floor
    bool usesGravity = true, kinematic = false;
    FrozenAxes constraints;
    int interpolation = 0, detectionMode = 0; // no effect; kept for code that copies a body's settings

    Vector3 Position() const; // the exact position; the transform shows an interpolated one when a frame lies between two steps
    Quaternion Rotation() const;
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);

    Vector3 Velocity() const;        // metres per second, of the centre of mass
    Vector3 AngularVelocity() const; // radians per second
    void SetVelocity(Vector3 velocity);
    void SetAngularVelocity(Vector3 velocity);
    void Stop();                                  // sets both velocities to zero
    Vector3 WithoutFrozenAxes(Vector3 way) const; // `way` without its parts along frozen axes

    Vector3 CenterOfMass() const;         // in the object's local space
    void SetCenterOfMass(Vector3 center); // Velocity() keeps its value
    void ResetCenterOfMass();             // back to the one computed from the colliders

    // Forces add up and act in the next step only. They wake the body.
    void AddForce(Vector3 force, ForceMode mode = ForceMode::Force, Space space = Space::World);
    void AddForceAt(Vector3 force, Vector3 point, ForceMode mode = ForceMode::Force);
    void AddTorque(Vector3 torque, ForceMode mode = ForceMode::Force, Space space = Space::World);
    void AddExplosion(float strength, Vector3 center, float radius, float upwards = 0, ForceMode mode = ForceMode::Force);

    void Sleep(); // holds the body in place, even in mid-air, until something touches or pushes it
    void Wake();
    bool IsAsleep() const;

    RigidBody();
    ~RigidBody() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct World;
    BodyState& Now() const; // the simulation's data, after applying what the game has written
    const std::unique_ptr<BodyState> m_State;
    Vector3 m_CenterOfMass{0};
    bool m_HasOwnCenter = false;

    CLASS(RigidBody, Component, mass, drag, angularDrag, usesGravity, kinematic, constraints, interpolation, detectionMode, m_CenterOfMass,
          m_HasOwnCenter)
};
}
