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
    float damper = 0;      // and per radian a second
    float targetAngle = 0; // degrees
    RECORD(strength, damper, targetAngle)
};

// Holds a point of its own object to a point of another body, while both are active. Without a body of its own it holds to the object
// itself, which may glide or hang under moving ground. Without a connected body it holds nothing.
//
// Points and turns are taken from the pose in which it begins to hold. Whoever moves things that are joined already and wants them held as
// they are now calls Connect.
class Joint : public Component {
public:
    Ref<RigidBody> connectedBody;
    Vector3 anchor{0}, connectedAnchor{0}; // each in its object's frame
    bool automaticAnchor = true;           // false: the connected anchor counts as it is given, and is pulled here
    JointMotion motionX = JointMotion::Free, motionY = JointMotion::Free, motionZ = JointMotion::Free; // turns about the own axes
    Limits limitsX, limitsY, limitsZ;

    void Connect(Ref<RigidBody> body); // anew, from the present pose

    Joint();
    ~Joint() override;
    void OnEnable() override;
    void OnDisable() override;

protected:
    friend struct World;
    const std::unique_ptr<JointState> m_State;

    CLASS(Joint, Component, connectedBody, anchor, connectedAnchor, automaticAnchor, motionX, motionY, motionZ, limitsX, limitsY, limitsZ)
};

// Turns about one axis only, with a spring if wanted.
class HingeJoint : public Joint {
public:
    Vector3 axis{1, 0, 0}; // in the own object's frame
    Spring spring;
    bool limited = false;
    Limits limits;

    float Angle() const; // degrees that the own side has turned about the axis against the connected body since it was activated

    CLASS(HingeJoint, Joint, axis, spring, limited, limits)
};
}
