#pragma once
#include "RigidBody.h"

namespace engine {
struct JointState;

enum class JointMotion { Locked, Limited, Free };

struct Limits { // degrees
    float min = 0, max = 0;
    bool operator==(const Limits&) const = default;
    RECORD(min, max)
};

struct Spring {
    float strength = 0;    // newton metres per radian
    float damper = 0;      // newton metre seconds per radian
    float targetAngle = 0; // degrees
    RECORD(strength, damper, targetAngle)
};

// Keeps a point of its own object at a point of the connected body while both are active. Without a connected body it does nothing. If its
// own object has no rigid body, the joint follows that object's transform, which may be animated or have a moving parent.
//
// The joint records the relative position and rotation of both sides when it becomes active, and again when `connectedBody`, an anchor or
// the hinge axis changes. After moving objects that are already joined, call Connect to record their new relative pose.
class Joint : public Component {
public:
    Ref<RigidBody> connectedBody;
    Vector3 anchor{0}, connectedAnchor{0}; // each in its own object's local space
    bool automaticAnchor = true; // true: keeps the position in which both sides are joined; false: pulls `anchor` to `connectedAnchor`
    JointMotion motionX = JointMotion::Free, motionY = JointMotion::Free, motionZ = JointMotion::Free; // rotation about the object's axes
    Limits limitsX, limitsY, limitsZ;

    void Connect(Ref<RigidBody> body); // also connects the same body again, in the current relative pose

    Joint();
    ~Joint() override;
    void OnEnable() override;
    void OnDisable() override;

protected:
    friend struct World;
    const std::unique_ptr<JointState> m_State;

    CLASS(Joint, Component, connectedBody, anchor, connectedAnchor, automaticAnchor, motionX, motionY, motionZ, limitsX, limitsY, limitsZ)
};

// Allows rotation about one axis only, optionally with a spring.
class HingeJoint : public Joint {
public:
    Vector3 axis{1, 0, 0}; // in the object's local space
    Spring spring;
    bool limited = false;
    Limits limits;

    float Angle() const; // degrees that this object has rotated about the axis, relative to the connected body, since they were joined

    CLASS(HingeJoint, Joint, axis, spring, limited, limits)
};
}
