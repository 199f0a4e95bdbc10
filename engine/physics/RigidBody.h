#pragma once
#include "engine/data/Registry.h"

namespace engine {
struct BodyState;

enum class ForceMode {
    Force = 0,          // newtons, during the next step
    Impulse = 1,        // newton seconds
    VelocityChange = 2, // metres a second, whatever the mass
    Acceleration = 5
};
enum class Space { World, Own }; // whose axes a vector is given in

// Ways that a body never goes: `AlongY AboutX` in files.
struct FrozenAxes {
    int bits = 0; // of RigidBody::FrozenAxis

    FrozenAxes(int bits = 0) : bits(bits) {}
    operator int() const { return bits; }
    FrozenAxes& operator|=(int more) { return bits |= more, *this; }
};
bool Read(const Yaml& from, FrozenAxes& value);

// Makes an object move, fall and push. Its transform and the simulation are one thing: write either at any time, and read what you wrote.
//
// A kinematic body is moved by writing its transform; forces and velocities do nothing to it. All plain fields count from the next call or
// step on.
class RigidBody : public Component {
public:
    enum FrozenAxis : uint8_t { AlongX = 2, AlongY = 4, AlongZ = 8, AboutX = 16, AboutY = 32, AboutZ = 64 }; // of the world

    float mass = 1;
    float drag = 0, angularDrag = .05f; // the share of speed lost in a second: 6 to 10 for things that are pushed over a floor
    bool usesGravity = true, kinematic = false;
    FrozenAxes constraints;
    int interpolation = 0, detectionMode = 0; // only kept, for those who copy a body's settings

    Vector3 Position() const; // where it is now; the transform shows the way there while a frame lies between two steps
    Quaternion Rotation() const;
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);

    Vector3 Velocity() const;        // metres a second, of the centre of mass
    Vector3 AngularVelocity() const; // radians a second
    void SetVelocity(Vector3 velocity);
    void SetAngularVelocity(Vector3 velocity);
    void Stop();                                  // neither moves nor turns on
    Vector3 WithoutFrozenAxes(Vector3 way) const; // as far as it can go there

    Vector3 CenterOfMass() const;         // in the object's own frame, in metres
    void SetCenterOfMass(Vector3 center); // keeps the velocity's numbers
    void ResetCenterOfMass();             // where the colliders have it

    // Forces add up and act in the next step only. They wake the body.
    void AddForce(Vector3 force, ForceMode mode = ForceMode::Force, Space space = Space::World);
    void AddForceAt(Vector3 force, Vector3 point, ForceMode mode = ForceMode::Force);
    void AddTorque(Vector3 torque, ForceMode mode = ForceMode::Force, Space space = Space::World);
    void AddExplosion(float strength, Vector3 center, float radius, float upwards = 0, ForceMode mode = ForceMode::Force);

    void Sleep(); // stays where it is, in the air too, until something touches it
    void Wake();
    bool IsAsleep() const;

    RigidBody();
    ~RigidBody() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct World;
    BodyState& Now() const; // with all that was written
    const std::unique_ptr<BodyState> m_State;
    Vector3 m_CenterOfMass{0};
    bool m_HasOwnCenter = false;

    CLASS(RigidBody, Component, mass, drag, angularDrag, usesGravity, kinematic, constraints, interpolation, detectionMode, m_CenterOfMass,
          m_HasOwnCenter)
};
}
